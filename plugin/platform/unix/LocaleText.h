// Texts and numbers as this system has them: the locale's character set and decimal point on one side, UTF-8 and "."
// on the other.
#pragma once

#include <string>

// Always with ".", whatever the locale; mdAtof (miText.h) reads it again. The format holds one conversion of a
// real number and nothing else: "%g", "%.3f".
std::string FloatToCString(const char* format, double number);
