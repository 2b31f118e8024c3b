// The icons of buttons, menu items, panels and alerts, made from the built-in pictures.
//
// An icon has up to three pictures: normal, disabled, and hot while the pointer rests on it. Their
// names differ in the letter before the extension: A_TypeWriter_Lg_N.png, ..._D.png, ..._H.png. A
// name ending in ".bundle" holds all three itself.
#pragma once

#include <string>
#include <string_view>

#include "host/api/HostTypes.h"

// The icon of that name, the same one at every request; null when there is no such picture. Any of
// its three names will do.
HVIconBundle miGetIconBundle6FromName(const std::string& name);

// A new icon out of these pictures; a state whose picture is missing or has no name is left out.
// Null when there is none at all.
HVIconBundle mdCreateIconBundle6FromName(std::string_view normal, std::string_view disabled, std::string_view hot);

// A new icon that shows the overlay on top of the base. Both are of one size and have to outlive it.
HVIconBundle IconLayer(HVIconBundle base, HVIconBundle overlay);
// The same with the overlay of that name; the same icon at every request. The base itself when either is missing.
HVIconBundle layerOnIcon(HVIconBundle base, const std::string& overlayName);
