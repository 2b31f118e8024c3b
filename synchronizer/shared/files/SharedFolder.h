// Makes what lies in a folder that several people share accessible for all of them, whatever the umask says.
#pragma once

#include <string>

#include "synchronizer/shared/files/FileDescriptor.h"

void makeFolderLikeParent(const std::string& folder);  // unless it is there, or its parent is not
void shareWithReaders(const std::string& folder, const FileDescriptor& file);  // who can list it can read the file
