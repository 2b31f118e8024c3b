// Names that strangers chose, as atoms: of fonts, subtypes and keys in a document, and of what scripts make up.
//
// An atom stays for the whole run, and there are only so many. The last of them are for the viewer's own words.
#pragma once

#include <string_view>

#include "host/api/HostTypes.h"

namespace viewer {

HSAtom atomOfStranger(std::string_view name);  // kNoAtom for a new one that finds no room

}  // namespace viewer
