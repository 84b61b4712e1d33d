// One running copy of a plug-in.
#pragma once

#include <vector>

#include "hostObjects.h"
#include "job.h"
#include "module.h"

constexpr double SAMPLE_RATE = 48000;

class Plugin {
 public:
  /** Loads it with its states. Fails with a text for the user. */
  Plugin(const PluginChoice& choice, vst::ComponentHandler* handler);
  Plugin(const Plugin&) = delete;

  const std::string& name() const { return title; }
  vst::EditController* controller() const { return editController.get(); }
  /** Gives the plug-in's two halves their states; an empty one stands for its own defaults. */
  void setStates(const Bytes& component, const Bytes& controller);
  Bytes componentState() const;
  Bytes controllerState() const;

  /** From then on it processes whole blocks of this many samples. */
  void start(int block, int32_t mode);
  int latency() const { return static_cast<int>(processor->getLatencySamples()); }

  /** The channels of its main way in and out; there may be none. */
  std::vector<std::vector<float>>& inputs() { return input.main(); }
  std::vector<std::vector<float>>& outputs() { return output.main(); }
  /** Sends what is in the inputs on to the outputs. */
  void process(vst::ParameterChanges* changes = nullptr);

 private:
  /** All ways in or all ways out. Those besides the main one are idle, but need memory all the same. */
  class Buses {
   public:
    void prepare(vst::Component* component, vst::AudioProcessor* processor, vst::Direction direction, int block);
    std::vector<std::vector<float>>& main() { return buffers.front(); }
    std::vector<vst::AudioBus>& all() { return buses; }

   private:
    std::vector<std::vector<std::vector<float>>> buffers{1};
    std::vector<std::vector<float*>> channels;
    std::vector<vst::AudioBus> buses;
  };

  void connectHalves();
  void askForStereo();

  Module module;
  std::string title;
  Bytes defaultComponent, defaultController;
  Ref<vst::Component> component;
  Ref<vst::AudioProcessor> processor;
  Ref<vst::EditController> editController;
  Buses input, output;
  Ref<ParamChanges> noChanges{new ParamChanges}, heardChanges{new ParamChanges};
  Ref<NoEvents> noEvents{new NoEvents};
  vst::ProcessContext context = {};
  int32_t mode = 0;
  int32_t block = 0;
};
