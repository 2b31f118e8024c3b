// Table "Core": exception frames, atoms, callbacks, and the way to every other table.
#pragma once

#include "host/api/HostTable.h"
#include "host/api/HostTypes.h"

inline HFT gCoreHFT = nullptr;

namespace Core {

using Restore = void();  // it must throw; what it throws passes through every host function

// Never returns. Calls the restore procedure of the innermost frame and leaves that frame standing.
HOST_OPERATION(gCoreHFT, 1, raiseError, void(int32_t code));
HOST_OPERATION(gCoreHFT, 2, pushExceptionFrame, void(void* frame, Restore* restore));
HOST_OPERATION(gCoreHFT, 3, popExceptionFrame, void());
// Answers the code of the last raise, also after its frame was popped.
HOST_OPERATION(gCoreHFT, 4, errorCode, int32_t());

// Equal texts (byte for byte) give equal atoms for the whole run; atoms ascend as they are made.
HOST_OPERATION(gCoreHFT, 5, atomFromText, HSAtom(const char* text));
HOST_OPERATION(gCoreHFT, 6, existingAtom, bool(const char* text, HSAtom* atom));
HOST_OPERATION(gCoreHFT, 7, atomText, const char*(HSAtom atom));

// Answers the table, or null when no such table is served at that version (major << 16 | minor) or newer.
HOST_OPERATION(gCoreHFT, 10, requestTable, HFT(HSAtom name, uint32_t version));

using ExtensionVisitor = void(HSExtension extension, HSAtom name, void* clientData);
HOST_OPERATION(gCoreHFT, 1000, enumerateExtensions, void(ExtensionVisitor* visit, void* clientData));

}  // namespace Core
