/*
 * Pins files to a page and later opens or saves them from there. One object is both tool and
 * handler: as the tool it turns a click into an embedded file and a comment that refers to it, and
 * as the handler it answers for such comments afterwards. A click passes its checks first, then
 * the file chooser, then the making of the comment; if that last step fails, the file leaves the
 * document again. Double click, default action and the two menu commands end in openFile or
 * extractFile, which first check that there is a file to work on.
 */
#include "plugin/tools/CHVAttach.h"

#include "host/api/CoreTool.h"
#include "host/api/Mox.h"
#include "host/api/viewer/Attachments.h"
#include "host/api/viewer/Properties.h"
#include "plugin/appearance/objects/AttachmentTitle.h"
#include "plugin/core/CLazyAtom.h"
#include "plugin/interaction/drivers/AnnotDriverTable.h"
#include "plugin/interaction/tools/CHVAnnotTool.h"
#include "plugin/interaction/tools/CHVAnnotToolButton.h"
#include "plugin/interaction/tools/MigrationUI.h"
#include "plugin/platform/unix/AttachDialog.h"
#include "plugin/platform/unix/Cursors.h"
#include "plugin/platform/unix/ZStrings.h"
#include "plugin/tools/CHVIconAnnotHandler.h"
#include "plugin/ui/comments/CommentSelection.h"
#include "resources/strings/attachments.h"

namespace {

namespace Interface = HavrViewUserInterface;

// Read from the comment's dictionary at each call and not kept. The entry need not be a
// dictionary, so whoever opens or saves the file goes through checkForFile first.
MoxObj fileSpecificationOf(PDAnnot annot) { return Mox::entryValue(PDModel::annotationObject(annot), FS_K); }

// Answers false, after an alert, for a comment that only names a file, or not even that.
bool checkForFile(PDAnnot annot) {
  // A file specification may also be a plain string, which gives a name but carries no data. Only
  // the dictionary form can hold an embedded file.
  if (Mox::objectType(fileSpecificationOf(annot)) == kMoxDictionary) return true;
  HavrView::showKindAlert(kAlertNote, kAlertOK, miGetZString(IDS_ATTACHLAUNCH_NOFILE).c_str(), false);
  return false;
}

void extractFile(HVDoc document, PDAnnot annot) {
  if (checkForFile(annot)) Interface::saveEmbeddedFile(CoreTool::fileOfFilespec(fileSpecificationOf(annot)), document);
}

void openFile(HVDoc document, PDAnnot annot) {
  if (!checkForFile(annot)) return;
  HVAttachmentPlace place{.page = PDModel::annotationPageNumber(annot)};
  // The host is told the comment's position on its page, not the comment itself, so the index is
  // worked out right before use. The page object is a temporary that lives until the end of this
  // statement.
  place.index = PDModel::annotationIndex(CSmartPDPage(HavrView::modelDocumentOf(document), place.page), annot);
  Interface::openAttachment(document, &place);
}

// Answers false when the person gives up meanwhile.
bool waitForRelease() {
  void* data = nullptr;
  HavrView::CancelProcedure* const isCancelled = HavrView::cancelProcedure(&data);
  // Without a cancel procedure there is nothing to ask, so a null one counts as going on.
  const auto goesOn = [&] { return !isCancelled || !isCancelled(data); };
  while (HavrView::mouseButtonHeld())
    if (!goesOn()) return false;
  // Asked once more, because the loop may end by the release right after a cancel, and is not
  // entered at all when the button is already up.
  return goesOn();
}

// A file that is embedded for a comment. It leaves the document again unless the comment comes about.
class EmbeddedFile {
 public:
  explicit EmbeddedFile(HVDoc document)
      : specification_(
            mdCreateMoxObjAttachWithUI(document, PDModel::objectStore(HavrView::modelDocumentOf(document)))) {}
  ~EmbeddedFile() {
    // A null handle means that no file was chosen or that keep() was called, and then nothing is
    // destroyed.
    if (*this)
      guarded([this] {
        // The embedded stream is reached through the specification, so it goes first. In the other
        // order it could no longer be found from here.
        Mox::destroyObject(Mox::entryValue(Mox::entryValue(specification_, EF_K), F_K));
        Mox::destroyObject(specification_);
      });
  }
  EmbeddedFile(const EmbeddedFile&) = delete;
  EmbeddedFile& operator=(const EmbeddedFile&) = delete;

  explicit operator bool() const { return bool(specification_); }
  MoxObj specification() const { return specification_; }
  // Only forgets the handle. The objects stay in the document, where the comment now refers to
  // them.
  void keep() { specification_ = {}; }

 private:
  MoxObj specification_;
};

class CHVAttach : public CHVIconAnnotHandler, public CHVAnnotTool {
 public:
  CHVAttach() {
    registerHandler();
    init();
    HavrView::storeAlertAnswer("DontShowThisAgain", 0);
  }

  // --- The tool ---
  HSAtom getToolType() const override { return FileAttachment_K; }
  HSAtom getAnnotSubtypeForTool() override { return FileAttachment_K; }

  bool adjustCursor(HVPageView pageView, int32_t x, int32_t y) override {
    constexpr int32_t kCursorForDrivers = -7;
    // False leaves the cursor to the comment under the pointer.
    if (shouldDeferAdjustCursorToAnnot(pageView, x, y)) return false;
    DriverSetCursor(getDriver(), {}, kCursorForDrivers, mdGetCursor(kEmbedFileCursor));
    MigrationUI::trackStructuralContext(pageView, x, y, FileAttachment_K);
    return true;
  }

  bool doClick(HVPageView pageView, int32_t x, int32_t y, int16_t modifiers, int16_t clicks) override {
    // Every path answers true, so the click counts as dealt with even when nothing is attached.
    // The button has to be up before the chooser opens, or the release would fall into the
    // chooser's time.
    if (shouldDeferDoClickToAnnot(pageView, x, y, modifiers, clicks) || !waitForRelease()) return true;
    if (!isPointOnPage(pageView, x, y)) return true;
    const HVDoc document = HavrView::documentOfPageView(pageView);
    // Asked before the chooser, because choosing a file already embeds it in the document.
    if (!HavrView::documentPermits(document, kPermAnnotations, kPermCreate)) return true;
    // The place is worked out before the chooser opens: while it is open the page view may change.
    CAgg params;
    params[page_K] = HavrView::pageNumberOfPageView(pageView);
    // The corner is held inside the page in device pixels and only then converted. With a scale of
    // 1, a zoom of 1 and the page's right edge at 600, the icon takes 20 pixels, so a click at 595
    // puts the corner at 580.
    params[point_K] = cornerOnPage(pageView, {x, y}).toUserSpace(pageView).toFixedPoint();

    EmbeddedFile file(document);
    if (!file) return true;
    params[FSMoxObj_K] = file.specification();
    CHVAttachGetTitle(file.specification(), params[contents_K].toEStr());
    // On failure the return below runs the destructor of file, which takes the embedded file out
    // again.
    const CPDAnnot* const attachment = newAnnot(pageView, std::move(params));
    if (!attachment) return true;
    // Must follow as soon as the comment exists. Without it the destructor would destroy the
    // specification that the comment uses.
    file.keep();
    const PDAnnot annot = attachment->getAnnot();
    // The new comment becomes the only one selected, so that the properties shown next are its
    // own.
    Interface::clearAnnotationSelection(document);
    Interface::selectAnnotations(document, attachment->getPage(), &annot, 1);
    HavrView::showSelectionProperties(document);
    return true;
  }

  // --- The handler ---
  HSAtom handlesSubtype() const override { return FileAttachment_K; }
  StrIDS getUINameID() const override { return IDS_ATTACH_UINAME; }
  const char* getIconName() const override { return "A_AttachDyn_Lg_N.bundle"; }
  bool supportsReplies() const override { return false; }
  bool supportsGrouping() const override { return false; }
  CHSText getAccessibilityLabel(const CPDAnnot&) const override { return miGetZString(IDS_ACCESS_LABEL_ATTACH); }
  CHSText getAccessibilityValue(const CPDAnnot&) const override { return {}; }
  CHSText getAccessibilityDefaultAction(const CPDAnnot&) const override {
    return miGetZString(IDS_ACCESS_ACTION_ATTACH);
  }

  // The large icon is that of the file's type.
  HVIconBundle getIconFromAnnot(PDAnnot annot, IconType type) override {
    const CPDAnnot* const attachment = commentOf(annot);
    HVIconBundle icon = nullptr;
    // A comment that shows the icon of its group keeps that one. An error while the file is looked
    // up leaves icon null, and the general icon below steps in.
    if (type == kLargeIcon && !(attachment && CoreTool::showsGroupIcon(attachment->getPDPage(), annot)))
      guarded([&] { icon = Interface::iconOfFilespec(CoreTool::fileOfFilespec(fileSpecificationOf(annot)), 0); });
    return icon ? icon : CHVAnnotAnnotHandler::getIconFromAnnot(annot, type);
  }

  void doDoubleClick(CPDAnnot& annot, HVPageView pageView, const HVClickParams&) override {
    openFile(HavrView::documentOfPageView(pageView), annot.getAnnot());
  }
  // Unlike a double click, which opens the file, the default action saves it.
  void defaultAction(PDAnnot annot, HVPageView pageView) override {
    extractFile(HavrView::documentOfPageView(pageView), annot);
  }

  void addContextMenuItems(CPDAnnot& annot, bool fromPopup, HVPageView pageView, HVMenu menu) override {
    // Both items pass this as their data, and the callbacks get the document and the selection
    // from it.
    HFHVMenuAddMenuItemEx(menu, 0,
                          {"Marqel:Extract File...", IDS_MENU_EXTRACT_FILE, &forSelected<&extractFile>, &oneIsSelected,
                           nullptr, nullptr, this});
    HFHVMenuAddMenuItemEx(
        menu, 0,
        {"Marqel:Open File", IDS_MENU_OPEN_FILE, &forSelected<&openFile>, &oneIsSelected, nullptr, nullptr, this});
    HFHVMenuAddSeparator(menu, 0);
    CHVAnnotAnnotHandler::addContextMenuItems(annot, fromPopup, pageView, menu);
  }

 private:
  // The cast is right only because the menu items were given a CHVAttach pointer. With two base
  // classes, a pointer to one of them might hold another address.
  static bool oneIsSelected(void* handler) {
    return countSelectedAnnots(static_cast<CHVAttach*>(handler)->contextDocument()) == 1;
  }
  // Makes a menu callback out of a function that takes a document and a comment, so extractFile
  // and openFile need no wrappers of their own.
  template <void (*Command)(HVDoc, PDAnnot)>
  static void forSelected(void* data) {
    const auto* const handler = static_cast<CHVAttach*>(data);
    // Counted again when the command runs, since front() needs a selection that is not empty.
    if (oneIsSelected(data)) Command(handler->contextDocument(), handler->contextSelection().front()->getAnnot());
  }
};

class CHVAttachAnnotToolButton : public CHVAnnotToolButton {
 public:
  explicit CHVAttachAnnotToolButton(CHVAnnotTool* tool) { init(tool, false); }

  HSAtom getType() const override { return FileAttachment_K; }
  StrIDS getHelpID() override { return IDS_ATTACH_TOOL; }
  StrIDS getShowLabelID() override { return IDS_ATTACH_FILE_SHOW_LABEL_TEXT; }
  const char* getIconName() override { return "A_AttachDyn_Lg_N.bundle"; }
  const char* getSmallIconName() const override { return "A_AttachDyn_Sm_N.bundle"; }
  HSAtom getFlyout() override { return None_K; }
  bool isOkToBeAFavoriteToolBtn() const override { return true; }
};

CHVAttach* gAttach = nullptr;
CHVAttachAnnotToolButton* gButton = nullptr;

}  // namespace

void CHVAttachInit() {
  // The tool comes first because the button is given a pointer to it.
  gAttach = new CHVAttach;
  gButton = new CHVAttachAnnotToolButton(gAttach);
}

void CHVAttachTerm() {
  // The button goes before the tool it points to. Each global is null before its object is
  // destroyed, so a second call deletes nothing.
  delete std::exchange(gButton, nullptr);
  delete std::exchange(gAttach, nullptr);
}
