// The built-in pictures, by the names of their files.
#pragma once

#include <string_view>

#include "host/api/HostTypes.h"

// The bytes of a picture ("A_TypeWriter_Lg_N.png") or of an icon bundle ("A_NoteToolDyn_Sm_N.bundle");
// empty for any other name. They stay where they are as long as the plug-in is loaded.
std::string_view mdGetDataFromName(std::string_view name);

// A new stream over them, or null. Whoever gets it closes it.
HSStream mdGetIconDataFromName(std::string_view name);
HSStream mdGetIconDrawingFromName(std::string_view name);  // what the picture was made from, as SVG
