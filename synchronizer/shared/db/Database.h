// The user's database of resources, their links and their read marks: "metadata/Synchronizer80".
//
// Whoever comes first makes it. The program writes nearly all of it; the plug-in only notes that it wrote contents.
#pragma once

#include <string>

#include "synchronizer/shared/db/Connection.h"

namespace Database {

std::string GetSchemaName();  // its path

// Opens a connection of the caller's own. A file that is no database or has an older schema is renamed to "….old", and
// a new one is made; any other trouble leaves the file alone and throws PRException.
Connection GetConnection();
// Does the same for a database whose resources cannot be read.
Connection Rebuild();

}  // namespace Database
