// Counted references, and the base of all objects that this host hands to plug-ins.
#pragma once

#include <atomic>
#include <cstring>
#include <utility>

#include "vst3.h"

/** Holds one reference for as long as it lives. */
template <class T>
class Ref {
 public:
  Ref() = default;
  /** Takes over a reference that somebody has counted already. */
  explicit Ref(T* counted) : object(counted) {}
  Ref(Ref&& other) noexcept : object(std::exchange(other.object, nullptr)) {}
  Ref& operator=(Ref&& other) noexcept {
    std::swap(object, other.object);
    return *this;
  }
  ~Ref() {
    if (object) object->release();
  }

  T* get() const { return object; }
  T* operator->() const { return object; }
  explicit operator bool() const { return object != nullptr; }

 private:
  T* object = nullptr;
};

/** The same object under another interface, if it has that. */
template <class T>
Ref<T> query(vst::Unknown* object) {
  void* found = nullptr;
  if (!object || object->queryInterface(T::ID.data(), &found) != vst::OK) return {};
  return Ref<T>(static_cast<T*>(found));
}

template <class First, class... Others>
class Object : public First, public Others... {
 public:
  vst::Result VST_CALL queryInterface(const uint8_t* id, void** found) override {
    *found = find<First, Others...>(id);
    if (!*found && isId(id, vst::Unknown::ID)) *found = static_cast<First*>(this);
    if (!*found) return vst::NO_INTERFACE;
    addRef();
    return vst::OK;
  }
  uint32_t VST_CALL addRef() override { return ++references; }
  uint32_t VST_CALL release() override {
    const uint32_t left = --references;
    if (left == 0) delete this;
    return left;
  }

 protected:
  virtual ~Object() = default;

  static bool isId(const uint8_t* id, const vst::Id& wanted) {
    return std::memcmp(id, wanted.data(), wanted.size()) == 0;
  }

 private:
  template <class One, class... Rest>
  void* find(const uint8_t* id) {
    if (isId(id, One::ID)) return static_cast<One*>(this);
    if constexpr (sizeof...(Rest) > 0) return find<Rest...>(id);
    return nullptr;
  }

  std::atomic<uint32_t> references{1};
};
