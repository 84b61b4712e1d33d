#include <algorithm>
#include <cmath>
#include <memory>
#include <stdexcept>

#include "jobs.h"
#include "plugin.h"
#include "report.h"
#include "wav.h"

namespace {

using Sound = std::vector<float>;

/** A plug-in with a single channel runs twice, so that left and right stay apart. */
class Effect {
 public:
  Effect(const PluginChoice& choice, int block) {
    do {
      copies.push_back(std::make_unique<Plugin>(choice, handler.get()));
      copies.back()->start(block, vst::ProcessSetup::OFFLINE);
    } while (copies.size() < 2 && copies.back()->inputs().size() == 1);
    if (copies.front()->outputs().empty()) throw std::runtime_error("It gives out no sound.");
  }

  int latency() const { return copies.front()->latency(); }
  const std::string& name() const { return copies.front()->name(); }

  void process(Sound& left, Sound& right) {
    Plugin &first = *copies.front(), &last = *copies.back();
    if (!first.inputs().empty()) first.inputs()[0] = left;
    if (!last.inputs().empty()) last.inputs()[&first == &last ? 1 : 0] = right;
    for (auto& copy : copies) copy->process();
    take(first.outputs()[0], left);
    take(last.outputs()[last.outputs().size() > 1 ? 1 : 0], right);
  }

 private:
  /** One value that is no number would silence everything after it. */
  static void take(const Sound& made, Sound& sound) {
    std::transform(made.begin(), made.end(), sound.begin(),
                   [](float value) { return std::isfinite(value) ? value : 0; });
  }

  Ref<QuietHandler> handler{new QuietHandler};
  std::vector<std::unique_ptr<Plugin>> copies;
};

std::unique_ptr<Effect> makeEffect(const PluginChoice& choice, int block) {
  try {
    return std::make_unique<Effect>(choice, block);
  } catch (const std::exception& error) {
    throw std::runtime_error("Could not load " + choice.modulePath + ": " + error.what());
  }
}

}  // namespace

void render(const std::string& jobPath) {
  const RenderJob job = readRenderJob(jobPath);
  std::vector<std::unique_ptr<Effect>> chain;
  int64_t late = 0;
  for (const PluginChoice& choice : job.plugins) {
    chain.push_back(makeEffect(choice, job.block));
    late += chain.back()->latency();
  }

  WavReader input(job.input);
  const int64_t frames = input.frames();
  WavWriter output(job.output, frames);
  Sound left(job.block), right(job.block);
  int percent = 0;
  for (int64_t written = 0; written < frames;) {
    input.read(left.data(), right.data(), job.block);
    for (auto& effect : chain) {
      watchPlugin(effect->name());
      effect->process(left, right);
    }
    // What the plug-ins give out late is moved back to its place.
    const auto skipped = static_cast<int>(std::min<int64_t>(late, job.block));
    const auto taken = static_cast<int>(std::min<int64_t>(job.block - skipped, frames - written));
    output.write(left.data() + skipped, right.data() + skipped, taken);
    late -= skipped;
    written += taken;
    if (written * 100 / frames > percent) {
      percent = static_cast<int>(written * 100 / frames);
      // Plug-ins may have changed how fractions are written.
      answer("PROGRESS " + std::to_string(percent) + "e-2");
    }
  }
  output.close();
  answer("DONE");
  finish();
}
