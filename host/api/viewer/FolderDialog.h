// The dialog that asks for a folder.
#pragma once

#include "host/api/HavrView.h"

namespace HavrView {

// It begins at the path, which may be null and stays the caller's. True: a new one, which the caller releases, has
// taken its place.
inline constexpr HostOperation<&gHavrViewHFT, 1242, bool(HSText prompt, HSFileSystem* fileSystem, HSPath* path)>
    chooseFolder{"chooseFolder"};

}  // namespace HavrView
