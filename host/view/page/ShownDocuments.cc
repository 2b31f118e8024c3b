/*
 * Keeps one record for each document on screen and answers the host table's questions about them.
 * Opening adds a record, creates its view and tells the listeners; closing passes through two
 * states, so that listeners can still reach the document before the record goes. Callers hold
 * handles made of serial numbers and look the record up each time, so a stale handle is noticed. A
 * stack of contexts, shared with the table's entries, can override which document counts as
 * active.
 */
#include "host/view/page/ShownDocuments.h"

#include <algorithm>

#include "host/api/HavrSupport.h"
#include "host/core/Errors.h"
#include "host/core/HugePages.h"
#include "host/core/InterfaceState.h"
#include "host/core/Texts.h"
#include "host/core/files/Files.h"
#include "host/core/files/HarmlessFileName.h"
#include "host/core/files/OwnedPath.h"
#include "host/net/documents/RemoteFiles.h"
#include "host/net/documents/ReviewDocuments.h"
#include "host/pdf/Notifications.h"
#include "host/pdf/documents/DocumentHold.h"
#include "host/pdf/documents/UndoHistory.h"
#include "host/view/ViewStart.h"
#include "host/view/input/Selections.h"
#include "host/view/page/NoDocumentContext.h"
#include "host/view/panels/Panels.h"
#include "host/view/render/DrawingProcess.h"
#include "host/view/window/Windows.h"
#include "host/widgets/Alerts.h"
#include "host/widgets/FileDialogs.h"

namespace viewer {
namespace {

// Allocated once and never destroyed, so the list remains usable while other static objects end at
// exit. The records are held by pointer: a reference to one stays valid when the vector grows.
std::vector<std::unique_ptr<ShownDocument>>& all() {
  static auto& documents = *new std::vector<std::unique_ptr<ShownDocument>>;
  return documents;
}
// The last entry is the active document. The same document may be on the stack more than once.
std::vector<HVDoc>& contexts() {
  static auto& stack = *new std::vector<HVDoc>;
  return stack;
}
// Counts up from 1 and does not reuse the number of a closed document, so an old handle does not
// lead to a newer one.
uint32_t nextSerial() {
  static uint32_t serial = 0;
  return ++serial;
}

// Views go when everybody knows that the document closes, and while it is still there.
class EndOfViews : public DocumentObserver {
  void documentCloses(Document& document) override {
    for (auto& shown : all())
      if (shown->document() == document.handle()) shown->endView();
  }
};

}  // namespace

std::string nameOfFile(HSFile file) {
  const HSFileSystem fileSystem = fileSystemOf(file);
  const std::string name = fileName(fileSystem, OwnedPath(pathOf(file), fileSystem).get());
  return isRemote(fileSystem) ? readableName(name) : name;
}

ShownDocument::ShownDocument(PDDoc document, std::string temporaryTitle)
    : serial_(nextSerial()), document_(document), temporaryTitle_(std::move(temporaryTitle)) {
  // The view gets the handle, which is made from the serial number, so that member must be set
  // before.
  view_ = std::make_unique<PageView>(handle(), document);
}

std::string ShownDocument::title() const {
  if (!temporaryTitle_.empty()) return temporaryTitle_;
  return hasFile() ? nameOfFile(documentOf(document_).file()) : "Untitled";
}

std::string ShownDocument::fileName() const {
  const std::string name = title();
  // The name of a real file stays as it is, even without the ending. Other names get it when it is
  // lacking: "Untitled" becomes "Untitled.pdf".
  return (temporaryTitle_.empty() && hasFile()) || name.ends_with(".pdf") ? name : name + ".pdf";
}

std::string ShownDocument::proposedPath() const {
  const std::string own = path();
  // A path in the temporary folder is not proposed, since a file there does not last. Only a name
  // is left then, made fit for a file.
  return own.empty() || isInTemporaryFolder(own) ? harmlessFileName(fileName()) : own;
}

std::string ShownDocument::path() const {
  if (!hasFile()) return "";
  const HSFile file = documentOf(document_).file();
  const HSFileSystem fileSystem = fileSystemOf(file);
  return platformPath(fileSystem, OwnedPath(pathOf(file), fileSystem).get());
}

// May be called again without harm: closing the document usually ends the view through the
// observer, and closeShown calls this afterwards. The notification comes first, while listeners
// can still use the view.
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
  // From the opening of the window on, only the handle is used. An invisible document skips the
  // window, but its listeners are told all the same.
  noteFolderOf(shown.path());
  if (visible) openWindow(shown);
  notify(Notifications::documentDidOpen, handle, 0);
  restorePanel(handle);
  interfaceChanged();
  return handle;
}

void closeShown(HVDoc handle) {
  ShownDocument* shown = findShown(handle);
  // A second call while the document is closing, for example from a listener, ends here instead of
  // running the steps twice.
  if (!shown || !shown->isLive()) return;
  requireNoHold(shown->document());
  clearSelection(handle);
  DrawingProcess::endIdle();
  // While closing, the document is neither live nor dead: its view is no longer handed out through
  // pageViewOf, but the record can still be found.
  shown->state_ = ShownDocument::State::kClosing;
  notify(Notifications::documentWillClose, handle);
  endPanels(handle);
  // Dead only after the listeners were told and the panels have ended, as these may still ask
  // about the document.
  shown->state_ = ShownDocument::State::kDead;
  UndoHistory::drop(handle);
  // An error in closing must not keep the record from being removed, so it is caught here.
  shielded([&] { PDModel::closeDocument(shown->document()); });  // ends the view, unless others go on with the document
  shown->endView();
  // Takes out each entry of this document, or activeDocument could answer with a closed one.
  std::erase(contexts(), handle);
  // The record is destroyed here. The steps below may use only the handle.
  std::erase_if(all(), [&](auto& one) { return one.get() == shown; });
  notify(Notifications::documentDidClose, handle);
  dropQuestionsAbout(handle);
  interfaceChanged();
  giveBackFreeMemory();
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

// A copy of the handles, so callers can go through it while documents open or close. They have to
// expect stale ones.
std::vector<HVDoc> shownDocuments() {
  std::vector<HVDoc> handles;
  for (auto& document : all()) handles.push_back(document->handle());
  return handles;
}

// An entered context comes first, then the document of the front window. Only without windows does
// the one opened last count.
HVDoc activeDocument() {
  if (!contexts().empty()) return contexts().back();
  if (countWindows()) return frontDocument();
  return all().empty() ? HVDoc{} : all().back()->handle();
}

// Sets the whole stack aside, so that activeDocument goes by the windows while this object lives.
NoDocumentContext::NoDocumentContext() : contexts_(std::exchange(contexts(), {})) {}
NoDocumentContext::~NoDocumentContext() {
  // closeShown clears only the stack in use, not this one, so documents closed meanwhile are
  // removed here. Contexts entered meanwhile and not left are replaced by the old stack.
  std::erase_if(contexts_, [](HVDoc document) { return !findShown(document); });
  contexts() = std::move(contexts_);
}

void provideShownDocuments() {
  // Static, because the observer stays registered after this function returns.
  static EndOfViews endOfViews;
  addDocumentObserver(endOfViews);

  HostTable& view = *gHavrViewHFT;
  view.provide<HavrView::activeDocument, &activeDocument>();
  view.provide<HavrView::enumerateDocuments, [](HavrView::DocumentVisitor* visit, void* clientData) {
    // Goes through a copy, as the visitor may close documents; those are skipped. An answer of
    // false from the visitor ends the round.
    for (HVDoc document : shownDocuments())
      if (findShown(document) && !visit(document, clientData)) return;
  }>();
  view.provide<HavrView::documentCount, [] { return int32_t(all().size()); }>();
  view.provide<HavrView::documentAt, [](int32_t index) {
    if (index < 0 || size_t(index) >= all().size()) raise(kErrorBadParameter);
    return all()[size_t(index)]->handle();
  }>();
  // An unknown handle counts as dead. A document whose closing has just begun is not dead yet,
  // though it is no longer live either.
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
  // Without a file system the local one is meant. Documents that have no file are passed over.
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
    // Removes the innermost entry of this document, wherever it lies, so contexts may end in
    // another order than they began. The base of a reverse iterator lies one place further on,
    // hence the step with next: in A, B, A, leaving A erases the last one.
    if (auto last = std::find(stack.rbegin(), stack.rend(), handle); last != stack.rend())
      stack.erase(std::next(last).base());
  }>();
  view.provide<HavrView::windowOf, &windowOf>();
  // Answers empty once closing has begun, so nobody gets hold of a view that is about to end.
  view.provide<HavrView::pageViewOf, [](HVDoc handle) {
    ShownDocument* shown = findShown(handle);
    return shown && shown->isLive() ? shown->view().handle() : HVPageView{};
  }>();
  view.provide<HavrView::pageViewCount, [](HVDoc handle) { return shownOf(handle).isLive() ? 1 : 0; }>();
  view.provide<HavrView::pageViewAt, [](HVDoc handle, int32_t index) {
    if (index != 0) raise(kErrorBadParameter);
    return shownOf(handle).view().handle();
  }>();
}

}  // namespace viewer
