// The binary interface of VST3 as far as this host speaks it: the order of virtual functions, ids and records.
#pragma once

#include <array>
#include <cstdint>

#ifdef _WIN32
#define VST_CALL __stdcall
#else
#define VST_CALL
#endif

namespace vst {

using Result = int32_t;
constexpr Result OK = 0;
constexpr Result NO = 1;
#ifdef _WIN32
constexpr Result NO_INTERFACE = static_cast<Result>(0x80004002);
constexpr Result BAD_ARGUMENT = static_cast<Result>(0x80070057);
#else
constexpr Result NO_INTERFACE = -1;
constexpr Result BAD_ARGUMENT = 2;
#endif

using Id = std::array<uint8_t, 16>;

/** Written as four words, which Windows stores the way it stores its own ids. */
constexpr Id id(uint32_t a, uint32_t b, uint32_t c, uint32_t d) {
  Id bytes{};
  const uint32_t words[] = {a, b, c, d};
  for (int i = 0; i < 16; i += 1) bytes[i] = static_cast<uint8_t>(words[i / 4] >> (24 - 8 * (i % 4)));
#ifdef _WIN32
  constexpr int order[] = {3, 2, 1, 0, 5, 4, 7, 6};
  Id swapped = bytes;
  for (int i = 0; i < 8; i += 1) swapped[i] = bytes[order[i]];
  return swapped;
#else
  return bytes;
#endif
}

using Text = char16_t[128];

struct Unknown {
  static constexpr Id ID = id(0x00000000, 0x00000000, 0xC0000000, 0x00000046);
  virtual Result VST_CALL queryInterface(const uint8_t* id, void** found) = 0;
  virtual uint32_t VST_CALL addRef() = 0;
  virtual uint32_t VST_CALL release() = 0;
};

// What a module offers.

struct ClassInfo {
  uint8_t id[16];
  int32_t cardinality;
  char category[32];
  char name[64];
};

struct ClassInfo2 {
  ClassInfo base;
  uint32_t flags;
  char subCategories[128];
  char vendor[64];
  char version[64];
  char sdkVersion[64];
};

struct PluginFactory : Unknown {
  static constexpr Id ID = id(0x7A4D811C, 0x52114A1F, 0xAED9D2EE, 0x0B43BF9F);
  virtual Result VST_CALL getFactoryInfo(void* info) = 0;
  virtual int32_t VST_CALL countClasses() = 0;
  virtual Result VST_CALL getClassInfo(int32_t index, ClassInfo* info) = 0;
  virtual Result VST_CALL createInstance(const uint8_t* classId, const uint8_t* interfaceId, void** made) = 0;
};

struct PluginFactory2 : PluginFactory {
  static constexpr Id ID = id(0x0007B650, 0xF24B4C0B, 0xA464EDB9, 0xF00B2ABB);
  virtual Result VST_CALL getClassInfo2(int32_t index, ClassInfo2* info) = 0;
};

struct PluginFactory3 : PluginFactory2 {
  static constexpr Id ID = id(0x4555A2AB, 0xC1234E57, 0x9B122910, 0x36878931);
  virtual Result VST_CALL getClassInfoUnicode(int32_t index, void* info) = 0;
  virtual Result VST_CALL setHostContext(Unknown* context) = 0;
};

// What this host hands to plug-ins.

struct Stream : Unknown {
  static constexpr Id ID = id(0xC3BF6EA2, 0x30994752, 0x9B6BF990, 0x1EE33E9B);
  enum From : int32_t { START, HERE, END };
  virtual Result VST_CALL read(void* bytes, int32_t count, int32_t* done) = 0;
  virtual Result VST_CALL write(void* bytes, int32_t count, int32_t* done) = 0;
  virtual Result VST_CALL seek(int64_t offset, int32_t from, int64_t* place) = 0;
  virtual Result VST_CALL tell(int64_t* place) = 0;
};

struct AttributeList : Unknown {
  static constexpr Id ID = id(0x1E5F0AEB, 0xCC7F4533, 0xA2544011, 0x38AD5EE4);
  virtual Result VST_CALL setInt(const char* key, int64_t value) = 0;
  virtual Result VST_CALL getInt(const char* key, int64_t& value) = 0;
  virtual Result VST_CALL setFloat(const char* key, double value) = 0;
  virtual Result VST_CALL getFloat(const char* key, double& value) = 0;
  virtual Result VST_CALL setString(const char* key, const char16_t* value) = 0;
  virtual Result VST_CALL getString(const char* key, char16_t* value, uint32_t byteCount) = 0;
  virtual Result VST_CALL setBinary(const char* key, const void* value, uint32_t byteCount) = 0;
  virtual Result VST_CALL getBinary(const char* key, const void*& value, uint32_t& byteCount) = 0;
};

struct Message : Unknown {
  static constexpr Id ID = id(0x936F033B, 0xC6C047DB, 0xBB0882F8, 0x13C1E613);
  virtual const char* VST_CALL getMessageID() = 0;
  virtual void VST_CALL setMessageID(const char* name) = 0;
  virtual AttributeList* VST_CALL getAttributes() = 0;
};

struct HostApplication : Unknown {
  static constexpr Id ID = id(0x58E595CC, 0xDB2D4969, 0x8B6AAF8C, 0x36A664E5);
  virtual Result VST_CALL getName(char16_t* name) = 0;
  virtual Result VST_CALL createInstance(const uint8_t* classId, const uint8_t* interfaceId, void** made) = 0;
};

struct PlugInterfaceSupport : Unknown {
  static constexpr Id ID = id(0x4FB58B9E, 0x9EAA4E0F, 0xAB361C1C, 0xCCB56FEA);
  virtual Result VST_CALL isPlugInterfaceSupported(const uint8_t* id) = 0;
};

struct ParamValueQueue : Unknown {
  static constexpr Id ID = id(0x01263A18, 0xED074F6F, 0x98C9D356, 0x4686F9BA);
  virtual uint32_t VST_CALL getParameterId() = 0;
  virtual int32_t VST_CALL getPointCount() = 0;
  virtual Result VST_CALL getPoint(int32_t index, int32_t& sampleOffset, double& value) = 0;
  virtual Result VST_CALL addPoint(int32_t sampleOffset, double value, int32_t& index) = 0;
};

struct ParameterChanges : Unknown {
  static constexpr Id ID = id(0xA4779663, 0x0BB64A56, 0xB44384A8, 0x466FEB9D);
  virtual int32_t VST_CALL getParameterCount() = 0;
  virtual ParamValueQueue* VST_CALL getParameterData(int32_t index) = 0;
  virtual ParamValueQueue* VST_CALL addParameterData(const uint32_t& parameterId, int32_t& index) = 0;
};

struct EventList : Unknown {
  static constexpr Id ID = id(0x3A2C4214, 0x346349FE, 0xB2C4F397, 0xB9695A44);
  virtual int32_t VST_CALL getEventCount() = 0;
  virtual Result VST_CALL getEvent(int32_t index, void* event) = 0;
  virtual Result VST_CALL addEvent(void* event) = 0;
};

struct ComponentHandler : Unknown {
  static constexpr Id ID = id(0x93A0BEA3, 0x0BD045DB, 0x8E890B0C, 0xC1E46AC6);
  virtual Result VST_CALL beginEdit(uint32_t parameterId) = 0;
  virtual Result VST_CALL performEdit(uint32_t parameterId, double value) = 0;
  virtual Result VST_CALL endEdit(uint32_t parameterId) = 0;
  virtual Result VST_CALL restartComponent(int32_t flags) = 0;
};

struct ComponentHandler2 : Unknown {
  static constexpr Id ID = id(0xF040B4B3, 0xA36045EC, 0xABCDC045, 0xB4D5A2CC);
  virtual Result VST_CALL setDirty(uint8_t isDirty) = 0;
  virtual Result VST_CALL requestOpenEditor(const char* name) = 0;
  virtual Result VST_CALL startGroupEdit() = 0;
  virtual Result VST_CALL finishGroupEdit() = 0;
};

// What plug-ins are made of.

enum Media : int32_t { AUDIO, EVENTS };
enum Direction : int32_t { BUS_IN, BUS_OUT };
constexpr uint64_t STEREO = 3;
constexpr int32_t MAIN_BUS = 0;

struct BusInfo {
  int32_t media;
  int32_t direction;
  int32_t channels;
  Text name;
  int32_t type;
  uint32_t flags;
};

struct ProcessSetup {
  static constexpr int32_t OFFLINE = 2;
  int32_t mode;
  int32_t sampleSize;
  int32_t maxBlock;
  double sampleRate;
};

struct AudioBus {
  int32_t channels;
  uint64_t silenceFlags;
  float** data;
};

struct ProcessContext {
  static constexpr uint32_t PLAYING = 1 << 1, TEMPO_VALID = 1 << 10, SIGNATURE_VALID = 1 << 13;
  uint32_t state;
  double sampleRate;
  int64_t projectSamples, systemTime, continuousSamples;
  double projectMusic, barPosition, cycleStart, cycleEnd, tempo;
  int32_t signatureNumerator, signatureDenominator;
  uint8_t chordKey, chordRoot;
  int16_t chordMask;
  int32_t smpteOffset;
  uint32_t frameRate, frameRateFlags;
  int32_t samplesToNextClock;
};

struct ProcessData {
  int32_t mode, sampleSize, samples;
  int32_t inputCount, outputCount;
  AudioBus *inputs, *outputs;
  ParameterChanges *inputChanges, *outputChanges;
  EventList *inputEvents, *outputEvents;
  ProcessContext* context;
};

struct PluginBase : Unknown {
  static constexpr Id ID = id(0x22888DDB, 0x156E45AE, 0x8358B348, 0x08190625);
  virtual Result VST_CALL initialize(Unknown* host) = 0;
  virtual Result VST_CALL terminate() = 0;
};

struct Component : PluginBase {
  static constexpr Id ID = id(0xE831FF31, 0xF2D54301, 0x928EBBEE, 0x25697802);
  virtual Result VST_CALL getControllerClassId(uint8_t* classId) = 0;
  virtual Result VST_CALL setIoMode(int32_t mode) = 0;
  virtual int32_t VST_CALL getBusCount(int32_t media, int32_t direction) = 0;
  virtual Result VST_CALL getBusInfo(int32_t media, int32_t direction, int32_t index, BusInfo& info) = 0;
  virtual Result VST_CALL getRoutingInfo(void* input, void* output) = 0;
  virtual Result VST_CALL activateBus(int32_t media, int32_t direction, int32_t index, uint8_t isActive) = 0;
  virtual Result VST_CALL setActive(uint8_t isActive) = 0;
  virtual Result VST_CALL setState(Stream* state) = 0;
  virtual Result VST_CALL getState(Stream* state) = 0;
};

struct AudioProcessor : Unknown {
  static constexpr Id ID = id(0x42043F99, 0xB7DA453C, 0xA569E79D, 0x9AAEC33D);
  virtual Result VST_CALL setBusArrangements(uint64_t* inputs, int32_t inputCount, uint64_t* outputs,
                                             int32_t outputCount) = 0;
  virtual Result VST_CALL getBusArrangement(int32_t direction, int32_t index, uint64_t& speakers) = 0;
  virtual Result VST_CALL canProcessSampleSize(int32_t sampleSize) = 0;
  virtual uint32_t VST_CALL getLatencySamples() = 0;
  virtual Result VST_CALL setupProcessing(ProcessSetup& setup) = 0;
  virtual Result VST_CALL setProcessing(uint8_t isProcessing) = 0;
  virtual Result VST_CALL process(ProcessData& data) = 0;
  virtual uint32_t VST_CALL getTailSamples() = 0;
};

struct PlugView;

struct EditController : PluginBase {
  static constexpr Id ID = id(0xDCD7BBE3, 0x7742448D, 0xA874AACC, 0x979C759E);
  virtual Result VST_CALL setComponentState(Stream* state) = 0;
  virtual Result VST_CALL setState(Stream* state) = 0;
  virtual Result VST_CALL getState(Stream* state) = 0;
  virtual int32_t VST_CALL getParameterCount() = 0;
  virtual Result VST_CALL getParameterInfo(int32_t index, void* info) = 0;
  virtual Result VST_CALL getParamStringByValue(uint32_t parameterId, double value, char16_t* text) = 0;
  virtual Result VST_CALL getParamValueByString(uint32_t parameterId, char16_t* text, double& value) = 0;
  virtual double VST_CALL normalizedParamToPlain(uint32_t parameterId, double value) = 0;
  virtual double VST_CALL plainParamToNormalized(uint32_t parameterId, double value) = 0;
  virtual double VST_CALL getParamNormalized(uint32_t parameterId) = 0;
  virtual Result VST_CALL setParamNormalized(uint32_t parameterId, double value) = 0;
  virtual Result VST_CALL setComponentHandler(ComponentHandler* handler) = 0;
  virtual PlugView* VST_CALL createView(const char* name) = 0;
};

struct ConnectionPoint : Unknown {
  static constexpr Id ID = id(0x70A4156F, 0x6E6E4026, 0x989148BF, 0xAA60D8D1);
  virtual Result VST_CALL connect(ConnectionPoint* other) = 0;
  virtual Result VST_CALL disconnect(ConnectionPoint* other) = 0;
  virtual Result VST_CALL notify(Message* message) = 0;
};

// Editor windows.

struct ViewRect {
  int32_t left, top, right, bottom;
  int32_t width() const { return right - left; }
  int32_t height() const { return bottom - top; }
};

struct PlugFrame : Unknown {
  static constexpr Id ID = id(0x367FAF01, 0xAFA94693, 0x8D4DA2A0, 0xED0882A3);
  virtual Result VST_CALL resizeView(PlugView* view, ViewRect* size) = 0;
};

struct PlugView : Unknown {
  static constexpr Id ID = id(0x5BC32507, 0xD06049EA, 0xA6151B52, 0x2B755B29);
  virtual Result VST_CALL isPlatformTypeSupported(const char* type) = 0;
  virtual Result VST_CALL attached(void* parent, const char* type) = 0;
  virtual Result VST_CALL removed() = 0;
  virtual Result VST_CALL onWheel(float distance) = 0;
  virtual Result VST_CALL onKeyDown(char16_t key, int16_t code, int16_t modifiers) = 0;
  virtual Result VST_CALL onKeyUp(char16_t key, int16_t code, int16_t modifiers) = 0;
  virtual Result VST_CALL getSize(ViewRect* size) = 0;
  virtual Result VST_CALL onSize(ViewRect* size) = 0;
  virtual Result VST_CALL onFocus(uint8_t hasFocus) = 0;
  virtual Result VST_CALL setFrame(PlugFrame* frame) = 0;
  virtual Result VST_CALL canResize() = 0;
  virtual Result VST_CALL checkSizeConstraint(ViewRect* size) = 0;
};

struct FileHandler : Unknown {
  static constexpr Id ID = id(0x561E65C9, 0x13A0496F, 0x813A2C35, 0x654D7983);
  virtual void VST_CALL onFDIsSet(int file) = 0;
};

struct TimerHandler : Unknown {
  static constexpr Id ID = id(0x10BDD94F, 0x41424774, 0x821FAD8F, 0xECA72CA9);
  virtual void VST_CALL onTimer() = 0;
};

/** Linux has no event loop that belongs to every program, so plug-ins take part in the host's. */
struct RunLoop : Unknown {
  static constexpr Id ID = id(0x18C35366, 0x97764F1A, 0x9C5B8385, 0x7A871389);
  virtual Result VST_CALL registerEventHandler(FileHandler* handler, int file) = 0;
  virtual Result VST_CALL unregisterEventHandler(FileHandler* handler) = 0;
  virtual Result VST_CALL registerTimer(TimerHandler* handler, uint64_t everyMs) = 0;
  virtual Result VST_CALL unregisterTimer(TimerHandler* handler) = 0;
};

static_assert(sizeof(ClassInfo) == 116 && sizeof(ClassInfo2) == 440 && sizeof(BusInfo) == 276);
static_assert(sizeof(ProcessSetup) == 24 && sizeof(AudioBus) == 24 && sizeof(ProcessData) == 80);
static_assert(sizeof(ProcessContext) == 112 && sizeof(ViewRect) == 16);

}  // namespace vst
