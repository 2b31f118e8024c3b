// Fills the tables of host/core. Each area of the host has one such function; startHost() calls them all.
#pragma once

#include <string_view>

#include "host/api/HostTypes.h"

namespace viewer {

void provideCoreTable();

// These fill all the rest of host/core, once the tables exist: one function for each subject.
void provideCoreServices();
void provideHeap();
void provideErrorTexts();
void provideFixedNumbers();
void provideStreams();
void provideFiles();
void provideFileNames();
void provideTexts();
void provideEncodings();
void provideCabinets();
void provideDates();
void provideUniqueIds();
void provideTablesOfPlugins();
void provideReplacedOperations();
void providePreferences();
void provideSpecialFolders();

// Answers the atom of a text, for the host's own code.
HSAtom atom(std::string_view text);
const char* atomText(HSAtom atom);

}  // namespace viewer
