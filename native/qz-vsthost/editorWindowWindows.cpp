#ifdef _WIN32

#include <ole2.h>
#include <windows.h>

#include <algorithm>
#include <iostream>
#include <stdexcept>
#include <thread>

#include "editorWindow.h"

using namespace vst;

namespace {

constexpr char WINDOW_KIND[] = "HWND";
constexpr wchar_t CLASS_NAME[] = L"SorvanePluginEditor";
constexpr UINT TICK_MS = 50;
constexpr DWORD STYLE = WS_OVERLAPPEDWINDOW;
/** Orders of the program, which another thread hears. */
constexpr UINT CLOSE_ORDER = WM_APP, FRONT_ORDER = WM_APP + 1, OTHER_ORDER = WM_APP + 2;

std::wstring wide(const std::string& text) {
  const auto length = static_cast<int>(text.size());
  std::wstring result(MultiByteToWideChar(CP_UTF8, 0, text.data(), length, nullptr, 0), L'\0');
  MultiByteToWideChar(CP_UTF8, 0, text.data(), length, result.data(), static_cast<int>(result.size()));
  return result;
}

struct OwnerSearch {
  const DWORD processId;
  HWND found = nullptr;
};

BOOL CALLBACK isOwner(HWND window, LPARAM wanted) {
  auto& search = *reinterpret_cast<OwnerSearch*>(wanted);
  DWORD processId = 0;
  GetWindowThreadProcessId(window, &processId);
  if (processId != search.processId || !IsWindowVisible(window) || GetWindow(window, GW_OWNER)) return TRUE;
  search.found = window;
  return FALSE;
}

class WindowsWindow;

/** Through it the plug-in asks for another size. */
class Frame : public Object<PlugFrame> {
 public:
  explicit Frame(WindowsWindow& window) : window(window) {}
  Result VST_CALL resizeView(PlugView*, ViewRect* size) override;

 private:
  WindowsWindow& window;
};

class WindowsWindow : public EditorWindow {
 public:
  WindowsWindow() { OleInitialize(nullptr); }

  void open(PlugView* shown, const std::string& title, unsigned long owner) override {
    view = shown;
    if (view->isPlatformTypeSupported(WINDOW_KIND) != OK) throw std::runtime_error("Its controls can't be shown.");
    view->setFrame(frame.get());
    ViewRect size = {0, 0, 640, 480};
    view->getSize(&size);

    WNDCLASSW kind = {};
    kind.lpfnWndProc = hear;
    kind.hInstance = GetModuleHandleW(nullptr);
    kind.hCursor = LoadCursor(nullptr, IDC_ARROW);
    kind.lpszClassName = CLASS_NAME;
    RegisterClassW(&kind);
    // Most plug-ins have one size.
    if (view->canResize() != OK) style = STYLE & ~(WS_THICKFRAME | WS_MAXIMIZEBOX);
    width = size.width();
    height = size.height();
    const SIZE outer = outerSize(size);
    OwnerSearch search = {owner};
    EnumWindows(isOwner, reinterpret_cast<LPARAM>(&search));
    window = CreateWindowExW(0, CLASS_NAME, wide(title).c_str(), style, CW_USEDEFAULT, CW_USEDEFAULT, outer.cx,
                             outer.cy, search.found, nullptr, kind.hInstance, nullptr);
    SetWindowLongPtrW(window, GWLP_USERDATA, reinterpret_cast<LONG_PTR>(this));
    if (view->attached(window, WINDOW_KIND) != OK) throw std::runtime_error("Its controls would not open.");
    ShowWindow(window, SW_SHOWNORMAL);
    SetForegroundWindow(window);
  }

  void run(const std::function<void()>& onTick, const std::function<void(const std::string&)>& onOrder) override {
    tick = &onTick;
    take = &onOrder;
    std::thread(passOrdersOn, window).detach();
    SetTimer(window, 1, TICK_MS, nullptr);
    for (MSG message; !isClosed && GetMessageW(&message, nullptr, 0, 0) > 0;) {
      TranslateMessage(&message);
      DispatchMessageW(&message);
    }
    KillTimer(window, 1);
    view->removed();
    DestroyWindow(window);
  }

  Result resize(ViewRect size) {
    width = size.width();
    height = size.height();
    const SIZE outer = outerSize(size);
    SetWindowPos(window, nullptr, 0, 0, outer.cx, outer.cy, SWP_NOMOVE | SWP_NOZORDER | SWP_NOACTIVATE);
    return view->onSize(&size);
  }

 private:
  static LRESULT CALLBACK hear(HWND window, UINT message, WPARAM first, LPARAM second) {
    auto* own = reinterpret_cast<WindowsWindow*>(GetWindowLongPtrW(window, GWLP_USERDATA));
    if (own && own->handle(message, second)) return 0;
    return DefWindowProcW(window, message, first, second);
  }

  bool handle(UINT message, LPARAM content) {
    switch (message) {
      case WM_CLOSE:
      case CLOSE_ORDER:
        isClosed = true;
        return true;
      case FRONT_ORDER:
        if (IsIconic(window)) ShowWindow(window, SW_RESTORE);
        SetForegroundWindow(window);
        return true;
      case OTHER_ORDER: {
        const std::unique_ptr<std::string> order(reinterpret_cast<std::string*>(content));
        (*take)(*order);
        return true;
      }
      case WM_TIMER:
        (*tick)();
        return true;
      case WM_SIZE:
        followUser();
        return true;
      default:
        return false;
    }
  }

  void followUser() {
    RECT inner;
    GetClientRect(window, &inner);
    if (IsIconic(window) || (inner.right == width && inner.bottom == height)) return;
    ViewRect size = {0, 0, inner.right, inner.bottom};
    view->checkSizeConstraint(&size);
    resize(size);
  }

  /** The end of the orders means that the program has ended. */
  static void passOrdersOn(HWND window) {
    for (std::string line; std::getline(std::cin, line) && line != "close";) {
      if (line == "front") PostMessageW(window, FRONT_ORDER, 0, 0);
      else PostMessageW(window, OTHER_ORDER, 0, reinterpret_cast<LPARAM>(new std::string(line)));
    }
    PostMessageW(window, CLOSE_ORDER, 0, 0);
  }

  /** With its title and borders. */
  SIZE outerSize(const ViewRect& size) const {
    RECT outer = {0, 0, std::max(1, size.width()), std::max(1, size.height())};
    AdjustWindowRectEx(&outer, style, FALSE, 0);
    return {outer.right - outer.left, outer.bottom - outer.top};
  }

  Ref<Frame> frame{new Frame(*this)};
  const std::function<void()>* tick = nullptr;
  const std::function<void(const std::string&)>* take = nullptr;
  PlugView* view = nullptr;
  HWND window = nullptr;
  DWORD style = STYLE;
  int width = 0, height = 0;
  bool isClosed = false;
};

Result Frame::resizeView(PlugView*, ViewRect* size) { return window.resize(*size); }

}  // namespace

std::unique_ptr<EditorWindow> EditorWindow::make() { return std::make_unique<WindowsWindow>(); }

#endif
