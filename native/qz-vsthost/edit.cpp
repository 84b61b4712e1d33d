#include <algorithm>
#include <chrono>
#include <sstream>
#include <stdexcept>

#include "editorWindow.h"
#include "jobs.h"
#include "plugin.h"
#include "report.h"

using namespace vst;
using Clock = std::chrono::steady_clock;

namespace {

constexpr int BLOCK = 1024;
constexpr int32_t REALTIME = 0;
/** After the last change, so that a turned knob is told once. */
constexpr auto SETTLED_AFTER = std::chrono::milliseconds(300);

/** Hears of every knob that the user turns. */
class Knobs : public Object<ComponentHandler, ComponentHandler2> {
 public:
  Ref<ParamChanges> changes{new ParamChanges};

  bool isAtRest() const { return held == 0 && Clock::now() - changedAt >= SETTLED_AFTER; }

  Result VST_CALL beginEdit(uint32_t) override { return changed(1); }
  Result VST_CALL performEdit(uint32_t parameterId, double value) override {
    changes->set(parameterId, value);
    return changed(0);
  }
  Result VST_CALL endEdit(uint32_t) override { return changed(-1); }
  Result VST_CALL restartComponent(int32_t) override { return changed(0); }
  Result VST_CALL setDirty(uint8_t) override { return changed(0); }
  Result VST_CALL requestOpenEditor(const char*) override { return OK; }
  Result VST_CALL startGroupEdit() override { return OK; }
  Result VST_CALL finishGroupEdit() override { return OK; }

  bool isChanged = false;

 private:
  Result changed(int heldMore) {
    held = std::max(0, held + heldMore);
    isChanged = true;
    changedAt = Clock::now();
    return OK;
  }

  int held = 0;
  Clock::time_point changedAt;
};

/** Tells the plug-in's states whenever the user has changed them. */
class States {
 public:
  explicit States(Plugin& plugin) : plugin(plugin), told(read()) {}

  void tell() {
    std::string now = read();
    if (now == told) return;
    answer("STATE " + now);
    told = std::move(now);
  }

  /** As the program wants them: "state <component> <controller>". Other orders are left alone. */
  bool take(const std::string& order) {
    std::istringstream words(order);
    std::string word, component, controller;
    if (!(words >> word >> component >> controller) || word != "state") return false;
    plugin.setStates(decodeState(component), decodeState(controller));
    // Some plug-ins take it only together with sound.
    plugin.process();
    told = read();
    answer("TAKEN");
    return true;
  }

 private:
  std::string read() const {
    return encodeState(plugin.componentState()) + ' ' + encodeState(plugin.controllerState());
  }

  Plugin& plugin;
  std::string told;
};

}  // namespace

void edit(const std::string& jobPath) {
  const EditJob job = readEditJob(jobPath);
  const auto window = EditorWindow::make();
  Ref<Knobs> knobs(new Knobs);
  Plugin plugin(job.plugin, knobs.get());
  Ref<PlugView> view(plugin.controller() ? plugin.controller()->createView("editor") : nullptr);
  if (!view) throw std::runtime_error("It has no controls of its own to show.");
  plugin.start(BLOCK, REALTIME);
  window->open(view.get(), job.title, job.owner);
  stopWatching();
  answer("OPEN");

  States states(plugin);
  const auto takeChanges = [&] {
    // Many plug-ins take a knob's new place only together with sound.
    if (knobs->changes->getParameterCount() == 0) return;
    plugin.process(knobs->changes.get());
    knobs->changes->clear();
  };
  const auto tick = [&] {
    takeChanges();
    if (!knobs->isChanged || !knobs->isAtRest()) return;
    knobs->isChanged = false;
    states.tell();
  };
  window->run(tick, [&](const std::string& order) {
    if (!states.take(order)) return;
    // What was turned until then belongs to the states before.
    knobs->changes->clear();
    knobs->isChanged = false;
  });
  watchPlugin(plugin.name());
  takeChanges();
  states.tell();
  answer("CLOSED");
  finish();
}
