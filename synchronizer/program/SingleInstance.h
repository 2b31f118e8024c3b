// Makes this the one Synchronizer of its user: a lock on the file "Lock", which holds the number of the process.
#pragma once

#include <optional>
#include <string>

#include "synchronizer/shared/files/FileDescriptor.h"

std::string instanceLockPath();

// Answers none when another one serves. One that is just leaving is waited for. Throws PRException.
std::optional<FileDescriptor> lockSingleInstance();
