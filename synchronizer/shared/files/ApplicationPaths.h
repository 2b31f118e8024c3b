// Finds the folder of the Synchronizer program, and the folder of the user's that it shares with the plug-in.
#pragma once

#include <string>

namespace ApplicationPaths {

// Answers the path of the viewer, from DUDIROZ_EXEC_CMD; empty when that is unset.
std::string CreateApplicationPath();
std::string CreateAppRootPath();  // up to its last "/"; all of it when it has none

// Answers the folder that holds sockets, database, contents and credentials. It ends in a separator.
std::string CreateUserDirPath();
// Does the same, after making it and closing it to everybody else. Throws PRException when it is somebody else's.
std::string InsureUserDir();

}  // namespace ApplicationPaths
