// Where the Synchronizer program lies, and the folder of the user's that it shares with the plug-in.
#pragma once

#include <string>

namespace ApplicationPaths {

// The viewer, from DUDIROZ_EXEC_CMD; empty when that is unset.
std::string CreateApplicationPath();
std::string CreateAppRootPath();  // up to its last "/"; all of it when it has none

// Holds sockets, database, contents and credentials. It ends in a separator.
std::string CreateUserDirPath();
// The same, after making it and closing it to everybody else. Throws PRException when it is somebody else's.
std::string InsureUserDir();

}  // namespace ApplicationPaths
