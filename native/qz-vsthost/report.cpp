#include "report.h"

#include <csignal>
#include <cstdio>
#include <cstdlib>
#include <cstring>

#ifdef _WIN32
#include <io.h>
#include <windows.h>
#define dup _dup
#define dup2 _dup2
#define write _write
#else
#include <unistd.h>
#endif

namespace {

enum ExitCode { FAILED = 1, CRASHED = 3, HUNG = 4, ENDED = 5 };
constexpr int ANSWER_LIMIT_SEC = 60;
constexpr int OUTPUT = 1, ERRORS = 2;

int answers = OUTPUT;
char plugin[256] = "The plug-in";

void put(int file, const char* text, size_t length) {
  while (length > 0) {
    const auto written = write(file, text, static_cast<unsigned>(length));
    if (written <= 0) return;
    text += written;
    length -= written;
  }
}

/** Does nothing that isn't allowed after a crash. */
[[noreturn]] void endWith(const char* what, int exitCode) {
  for (const char* part : {"\nERROR ", const_cast<const char*>(plugin), what, "\n"}) {
    put(ERRORS, part, std::strlen(part));
  }
  _exit(exitCode);
}

[[noreturn]] void onCrash(int) { endWith(" crashed.", CRASHED); }
void onExit() { endWith(" ended the plug-in host.", ENDED); }

#ifdef _WIN32
HANDLE hangTimer = nullptr;

void CALLBACK onHang(void*, BOOLEAN) { endWith(" stopped answering.", HUNG); }

void limitAnswer(int seconds) {
  if (hangTimer) DeleteTimerQueueTimer(nullptr, hangTimer, nullptr);
  hangTimer = nullptr;
  if (seconds > 0) CreateTimerQueueTimer(&hangTimer, nullptr, onHang, nullptr, seconds * 1000, 0, WT_EXECUTEONLYONCE);
}

LONG WINAPI onException(EXCEPTION_POINTERS*) { onCrash(0); }

void catchCrashes() {
  SetErrorMode(SEM_FAILCRITICALERRORS | SEM_NOGPFAULTERRORBOX);
  SetUnhandledExceptionFilter(onException);
  std::signal(SIGABRT, onCrash);
}
#else
void onHang(int) { endWith(" stopped answering.", HUNG); }

void limitAnswer(int seconds) { alarm(seconds); }

/** On a stack of its own: the usual one may be what has run out. */
void handle(int signal, void (*handler)(int)) {
  struct sigaction action = {};
  action.sa_handler = handler;
  action.sa_flags = SA_ONSTACK;
  sigaction(signal, &action, nullptr);
}

void catchCrashes() {
  static char stack[64 * 1024];
  stack_t spare = {};
  spare.ss_sp = stack;
  spare.ss_size = sizeof(stack);
  sigaltstack(&spare, nullptr);
  for (int signal : {SIGSEGV, SIGBUS, SIGFPE, SIGILL, SIGABRT}) handle(signal, onCrash);
  handle(SIGALRM, onHang);
}
#endif

}  // namespace

void startReporting() {
  answers = dup(OUTPUT);
  dup2(ERRORS, OUTPUT);
  catchCrashes();
  std::atexit(onExit);
}

void watchPlugin(const std::string& name) {
  std::snprintf(plugin, sizeof(plugin), "%s", name.c_str());
  limitAnswer(ANSWER_LIMIT_SEC);
}

void stopWatching() { limitAnswer(0); }

void answer(const std::string& line) { put(answers, (line + "\n").c_str(), line.size() + 1); }

void finish() {
  std::fflush(nullptr);
  _exit(0);
}

void fail(const std::string& why) {
  const std::string line = "\nERROR " + why + "\n";
  put(ERRORS, line.c_str(), line.size());
  _exit(FAILED);
}
