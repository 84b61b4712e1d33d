// Two effects for tests. "Test Gain" has one knob and gives its sound out late, as it says. "Test Trouble" fails in the
// way that its knob chooses. Their window turns the knob by itself, down to half of where it stands.

#include <unistd.h>

#include <cstdlib>
#include <deque>

#include "objects.h"

using namespace vst;

namespace {

constexpr int LATENCY = 700;
constexpr uint32_t KNOB = 0;
constexpr double NEUTRAL = 0.5;
enum Trouble { CRASH = 1, HANG, EXIT, QUIET_EXIT };

constexpr Id GAIN = id(0x53564C54, 0x47414E00, 0, 1), TROUBLE = id(0x53564C54, 0x54524200, 0, 2);
constexpr Id KNOBS = id(0x53564C54, 0x4B4E4F00, 0, 3);

/** Its whole state is one number. */
Result readState(Stream* stream, double& value) { return stream->read(&value, sizeof(value), nullptr); }
Result writeState(Stream* stream, double value) { return stream->write(&value, sizeof(value), nullptr); }

class Effect : public Object<Component, AudioProcessor> {
 public:
  explicit Effect(bool isTrouble) : isTrouble(isTrouble) {}

  Result VST_CALL initialize(Unknown*) override { return OK; }
  Result VST_CALL terminate() override { return OK; }
  Result VST_CALL getControllerClassId(uint8_t* classId) override {
    std::memcpy(classId, KNOBS.data(), KNOBS.size());
    return OK;
  }
  Result VST_CALL setIoMode(int32_t) override { return NO; }
  int32_t VST_CALL getBusCount(int32_t media, int32_t) override { return media == AUDIO ? 1 : 0; }
  Result VST_CALL getBusInfo(int32_t, int32_t direction, int32_t, BusInfo& info) override {
    info = {AUDIO, direction, 1, {}, 0, 1};
    return OK;
  }
  Result VST_CALL getRoutingInfo(void*, void*) override { return NO; }
  Result VST_CALL activateBus(int32_t, int32_t, int32_t, uint8_t) override { return OK; }
  Result VST_CALL setActive(uint8_t) override { return OK; }
  Result VST_CALL setState(Stream* state) override { return readState(state, knob); }
  Result VST_CALL getState(Stream* state) override { return writeState(state, knob); }

  /** One channel, whatever is asked. */
  Result VST_CALL setBusArrangements(uint64_t*, int32_t, uint64_t*, int32_t) override { return NO; }
  Result VST_CALL getBusArrangement(int32_t, int32_t, uint64_t& speakers) override {
    speakers = 1 << 19;
    return OK;
  }
  Result VST_CALL canProcessSampleSize(int32_t size) override { return size == 0 ? OK : NO; }
  uint32_t VST_CALL getLatencySamples() override { return LATENCY; }
  Result VST_CALL setupProcessing(ProcessSetup&) override { return OK; }
  Result VST_CALL setProcessing(uint8_t) override { return OK; }
  Result VST_CALL process(ProcessData& data) override {
    if (isTrouble) fail(static_cast<int>(knob));
    for (int32_t i = 0; i < data.inputChanges->getParameterCount(); i += 1) {
      int32_t offset = 0;
      data.inputChanges->getParameterData(i)->getPoint(0, offset, knob);
    }
    for (int32_t i = 0; i < data.samples; i += 1) {
      late.push_back(data.inputs[0].data[0][i]);
      data.outputs[0].data[0][i] = late.front() * static_cast<float>(knob / NEUTRAL);
      late.pop_front();
    }
    return OK;
  }
  uint32_t VST_CALL getTailSamples() override { return 0; }

 private:
  static void fail(int trouble) {
    if (trouble == CRASH) *reinterpret_cast<volatile int*>(8) = 1;
    while (trouble == HANG) sleep(1);
    if (trouble == EXIT) std::exit(0);
    if (trouble == QUIET_EXIT) _exit(0);
  }

  const bool isTrouble;
  double knob = NEUTRAL;
  std::deque<float> late = std::deque<float>(LATENCY);
};

class View : public Object<PlugView, TimerHandler> {
 public:
  explicit View(ComponentHandler* handler) : handler(handler) {}

  void turnFrom(double place) {
    from = place;
    step = 0;
  }

  Result VST_CALL isPlatformTypeSupported(const char*) override { return OK; }
  Result VST_CALL attached(void*, const char*) override { return loop->registerTimer(this, 50); }
  Result VST_CALL removed() override { return loop->unregisterTimer(this); }
  Result VST_CALL onWheel(float) override { return NO; }
  Result VST_CALL onKeyDown(char16_t, int16_t, int16_t) override { return NO; }
  Result VST_CALL onKeyUp(char16_t, int16_t, int16_t) override { return NO; }
  Result VST_CALL getSize(ViewRect* size) override {
    *size = {0, 0, 200, 100};
    return OK;
  }
  Result VST_CALL onSize(ViewRect*) override { return OK; }
  Result VST_CALL onFocus(uint8_t) override { return OK; }
  Result VST_CALL setFrame(PlugFrame* frame) override {
    loop = query<RunLoop>(frame);
    return OK;
  }
  Result VST_CALL canResize() override { return NO; }
  Result VST_CALL checkSizeConstraint(ViewRect*) override { return OK; }

  /** The knob goes down in five steps, held all the while. */
  void VST_CALL onTimer() override {
    if (step > 5) return;
    if (step == 0) handler->beginEdit(KNOB);
    handler->performEdit(KNOB, from - from / 2 * step / 5);
    if (step == 5) handler->endEdit(KNOB);
    step += 1;
  }

 private:
  ComponentHandler* const handler;
  Ref<RunLoop> loop;
  double from = NEUTRAL;
  int step = 0;
};

class Knobs : public Object<EditController> {
 public:
  Result VST_CALL initialize(Unknown*) override { return OK; }
  Result VST_CALL terminate() override { return OK; }
  Result VST_CALL setComponentState(Stream* state) override {
    double place = NEUTRAL;
    readState(state, place);
    if (view && place != NEUTRAL) view->turnFrom(place);
    return OK;
  }
  Result VST_CALL setState(Stream*) override { return OK; }
  Result VST_CALL getState(Stream*) override { return NO; }
  int32_t VST_CALL getParameterCount() override { return 1; }
  Result VST_CALL getParameterInfo(int32_t, void*) override { return NO; }
  Result VST_CALL getParamStringByValue(uint32_t, double, char16_t*) override { return NO; }
  Result VST_CALL getParamValueByString(uint32_t, char16_t*, double&) override { return NO; }
  double VST_CALL normalizedParamToPlain(uint32_t, double value) override { return value; }
  double VST_CALL plainParamToNormalized(uint32_t, double value) override { return value; }
  double VST_CALL getParamNormalized(uint32_t) override { return NEUTRAL; }
  Result VST_CALL setParamNormalized(uint32_t, double) override { return OK; }
  Result VST_CALL setComponentHandler(ComponentHandler* host) override {
    handler = host;
    return OK;
  }
  PlugView* VST_CALL createView(const char*) override { return view = new View(handler); }

 private:
  ComponentHandler* handler = nullptr;
  View* view = nullptr;
};

class Factory : public Object<PluginFactory2> {
 public:
  Result VST_CALL getFactoryInfo(void*) override { return NO; }
  int32_t VST_CALL countClasses() override { return 3; }
  Result VST_CALL getClassInfo(int32_t, ClassInfo*) override { return NO; }
  Result VST_CALL getClassInfo2(int32_t index, ClassInfo2* info) override {
    const Id ids[] = {GAIN, TROUBLE, KNOBS};
    const char* names[] = {"Test Gain \"Ü\"", "Test Trouble", "Test Knobs"};
    *info = {};
    std::memcpy(info->base.id, ids[index].data(), 16);
    std::strcpy(info->base.category, index < 2 ? "Audio Module Class" : "Component Controller Class");
    std::strcpy(info->base.name, names[index]);
    std::strcpy(info->subCategories, "Fx|Tools");
    std::strcpy(info->vendor, "Tests");
    return OK;
  }
  Result VST_CALL createInstance(const uint8_t* classId, const uint8_t* interfaceId, void** made) override {
    Ref<Unknown> object;
    if (isId(classId, KNOBS)) object = Ref<Unknown>(new Knobs);
    else object = Ref<Unknown>(static_cast<Component*>(new Effect(isId(classId, TROUBLE))));
    return object->queryInterface(interfaceId, made);
  }
};

}  // namespace

extern "C" __attribute__((visibility("default"))) PluginFactory* GetPluginFactory() { return new Factory; }
