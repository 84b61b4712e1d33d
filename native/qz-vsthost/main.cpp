// Runs audio plug-ins for Sorvane, a job a process, so that one that fails takes nothing else with it.

#include <exception>
#include <string>

#include "jobs.h"
#include "report.h"

#ifdef _WIN32
#include <windows.h>

#include <filesystem>
#endif

#if defined(__x86_64__) || defined(_M_X64)
#include <xmmintrin.h>
#endif

namespace {

/** In UTF-8, which Windows gives only to those who ask. */
std::string argument(char** arguments, int index) {
#ifdef _WIN32
  int count = 0;
  return std::filesystem::path(CommandLineToArgvW(GetCommandLineW(), &count)[index]).u8string();
#else
  return arguments[index];
#endif
}

/** Values next to zero, as in the end of an echo, would take the processor a hundred times as long. */
void treatTinyAsZero() {
#if defined(__x86_64__) || defined(_M_X64)
  _mm_setcsr(_mm_getcsr() | 0x8040);
#endif
}

}  // namespace

int main(int count, char** arguments) {
  startReporting();
  treatTinyAsZero();
  const std::string verb = count == 3 ? arguments[1] : "";
  const std::string path = count == 3 ? argument(arguments, 2) : "";
  try {
    if (verb == "scan") scan(path);
    if (verb == "render") render(path);
    if (verb == "edit") edit(path);
  } catch (const std::exception& error) {
    fail(error.what());
  }
  fail("Usage: qz-vsthost scan <module>, render <job> or edit <job>");
}
