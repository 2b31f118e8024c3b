// Checks whether a text may stand in the command line of a shell. Nothing in Marqel calls it: programs are started with
// a list of arguments, never through a shell.
#pragma once

#include <string>

// False for what is no UTF-8 and for signs to which a shell gives a meaning of its own.
bool mdIsCommandLineSafe(const std::string& text);
