// The files that say what to do, and the Base64 in which states are written.
#pragma once

#include <string>
#include <vector>

#include "hostObjects.h"

struct PluginChoice {
  std::string modulePath;
  std::string classId;
  Bytes component, controller;
};

struct RenderJob {
  std::string input, output;
  int block = 1024;
  std::vector<PluginChoice> plugins;
};

struct EditJob {
  PluginChoice plugin;
  std::string title;
};

RenderJob readRenderJob(const std::string& path);
EditJob readEditJob(const std::string& path);

/** "-" stands for none. */
std::string encodeState(const Bytes& state);
