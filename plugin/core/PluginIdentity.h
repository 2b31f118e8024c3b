// What the host told the plug-in about itself when it was loaded.
#pragma once

#include "host/api/Handshake.h"

inline HSExtension gExtensionID = nullptr;  // names us in every registration with the host
inline void* gHandle = nullptr;             // our own module: built-in resources are found through it
