#include "wav.h"

#include <algorithm>
#include <cstring>
#include <filesystem>
#include <stdexcept>
#include <vector>

namespace {

constexpr int CHANNELS = 2;
constexpr int64_t FRAME_BYTES = CHANNELS * sizeof(float);
constexpr uint32_t RATE = 48000;
constexpr uint16_t FLOAT_FORMAT = 3;
/** Stands for the size of sounds too long for its field: whoever reads one goes by the file's end. */
constexpr int64_t MAX_BYTES = 0xFFFFFFFF;

struct Chunk {
  char name[4];
  uint32_t size;
};

struct Format {
  uint16_t format, channels;
  uint32_t rate, bytesPerSec;
  uint16_t frameBytes, bits;
};

std::FILE* open(const std::string& path, bool isNew) {
  const auto file = std::filesystem::u8path(path);
#ifdef _WIN32
  std::FILE* opened = _wfopen(file.c_str(), isNew ? L"wb" : L"rb");
#else
  std::FILE* opened = std::fopen(file.c_str(), isNew ? "wb" : "rb");
#endif
  if (!opened) throw std::runtime_error("Could not open " + path);
  return opened;
}

void require(bool isTrue, const char* why) {
  if (!isTrue) throw std::runtime_error(why);
}

}  // namespace

WavReader::WavReader(const std::string& path) : file(open(path, false)) {
  const auto fileBytes = static_cast<int64_t>(std::filesystem::file_size(std::filesystem::u8path(path)));
  int64_t place = 12;
  for (Chunk chunk;; place += sizeof(chunk) + chunk.size + chunk.size % 2) {
    std::fseek(file, static_cast<long>(place), SEEK_SET);
    require(std::fread(&chunk, sizeof(chunk), 1, file) == 1, "The track's sound has no samples.");
    const auto is = [&](const char* name) { return std::memcmp(chunk.name, name, 4) == 0; };
    if (is("fmt ")) {
      Format format;
      require(std::fread(&format, sizeof(format), 1, file) == 1 && format.channels == CHANNELS && format.bits == 32,
              "The track's sound is not 32-bit stereo.");
    }
    if (!is("data")) continue;
    const int64_t left = fileBytes - place - static_cast<int64_t>(sizeof(chunk));
    const bool isOpenEnded = chunk.size == 0 || chunk.size == MAX_BYTES;
    frameCount = (isOpenEnded ? left : std::min<int64_t>(left, chunk.size)) / FRAME_BYTES;
    return;
  }
}

void WavReader::read(float* left, float* right, int count) {
  std::vector<float> samples(CHANNELS * count);
  std::fread(samples.data(), FRAME_BYTES, count, file);
  for (int i = 0; i < count; i += 1) {
    left[i] = samples[2 * i];
    right[i] = samples[2 * i + 1];
  }
}

WavWriter::WavWriter(const std::string& path, int64_t frames) : file(open(path, true)) {
  const int64_t bytes = frames * FRAME_BYTES;
  const auto sized = [](const char* name, int64_t size) {
    Chunk chunk;
    std::memcpy(chunk.name, name, 4);
    chunk.size = static_cast<uint32_t>(std::min(MAX_BYTES, size));
    return chunk;
  };
  const Chunk riff = sized("RIFF", bytes + 36), format = sized("fmt ", sizeof(Format)), data = sized("data", bytes);
  const Format floats = {FLOAT_FORMAT, CHANNELS, RATE, RATE * FRAME_BYTES, FRAME_BYTES, 32};
  std::fwrite(&riff, sizeof(riff), 1, file);
  std::fwrite("WAVE", 4, 1, file);
  std::fwrite(&format, sizeof(format), 1, file);
  std::fwrite(&floats, sizeof(floats), 1, file);
  std::fwrite(&data, sizeof(data), 1, file);
}

void WavWriter::write(const float* left, const float* right, int count) {
  std::vector<float> samples(CHANNELS * count);
  for (int i = 0; i < count; i += 1) {
    samples[2 * i] = left[i];
    samples[2 * i + 1] = right[i];
  }
  std::fwrite(samples.data(), FRAME_BYTES, count, file);
}

void WavWriter::close() {
  const bool isWhole = std::ferror(file) == 0;
  require(std::fclose(file) == 0 && isWhole, "The disk is full.");
}
