// The comments list of one document: a tree of group headers, comments, their replies and their review states.
//
// It follows the comments, the filter and the selection on the pages, and runs the commands of the list's toolbar and
// menus. The functions live in one file a subject: CHVAnnotPanelHandler.cc (its life, and what the host asks),
// ...Tree.cc (which rows there are), ...Selection.cc, ...Editing.cc, ...Commands.cc, ...Menus.cc, ...Presentation.cc.
#pragma once

#include <deque>
#include <functional>
#include <map>
#include <optional>
#include <set>
#include <string>
#include <unordered_map>
#include <unordered_set>
#include <vector>

#include "plugin/core/values/CAgg.h"
#include "plugin/interaction/CHVPanelHandler.h"
#include "plugin/model/CHVPrefMgr.h"
#include "plugin/model/CHVReviewRules.h"
#include "plugin/model/CPDAnnotFactoryObserver.h"
#include "plugin/model/CPDAnnotFilter.h"
#include "plugin/model/CPDAnnotID.h"
#include "plugin/model/CPDAnnotObserver.h"
#include "plugin/ui/panel/CommentOrder.h"
#include "plugin/ui/panel/CommentQueue.h"

class CHVPanelAnnotItem;
class CHVPanelItem;
class CHVPanelSortItem;

class CHVAnnotPanelHandler final : public CHVPanelHandler,
                                   private CPDAnnotObserver,
                                   private CPDAnnotFactoryObserver,
                                   private CPDAnnotFilterObserver,
                                   private CHVPrefMgr::CHVPrefMgrObserver,
                                   private CHVCollabMgrObserver {
 public:
  using Comments = std::vector<CPDAnnot*>;

  explicit CHVAnnotPanelHandler(HVPanelView panel);
  ~CHVAnnotPanelHandler() override;

  static CHVAnnotPanelHandler* getCHVAnnotPanelHandler(HVDoc document);  // null when its list was never shown

  // --- Rows ----------------------------------------------------------------------------------------
  CHVPanelItem* getCHVPanelItem(HVPanelItem item) const;     // null for null
  CHVPanelAnnotItem* getPanelItemForAnnot(CPDAnnot* annot);  // lists it if need be; null when it is not for the list
  // Visits the rows below this one in list order, at any depth; null: all rows. The visitor must not remove any.
  void forEachRowBelow(const CHVPanelItem* row, const std::function<void(CHVPanelItem&)>& visit) const;
  struct Counts {
    int32_t comments = 0, replies = 0, states = 0;
  };
  Counts classifyChildren(const CHVPanelItem* row) const;

  const CommentSorting& sorting() const { return sorting_; }
  void setSorting(CommentSorting sorting);
  void resort() { rebuild(sorting_); }  // open and selected rows stay so

  const char* getItemText(HVPanelItem item, int16_t selector) override;
  HVIconBundle getItemIcon(HVPanelItem item) override;
  bool getItemColor(HVPanelItem item, PDColorValue* color) override;
  bool getItemIconColor(HVPanelItem item, PDColorValue* color) override;

  // --- The selection. A selected header stands for all comments under it ---------------------------
  enum class SelectionDir { kSelectPrevious, kSelectNext };
  struct Reading {
    bool expandHeaders = true;
    bool withGroups = false;  // with all members of their groups
    friend auto operator<=>(const Reading&, const Reading&) = default;
  };
  const Comments& selectionToCPDAnnotVector(Reading reading);  // sorted by address; good until something changes
  CPDAnnot* singleSelection();                                 // null unless there is exactly one
  bool hasSingleSelection() { return singleSelection(); }
  bool hasAnnotSelection() { return !selectionToCPDAnnotVector({}).empty(); }
  bool hasEditableAnnotSelection();
  bool hasAppendableAnnotSelection();
  bool hasReplyableSelection();
  // While a text is being edited, a press on a button that is grey would leave the keyboard there, and the answer would
  // be typed into that text.
  bool canPressReply() { return hasReplyableSelection() || (editedRow_ && mayAddComments()); }
  bool canChangeSelection(SelectionDir direction) { return queryChangeSelection(direction); }
  void changeSelection(SelectionDir direction);

  bool canDeleteSelection() override;
  bool deleteSelection() override;

  // --- Commands. Those that show an alert do so last, or hold nothing of the handler across it ------
  void sortExecute(CommentSorting sorting);
  void replyExecute();
  void setStatusExecute(HSAtom model, HSAtom state);
  bool setStatusMarked(HSAtom model, HSAtom state);
  static bool isMarked(const CPDAnnot& annot);
  void markedToggle(const Comments& comments);
  void markedToggleSelection();
  void expand() { setSelectionOpen(true); }
  void collapse() { setSelectionOpen(false); }
  void expandAll() { setAllOpen(true); }
  void collapseAll() { setAllOpen(false); }
  bool exportEnabled();
  void exportExecute();
  void propertiesExecute();
  void searchExecute() { HavrView::searchComments(getHVDoc()); }
  bool summEnabled();
  void summExecute(bool prints);
  bool scanEnabled();
  void scanExecute();

  HVMenu getMenu(HVPanelMenu which) override;
  void popUpEditMenu(int32_t x, int32_t y);  // on the screen

  // --- Editing a text in its row -------------------------------------------------------------------
  enum class Writing { kNow, kLater, kNever };  // later: after the present call, in which no row may move
  void editContents(CPDAnnot* annot);           // opens and selects its row, also when it may not be edited
  void endEdit(Writing writing);                // the keyboard goes to the list, if the editor has it
  void editorLostKeyboard();
  CHVPanelAnnotItem* editedRow() const { return editedRow_; }

 private:
  // Stands round changes of the tree: the host lays it out once, and what follows is done once, at the outermost end.
  class Update {
   public:
    explicit Update(CHVAnnotPanelHandler& handler) : handler_(handler) { handler_.beginUpdate(); }
    ~Update();
    Update(const Update&) = delete;
    Update& operator=(const Update&) = delete;

   private:
    CHVAnnotPanelHandler& handler_;
  };
  struct RowMemory {
    bool isOpen, isSelected;
  };
  // What was read since the last change. The buttons ask again and again, and there may be 50,000 comments.
  struct KnownSelection {
    std::map<Reading, Comments> comments;
    std::optional<bool> isEditable;
  };
  struct TypedText {
    CPDAnnotID comment;
    CAgg runs;
    bool isUndone = false;  // only Redo is to bring it
  };

  // What the host asks and tells.
  void stateChanged(HVPanelState state, bool value) override;
  void itemStateChanged(HVPanelItem item, HVPanelItemState state) override;
  void itemAction(HVPanelItem item) override;
  void freeItem(HVPanelItem item) override;
  bool highlightItem(HVPanelItem item) override;
  bool canOpenItem(HVPanelItem item) override;
  void attachViewToHVPanelItem(HVPanelItem item, HVView view) override;
  void detachViewFromHVPanelItem(HVPanelItem item) override;
  int32_t estimateItemHeight(HVPanelItem item) override;
  int32_t estimateItemWidth(HVPanelItem item) override;
  bool canDoSelectionProperties() override { return hasAnnotSelection(); }
  bool selectionKeyDown(uint16_t key, int16_t flags) override;
  void listSelectionChanged() override;
  void listen(bool start);

  // What the model tells.
  void didInternAnnot(CPDAnnot* annot) override;
  void didAddAnnot(CPDAnnot* annot) override;
  void paramsDidChange(CPDAnnot* annot, const CAgg& change) override;
  void willDie(CPDAnnot* annot) override;
  void didDie(CPDAnnot* annot) override;
  void beginGroupedEvents() override { beginUpdate(); }
  void endGroupedEvents() override { endUpdate(); }
  void beginUndoableBlock(PDDoc document) override {
    if (document == pdDoc_) beginUpdate();
  }
  void endUndoableBlock(PDDoc document, const CHSText&, const CHSText&, bool) override {
    if (document == pdDoc_) endUpdate();
  }
  void filterChanged(CPDFilterCategory category, PDDoc document) override;
  void prefWasSet(const CEStr& name) override;
  void didBeginCollab(HVDoc document) override { reviewChanged(document); }
  void didEndCollab(HVDoc document) override { reviewChanged(document); }
  void reviewChanged(HVDoc document);

  // The tree.
  bool care(const CPDAnnot* annot) const;
  void beginUpdate();
  void endUpdate();
  void rebuild(CommentSorting sorting);
  void addComments(const Comments& comments);
  void addCPDAnnot(CPDAnnot* annot, CPDAnnot* answered);
  CHVPanelSortItem& getHeader(const CommentGroup& group);
  void refreshChanged();
  bool staysForNow(const CHVPanelAnnotItem& row);
  void refreshCPDAnnot(CHVPanelAnnotItem& row);
  void refreshStateItems(CHVPanelAnnotItem& row);
  void openForNewChild(CHVPanelAnnotItem& row);
  void removeItem(CHVPanelItem& row);
  void refreshNotices();
  void refreshRows();
  bool isAwaitingFirstComment() const;
  void listAllNow();
  void addOnIdle();
  void addQueuedForAWhile();
  static void DoAddAnnotsOnIdle(void* handler);

  // The selection.
  std::vector<CHVPanelItem*> selectedRows() const;
  CHVPanelAnnotItem* queryChangeSelection(SelectionDir direction);
  void selectOnly(CHVPanelItem& row);
  void leavePassedHeadersOut();
  void pageSelectionChanged(HVDoc document);
  void pageSelectionWillBeCleared(HVDoc document);
  static void DoSelectionChangedOnIdle(void* handler);
  void syncToDocSelection();
  void syncDocToSelection(bool expandHeaders);

  // Commands and editing.
  void prepareCommand();
  bool mayAddComments() const;
  void setSelectionOpen(bool open);
  void setAllOpen(bool open);
  HVMenu createContextMenu();
  HVMenu createPullRightMenu();
  void addReviewItems(HVMenu menu);
  void closeEditor(Writing writing);
  void keepTypedText(std::optional<CAgg> runs, const CPDAnnot* annot, bool isUndone = false);
  void writeTypedTexts();  // tells the person of those that cannot be written
  void writeTypedTexts(std::set<int32_t>& failures);
  static void EditCommitDoIt(void* handler);
  void writeTextsSoFar();

  const PDDoc pdDoc_;
  CommentSorting sorting_;
  std::unordered_map<CommentGroup, CHVPanelSortItem*, CommentGroup::Hash> headers_;
  std::map<CommentGroup, CHVPanelSortItem*> headersInOrder_;  // comparing names is slow: asked only for new groups
  CHVPanelItem* filteredItem_ = nullptr;
  CHVPanelItem* emptyPanelItem_ = nullptr;
  std::unordered_set<CHVPanelItem*> rowsWithViews_;

  CommentQueue pendingComments_;  // to be listed in idle time
  CommentQueue changedComments_;  // to be listed, moved or refreshed at the end of the update
  CommentQueue leftBehind_;       // the same, when the comment that is being deleted has left its page
  CommentQueue staying_;          // to be moved once they are no longer selected
  int32_t updateDepth_ = 0;
  bool treeChanged_ = false;
  // What is known of the rows that went in this update, and may come again at another place.
  std::unordered_map<const CPDAnnot*, RowMemory> savedComments_;
  // Which headers were open that have gone since the list was sorted; Undo may bring them back.
  std::unordered_map<CommentGroup, bool, CommentGroup::Hash> savedHeaders_;

  KnownSelection selection_;
  bool isSelecting_ = false;  // one side follows the other: nothing goes back
  bool pageSelectionIsNews_ = false;

  CHVPanelAnnotItem* editedRow_ = nullptr;
  std::deque<TypedText> typedTexts_;  // not written yet
  bool isWritingText_ = false;

  std::string text_;  // the last answer of getItemText
  std::pair<std::string, double> listFont_;
};
