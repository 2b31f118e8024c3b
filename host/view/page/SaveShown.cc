// Saving documents from their windows, with all questions about that.
#include <filesystem>

#include "host/api/viewer/LongWork.h"
#include "host/core/Errors.h"
#include "host/core/InterfaceState.h"
#include "host/core/files/Files.h"
#include "host/core/files/OwnedPath.h"
#include "host/pdf/saving/Saving.h"
#include "host/view/ViewStart.h"
#include "host/view/page/ShownDocuments.h"
#include "host/view/window/AddressCommands.h"
#include "host/view/window/LongWork.h"
#include "host/widgets/Alerts.h"
#include "host/widgets/FileDialogs.h"

namespace viewer {
namespace {

// Three answers: true to save anyway, false when the person declines, and none when nobody can be
// asked. The caller can so tell a refusal from silence.
std::optional<bool> askAboutSignatures(Document& document) {
  constexpr int kSaveAnyway = 1, kCancel = 2;
  if (!canAsk()) return std::nullopt;
  Alert alert{HavrView::documentShowing(document.handle()),
              "",
              kAlertCaution,
              "Saving would make the signatures of this document invalid.",
              "The changes cannot be added to the file as it is, so it would have to be written anew.",
              {{kCancel, "&Cancel"}, {kSaveAnyway, "Save &Anyway"}}};
  return showAlert(alert) == kSaveAnyway;
}

// Saves, unless another program has changed the file and the person wishes to keep that.
template <class Save>
bool saveOverFile(ShownDocument& shown, Save save) {
  constexpr int kSaveAs = 1, kCancel = 2, kOverwrite = 3;
  // The question comes up only when the file has changed and somebody can answer. Without a person
  // the save goes ahead at once.
  if (!documentOf(shown.document()).fileWasChanged() || !canAsk()) return save();
  const HVDoc handle = shown.handle();
  Alert alert{handle,
              "",
              kAlertCaution,
              std::string(shown.path().empty() ? "Somebody else" : "Another program") + " has changed \"" +
                  shown.title() + "\" since it was read.",
              "If you overwrite the file, those changes are lost.",
              {{kSaveAs, "Save &As..."}, {kCancel, "&Cancel"}, {kOverwrite, "&Overwrite"}}};
  const int answer = showAlert(alert);
  // Save As hands over to that entry and returns its answer. Cancel, like any answer other than
  // these two, counts as not saved.
  if (answer != kOverwrite) return answer == kSaveAs && HavrView::saveDocumentAs(handle);
  // The record is looked up again by its handle, which raises if the document was closed while the
  // alert stood open.
  const PDDoc document = shownOf(handle).document();
  // The changed file is accepted before the save begins, and a save that raises takes this back
  // below. There the document is searched for, since it may no longer exist.
  documentOf(document).acceptFileAsItIs();
  try {
    return save();
  } catch (...) {
    if (Document* const open = findDocument(document)) open->acceptFile({});  // the answer was for this save only
    throw;
  }
}

// A file that takes long to write keeps nobody from working in other windows.
void write(HVDoc handle, PDSaveParameters parameters) {
  const HavrViewUserInterface::LongWork work(handle, "Saving");
  keepInputOfLongWork();
  if (!parameters.monitor) parameters.monitor = HavrViewUserInterface::longWorkMonitor();
  PDModel::saveDocumentWithParameters(shownOf(handle).document(), &parameters);
}

bool saveWithParameters(HVDoc handle, PDSaveParameters* parameters) {
  // Only a save to a new path that is not a copy moves the document there.
  const bool isMoving = parameters->newPath && !(parameters->flags & kSaveCopy);
  write(handle, *parameters);
  // The temporary title would hide the name of the new file, so it ends now. The record is
  // searched for after the write and may be gone by then. Failures are raised, so reaching the end
  // means true.
  if (ShownDocument* const shown = isMoving ? findShown(handle) : nullptr) shown->endTemporaryTitle();
  interfaceChanged();
  return true;
}

// Common to Save As and to a save with a chosen name. The given function does the writing: saveAs
// passes the one in this file, saveShownTo the entry of the table.
bool saveTo(ShownDocument& shown, const OwnedPath& target, bool (*save)(HVDoc, PDSaveParameters*)) {
  refuseOpenFile(target.fileSystem(), target.get(), shown.handle());
  const auto saveThere = [&] {
    PDSaveParameters parameters;
    parameters.flags = kSaveClean;
    parameters.newPath = target.get();
    parameters.fileSystem = target.fileSystem();
    if (!shown.isUnderReview()) return save(shown.handle(), &parameters);
    // The window stays with the review.
    parameters.flags |= kSaveCopy;
    // The document is noted before the save. Its mark for unsaved changes goes only after a save
    // that answered true; otherwise it stays as it was.
    const PDDoc document = shown.document();
    if (!save(shown.handle(), &parameters)) return false;
    PDModel::clearDocumentFlags(document, kDocNeedsSave);
    return true;
  };
  // Only a target that is already on screen can have been changed since it was read, so only then
  // does the question about overwriting apply.
  const bool isOwnFile = bool(HavrView::documentOfFile(target.fileSystem(), target.get()));
  return isOwnFile ? saveOverFile(shown, saveThere) : saveThere();
}

// After a redaction this is another path, so that the original is not overwritten by habit.
std::string proposedPath(ShownDocument& shown) {
  std::filesystem::path path = shown.proposedPath();
  const std::string stem = path.stem();
  // "report.pdf" becomes "report-redacted.pdf". The check of the ending keeps a second save from
  // making "report-redacted-redacted.pdf".
  if (documentOf(shown.document()).flags() & kDocRedacted && !stem.ends_with("-redacted"))
    path.replace_filename(stem + "-redacted.pdf");
  return path;
}

bool saveAs(HVDoc handle) {
  ShownDocument& shown = shownOf(handle);
  // Closing the dialog without a choice gives no path, and the answer is false without an error.
  const std::optional<std::string> path = askFileToSave(handle, proposedPath(shown));
  return path && saveTo(shown, OwnedPath(newLocalPath(*path), localFileSystem()), &saveWithParameters);
}

// Empty parameters mean no new path, so the document stays with its file and keeps any temporary
// title.
void saveInPlace(HVDoc handle) {
  write(handle, {});
  interfaceChanged();
}

bool save(HVDoc handle) {
  ShownDocument& shown = shownOf(handle);
  const uint32_t flags = documentOf(shown.document()).flags();
  // These documents have no file of their own to write over, or one that must not be replaced
  // unasked. They go through the table's entry, so that a replaced Save As is used here too.
  if (!shown.hasFile() || shown.isUnderReview() || (flags & (kDocTemporary | kDocRedacted)))
    return HavrView::saveDocumentAs(handle);
  return saveOverFile(shown, [&] {
    saveInPlace(handle);
    return true;
  });
}

// Saves with that function, and tells the person of a failure.
bool savedBy(bool (*save)(HVDoc), HVDoc handle) {
  bool saved = false;
  // Shielded answers false only after an error. A save that was cancelled comes back as false
  // without one, and then no alert is shown.
  if (shielded([&] { saved = save(handle); })) return saved;
  constexpr const char* kFailed = "The document could not be saved.";
  // Read at once, before another call can set a different code.
  const int32_t code = lastErrorCode();
  if (code == kErrorFileNotFound)
    showMessage(handle, kAlertWrong, kFailed, "The folder does not exist. Save As lets you choose another one.");
  else
    showError(handle, code, kFailed);
  return false;
}

}  // namespace

bool saveShown(HVDoc handle) {
  return savedBy([](HVDoc one) { return HavrView::saveDocument(one); }, handle);
}
bool saveShownAs(HVDoc handle) {
  return savedBy([](HVDoc one) { return HavrView::saveDocumentAs(one); }, handle);
}

bool saveShownToAddress(HVDoc handle) { return savedBy(&saveToAddressWithDialog, handle); }
bool saveShownTo(HVDoc handle, const OwnedPath& target) {
  // Goes through the table rather than calling saveWithParameters directly, so that a replacement
  // of the entry also sees this save.
  return saveTo(shownOf(handle), target, [](HVDoc one, PDSaveParameters* parameters) {
    return HavrView::saveDocumentWithParameters(one, parameters);
  });
}

void provideSaveShown() {
  askBeforeBreakingSignatures(&askAboutSignatures);
  HostTable& view = *gHavrViewHFT;
  view.provide<HavrView::saveDocument, &save>();
  view.provide<HavrView::saveDocumentAs, &saveAs>();
  view.provide<HavrView::saveDocumentWithParameters, &saveWithParameters>();
  view.provide<HavrView::saveDocumentIncrementally, &saveInPlace>();
}

}  // namespace viewer
