// The dialog that asks for a folder.
#pragma once

#include "host/api/HavrView.h"

namespace HavrView {

// The dialog begins at the path, which may be null and stays the caller's. When a folder was chosen, answers true and
// puts a new path in its place, which the caller releases.
HOST_OPERATION(gHavrViewHFT, 1242, chooseFolder, bool(HSText prompt, HSFileSystem* fileSystem, HSPath* path));

}  // namespace HavrView
