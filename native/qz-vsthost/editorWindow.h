// The window around a plug-in's own controls, with the event loop that both live in.
#pragma once

#include <functional>
#include <memory>
#include <string>

#include "objects.h"

class EditorWindow {
 public:
  virtual ~EditorWindow() = default;

  /** Before the plug-in is loaded, which may want to take part in the event loop. Fails with a text for the user. */
  static std::unique_ptr<EditorWindow> make();

  /** Stays in front of the window of the process `owner`, where the system tells which that is. */
  virtual void open(vst::PlugView* view, const std::string& title, unsigned long owner) = 0;

  /**
   * Answers when the user closes the window or the program does, by the line "close" or by its own end. The line
   * "front" brings the window to the front; `take` hears any other. `tick` is called about 20 times a second.
   */
  virtual void run(const std::function<void()>& tick, const std::function<void(const std::string&)>& take) = 0;
};
