// What the program that started this host hears of it, even when a plug-in crashes, hangs or ends the process.
#pragma once

#include <string>

/** To be called before plug-ins are loaded: however chatty they are, only answers reach the standard output then. */
void startReporting();

/** Names the plug-in that is at work, and gives it a minute until this is called again. */
void watchPlugin(const std::string& name);

/** The user may look at an editor for as long as they like. */
void stopWatching();

void answer(const std::string& line);

/** Ends the process at once: plug-ins that fail while they are taken apart must not spoil what is done. */
[[noreturn]] void finish();
[[noreturn]] void fail(const std::string& why);
