// Table "Core": exception frames, atoms, callbacks, and the way to every other table.
#pragma once

#include "host/api/HostTable.h"
#include "host/api/HostTypes.h"

inline HFT gCoreHFT = nullptr;

namespace Core {

using Restore = void();  // it must throw; what it throws passes through every host function

// Never returns. Calls the restore procedure of the innermost frame and leaves that frame standing.
inline constexpr HostOperation<&gCoreHFT, 1, void(int32_t code)> raiseError{"raiseError"};
inline constexpr HostOperation<&gCoreHFT, 2, void(void* frame, Restore* restore)> pushExceptionFrame{
    "pushExceptionFrame"};
inline constexpr HostOperation<&gCoreHFT, 3, void()> popExceptionFrame{"popExceptionFrame"};
// Answers the code of the last raise, also after its frame was popped.
inline constexpr HostOperation<&gCoreHFT, 4, int32_t()> errorCode{"errorCode"};

// Equal texts (byte for byte) give equal atoms for the whole run; atoms ascend as they are made.
inline constexpr HostOperation<&gCoreHFT, 5, HSAtom(const char* text)> atomFromText{"atomFromText"};
inline constexpr HostOperation<&gCoreHFT, 6, bool(const char* text, HSAtom* atom)> existingAtom{"existingAtom"};
inline constexpr HostOperation<&gCoreHFT, 7, const char*(HSAtom atom)> atomText{"atomText"};

// Answers the table, or null when no such table is served at that version (major << 16 | minor) or newer.
inline constexpr HostOperation<&gCoreHFT, 10, HFT(HSAtom name, uint32_t version)> requestTable{"requestTable"};

using ExtensionVisitor = void(HSExtension extension, HSAtom name, void* clientData);
inline constexpr HostOperation<&gCoreHFT, 1000, void(ExtensionVisitor* visit, void* clientData)> enumerateExtensions{
    "enumerateExtensions"};

}  // namespace Core
