/*
 * Carries out a save from the request to the state of the document afterwards. saveDocument checks
 * the request and tells the observers, and writeFile does the work between their two calls. It
 * tries to add changes to the old contents first, and writes the whole document if a clean file is
 * due or the changes cannot be added. Only when the destination has finished does it update the
 * document's base file, changes and flags.
 */
#include "host/pdf/saving/Saving.h"

#include <functional>
#include <optional>

#include "host/core/Errors.h"
#include "host/net/documents/ReviewDocuments.h"
#include "host/pdf/documents/DocumentHold.h"
#include "host/pdf/documents/DocumentSecurity.h"
#include "host/pdf/objects/EmbeddedFiles.h"
#include "host/pdf/objects/ObjectFiles.h"
#include "host/pdf/saving/AddedChanges.h"
#include "host/pdf/saving/LeftOut.h"
#include "host/pdf/saving/WholeFile.h"

namespace viewer {
namespace {

// While this is null, a save that would break signatures is refused.
SignatureQuestion* gSignatureQuestion = nullptr;

void confirmBreakingSignatures(Document& document) {
  // No answer refuses the save, false cancels it, and true lets it go on.
  const std::optional<bool> goesOn = gSignatureQuestion ? gSignatureQuestion(document) : std::nullopt;
  if (!goesOn) raise(kErrorBadState, "The file would have to be written anew, and that would break its signatures.");
  if (!*goesOn) raise(kErrorSaveCancelled);
}

// Redacted words must not stay in the file. Whoever only wishes for a clean one, as reviews do for each copy, breaks no
// signature for it.
bool isToBeClean(Document& document, uint32_t saveFlags, const std::function<bool()>& isSigned) {
  // This comes before the question about signatures: a redaction forces a new file even if it
  // breaks them.
  if (document.flags() & kDocRedacted) return true;
  const bool isWished =
      saveFlags & (kSaveFull | kSaveLinearized | kSaveCollectGarbage) || document.flags() & kDocNeedsFullSave;
  // The costly look for signatures is taken only if somebody wishes for a clean file.
  return isWished && !isSigned();
}

// Tells whether the advice to save normally, given when memory is short, could work at all.
bool couldTakeChanges(Document& document) {
  return !(document.flags() & (kDocNeedsFullSave | kDocRedacted)) && !document.store().everythingMayDiffer();
}

void writeFile(Document& document, const PDSaveParameters& parameters) {
  SaveProgress progress(parameters);
  Destination destination(document, parameters, progress);
  noteSave(document);
  std::optional<bool> hasSignatures;  // it takes a look at all annotations
  const auto isSignedNow = [&] {
    if (!hasSignatures) {
      hasSignatures = isSigned(document);
      progress.goesOn();
    }
    return *hasSignatures;
  };
  std::optional<NewFile> changes;
  if (!isToBeClean(document, parameters.flags, isSignedNow))
    changes = writeChanges(document, destination);
  else if (couldTakeChanges(document) && document.unpackedObjects() && !canReadAll(*document.unpackedObjects()))
    raise(kErrorNoMemory,
          "There is not enough memory to write this document anew. Save adds your changes to its file.");
  const bool isWhole = !changes;
  // A mere wish for a clean file never leads here with signatures, as isToBeClean yields to them.
  // What remains is a redaction, or changes that could not be added.
  if (isWhole && isSignedNow()) confirmBreakingSignatures(document);
  NewFile file = isWhole ? writeWhole(document, parameters.flags, destination, progress) : *std::move(changes);
  // The lock on a server has to be there before finish asks whether the file may be replaced.
  destination.reserve();
  destination.finish(document);

  setIdentifiers(document, file.identifiers);
  // A copy may also go over the document's own file, so this stands before the return for copies.
  // Otherwise the next save would take our own writing for that of another program.
  if (destination.isFileOf(document)) document.acceptFile(destination.version());
  if (parameters.flags & kSaveCopy) return;
  if (isWhole) {
    document.setBaseFile(std::move(file.base));
    // This has to come before the loop, or it would wipe out the marks set there.
    document.store().forgetChanges();
    // Undo may bring the deleted comment back: then the next save writes the link.
    for (const QPDFObjectHandle& object : file.incomplete) document.store().changed(object);
  }
  if (parameters.newPath) {
    // The old temporary file can only be found until giveTo sets the new one. It stays if the save
    // has just written to it.
    if (document.flags() & kDocTemporary && !destination.isFileOf(document)) removeFileOf(document);
    document.clearFlags(kDocTemporary);
  } else {
    updateEmbeddedFile(document, [&] { return destination.contents(); });
  }
  destination.giveTo(document);
  document.clearFlags(kDocNeedsSave | kDocNeedsFullSave | kDocRedacted);
  document.store().setModified(false);
}

void saveDocument(PDDoc handle, PDSaveParameters* parameters) {
  Document& document = documentOf(handle);
  if (!parameters) raise(kErrorBadParameter);
  requireNoHold(handle);
  if (!parameters->newPath && !document.file()) raise(kErrorBadState, "This document has no file yet.");
  if (!parameters->newPath && isUnderReview(document.file()))
    raise(kErrorFileAccess, "A document under review is not written back to its address.");

  const DocumentReference open(document);  // whoever hears of the save may close it
  for (DocumentObserver* observer : documentObservers()) observer->documentWillBeSaved(document, *parameters);
  const bool done = shielded([&] { writeFile(document, *parameters); });
  // Error and message are kept now, because observers may cause errors of their own before the
  // raise below.
  const int32_t error = done ? 0 : lastErrorCode();
  const std::string message = done ? "" : lastErrorMessage();
  for (DocumentObserver* observer : documentObservers()) observer->documentWasSaved(document, error);
  if (!done) raise(error, message.c_str());
}

}  // namespace

void askBeforeBreakingSignatures(SignatureQuestion* question) { gSignatureQuestion = question; }

void provideSaving() { gPDModelHFT->provide<PDModel::saveDocumentWithParameters, &saveDocument>(); }

}  // namespace viewer
