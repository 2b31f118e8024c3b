// Opening documents in windows of their own, also once more after another program has written them anew.
#include <gtk/gtk.h>

#include "host/api/viewer/LongWork.h"
#include "host/core/Errors.h"
#include "host/core/Texts.h"
#include "host/core/Waits.h"
#include "host/core/files/Files.h"
#include "host/core/files/OwnedPath.h"
#include "host/net/documents/RemoteFiles.h"
#include "host/pdf/CommentFile.h"
#include "host/pdf/documents/NewDocument.h"
#include "host/view/PasswordDialog.h"
#include "host/view/ViewStart.h"
#include "host/view/page/ShownDocuments.h"
#include "host/view/window/Windows.h"
#include "host/widgets/Alerts.h"

namespace viewer {
namespace {

CommentFileOpener* gOpenCommentFile = nullptr;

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
  // A dialog or long work may be about the document.
  if (gtk_grab_get_current() || HavrViewUserInterface::isAtWork(handle)) return false;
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

}  // namespace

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

void provideOpenShown() {
  HostTable& view = *gHavrViewHFT;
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
}

}  // namespace viewer
