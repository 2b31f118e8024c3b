// The plug-in's texts by number, in the forms in which dialogs and menus ask for them.
#pragma once

#include <string>

#include "plugin/platform/unix/ZStrings.h"
#include "resources/StrIDS.h"

inline std::string mdGetString(StrIDS id) { return miGetZString(id); }

// The text for a button, without the "&" before the access key: "&Select" is "Select". A pair "&&" stays.
std::string mdGetButtonString(StrIDS id);
