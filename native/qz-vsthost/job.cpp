#include "job.h"

#include <algorithm>
#include <filesystem>
#include <fstream>
#include <functional>
#include <stdexcept>

namespace {

constexpr char DIGITS[] = "ABCDEFGHIJKLMNOPQRSTUVWXYZabcdefghijklmnopqrstuvwxyz0123456789+/";

void readLines(const std::string& path, const std::function<void(const std::string&, const std::string&)>& take) {
  std::ifstream file(std::filesystem::u8path(path));
  if (!file) throw std::runtime_error("Could not read the job " + path);
  for (std::string line; std::getline(file, line);) {
    const size_t equals = line.find('=');
    if (equals != std::string::npos) take(line.substr(0, equals), line.substr(equals + 1));
  }
}

/** Only the last three bars divide: a path may hold others. */
PluginChoice readPlugin(std::string value) {
  std::string fields[3];
  for (int i = 2; i >= 0; i -= 1) {
    const size_t bar = value.rfind('|');
    if (bar == std::string::npos) throw std::runtime_error("The job names a plug-in without its class or states.");
    fields[i] = value.substr(bar + 1);
    value.resize(bar);
  }
  return {value, fields[0], decodeState(fields[1]), decodeState(fields[2])};
}

}  // namespace

RenderJob readRenderJob(const std::string& path) {
  RenderJob job;
  readLines(path, [&](const std::string& key, const std::string& value) {
    if (key == "input") job.input = value;
    if (key == "output") job.output = value;
    if (key == "block") job.block = std::stoi(value);
    if (key == "plugin") job.plugins.push_back(readPlugin(value));
  });
  return job;
}

EditJob readEditJob(const std::string& path) {
  EditJob job;
  readLines(path, [&](const std::string& key, const std::string& value) {
    if (key == "module") job.plugin.modulePath = value;
    if (key == "classId") job.plugin.classId = value;
    if (key == "component") job.plugin.component = decodeState(value);
    if (key == "controller") job.plugin.controller = decodeState(value);
    if (key == "title") job.title = value;
    if (key == "owner") job.owner = std::stoul(value);
  });
  return job;
}

std::string encodeState(const Bytes& state) {
  if (state.empty()) return "-";
  std::string text;
  for (size_t i = 0; i < state.size(); i += 3) {
    const size_t count = std::min<size_t>(3, state.size() - i);
    uint32_t bits = 0;
    for (size_t k = 0; k < 3; k += 1) bits = bits << 8 | (k < count ? state[i + k] : 0);
    for (size_t k = 0; k < 4; k += 1) text += k <= count ? DIGITS[bits >> (18 - 6 * k) & 63] : '=';
  }
  return text;
}

Bytes decodeState(const std::string& text) {
  Bytes bytes;
  if (text == "-") return bytes;
  uint32_t bits = 0;
  int count = 0;
  for (char digit : text) {
    const char* found = digit ? std::char_traits<char>::find(DIGITS, 64, digit) : nullptr;
    if (!found) break;
    bits = bits << 6 | static_cast<uint32_t>(found - DIGITS);
    count += 6;
    if (count >= 8) bytes.push_back(static_cast<uint8_t>(bits >> (count -= 8)));
  }
  return bytes;
}
