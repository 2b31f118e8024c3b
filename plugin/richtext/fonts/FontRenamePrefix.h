// Fonts that may be shown but not written with keep their place in a document under another name: the old one behind
// six letters and a hyphen ("QKCFMT-Arial"). Subsets of fonts have such names too, with a plus sign.
//
// Nothing in Marqel calls these but richtext/flow.
#pragma once

#include <string>
#include <string_view>

#include "host/api/HostTypes.h"

std::string FontMakeRenamePrefix();                     // another one each time
bool FontWasRenamed(HSAtom name, std::string& prefix);  // leaves the prefix as it is when there is none in the name

HSAtom FontNameAddPrefix(HSAtom name, std::string_view prefix);
HSAtom RemovePrefix(HSAtom name, std::string_view prefix);  // kNoAtom for a name without it

// These change all names in the font's dictionary and its descriptor. Composite fonts and fonts without a descriptor
// stay as they are: false.
bool AddRenamePrefixToFont(MoxObj font, std::string_view prefix);
bool RemoveRenamePrefixFromFont(MoxObj font, std::string_view prefix);
