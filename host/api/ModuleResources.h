// The procedures that a module exports so that its built-in resources can be read through its handle alone: by the
// host's dialogs and strings, by the plug-in itself, and from a language library just the same.
//
// Kinds: "PNGI" a picture, "BNDL" the pictures of one icon behind one another (normal, disabled,
// hot), "Plyt" a dialog layout, "ZDCT" a string dictionary. Ids are unique within a kind; those of
// pictures and icons are made from their file names.
#pragma once

#include <cstdint>
#include <string_view>

using HSResource = const struct HSResourceRec*;

// A visitor that answers 0 ends the enumeration, whose answer is 1 then; else it is the visitor's last.
using ResourceVisitor = int32_t(void* module, const char* kind, uint32_t id, void* clientData);

extern "C" {
// Finds the first resource of that id; a null kind or name means any. Case does not count.
using LocalFindResource = HSResource(void* module, uint32_t id, const char* kind, const char* name);
// Answers the name of the exported data object that holds the bytes, with one zero byte behind them.
using LocalLoadResource = const char*(void* module, HSResource resource);
using LocalSizeOfResource = uint32_t(void* module, HSResource resource);
// Unlike LocalFindResource, this distinguishes capitals in the kind.
using EnumResourcesInType = int32_t(void* module, const char* kind, ResourceVisitor* visit, void* clientData);
}

inline constexpr const char* kFindResourceName = "_localFindResource";
inline constexpr const char* kLoadResourceName = "_localLoadResource";
inline constexpr const char* kSizeOfResourceName = "_localSizeOfResource";
inline constexpr const char* kEnumResourcesName = "_enumResourcesInType";

// The id of a picture or icon, from its file name with the extension.
constexpr uint32_t resourceIdOfName(std::string_view fileName) {
  uint32_t id = 0;
  for (char character : fileName) id = id * 31 + uint32_t(int32_t(static_cast<signed char>(character)));
  return id;
}
