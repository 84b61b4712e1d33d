// What this host can be asked to do. Each ends the process, or fails with a text for the user.
#pragma once

#include <string>

/** Lists the effects of a module. */
void scan(const std::string& modulePath);

/** Runs a sound through a chain of plug-ins. */
void render(const std::string& jobPath);

/** Shows a plug-in's own window and tells what the user changes in it. */
void edit(const std::string& jobPath);
