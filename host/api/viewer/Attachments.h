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
HOST_OPERATION(gHavrViewUserInterfaceHFT, 313, iconOfFilespec, HVIconBundle(PDFileSpec file, int32_t flag));
HOST_OPERATION(gHavrViewUserInterfaceHFT, 1149, iconOfFileName, HVIconBundle(HSText fileName, bool large));
// Asks where to save the file, and tells the person when it fails.
HOST_OPERATION(gHavrViewUserInterfaceHFT, 315, saveEmbeddedFile, void(PDFileSpec file, HVDoc document));
// Asks before it opens the file. A file of a type that could do harm is only offered for saving.
HOST_OPERATION(gHavrViewUserInterfaceHFT, 521, openAttachment, void(HVDoc document, const HVAttachmentPlace* place));

}  // namespace HavrViewUserInterface
