// Where the plug-in's own file lies.
#pragma once

#include <string>

#include "plugin/core/files/CHSPathName.h"

std::string mdGetAppDir();  // its folder, without a "/" at the end
CHSPathName miCreatePathNameOfPluginBinary();
