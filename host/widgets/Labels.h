// The marks in the titles of menus and buttons: "&" stands before the access key, "&&" is an ampersand.
#pragma once

#include <string>
#include <string_view>

namespace viewer {

// Writes "Save &As..." as GTK wants it: "Save _As...".
std::string withMnemonic(std::string_view label);
std::string withoutMnemonic(std::string_view label);  // "Save As..."

}  // namespace viewer
