// Loads plug-ins and leads them through their life, from the entry point to the unmapping.
//
// The viewer loads all plug-ins, starts them together and ends them together:
//   loadPlugin("libmarqel.so");  startPlugins();  ...  announceQuit();  close the documents;  endPlugins();
// Whatever a plug-in does wrong ends here: it stays inactive, the viewer goes on.
#pragma once

#include <filesystem>

#include "host/api/Handshake.h"

namespace viewer {

// Maps the library and takes the plug-in's call-backs. Answers false, after a line on standard error, when there is no
// such plug-in or it refuses this viewer.
bool loadPlugin(const std::filesystem::path& library);
// Does the same for a plug-in that is linked into this program.
bool loadLinkedPlugin(PluginMainProcedure* entryPoint);

// Lets all plug-ins export their tables, then import what they need, then initialise; last, the
// notifications that the interface is ready. True when every plug-in is active.
bool startPlugins();

// Call this once quitting can no longer be cancelled, before the documents close.
void announceQuit();
// Call this after the documents closed. Every plug-in that was loaded unloads, active or not.
void endPlugins();

// Answers the module that holds the plug-in's resources; null for one that is not loaded.
void* moduleOf(HSExtension extension);

// Answers what an active plug-in exports under that name, or null.
void* findInPlugins(const char* name);

// Fills the operations that tell plug-ins of one another, and those that read their resources and texts.
void providePluginServices();

}  // namespace viewer
