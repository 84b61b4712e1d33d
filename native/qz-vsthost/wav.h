// Stereo sound of 32-bit floating-point samples, the one kind that is exchanged with this host.
#pragma once

#include <cstdint>
#include <cstdio>
#include <string>

class WavReader {
 public:
  explicit WavReader(const std::string& path);
  int64_t frames() const { return frameCount; }
  /** Silence follows its end. */
  void read(float* left, float* right, int count);

 private:
  std::FILE* file;
  int64_t frameCount = 0;
};

class WavWriter {
 public:
  WavWriter(const std::string& path, int64_t frames);
  void write(const float* left, const float* right, int count);
  void close();

 private:
  std::FILE* file;
};
