// The current local time as text, for file names and log lines.
//
// Nothing in Marqel calls it: dates go through miTime.h.
#pragma once

#include <string>

// The format is that of std::strftime; without one, the time reads "Thu Jan  1 00:00:00 1970".
std::string miStrftime(const char* format = nullptr);
