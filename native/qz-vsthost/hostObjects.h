// The objects through which plug-ins read and write their states, get parameter changes and ask about the host.
#pragma once

#include <deque>
#include <string>
#include <vector>

#include "objects.h"

using Bytes = std::vector<uint8_t>;

class MemoryStream : public Object<vst::Stream> {
 public:
  explicit MemoryStream(Bytes content = {}) : bytes(std::move(content)) {}
  const Bytes& content() const { return bytes; }

  vst::Result VST_CALL read(void* target, int32_t count, int32_t* done) override;
  vst::Result VST_CALL write(void* source, int32_t count, int32_t* done) override;
  vst::Result VST_CALL seek(int64_t offset, int32_t from, int64_t* place) override;
  vst::Result VST_CALL tell(int64_t* place) override;

 private:
  Bytes bytes;
  int64_t position = 0;
};

class ParamQueue : public Object<vst::ParamValueQueue> {
 public:
  explicit ParamQueue(uint32_t parameterId) : parameterId(parameterId) {}

  uint32_t VST_CALL getParameterId() override { return parameterId; }
  int32_t VST_CALL getPointCount() override { return static_cast<int32_t>(points.size()); }
  vst::Result VST_CALL getPoint(int32_t index, int32_t& sampleOffset, double& value) override;
  vst::Result VST_CALL addPoint(int32_t sampleOffset, double value, int32_t& index) override;

 private:
  struct Point {
    int32_t sampleOffset;
    double value;
  };
  const uint32_t parameterId;
  std::vector<Point> points;
};

class ParamChanges : public Object<vst::ParameterChanges> {
 public:
  /** From the start of the next block. */
  void set(uint32_t parameterId, double value);
  void clear() { queues.clear(); }

  int32_t VST_CALL getParameterCount() override { return static_cast<int32_t>(queues.size()); }
  vst::ParamValueQueue* VST_CALL getParameterData(int32_t index) override;
  vst::ParamValueQueue* VST_CALL addParameterData(const uint32_t& parameterId, int32_t& index) override;

 private:
  std::vector<Ref<ParamQueue>> queues;
};

class NoEvents : public Object<vst::EventList> {
 public:
  int32_t VST_CALL getEventCount() override { return 0; }
  vst::Result VST_CALL getEvent(int32_t, void*) override { return vst::BAD_ARGUMENT; }
  vst::Result VST_CALL addEvent(void*) override { return vst::OK; }
};

/** Without a window nobody turns a knob. */
class QuietHandler : public Object<vst::ComponentHandler> {
 public:
  vst::Result VST_CALL beginEdit(uint32_t) override { return vst::OK; }
  vst::Result VST_CALL performEdit(uint32_t, double) override { return vst::OK; }
  vst::Result VST_CALL endEdit(uint32_t) override { return vst::OK; }
  vst::Result VST_CALL restartComponent(int32_t) override { return vst::OK; }
};

/** What plug-ins are told about the program that runs them. Under Linux it leads to the event loop, too. */
vst::Unknown* hostContext();
void offerRunLoop(vst::RunLoop* loop);
