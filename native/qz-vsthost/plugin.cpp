#include "plugin.h"

#include <bitset>
#include <filesystem>
#include <stdexcept>

#include "report.h"

using namespace vst;

namespace {

template <class Target>
void load(Target* target, Result (VST_CALL Target::*set)(Stream*), const Bytes& state) {
  Ref<MemoryStream> stream(new MemoryStream(state));
  (target->*set)(stream.get());
}

template <class Source>
Bytes save(Source* source, Result (VST_CALL Source::*get)(Stream*)) {
  Ref<MemoryStream> stream(new MemoryStream);
  return (source->*get)(stream.get()) == OK ? stream->content() : Bytes();
}

std::string nameOf(Module& module, const PluginChoice& choice) {
  for (const PluginClass& one : module.effects()) {
    if (one.id == choice.classId) return one.name;
  }
  throw std::runtime_error("It has no effect " + choice.classId + " any more.");
}

}  // namespace

Plugin::Plugin(const PluginChoice& choice, ComponentHandler* handler)
    : module(choice.modulePath), title(nameOf(module, choice)) {
  watchPlugin(title);
  const Id classId = readId(choice.classId);
  component = module.create<Component>(classId.data());
  if (!component || component->initialize(hostContext()) != OK) throw std::runtime_error("It would not start.");
  processor = query<AudioProcessor>(component.get());
  if (!processor) throw std::runtime_error("It processes no sound.");

  editController = query<EditController>(component.get());
  if (!editController) connectHalves();
  if (editController) editController->setComponentHandler(handler);

  defaultComponent = componentState();
  defaultController = controllerState();
  setStates(choice.component, choice.controller);
}

void Plugin::setStates(const Bytes& newComponent, const Bytes& newController) {
  const Bytes& sound = newComponent.empty() ? defaultComponent : newComponent;
  const Bytes& knobs = newController.empty() ? defaultController : newController;
  if (sound != componentState()) load(component.get(), &Component::setState, sound);
  if (!editController) return;
  if (!sound.empty()) load(editController.get(), &EditController::setComponentState, sound);
  if (knobs != controllerState()) load(editController.get(), &EditController::setState, knobs);
}

/** Most plug-ins are two objects, one for the sound and one for the knobs, which talk to each other. */
void Plugin::connectHalves() {
  Id classId{};
  if (component->getControllerClassId(classId.data()) != OK) return;
  editController = module.create<EditController>(classId.data());
  if (!editController) return;
  if (editController->initialize(hostContext()) != OK) throw std::runtime_error("Its controls would not start.");
  const auto sound = query<ConnectionPoint>(component.get());
  const auto knobs = query<ConnectionPoint>(editController.get());
  if (!sound || !knobs) return;
  sound->connect(knobs.get());
  knobs->connect(sound.get());
}

Bytes Plugin::componentState() const { return save(component.get(), &Component::getState); }

Bytes Plugin::controllerState() const {
  return editController ? save(editController.get(), &EditController::getState) : Bytes();
}

void Plugin::start(int blockSamples, int32_t processMode) {
  block = blockSamples;
  mode = processMode;
  askForStereo();
  input.prepare(component.get(), processor.get(), BUS_IN, block);
  output.prepare(component.get(), processor.get(), BUS_OUT, block);
  ProcessSetup setup = {mode, 0, block, SAMPLE_RATE};
  if (processor->setupProcessing(setup) != OK) throw std::runtime_error("It does not work at 48 kHz.");
  for (Direction direction : {BUS_IN, BUS_OUT}) {
    if (component->getBusCount(AUDIO, direction) > 0) component->activateBus(AUDIO, direction, MAIN_BUS, 1);
  }
  if (component->setActive(1) != OK) throw std::runtime_error("It would not start to process.");
  // Many don't implement it.
  processor->setProcessing(1);

  context.state = ProcessContext::PLAYING | ProcessContext::TEMPO_VALID | ProcessContext::SIGNATURE_VALID;
  context.sampleRate = SAMPLE_RATE;
  context.tempo = 120;
  context.signatureNumerator = context.signatureDenominator = 4;
}

/** Leaves all but the main ways in and out as they are. The plug-in may refuse: what it took is read back. */
void Plugin::askForStereo() {
  const auto speakers = [&](Direction direction) {
    std::vector<uint64_t> buses(component->getBusCount(AUDIO, direction));
    for (size_t i = 0; i < buses.size(); i += 1) {
      processor->getBusArrangement(direction, static_cast<int32_t>(i), buses[i]);
    }
    if (!buses.empty()) buses[MAIN_BUS] = STEREO;
    return buses;
  };
  auto in = speakers(BUS_IN), out = speakers(BUS_OUT);
  processor->setBusArrangements(in.data(), static_cast<int32_t>(in.size()), out.data(),
                                static_cast<int32_t>(out.size()));
}

void Plugin::Buses::prepare(Component* component, AudioProcessor* processor, Direction direction, int block) {
  const int32_t count = component->getBusCount(AUDIO, direction);
  buffers.resize(std::max(1, count));
  channels.resize(count);
  for (int32_t i = 0; i < count; i += 1) {
    uint64_t speakers = 0;
    BusInfo info = {};
    component->getBusInfo(AUDIO, direction, i, info);
    const bool isKnown = processor->getBusArrangement(direction, i, speakers) == OK;
    const size_t width = isKnown ? std::bitset<64>(speakers).count() : std::max(0, info.channels);
    buffers[i].assign(width, std::vector<float>(block));
    for (auto& channel : buffers[i]) channels[i].push_back(channel.data());
    buses.push_back({static_cast<int32_t>(width), 0, channels[i].data()});
  }
}

void Plugin::process(ParameterChanges* changes) {
  ProcessData data = {};
  data.mode = mode;
  data.samples = block;
  data.inputCount = static_cast<int32_t>(input.all().size());
  data.outputCount = static_cast<int32_t>(output.all().size());
  data.inputs = input.all().data();
  data.outputs = output.all().data();
  data.inputChanges = changes ? changes : noChanges.get();
  data.outputChanges = heardChanges.get();
  data.inputEvents = data.outputEvents = noEvents.get();
  data.context = &context;
  for (AudioBus& bus : output.all()) bus.silenceFlags = 0;
  processor->process(data);
  heardChanges->clear();
  context.projectSamples += block;
  context.continuousSamples += block;
  context.projectMusic = static_cast<double>(context.projectSamples) / SAMPLE_RATE * context.tempo / 60;
}
