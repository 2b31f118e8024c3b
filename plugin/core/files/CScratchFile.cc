#include "plugin/core/files/CScratchFile.h"

#include "plugin/core/HostExceptions.h"

CScratchFile::CScratchFile() {
  if (!path_.makeTemp()) raiseHostError(kErrorFileNotOpened);
  open(path_, kFileRead | kFileWrite | kFileCreate);
}

CScratchFile::~CScratchFile() {
  if (path_) guarded([this] { path_.rmFile(); });
}
