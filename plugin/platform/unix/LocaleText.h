// What differs from country to country.
#pragma once

#include <string>

// Writes the number with ".", whatever the locale; mdAtof (miText.h) reads it again. The format holds one conversion of
// a real number and nothing else: "%g", "%.3f".
std::string FloatToCString(const char* format, double number);

// Whether paper has the size "Letter" where the user lives. Everywhere else it is A4.
bool usesLetterPaper();
