#include "hostObjects.h"

#include <algorithm>
#include <map>

using namespace vst;

Result MemoryStream::read(void* target, int32_t count, int32_t* done) {
  if (count < 0) return BAD_ARGUMENT;
  const int64_t left = std::max<int64_t>(0, static_cast<int64_t>(bytes.size()) - position);
  const auto taken = static_cast<int32_t>(std::min<int64_t>(count, left));
  if (taken > 0) std::memcpy(target, bytes.data() + position, taken);
  position += taken;
  if (done) *done = taken;
  return OK;
}

Result MemoryStream::write(void* source, int32_t count, int32_t* done) {
  if (count < 0) return BAD_ARGUMENT;
  if (position + count > static_cast<int64_t>(bytes.size())) bytes.resize(position + count);
  if (count > 0) std::memcpy(bytes.data() + position, source, count);
  position += count;
  if (done) *done = count;
  return OK;
}

Result MemoryStream::seek(int64_t offset, int32_t from, int64_t* place) {
  const int64_t size = static_cast<int64_t>(bytes.size());
  const int64_t wanted = offset + (from == HERE ? position : from == END ? size : 0);
  if (wanted < 0) return BAD_ARGUMENT;
  position = wanted;
  return place ? tell(place) : OK;
}

Result MemoryStream::tell(int64_t* place) {
  *place = position;
  return OK;
}

Result ParamQueue::getPoint(int32_t index, int32_t& sampleOffset, double& value) {
  if (index < 0 || index >= getPointCount()) return BAD_ARGUMENT;
  sampleOffset = points[index].sampleOffset;
  value = points[index].value;
  return OK;
}

Result ParamQueue::addPoint(int32_t sampleOffset, double value, int32_t& index) {
  index = getPointCount();
  points.push_back({sampleOffset, value});
  return OK;
}

void ParamChanges::set(uint32_t parameterId, double value) {
  int32_t index = 0;
  addParameterData(parameterId, index)->addPoint(0, value, index);
}

ParamValueQueue* ParamChanges::getParameterData(int32_t index) {
  return index >= 0 && index < getParameterCount() ? queues[index].get() : nullptr;
}

ParamValueQueue* ParamChanges::addParameterData(const uint32_t& parameterId, int32_t& index) {
  for (index = 0; index < getParameterCount(); index += 1) {
    if (queues[index]->getParameterId() == parameterId) return queues[index].get();
  }
  queues.emplace_back(new ParamQueue(parameterId));
  return queues.back().get();
}

namespace {

/** Values by name, which the two halves of a plug-in send each other. */
class Attributes : public Object<AttributeList> {
 public:
  Result VST_CALL setInt(const char* key, int64_t value) override { return put(ints, key, value); }
  Result VST_CALL getInt(const char* key, int64_t& value) override { return take(ints, key, value); }
  Result VST_CALL setFloat(const char* key, double value) override { return put(floats, key, value); }
  Result VST_CALL getFloat(const char* key, double& value) override { return take(floats, key, value); }
  Result VST_CALL setString(const char* key, const char16_t* value) override {
    return put(strings, key, std::u16string(value));
  }
  Result VST_CALL getString(const char* key, char16_t* value, uint32_t byteCount) override {
    std::u16string text;
    const size_t room = byteCount / sizeof(char16_t);
    if (room == 0 || take(strings, key, text) != OK) return NO;
    value[text.copy(value, room - 1)] = 0;
    return OK;
  }
  Result VST_CALL setBinary(const char* key, const void* value, uint32_t byteCount) override {
    const auto* bytes = static_cast<const uint8_t*>(value);
    return put(binaries, key, Bytes(bytes, bytes + byteCount));
  }
  Result VST_CALL getBinary(const char* key, const void*& value, uint32_t& byteCount) override {
    const auto found = binaries.find(key);
    if (found == binaries.end()) return NO;
    value = found->second.data();
    byteCount = static_cast<uint32_t>(found->second.size());
    return OK;
  }

 private:
  template <class Value>
  static Result put(std::map<std::string, Value>& values, const char* key, Value value) {
    values[key] = std::move(value);
    return OK;
  }
  template <class Value>
  static Result take(const std::map<std::string, Value>& values, const char* key, Value& value) {
    const auto found = values.find(key);
    if (found == values.end()) return NO;
    value = found->second;
    return OK;
  }

  std::map<std::string, int64_t> ints;
  std::map<std::string, double> floats;
  std::map<std::string, std::u16string> strings;
  std::map<std::string, Bytes> binaries;
};

class HostMessage : public Object<Message> {
 public:
  const char* VST_CALL getMessageID() override { return name.c_str(); }
  void VST_CALL setMessageID(const char* id) override { name = id ? id : ""; }
  AttributeList* VST_CALL getAttributes() override { return attributes.get(); }

 private:
  std::string name;
  Ref<Attributes> attributes{new Attributes};
};

class HostContext : public Object<HostApplication, PlugInterfaceSupport> {
 public:
  RunLoop* runLoop = nullptr;

  Result VST_CALL queryInterface(const uint8_t* id, void** found) override {
    if (runLoop && isId(id, RunLoop::ID)) return runLoop->queryInterface(id, found);
    return Object::queryInterface(id, found);
  }

  Result VST_CALL getName(char16_t* name) override {
    constexpr char16_t NAME[] = u"Sorvane";
    std::memcpy(name, NAME, sizeof(NAME));
    return OK;
  }

  Result VST_CALL createInstance(const uint8_t* classId, const uint8_t*, void** made) override {
    *made = nullptr;
    if (isId(classId, Message::ID)) *made = static_cast<Message*>(new HostMessage);
    if (isId(classId, AttributeList::ID)) *made = static_cast<AttributeList*>(new Attributes);
    return *made ? OK : NO_INTERFACE;
  }

  Result VST_CALL isPlugInterfaceSupported(const uint8_t* id) override {
    const Id known[] = {Component::ID, AudioProcessor::ID, EditController::ID, ConnectionPoint::ID, PlugView::ID};
    return std::any_of(std::begin(known), std::end(known), [&](const Id& one) { return isId(id, one); }) ? OK
                                                                                                         : NO;
  }
};

/** Never destroyed: plug-ins may keep it to the end. */
HostContext* const context = new HostContext;

}  // namespace

Unknown* hostContext() { return static_cast<HostApplication*>(context); }

void offerRunLoop(RunLoop* loop) { context->runLoop = loop; }
