// Fills the tables of host/core. Each area of the host has one such function; startHost() calls them all.
#pragma once

#include <string_view>

#include "host/api/HostTypes.h"

namespace viewer {

void provideCoreTable();

// Atoms, for the host's own code.
HSAtom atom(std::string_view text);
const char* atomText(HSAtom atom);

}  // namespace viewer
