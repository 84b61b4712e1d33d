#include "module.h"

#include <algorithm>
#include <cstdio>
#include <filesystem>
#include <stdexcept>

#include "hostObjects.h"
#include "report.h"

#if defined(_WIN32)
#include <windows.h>
#elif defined(__APPLE__)
#include <CoreFoundation/CoreFoundation.h>
#else
#include <dlfcn.h>
#include <sys/utsname.h>
#endif

namespace fs = std::filesystem;
using namespace vst;

namespace {

using GetFactory = PluginFactory*(VST_CALL*)();

#if defined(_WIN32)

GetFactory load(const fs::path& path) {
  const fs::path file = fs::is_directory(path) ? path / "Contents" / "x86_64-win" / path.filename() : path;
  HMODULE library = LoadLibraryExW(file.c_str(), nullptr, LOAD_WITH_ALTERED_SEARCH_PATH);
  if (!library) throw std::runtime_error("Windows could not load it (error " + std::to_string(GetLastError()) + ").");
  const auto find = [&](const char* name) { return reinterpret_cast<void*>(GetProcAddress(library, name)); };
  if (auto* enter = reinterpret_cast<bool(VST_CALL*)()>(find("InitDll")); enter && !enter()) return nullptr;
  return reinterpret_cast<GetFactory>(find("GetPluginFactory"));
}

#elif defined(__APPLE__)

GetFactory load(const fs::path& path) {
  const std::string text = path.string();
  CFURLRef url = CFURLCreateFromFileSystemRepresentation(
      nullptr, reinterpret_cast<const UInt8*>(text.data()), static_cast<CFIndex>(text.size()), true);
  CFBundleRef bundle = CFBundleCreate(nullptr, url);
  if (!bundle || !CFBundleLoadExecutable(bundle)) throw std::runtime_error("macOS could not load it.");
  const auto find = [&](CFStringRef name) { return CFBundleGetFunctionPointerForName(bundle, name); };
  auto* enter = reinterpret_cast<bool (*)(CFBundleRef)>(find(CFSTR("bundleEntry")));
  if (enter && !enter(bundle)) return nullptr;
  return reinterpret_cast<GetFactory>(find(CFSTR("GetPluginFactory")));
}

#else

/** Mostly named like its bundle, but some were renamed. */
fs::path libraryIn(const fs::path& bundle) {
  utsname system = {};
  uname(&system);
  const fs::path folder = bundle / "Contents" / (std::string(system.machine) + "-linux");
  const fs::path usual = folder / bundle.stem().concat(".so");
  if (fs::exists(usual)) return usual;
  std::error_code none;
  for (const auto& entry : fs::directory_iterator(folder, none)) {
    if (entry.path().extension() == ".so") return entry.path();
  }
  throw std::runtime_error("It has no " + folder.filename().string() + " version.");
}

GetFactory load(const fs::path& path) {
  const fs::path file = fs::is_directory(path) ? libraryIn(path) : path;
  void* library = dlopen(file.c_str(), RTLD_LAZY | RTLD_LOCAL);
  if (!library) throw std::runtime_error(dlerror());
  auto* enter = reinterpret_cast<bool (*)(void*)>(dlsym(library, "ModuleEntry"));
  if (enter && !enter(library)) return nullptr;
  return reinterpret_cast<GetFactory>(dlsym(library, "GetPluginFactory"));
}

#endif

/** Texts of fixed length may lack their end. */
template <size_t SIZE>
std::string textOf(const char (&chars)[SIZE]) {
  return std::string(chars, std::find(chars, chars + SIZE, '\0'));
}

bool isEffect(const ClassInfo& info, const std::string& category) {
  if (textOf(info.category) != "Audio Module Class") return false;
  const auto has = [&](const char* word) { return category.find(word) != std::string::npos; };
  return has("Fx") || !has("Instrument");
}

}  // namespace

Module::Module(const std::string& path) {
  watchPlugin(fs::u8path(path).filename().u8string());
  const GetFactory getFactory = load(fs::u8path(path));
  if (getFactory) factory = Ref<PluginFactory>(getFactory());
  if (!factory) throw std::runtime_error("It offers no plug-ins.");
  if (auto factory3 = query<PluginFactory3>(factory.get())) factory3->setHostContext(hostContext());
}

std::vector<PluginClass> Module::effects() {
  std::vector<PluginClass> found;
  const auto factory2 = query<PluginFactory2>(factory.get());
  for (int32_t i = 0; i < factory->countClasses(); i += 1) {
    ClassInfo2 info = {};
    if (!factory2 || factory2->getClassInfo2(i, &info) != OK) {
      info = {};
      if (factory->getClassInfo(i, &info.base) != OK) continue;
    }
    const std::string category = textOf(info.subCategories);
    if (!isEffect(info.base, category)) continue;
    const std::string name = textOf(info.base.name);
    found.push_back({writeId(info.base.id), name, textOf(info.vendor), textOf(info.version), category});
  }
  return found;
}

std::string writeId(const uint8_t* classId) {
  std::string text;
  for (int i = 0; i < 16; i += 1) {
    char digits[3];
    std::snprintf(digits, sizeof(digits), "%02X", classId[i]);
    text += digits;
  }
  return text;
}

Id readId(const std::string& text) {
  Id id{};
  if (text.size() != 32) throw std::runtime_error("Its id is not one of this host's.");
  for (size_t i = 0; i < id.size(); i += 1) {
    id[i] = static_cast<uint8_t>(std::stoi(text.substr(2 * i, 2), nullptr, 16));
  }
  return id;
}
