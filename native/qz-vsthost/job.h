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
  /** The process in front of whose window the plug-in's one stays. */
  unsigned long owner = 0;
};

RenderJob readRenderJob(const std::string& path);
EditJob readEditJob(const std::string& path);

/** "-" stands for none. */
std::string encodeState(const Bytes& state);
Bytes decodeState(const std::string& text);
