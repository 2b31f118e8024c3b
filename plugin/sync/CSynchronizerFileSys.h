// The stored contents of resources as a file system of the host, "CSynchronizerFileSys". A path is a resource's id.
//
//   CHSFile file(ResourcePath(id), kFileWrite | kFileCreate);
//   file.write(bytes);
//   file.close();   // now they are the contents, and their upload is ordered; or it raises, and nothing has changed
//
// Nor has anything changed when an exception closes the file. Contents are only ever replaced as a whole, under the
// database's lock. So a file that is open for reading keeps what it held when it was opened, and no open file holds
// anybody up. A resource without contents reads as empty.
#pragma once

#include "plugin/core/files/CHSFile.h"
#include "synchronizer/shared/ResourceState.h"

void InitializeSynchronizerFileSys();
void TerminateSynchronizerFileSys();

CHSPathName ResourcePath(ResourceID id);  // raises without the file system
