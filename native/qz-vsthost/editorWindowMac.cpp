#ifdef __APPLE__

#include <stdexcept>

#include "editorWindow.h"

std::unique_ptr<EditorWindow> EditorWindow::make() {
  throw std::runtime_error("Plug-in editor windows are Windows-only for now.");
}

#endif
