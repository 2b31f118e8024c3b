// What differs from country to country.
#pragma once

#include <string>

// Always with ".", whatever the locale; mdAtof (miText.h) reads it again. The format holds one conversion of a
// real number and nothing else: "%g", "%.3f".
std::string FloatToCString(const char* format, double number);

// Where the user lives, paper is of the size "Letter". Everywhere else it is A4.
bool usesLetterPaper();
