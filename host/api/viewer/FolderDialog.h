// The dialog that asks for a folder.
#pragma once

#include "host/api/HavrView.h"

namespace HavrView {

// The dialog begins at the path, which may be null and stays the caller's. When a folder was chosen, answers true and
// puts a new path in its place, which the caller releases.
inline constexpr HostOperation<&gHavrViewHFT, 1242, bool(HSText prompt, HSFileSystem* fileSystem, HSPath* path)>
    chooseFolder{"chooseFolder"};

}  // namespace HavrView
