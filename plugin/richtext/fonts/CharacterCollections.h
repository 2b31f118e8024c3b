// Chinese, Japanese and Korean text needs character maps and fonts that are installed on their own. Which belong
// together, and how people learn that they are missing.
#pragma once

#include <cstdint>
#include <string_view>

#include "host/api/HostTypes.h"
#include "plugin/core/CLazyAtom.h"

struct CharacterCollection {
  int32_t script;             // HSScript
  std::string_view ordering;  // how its name begins: "Japan" of "Japan1"
  const CLazyAtom& characterMap;
  const CLazyAtom& builtInFont;  // that stands for all text of the script
  int32_t missingError;          // what a new font raises when the files are not installed
};

const CharacterCollection* CollectionOfScript(int32_t script);  // null for other scripts, and so on
const CharacterCollection* CollectionOfOrdering(HSAtom ordering);

bool IsMissingCollection(int32_t error);
// Tells the user, who may be reading that document, which files are missing.
void ReportMissingCollection(int32_t error, MoxDoc document);
