#include "host/view/page/ShownDocuments.h"

#include <gtk/gtk.h>

#include <algorithm>
#include <filesystem>

#include "host/api/HavrSupport.h"
#include "host/api/HavrViewUserInterface.h"
#include "host/core/Callback.h"
#include "host/core/Errors.h"
#include "host/core/HostStart.h"
#include "host/core/IdleCalls.h"
#include "host/core/InterfaceState.h"
#include "host/core/Texts.h"
#include "host/core/Waits.h"
#include "host/core/files/Files.h"
#include "host/core/files/HarmlessFileName.h"
#include "host/core/files/OwnedPath.h"
#include "host/net/documents/RemoteFiles.h"
#include "host/net/documents/ReviewDocuments.h"
#include "host/pdf/CommentFile.h"
#include "host/pdf/Notifications.h"
#include "host/pdf/documents/NewDocument.h"
#include "host/pdf/documents/Saving.h"
#include "host/pdf/documents/UndoHistory.h"
#include "host/view/PasswordDialog.h"
#include "host/view/input/Selections.h"
#include "host/view/panels/Panels.h"
#include "host/view/window/AddressCommands.h"
#include "host/view/window/Windows.h"
#include "host/widgets/Alerts.h"
#include "host/widgets/FileDialogs.h"

namespace viewer {
namespace {

constexpr int32_t kClosedByPerson = 0;

std::vector<std::unique_ptr<ShownDocument>>& all() {
  static auto& documents = *new std::vector<std::unique_ptr<ShownDocument>>;
  return documents;
}
std::vector<HVDoc>& contexts() {
  static auto& stack = *new std::vector<HVDoc>;
  return stack;
}
using CanClose = Callback<HavrView::CanCloseProcedure>;
std::vector<CanClose>& canCloseProcedures() {
  static auto& procedures = *new std::vector<CanClose>;
  return procedures;
}

CommentFileOpener* gOpenCommentFile = nullptr;

uint32_t nextSerial() {
  static uint32_t serial = 0;
  return ++serial;
}

// --- Opening -------------------------------------------------------------------------------------

// A window that a document's script opens counts as one of its dialogs.
bool mayOpenWindow() { return !beginWait(WaitFor::Dialog)->isRefused(); }

HVDoc openPath(HSPath path, HSFileSystem fileSystem, HSText temporaryTitle, const HVOpenParameters* parameters) {
  if (const std::string name = platformPath(fileSystem, path); CommentFile::isOne(name)) return gOpenCommentFile(name);
  const PDDoc document = PDModel::openDocument(path, fileSystem, &askForPassword, true);
  if (HVDoc shown = HavrView::documentShowing(document)) {  // a file has one window
    PDModel::releaseDocument(document);
    bringToFront(shown);
    return shown;
  }
  return showDocument(document, utf8Of(temporaryTitle), !parameters || parameters->visible);
}

// --- Opening what another program has written anew -------------------------------------------------

bool isOutdated(HVDoc handle) {
  const Document& document = documentOf(shownOf(handle).document());
  bool isChanged = false;
  shielded([&] { isChanged = document.fileWasChanged(); });  // a server may be away
  return isChanged && !(document.flags() & kDocTemporary);   // whose file goes with it
}

// Raises for a file that cannot take the place of the document, such as one that is still being written.
bool mayReadAnew(HVDoc handle) {
  if (gtk_grab_get_current()) return false;  // a dialog may be about the document
  const ShownDocument& shown = shownOf(handle);
  const PDDoc document = shown.document();
  const OwnedPath path(documentOf(document).file());
  const std::string bytes = readWholeFile(path.fileSystem(), path.get());
  const bool isWhole = shielded([&] { PDModel::closeDocument(newDocumentOf(bytes)); });
  if (!isWhole && lastErrorCode() != kErrorFileAccess)
    raise(lastErrorCode(), lastErrorMessage());  // that is a password
  const bool isModified = shown.isModified();
  if (isModified) {
    constexpr int kReadAnew = 1, kKeep = 2;
    Alert alert{handle,
                "",
                kAlertCaution,
                "Another program has changed \"" + shown.title() + "\" since it was opened, and so have you.",
                "If you open the file anew, your changes are lost.",
                {{kKeep, "&Keep My Changes"}, {kReadAnew, "Open &Anew"}}};
    if (!canAsk() || showAlert(alert) != kReadAnew || !findShown(handle)) return false;
    PDModel::clearDocumentFlags(document, kDocNeedsSave);
  }
  const bool closes = mayClose(handle);
  if (!closes && isModified) PDModel::setDocumentFlags(document, kDocNeedsSave);
  return closes;
}

// How a person has left the pages.
class PlaceInPages {
 public:
  explicit PlaceInPages(const PageView& view)
      : fit_(view.fit()), zoom_(view.zoom()), x_(view.scrollX()), y_(view.scrollY()) {}
  void restore(PageView& view) const {
    fit_ == ZoomFit::kNone ? view.setZoom(zoom_) : view.setFit(fit_);
    view.scrollTo(x_, y_);
  }

 private:
  ZoomFit fit_;
  double zoom_;
  int x_, y_;
};

// --- Closing -------------------------------------------------------------------------------------

void closeDocument(HVDoc handle, bool withoutSaving) {
  if (!withoutSaving && findShown(handle) && shownOf(handle).isModified() && !saveShown(handle)) return;
  closeShown(handle);
}

void closeDocumentDeferred(HVDoc handle, bool withoutSaving) {
  struct Request {
    HVDoc document;
    bool withoutSaving;
  };
  callDeferred(
      [](void* data) {
        const std::unique_ptr<Request> request(static_cast<Request*>(data));
        closeDocument(request->document, request->withoutSaving);
      },
      new Request{handle, withoutSaving});
}

// --- Saving --------------------------------------------------------------------------------------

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

// What to do about a file that another program has changed: nothing when the save may go on, else its result.
std::optional<bool> settleChangedFile(ShownDocument& shown) {
  constexpr int kSaveAs = 1, kCancel = 2, kOverwrite = 3;
  if (!documentOf(shown.document()).fileWasChanged() || !canAsk()) return std::nullopt;
  const HVDoc handle = shown.handle();
  Alert alert{handle,
              "",
              kAlertCaution,
              std::string(shown.path().empty() ? "Somebody else" : "Another program") + " has changed \"" +
                  shown.title() + "\" since it was read.",
              "If you overwrite the file, those changes are lost.",
              {{kSaveAs, "Save &As..."}, {kCancel, "&Cancel"}, {kOverwrite, "&Overwrite"}}};
  const int answer = showAlert(alert);
  if (answer != kOverwrite) return answer == kSaveAs && HavrView::saveDocumentAs(handle);
  documentOf(shownOf(handle).document()).acceptFileAsItIs();
  return std::nullopt;
}

bool saveWithParameters(HVDoc handle, PDSaveParameters* parameters) {
  const bool isMoving = parameters->newPath && !(parameters->flags & kSaveCopy);
  PDModel::saveDocumentWithParameters(shownOf(handle).document(), parameters);
  if (ShownDocument* const shown = isMoving ? findShown(handle) : nullptr) shown->endTemporaryTitle();
  interfaceChanged();
  return true;
}

bool saveTo(ShownDocument& shown, const OwnedPath& target, bool (*save)(HVDoc, PDSaveParameters*)) {
  // Each of the two would overwrite what the other has saved.
  const HVDoc holder = HavrView::documentOfFile(target.fileSystem(), target.get());
  if (holder && holder != shown.handle())
    raise(kErrorFileAccess, "That file is open in another window. Close it first, or choose another name.");
  if (const std::optional<bool> result = holder ? settleChangedFile(shown) : std::nullopt) return *result;
  PDSaveParameters parameters;
  parameters.flags = flagsForSaveAs(documentOf(shown.document()));
  parameters.newPath = target.get();
  parameters.fileSystem = target.fileSystem();
  if (!shown.isUnderReview()) return save(shown.handle(), &parameters);
  // The window stays with the review.
  parameters.flags |= kSaveCopy;
  const PDDoc document = shown.document();
  if (!save(shown.handle(), &parameters)) return false;
  PDModel::clearDocumentFlags(document, kDocNeedsSave);
  return true;
}

// After a redaction another one, so that the original is not overwritten by habit.
std::string proposedPath(ShownDocument& shown) {
  std::filesystem::path path = shown.proposedPath();
  const std::string stem = path.stem();
  if (documentOf(shown.document()).flags() & kDocRedacted && !stem.ends_with("-redacted"))
    path.replace_filename(stem + "-redacted.pdf");
  return path;
}

bool saveAs(HVDoc handle) {
  ShownDocument& shown = shownOf(handle);
  const std::optional<std::string> path = askFileToSave(handle, proposedPath(shown));
  return path && saveTo(shown, OwnedPath(newLocalPath(*path), localFileSystem()), &saveWithParameters);
}

void saveInPlace(HVDoc handle) {
  PDSaveParameters parameters;
  PDModel::saveDocumentWithParameters(shownOf(handle).document(), &parameters);
  interfaceChanged();
}

bool save(HVDoc handle) {
  ShownDocument& shown = shownOf(handle);
  const uint32_t flags = documentOf(shown.document()).flags();
  if (!shown.hasFile() || shown.isUnderReview() || (flags & (kDocTemporary | kDocRedacted)))
    return HavrView::saveDocumentAs(handle);
  if (const std::optional<bool> result = settleChangedFile(shown)) return *result;
  saveInPlace(handle);
  return true;
}

// A failure becomes an alert.
bool savedBy(bool (*save)(HVDoc), HVDoc handle) {
  bool saved = false;
  if (shielded([&] { saved = save(handle); })) return saved;
  constexpr const char* kFailed = "The document could not be saved.";
  const int32_t code = lastErrorCode();
  if (code == kErrorSaveCancelled || code == kErrorNeedsNoMessage) return false;
  if (code == kErrorFileNotFound)
    showMessage(handle, kAlertWrong, kFailed, "The folder does not exist. Save As lets you choose another one.");
  else if (code == kErrorFileAccess && !*lastErrorMessage())
    showMessage(handle, kAlertWrong, kFailed, "You may not write there. Save As lets you choose another folder.");
  else
    showError(handle, code, kFailed);
  return false;
}

// Views go when everybody knows that the document closes, and while it is still there.
class EndOfViews : public DocumentObserver {
  void documentCloses(Document& document) override {
    for (auto& shown : all())
      if (shown->document() == document.handle()) shown->endView();
  }
};

enum SaveAnswer { kSaveIt = 1, kLoseIt = 2, kKeepOpen = 3 };

bool askAboutChanges(ShownDocument& shown) {
  const HVDoc handle = shown.handle();
  Alert alert{handle,
              "",
              kAlertCaution,
              "Save the changes to \"" + shown.title() + "\" before closing?",
              "Changes that are not saved will be lost.",
              {{kSaveIt, "&Save"}, {kKeepOpen, "&Cancel"}, {kLoseIt, "Close &without Saving"}}};
  switch (showAlert(alert)) {
    case kSaveIt:
      return saveShown(handle);
    case kLoseIt:
      return true;
    default:
      return false;
  }
}

}  // namespace

std::string nameOfFile(HSFile file) {
  const HSFileSystem fileSystem = fileSystemOf(file);
  const std::string name = fileName(fileSystem, OwnedPath(pathOf(file), fileSystem).get());
  return isRemote(fileSystem) ? readableName(name) : name;
}

ShownDocument::ShownDocument(PDDoc document, std::string temporaryTitle)
    : serial_(nextSerial()), document_(document), temporaryTitle_(std::move(temporaryTitle)) {
  view_ = std::make_unique<PageView>(handle(), document);
}

std::string ShownDocument::title() const {
  if (!temporaryTitle_.empty()) return temporaryTitle_;
  return hasFile() ? nameOfFile(documentOf(document_).file()) : "Untitled";
}

std::string ShownDocument::fileName() const {
  const std::string name = title();
  return (temporaryTitle_.empty() && hasFile()) || name.ends_with(".pdf") ? name : name + ".pdf";
}

std::string ShownDocument::proposedPath() const {
  const std::string own = path();
  return own.empty() || isInTemporaryFolder(own) ? harmlessFileName(fileName()) : own;
}

std::string ShownDocument::path() const {
  if (!hasFile()) return "";
  const HSFile file = documentOf(document_).file();
  const HSFileSystem fileSystem = fileSystemOf(file);
  return platformPath(fileSystem, OwnedPath(pathOf(file), fileSystem).get());
}

void ShownDocument::endView() {
  if (!view_) return;
  notify(Notifications::pageViewWillBeDestroyed, view_->handle());
  closeWindow(handle());
  view_.reset();
}

bool ShownDocument::hasFile() const { return documentOf(document_).file() != nullptr; }
bool ShownDocument::isUnderReview() const { return viewer::isUnderReview(documentOf(document_).file()); }
bool ShownDocument::isModified() const { return documentOf(document_).flags() & kDocNeedsSave; }

HVDoc showDocument(PDDoc document, std::string temporaryTitle, bool visible) {
  ShownDocument& shown = *all().emplace_back(std::make_unique<ShownDocument>(document, std::move(temporaryTitle)));
  const HVDoc handle = shown.handle();
  noteFolderOf(shown.path());
  if (visible) openWindow(shown);
  notify(Notifications::documentDidOpen, handle, 0);
  restorePanel(handle);
  interfaceChanged();
  return handle;
}

HVDoc openShown(const std::string& pathOrAddress) {
  const OwnedPath path = pathOfName(pathOrAddress);
  const auto open = [&path] {
    return HavrView::openFileWithParameters(path.get(), path.fileSystem(), nullptr, nullptr);
  };
  const HVDoc present = HavrView::documentOfFile(path.fileSystem(), path.get());
  if (!present || !isOutdated(present) || !mayReadAnew(present)) return open();
  const PlaceInPages place(shownOf(present).view());
  const WindowReuse sameWindow;
  closeShown(present);
  const HVDoc opened = open();
  place.restore(shownOf(opened).view());
  return opened;
}

void openCommentFilesBy(CommentFileOpener* opener) { gOpenCommentFile = opener; }

bool mayClose(HVDoc handle) {
  for (const CanClose& canClose : std::vector(canCloseProcedures())) {
    bool decided = false;
    bool closes = true;
    shielded([&] { decided = canClose.procedure(handle, kClosedByPerson, &closes, canClose.clientData); });
    if (!findShown(handle)) return true;
    if (decided) return closes;
  }
  ShownDocument& shown = shownOf(handle);
  return !shown.isModified() || askAboutChanges(shown);
}

void closeShown(HVDoc handle) {
  ShownDocument* shown = findShown(handle);
  if (!shown || !shown->isLive()) return;
  clearSelection(handle);
  shown->state_ = ShownDocument::State::kClosing;
  notify(Notifications::documentWillClose, handle);
  endPanels(handle);
  shown->state_ = ShownDocument::State::kDead;
  UndoHistory::drop(handle);
  shielded([&] { PDModel::closeDocument(shown->document()); });  // ends the view, unless others go on with the document
  shown->endView();
  std::erase(contexts(), handle);
  std::erase_if(all(), [&](auto& one) { return one.get() == shown; });
  notify(Notifications::documentDidClose, handle);
  interfaceChanged();
}

bool askAndClose(HVDoc handle) {
  if (!findShown(handle)) return true;
  if (!mayClose(handle)) return false;
  closeShown(handle);
  return true;
}

bool saveShown(HVDoc handle) {
  return savedBy([](HVDoc one) { return HavrView::saveDocument(one); }, handle);
}
bool saveShownAs(HVDoc handle) {
  return savedBy([](HVDoc one) { return HavrView::saveDocumentAs(one); }, handle);
}

bool saveShownToAddress(HVDoc handle) { return savedBy(&saveToAddressWithDialog, handle); }
bool saveShownTo(HVDoc handle, const OwnedPath& target) {
  return saveTo(shownOf(handle), target, [](HVDoc one, PDSaveParameters* parameters) {
    return HavrView::saveDocumentWithParameters(one, parameters);
  });
}

ShownDocument* findShown(HVDoc handle) {
  for (auto& document : all())
    if (document->handle() == handle) return document.get();
  return nullptr;
}

ShownDocument& shownOf(HVDoc handle) {
  ShownDocument* shown = findShown(handle);
  if (!shown) raise(kErrorDocumentGone, "the document is closed");
  return *shown;
}

std::vector<HVDoc> shownDocuments() {
  std::vector<HVDoc> handles;
  for (auto& document : all()) handles.push_back(document->handle());
  return handles;
}

HVDoc activeDocument() {
  if (!contexts().empty()) return contexts().back();
  if (HVDoc front = frontDocument()) return front;
  return all().empty() ? HVDoc{} : all().back()->handle();
}

void provideShownDocuments() {
  static EndOfViews endOfViews;
  addDocumentObserver(endOfViews);
  askBeforeBreakingSignatures(&askAboutSignatures);

  HostTable& view = *gHavrViewHFT;
  view.provide<HavrView::activeDocument, &activeDocument>();
  view.provide<HavrView::enumerateDocuments, [](HavrView::DocumentVisitor* visit, void* clientData) {
    for (HVDoc document : shownDocuments())
      if (findShown(document) && !visit(document, clientData)) return;
  }>();
  view.provide<HavrView::documentCount, [] { return int32_t(all().size()); }>();
  view.provide<HavrView::documentAt, [](int32_t index) {
    if (index < 0 || size_t(index) >= all().size()) raise(kErrorBadParameter);
    return all()[size_t(index)]->handle();
  }>();
  view.provide<HavrView::documentIsDead, [](HVDoc handle) {
    const ShownDocument* shown = findShown(handle);
    return !shown || shown->isDead();
  }>();
  view.provide<HavrView::documentIsLive, [](HVDoc handle) {
    const ShownDocument* shown = findShown(handle);
    return shown && shown->isLive();
  }>();
  view.provide<HavrView::modelDocumentOf, [](HVDoc handle) {
    const ShownDocument* shown = findShown(handle);
    return shown ? shown->document() : PDDoc{};
  }>();
  view.provide<HavrView::documentShowing, [](PDDoc document) {
    for (auto& shown : all())
      if (document && shown->document() == document) return shown->handle();
    return HVDoc{};
  }>();
  view.provide<HavrView::documentTitle, [](HVDoc handle, HSText title) { setText(title, shownOf(handle).title()); }>();
  view.provide<HavrView::documentOfFile, [](HSFileSystem fileSystem, HSPath path) {
    for (auto& shown : all())
      if (HSFile file = documentOf(shown->document()).file())
        if (fileSystemOf(file) == (fileSystem ? fileSystem : localFileSystem()) &&
            isSamePath(fileSystem, OwnedPath(pathOf(file), fileSystem).get(), path))
          return shown->handle();
    return HVDoc{};
  }>();
  view.provide<HavrView::isInBrowser, [](HVDoc handle) {
    const ShownDocument* shown = findShown(handle);
    return shown && !shown->isDead() && shown->isUnderReview();
  }>();
  view.provide<HavrView::bringDocumentToFront, &bringToFront>();
  view.provide<HavrView::enterDocumentContext, [](HVDoc handle) { contexts().push_back(handle); }>();
  view.provide<HavrView::leaveDocumentContext, [](HVDoc handle) {
    auto& stack = contexts();
    if (auto last = std::find(stack.rbegin(), stack.rend(), handle); last != stack.rend())
      stack.erase(std::next(last).base());
  }>();
  view.provide<HavrView::windowOf, &windowOf>();
  view.provide<HavrView::pageViewOf, [](HVDoc handle) {
    ShownDocument* shown = findShown(handle);
    return shown && shown->isLive() ? shown->view().handle() : HVPageView{};
  }>();
  view.provide<HavrView::pageViewCount, [](HVDoc handle) { return shownOf(handle).isLive() ? 1 : 0; }>();
  view.provide<HavrView::pageViewAt, [](HVDoc handle, int32_t index) {
    if (index != 0) raise(kErrorBadParameter);
    return shownOf(handle).view().handle();
  }>();

  view.provide<HavrView::openFileWithParameters, &openPath>();
  view.provide<HavrView::openFile, [](HSFileSystem fileSystem, HSPath path, HSText temporaryTitle) {
    return HavrView::openFileWithParameters(path, fileSystem, temporaryTitle, nullptr);
  }>();
  view.provide<HavrView::openDocument, [](PDDoc document) {
    PDModel::retainDocument(document);
    return showDocument(document);
  }>();
  view.provide<HavrView::openDocumentWithParameters,
               [](PDDoc document, HSText title, const HVOpenParameters* parameters) {
                 const bool isVisible = !parameters || parameters->visible;
                 if (!isVisible || mayOpenWindow()) return showDocument(document, utf8Of(title), isVisible);
                 PDModel::closeDocument(document);
                 raise(kErrorBadState, "The document may open no more windows.");
               }>();

  view.provide<HavrView::registerCanClose, [](HavrView::CanCloseProcedure* procedure, void* clientData) {
    canCloseProcedures().push_back({procedure, clientData});
  }>();
  view.provide<HavrView::closeDocument, &closeDocument>();
  gHavrViewUserInterfaceHFT->provide<HavrViewUserInterface::closeDocumentDeferred, &closeDocumentDeferred>();
  view.provide<HavrView::saveDocument, &save>();
  view.provide<HavrView::saveDocumentAs, &saveAs>();
  view.provide<HavrView::saveDocumentWithParameters, &saveWithParameters>();
  view.provide<HavrView::saveDocumentIncrementally, &saveInPlace>();
}

}  // namespace viewer
