#ifdef __linux__

#include <X11/Xatom.h>
#include <X11/Xlib.h>
#include <X11/Xutil.h>
#include <poll.h>
#include <unistd.h>

#include <algorithm>
#include <chrono>
#include <stdexcept>
#include <vector>

#include "editorWindow.h"
#include "hostObjects.h"
#include "report.h"

using namespace vst;
using Clock = std::chrono::steady_clock;
using std::chrono::milliseconds;

namespace {

constexpr auto TICK = milliseconds(50);
constexpr char WINDOW_KIND[] = "X11EmbedWindowID";

/** The files and timers of plug-ins. Their handlers may come and go while they are being called. */
class Loop : public Object<RunLoop> {
 public:
  Result VST_CALL registerEventHandler(FileHandler* handler, int file) override {
    files.push_back({handler, file});
    return OK;
  }
  Result VST_CALL unregisterEventHandler(FileHandler* handler) override { return drop(files, handler); }
  Result VST_CALL registerTimer(TimerHandler* handler, uint64_t everyMs) override {
    const milliseconds every(std::max<uint64_t>(1, everyMs));
    timers.push_back({handler, every, Clock::now() + every});
    return OK;
  }
  Result VST_CALL unregisterTimer(TimerHandler* handler) override { return drop(timers, handler); }

  /** Waits until one of `own` can be read, or the time has come. */
  void wait(std::vector<pollfd>& own, Clock::time_point until) {
    for (const Timer& timer : timers) until = std::min(until, timer.due);
    std::vector<pollfd> all = own;
    for (const File& file : files) all.push_back({file.file, POLLIN, 0});
    const auto left = std::chrono::ceil<milliseconds>(until - Clock::now()).count();
    if (poll(all.data(), all.size(), static_cast<int>(std::max<int64_t>(0, left))) < 0) return;
    std::copy_n(all.begin(), own.size(), own.begin());
    for (const File& file : std::vector<File>(files)) {
      const auto isReady = [&](const pollfd& one) { return one.fd == file.file && one.revents != 0; };
      if (std::any_of(all.begin() + own.size(), all.end(), isReady) && has(files, file.handler)) {
        file.handler->onFDIsSet(file.file);
      }
    }
    runTimers();
  }

 private:
  struct File {
    FileHandler* handler;
    int file;
  };
  struct Timer {
    TimerHandler* handler;
    milliseconds every;
    Clock::time_point due;
  };

  void runTimers() {
    const auto now = Clock::now();
    std::vector<TimerHandler*> due;
    for (Timer& timer : timers) {
      if (timer.due > now) continue;
      timer.due = now + timer.every;
      due.push_back(timer.handler);
    }
    for (TimerHandler* handler : due) {
      if (has(timers, handler)) handler->onTimer();
    }
  }

  template <class Entry, class Handler>
  static bool has(const std::vector<Entry>& entries, Handler* handler) {
    return std::any_of(entries.begin(), entries.end(), [&](const Entry& one) { return one.handler == handler; });
  }

  template <class Entry, class Handler>
  static Result drop(std::vector<Entry>& entries, Handler* handler) {
    const auto isIts = [&](const Entry& one) { return one.handler == handler; };
    entries.erase(std::remove_if(entries.begin(), entries.end(), isIts), entries.end());
    return OK;
  }

  std::vector<File> files;
  std::vector<Timer> timers;
};

class X11Window;

/** Through it the plug-in asks for another size. */
class Frame : public Object<PlugFrame> {
 public:
  explicit Frame(X11Window& window, Loop* loop) : window(window), loop(loop) {}
  Result VST_CALL queryInterface(const uint8_t* id, void** found) override {
    return isId(id, RunLoop::ID) ? loop->queryInterface(id, found) : Object::queryInterface(id, found);
  }
  Result VST_CALL resizeView(PlugView*, ViewRect* size) override;

 private:
  X11Window& window;
  Loop* loop;
};

class X11Window : public EditorWindow {
 public:
  X11Window() : display(XOpenDisplay(nullptr)) {
    if (!display) throw std::runtime_error("There is no screen here on which its window could open.");
    // The usual handlers end the process.
    XSetErrorHandler([](Display*, XErrorEvent*) { return 0; });
    XSetIOErrorHandler([](Display*) -> int { finish(); });
    offerRunLoop(loop.get());
  }

  void open(PlugView* shown, const std::string& title, unsigned long owner) override {
    view = shown;
    if (view->isPlatformTypeSupported(WINDOW_KIND) != OK) {
      throw std::runtime_error("Its controls can't be shown under X11.");
    }
    view->setFrame(frame.get());
    ViewRect size = {0, 0, 640, 480};
    view->getSize(&size);
    const auto add = [&](Window parent) {
      return XCreateSimpleWindow(display, parent, 0, 0, std::max(1, size.width()), std::max(1, size.height()), 0, 0, 0);
    };
    top = add(DefaultRootWindow(display));
    child = add(top);
    const auto* bytes = reinterpret_cast<const unsigned char*>(title.data());
    XStoreName(display, top, title.c_str());
    XChangeProperty(display, top, atom("_NET_WM_NAME"), atom("UTF8_STRING"), 8, PropModeReplace, bytes,
                    static_cast<int>(title.size()));
    XSetWMProtocols(display, top, &closeWish, 1);
    XSelectInput(display, top, StructureNotifyMask | FocusChangeMask);
    XSelectInput(display, child, SubstructureNotifyMask);
    fix(size);
    if (const Window ownerWindow = windowOf(owner)) XSetTransientForHint(display, top, ownerWindow);
    XMapWindow(display, child);
    XMapRaised(display, top);
    XSync(display, False);
    if (view->attached(reinterpret_cast<void*>(child), WINDOW_KIND) != OK) {
      throw std::runtime_error("Its controls would not open.");
    }
  }

  void run(const std::function<void()>& tick, const std::function<void(const std::string&)>& take) override {
    auto next = Clock::now();
    while (!isClosed) {
      while (XPending(display) > 0) {
        XEvent event;
        XNextEvent(display, &event);
        handle(event);
      }
      std::vector<pollfd> own = {{STDIN_FILENO, POLLIN, 0}, {ConnectionNumber(display), POLLIN, 0}};
      loop->wait(own, next);
      if (own[0].revents != 0) readOrders(take);
      if (Clock::now() < next) continue;
      next = Clock::now() + TICK;
      tick();
    }
    view->removed();
    XDestroyWindow(display, top);
    XSync(display, False);
  }

  Result resize(ViewRect size) {
    fix(size);
    XResizeWindow(display, top, size.width(), size.height());
    XResizeWindow(display, child, size.width(), size.height());
    XSync(display, False);
    return view->onSize(&size);
  }

 private:
  Atom atom(const char* name) { return XInternAtom(display, name, False); }

  /** What stands in a property of a window. */
  std::vector<unsigned long> numbersOf(Window window, const char* property) {
    Atom type = 0;
    int bits = 0;
    unsigned long count = 0, left = 0;
    unsigned char* found = nullptr;
    XGetWindowProperty(display, window, atom(property), 0, 4096, False, AnyPropertyType, &type, &bits, &count, &left,
                       &found);
    const auto* numbers = reinterpret_cast<unsigned long*>(found);
    std::vector<unsigned long> result;
    if (numbers && bits == 32) result.assign(numbers, numbers + count);
    if (found) XFree(found);
    return result;
  }

  /** 0 when the desktop doesn't tell. */
  Window windowOf(unsigned long processId) {
    for (Window window : numbersOf(DefaultRootWindow(display), "_NET_CLIENT_LIST")) {
      const auto owner = numbersOf(window, "_NET_WM_PID");
      if (!owner.empty() && owner.front() == processId) return window;
    }
    return 0;
  }

  /** Most plug-ins have one size. */
  void fix(const ViewRect& size) {
    width = size.width();
    height = size.height();
    XSizeHints hints = {};
    if (view->canResize() != OK) {
      hints.flags = PMinSize | PMaxSize;
      hints.min_width = hints.max_width = width;
      hints.min_height = hints.max_height = height;
    }
    XSetWMNormalHints(display, top, &hints);
  }

  void handle(const XEvent& event) {
    if (event.type == ClientMessage && static_cast<Atom>(event.xclient.data.l[0]) == closeWish) isClosed = true;
    if (event.type == FocusIn || event.type == FocusOut) view->onFocus(event.type == FocusIn);
    if (event.type == CreateNotify && event.xcreatewindow.parent == child) embed(event.xcreatewindow.window);
    if (event.type != ConfigureNotify || event.xconfigure.window != top) return;
    const auto& now = event.xconfigure;
    if (now.width == width && now.height == height) return;
    ViewRect size = {0, 0, now.width, now.height};
    view->checkSizeConstraint(&size);
    resize(size);
  }

  /** Tells the plug-in's own window that it lies in another one, is active and has the keyboard. */
  void embed(Window window) {
    for (long what : {0, 1, 4}) {
      XEvent event = {};
      event.xclient.type = ClientMessage;
      event.xclient.window = window;
      event.xclient.message_type = atom("_XEMBED");
      event.xclient.format = 32;
      event.xclient.data.l[0] = CurrentTime;
      event.xclient.data.l[1] = what;
      event.xclient.data.l[3] = static_cast<long>(child);
      XSendEvent(display, window, False, NoEventMask, &event);
    }
    XMapWindow(display, window);
  }

  /** Its end means that the program has ended. */
  void readOrders(const std::function<void(const std::string&)>& take) {
    char bytes[65536];
    const ssize_t count = read(STDIN_FILENO, bytes, sizeof(bytes));
    if (count <= 0) isClosed = true;
    for (ssize_t i = 0; i < count; i += 1) {
      if (bytes[i] != '\n') {
        order += bytes[i];
        continue;
      }
      if (order == "close") isClosed = true;
      else if (order == "front") comeToFront();
      else take(order);
      order.clear();
    }
  }

  void comeToFront() {
    XMapRaised(display, top);
    XEvent event = {};
    event.xclient.type = ClientMessage;
    event.xclient.window = top;
    event.xclient.message_type = atom("_NET_ACTIVE_WINDOW");
    event.xclient.format = 32;
    // Asked for by the user.
    event.xclient.data.l[0] = 2;
    XSendEvent(display, DefaultRootWindow(display), False, SubstructureRedirectMask | SubstructureNotifyMask, &event);
    XFlush(display);
  }

  Display* const display;
  Atom closeWish = display ? atom("WM_DELETE_WINDOW") : 0;
  Ref<Loop> loop{new Loop};
  Ref<Frame> frame{new Frame(*this, loop.get())};
  PlugView* view = nullptr;
  Window top = 0, child = 0;
  int width = 0, height = 0;
  std::string order;
  bool isClosed = false;
};

Result Frame::resizeView(PlugView*, ViewRect* size) { return window.resize(*size); }

}  // namespace

std::unique_ptr<EditorWindow> EditorWindow::make() { return std::make_unique<X11Window>(); }

#endif
