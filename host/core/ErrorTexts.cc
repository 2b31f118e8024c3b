// Tells a person what an error code means.
#include <cinttypes>
#include <cstdio>
#include <cstring>
#include <iterator>

#include "host/api/HavrSupport.h"
#include "host/api/viewer/LongComments.h"
#include "host/api/viewer/LongDrawings.h"
#include "host/api/viewer/ScriptLimits.h"
#include "host/core/Errors.h"
#include "host/core/HostStart.h"

namespace viewer {
namespace {

constexpr struct {
  // Codes are looked up one by one from the top, so the first entry with a code is the one that
  // counts.
  int32_t code;
  const char* text;
} kTexts[] = {
    {0, "No error."},
    {kErrorGeneric, "The operation failed."},
    {kErrorNoMemory, "There is not enough memory for this operation."},
    {kErrorBadState, "This operation is not possible now."},
    {kErrorBadParameter, "The operation was called with a wrong value."},
    {kErrorDocumentGone, "The document is closed."},
    {kErrorReadInPart,
     "This comment cannot be changed, since the comments of this document hold too much text to show all of it."},
    {kErrorOutOfReach, "This place lies too far out on the page: comments can be neither made nor changed there."},
    {kErrorTooLargeForOneCall, "A script has handed over more than fits into one call."},
    {kErrorInvalidDate, "A script has handed over an invalid Date."},
    {kErrorFileNotFound, "The file does not exist."},
    {kErrorFileAccess, "You are not permitted to use this file."},
    {kErrorFileExists, "The file exists already."},
    {kErrorFileInput, "The file could not be read."},
    {kErrorFileOutput, "The file could not be written."},
    {kErrorFileFull, "There is not enough room on the disk."},
    {kErrorFilePosition, "This position lies behind the end of the file."},
    {kErrorFileChanged, "Another program has changed the file since it was read. Save under another name."},
    {kErrorSaveCancelled, "Saving was cancelled."},
    {kErrorFileNotOpened, "The file could not be opened."},
    {kErrorNoFileSystem, "There is no such file system."},
};

// Prefers the message that came with the last error, then the general line for the code, then the
// bare number. The text is cut to the buffer and closed with a null character.
void errorText(int32_t code, char* buffer, int32_t size) {
  if (!buffer || size <= 0) return;
  // The message belongs to the latest error alone. Once another code has been noted, the same
  // question gets the general line from the table.
  if (code == lastErrorCode() && *lastErrorMessage()) {
    // Passed as an argument and not as the format, because a message may contain percent signs.
    std::snprintf(buffer, size_t(size), "%s", lastErrorMessage());
    return;
  }
  for (const auto& known : kTexts)
    if (known.code == code) {
      std::snprintf(buffer, size_t(size), "%s", known.text);
      return;
    }
  // Shown without a sign, as eight hexadecimal digits: an unlisted -1 would read "Error FFFFFFFF."
  std::snprintf(buffer, size_t(size), "Error %08" PRIX32 ".", uint32_t(code));
}

}  // namespace

std::string textOfError(int32_t code) {
  // errorText fills this in every case, as the buffer is there and its size is above 0. Messages
  // longer than 1023 bytes are cut.
  char text[1024];
  errorText(code, text, sizeof text);
  return text;
}

void provideErrorTexts() {
  HostTable& table = *gHavrSupportHFT;
  table.provide<HavrSupport::errorText, &errorText>();
}

}  // namespace viewer
