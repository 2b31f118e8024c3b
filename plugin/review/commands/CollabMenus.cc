/*
 * Builds the menu items for review work and puts them in four kinds of place: the menu of the
 * synchronize button, the File menu, a page's context menu and menus passed in by callers.
 * CollabMenusInit sets up the first three. CollabMenusTerm takes back what it can; the context
 * menu procedure stays registered and is silenced by a flag. The document and pointer position for
 * a new note are kept in a static between opening the context menu and choosing the item.
 */
#include "plugin/review/commands/CollabMenus.h"

#include <vector>

#include "host/api/HavrViewUserInterface.h"
#include "plugin/collab/CHVCollabMgr.h"
#include "plugin/collab/status/SharedReviewCommands.h"
#include "plugin/core/PluginIdentity.h"
#include "plugin/model/CPDAnnotFactory.h"
#include "plugin/model/HFHVGenericBoolProc.h"
#include "plugin/platform/unix/ZStrings.h"
#include "plugin/review/commands/CollabToolButtons.h"
#include "plugin/review/commands/ReviewCommands.h"
#include "plugin/review/copies/ReviewCopies.h"
#include "plugin/ui/comments/CommentSelection.h"
#include "plugin/ui/comments/DynamicDocAnnot.h"
#include "plugin/ui/comments/NewComments.h"
#include "plugin/ui/comments/PopupNotes.h"
#include "plugin/viewer/HFHVMenu.h"
#include "plugin/viewer/HFHVSelection.h"
#include "plugin/viewer/IconBundles.h"
#include "resources/strings/review-commands.h"
#include "resources/strings/shared-review.h"

namespace {

// These names are used as they stand, not made unique as insertItem does, because updateSyncTitles
// and CollabMenusTerm find the items by them.
constexpr const char* kReceiveItem = "Marqel:TextEditMenu:GetLatestComments";
constexpr const char* kSendItem = "Marqel:TextEditMenu:SendComments";
constexpr const char* kArchiveItem = "Marqel:TextEditMenu:SaveAnArchiveCopy";

// Adds one item and moves the index past it, so that consecutive calls keep their order: starting
// at 3, two calls fill 3 and 4 and leave 5. An index of kMenuEnd stays as it is. The local name
// must outlive the add call, since the item only points to it.
void insertItem(HVMenu menu, int32_t& index, HFHVMenuItemParts item, const char* iconName = nullptr) {
  const std::string name = MakeUniqueMenuItemName(menu, item.name);
  item.name = name.c_str();
  item.icon = iconName ? miGetIconBundle6FromName(iconName) : nullptr;
  HFHVMenuAddMenuItemEx(menu, index, item);
  if (index < HavrView::kMenuEnd) index++;
}

// --- The menu of "Send and Receive Comments" ---------------------------------------------------------

void updateSyncTitles(HVMenu menu, void*) {
  // Runs before the menu shows. While the collaboration command is disabled, both items bear the
  // same title about configuring online comments.
  for (const auto& [name, title] : {std::pair{kReceiveItem, IDS_RECEIVE_COMMENTS}, {kSendItem, IDS_SEND_COMMENTS}}) {
    const HVMenuItemReference item(HavrViewUserInterface::menuItemNamed(menu, name));
    HavrView::setMenuItemTitle(
        item.get(), CHSText(miGetZString(IsCollabCommandEnabled() ? title : IDS_CONFIGURE_ONLINE_COMMENTS)).get());
  }
}

HVMenuReference newSyncMenu() {
  HVMenuReference menu(HavrView::newMenu("SyncCommentsMenu", "Marqel:SyncCommentsMenu", gExtensionID));
  HFHVMenuAddMenuItemEx(menu.get(), HavrView::kMenuEnd,
                        {.name = kReceiveItem,
                         .title = IDS_RECEIVE_COMMENTS,
                         .execute = [](void*) { ExchangeComments(false, true); },
                         .enabled = [](void*) { return IsCollabCommandEnabled(); },
                         .icon = miGetIconBundle6FromName("C_ReceiveComment_Lg_N.png")});
  // Unlike receiving, sending also needs something to send in the active document. isDirty is
  // asked only once the command is known to be enabled.
  HFHVMenuAddMenuItemEx(
      menu.get(), HavrView::kMenuEnd,
      {.name = kSendItem,
       .title = IDS_SEND_COMMENTS,
       .execute = [](void*) { ExchangeComments(true, false); },
       .enabled = [](void*) { return IsCollabCommandEnabled() && gCHVCollabMgr->isDirty(HavrView::activeDocument()); },
       .icon = miGetIconBundle6FromName("C_SendComment_Lg_N.png")});
  HavrView::setMenuWillShow(menu.get(), &updateSyncTitles, nullptr);
  return menu;
}

// --- File > Save as Archive Copy ---------------------------------------------------------------------

HVMenuReference fileMenu() { return HVMenuReference(HavrView::menuNamed(HavrView::menuBar(), "File")); }

void saveArchiveCopy(void*) {
  if (const HVDoc document = GetAliveDoc({})) CollabSaveAnArchiveCopy(document);
}

// --- The context menu of a page ----------------------------------------------------------------------

struct Click {
  // May have been closed by the time the item is chosen, so it is checked for life before use.
  HVDoc document;
  int32_t x = 0, y = 0;
} sCreateNoteData;
bool gOffersNote = false;  // context menu procedures cannot be withdrawn

void createTextCommentExecute(void*) {
  const auto [document, x, y] = sCreateNoteData;
  if (!HavrView::documentIsLive(document) || DynamicDocAnnot(HavrView::pageViewOf(document))) return;
  CPDAnnot* note = nullptr;
  {
    // Groups the note and its pop-up into one undo step. The inner scope ends the block before the
    // focus moves to the note.
    const CPDUndoableBlock block(HavrView::modelDocumentOf(document));
    note = HVAddCommentAt(HavrView::pageViewOf(document), x, y);
    if (note) HVMakePopupInView(document, note);
  }
  if (note) HFHVFocusNote(document, note->getAnnot(), note->getPopup());
}

void AddContextMenu(HSAtom, HVMenu menu, void*) {
  const HVDoc document = gOffersNote ? GetAliveDoc({}) : HVDoc();
  if (!document) return;
  sCreateNoteData.document = document;
  // Taken now, because the pointer will be elsewhere once the item is chosen.
  HavrView::pointerPosition(HavrView::pageViewOf(document), &sCreateNoteData.x, &sCreateNoteData.y);
  // Both go in at index 0, so the separator added first ends up below the item.
  HFHVMenuAddSeparator(menu, 0);
  HFHVMenuAddMenuItemEx(menu, 0,
                        {.name = "Marqel:CreateTextComment",
                         .title = IDS_CREATE_TEXT_COMMENT,
                         .execute = &createTextCommentExecute,
                         .enabled = &HFHVGenericBoolProc,
                         .data = HFHVConditions(kMayComment),
                         .icon = miGetIconBundle6FromName("A_NoteToolDyn_Sm_N.bundle")});
}

}  // namespace

void InsertMenuItemsForBrowserReview(HVMenu menu, int32_t& index, StrIDS label) {
  insertItem(
      menu, index,
      {.name = "GoBackOnline", .title = label, .execute = &GoBackOnlineExecute, .visible = &GoBackOnlineVisibleProc});
}

// The order of the items differs from that of the parameters: send, merge, invite, reminder. The
// four labels have the same type, so a swap would compile unnoticed. Hidden items are inserted
// too: an index of 5 becomes 9 whichever of them show.
void InsertMenuItemsForEmailReview(HVMenu menu, int32_t& index, StrIDS invite, StrIDS merge, StrIDS send,
                                   StrIDS reminder) {
  insertItem(
      menu, index,
      {.name = "SendCommentsToAuthor", .title = send, .execute = &MQSendExecute, .visible = &MQSendCommentsEnabled},
      "A_DMBSendComments_Sm_N.png");
  insertItem(menu, index,
             {.name = "MergeComments",
              .title = merge,
              .execute = &DoMergeCommentsOntoMasterDoc,
              .visible = &DoMergeCommentsVisibleProc});
  insertItem(menu, index,
             {.name = "InviteOthers",
              .title = invite,
              .execute = &InviteOthersExecute,
              .visible = &InitiatedEmailReviewVisibleProc});
  insertItem(menu, index,
             {.name = "SendReviewReminder",
              .title = reminder,
              .execute = &DoSendReviewReminder,
              .visible = &InitiatedEmailReviewVisibleProc});
}

// Here too the order differs: publish comes first, though check is the first label passed. Only
// publishing has a separate test for being enabled; the other two are just shown or hidden.
void InsertMenuItemsForSharedReview(HVMenu menu, int32_t& index, StrIDS check, StrIDS publish, StrIDS offline) {
  insertItem(menu, index,
             {.name = "PublishComments",
              .title = publish,
              .execute = &HVDocSharedReviewPublish,
              .enabled = &HVDocSharedReviewPublishEnabled,
              .visible = &HVDocSharedReviewVisible},
             "A_PublishComments_Sm_N.png");
  insertItem(menu, index,
             {.name = "CheckForNewComments",
              .title = check,
              .execute = &HVDocSharedReviewCheckComments,
              .visible = &HVDocSharedReviewVisible},
             "A_CheckForNewComments_Sm_N.png");
  insertItem(menu, index,
             {.name = "WorkDisconnected",
              .title = offline,
              .execute = &HVDocSharedReviewWorkOffline,
              .visible = &HVDocSharedReviewWorkOfflineVisible});
}

void CollabMenusInit() {
  // The temporary menu reference lives until this call returns, so the button is given a menu that
  // still exists.
  CollabToolButtonsInit(newSyncMenu().get());
  const HVMenuReference file = fileMenu();
  HFHVMenuAddMenuItemEx(file.get(), GetMenuItemIndexSafe(file.get(), "endSaveGroup"),
                        {.name = kArchiveItem,
                         .title = IDS_SHARED_REVIEW_SAVE_ARCHIVE_COPY_MENUITEM,
                         .execute = &saveArchiveCopy,
                         .visible = &HVDocSharedReviewVisible});
  gOffersNote = true;
  HavrView::registerContextMenuProcedure(Core::atomFromText("Page"), &AddContextMenu, nullptr);
}

void CollabMenusTerm() {
  // From here on AddContextMenu finds no document and returns before touching the menu.
  gOffersNote = false;
  if (const HVMenuItemReference item{HavrViewUserInterface::menuItemNamed(fileMenu().get(), kArchiveItem)})
    HavrView::removeMenuItem(item.get());
  CollabToolButtonsTerm();
}
