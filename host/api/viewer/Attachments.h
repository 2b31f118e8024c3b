// Files that are attached to comments: their icon, saving them, opening them.
#pragma once

#include "host/api/HavrViewUserInterface.h"
#include "host/api/PDModel.h"

// Names a comment of the subtype FileAttachment.
struct HVAttachmentPlace {
  uint32_t size = sizeof(HVAttachmentPlace);
  int32_t reserved[2] = {};
  int32_t page = 0;
  int32_t index = 0;  // of the annotation on its page
};

namespace HavrViewUserInterface {

// Answers the icon that the desktop shows for files of that type, or null. It stays the host's.
inline constexpr HostOperation<&gHavrViewUserInterfaceHFT, 313, HVIconBundle(PDFileSpec file, int32_t flag)>
    iconOfFilespec{"iconOfFilespec"};
inline constexpr HostOperation<&gHavrViewUserInterfaceHFT, 1149, HVIconBundle(HSText fileName, bool large)>
    iconOfFileName{"iconOfFileName"};
// Asks where to save the file, and tells the person when it fails.
inline constexpr HostOperation<&gHavrViewUserInterfaceHFT, 315, void(PDFileSpec file, HVDoc document)> saveEmbeddedFile{
    "saveEmbeddedFile"};
// Asks before it opens the file. A file of a type that could do harm is only offered for saving.
inline constexpr HostOperation<&gHavrViewUserInterfaceHFT, 521, void(HVDoc document, const HVAttachmentPlace* place)>
    openAttachment{"openAttachment"};

}  // namespace HavrViewUserInterface
