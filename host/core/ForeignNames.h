// Names that strangers chose, as atoms: of fonts, subtypes and keys in a document, and of what scripts make up.
//
// An atom stays for the whole run, and there are only so many. Behind what strangers can fill there is room for the
// scripts of the person in front of the screen, and behind that for the viewer's own words.
#pragma once

#include <string_view>

#include "host/api/HostTypes.h"

namespace viewer {

// Both answer kNoAtom for a new name that finds no room, or is very long.
HSAtom atomOfStranger(std::string_view name);
HSAtom atomOfPerson(std::string_view name);
HSAtom existingAtom(std::string_view name);  // kNoAtom when there is none

}  // namespace viewer
