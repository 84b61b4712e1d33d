// A .vst3 module: a shared library, mostly in a bundle folder, with any number of plug-ins.
#pragma once

#include <string>
#include <vector>

#include "objects.h"

struct PluginClass {
  std::string id, name, vendor, version, category;
};

class Module {
 public:
  /** Fails with a text for the user. It is never unloaded: what its plug-ins have started may still run. */
  explicit Module(const std::string& path);

  std::vector<PluginClass> effects();

  template <class T>
  Ref<T> create(const uint8_t* classId) {
    void* made = nullptr;
    if (factory->createInstance(classId, T::ID.data(), &made) != vst::OK) return {};
    return Ref<T>(static_cast<T*>(made));
  }

 private:
  Ref<vst::PluginFactory> factory;
};

/** The class id as this host prints it, in 32 hexadecimal digits. */
std::string writeId(const uint8_t* classId);
vst::Id readId(const std::string& text);
