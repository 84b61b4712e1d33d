#include <cstdio>

#include "jobs.h"
#include "module.h"
#include "report.h"

namespace {

std::string quoted(const std::string& text) {
  std::string json = "\"";
  for (char one : text) {
    const auto code = static_cast<unsigned char>(one);
    char escaped[7];
    if (one == '"' || one == '\\') {
      json += '\\';
      json += one;
    } else if (code < 32) {
      std::snprintf(escaped, sizeof(escaped), "\\u%04x", code);
      json += escaped;
    } else {
      json += one;
    }
  }
  return json + '"';
}

}  // namespace

void scan(const std::string& modulePath) {
  std::string list;
  for (const PluginClass& one : Module(modulePath).effects()) {
    if (!list.empty()) list += ',';
    list += "{\"classId\":" + quoted(one.id) + ",\"name\":" + quoted(one.name) + ",\"vendor\":" + quoted(one.vendor) +
            ",\"version\":" + quoted(one.version) + ",\"category\":" + quoted(one.category) + '}';
  }
  answer("{\"plugins\":[" + list + "]}");
  finish();
}
