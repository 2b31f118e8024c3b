// What the host's view asks of the tree, and what the user does in it.
#include <algorithm>

#include "plugin/core/Temporarily.h"
#include "plugin/tracker/tree/CArticleData.h"
#include "plugin/tracker/tree/TrackerTree.h"

namespace {

constexpr int32_t kLongestText = 1000;  // more fits into no row and no tip
constexpr uint16_t kSpaceKey = ' ';

// True while the text, icon or style of a row is being asked for; getToolTip leaves it alone. The
// tracker module reads it through isDescribingRow and then defers closing the window.
bool gIsDescribingRow = false;

// The title on one line. The view copies it at once.
const char* rowText(CEStr title) {
  // The returned pointer points into this string, so the string has to outlive the call. The next
  // row overwrites it.
  static std::string text;
  text = title.truncate(kLongestText).utf8();
  // Replacing single bytes keeps the UTF-8 valid, since the bytes of longer characters are never
  // below 0x80.
  std::ranges::replace_if(
      text, [](char c) { return c == '\n' || c == '\r' || c == '\t'; }, ' ');
  return text.c_str();
}

// Only plain feeds count. An aggregated resource at the top is neither moved by moveItem nor taken
// as a target for a feed.
bool isTopLevelFeed(const CTrackerData& data) { return data.getType() == CTrackerData::kResource && !data.getParent(); }
bool isGroup(const CTrackerData* data) { return data && data->getType() == CTrackerData::kGroup; }

}  // namespace

bool TrackerTree::isDescribingRow() { return gIsDescribingRow; }

// Each holds the tree and the data until it returns: a driver may close the window, or remove its own row.
struct TrackerTree::Procedures {
  // shared_from_this throws once the last owner is gone, so nothing that runs during the
  // destructor may come through here; see freeItem.
  static std::shared_ptr<TrackerTree> held(void* tree) { return static_cast<TrackerTree*>(tree)->shared_from_this(); }

  // Answers what the work does; zero for a node without data.
  template <class Work>
  static auto with(HVTreeNode node, void* treeData, Work work) {
    const auto tree = held(treeData);
    CTrackerData* const data = tree->dataOf(node);
    // Without data the result is a value-initialised object of the type that the work returns:
    // false, a null pointer, an empty string. The Data() inside decltype is never evaluated.
    return data ? work(*tree, data->shared_from_this()) : decltype(work(*tree, Data()))();
  }

  template <auto Question>
  static auto ask(HVTreeNode node, void* treeData) {
    return with(node, treeData, [](TrackerTree&, const Data& data) { return std::invoke(Question, *data); });
  }

  template <auto Question>
  static auto askSelection(void* treeData) {
    // These questions come without a node, so the node of the selection stands in. From there on
    // ask holds the tree and the data as for any row.
    const Data& selection = static_cast<TrackerTree*>(treeData)->selection_;
    return ask<Question>(selection ? selection->node() : nullptr, treeData);
  }

  static const char* getItemContent(HVTreeNode node, void* tree) {
    const Temporarily describing(gIsDescribingRow, true);
    return rowText(ask<&CTrackerData::getTitle>(node, tree));
  }

  static auto getItemIcon(HVTreeNode node, void* tree) {
    const Temporarily describing(gIsDescribingRow, true);
    return ask<&CTrackerData::getIcon>(node, tree);
  }

  static bool getItemStyle(HVTreeNode node, int32_t* style, void* tree) {
    const Temporarily describing(gIsDescribingRow, true);
    *style = ask<&CTrackerData::isEmphasised>(node, tree) ? kTreeItemEmphasised : 0;
    return true;
  }

  static HSText getToolTip(HVTreeNode node, void* tree) {
    // Made once and never freed, so no destructor runs at exit. The view gets a pointer into it,
    // which is good until the next tip is asked for.
    static CHSText& tip = *new CHSText;
    tip = CHSText(ask<&CTrackerData::getToolTip>(node, tree).truncate(kLongestText).utf16());
    return tip.get();
  }

  static void doSelect(HVTreeNode node, void* treeData) {
    // The row's state is read from the view, which tells a row that was selected from one that was
    // deselected.
    with(node, treeData,
         [&](TrackerTree& tree, const Data& data) { tree.setSelection(data, tree.view_.IsItemSelected(node)); });
  }

  static bool doKeyDown(HVDoc, int32_t, uint16_t key, int16_t, void* tree) {
    if (key == kSpaceKey) held(tree)->goToNextUnread();
    // The space key is used up even when no unread row follows.
    return key == kSpaceKey;
  }

  static bool moveSelection(HVTreeItemType place, HVTreeNode node, void* treeData, bool isTest) {
    return with(node, treeData, [&](TrackerTree& tree, const Data& target) {
      // selection() returns a copy of the pointer, which keeps the source alive until moveItem
      // returns, even if the driver's change drops its row.
      return tree.selection_ && tree.moveItem(tree.selection(), target, place, isTest);
    });
  }

  static void freeItem(HVTreeNode node, void* treeData) {
    // No held() here: the destructor destroys the view, and shared_from_this would throw for rows
    // that are freed at that point.
    auto& tree = *static_cast<TrackerTree*>(treeData);
    CTrackerData* const data = tree.dataOf(node);
    if (!data) return;
    // The selection is dropped without didSelect(false), as the row is already going away.
    if (tree.selection_.get() == data) tree.selection_ = nullptr;
    data->detach();
    tree.view_.SetItemData(node, nullptr);
  }

  static void install(const CHVTreeViewClass& view) {
    view.SetGetItemTextProc(&getItemContent);
    view.SetGetItemStyleProc(&getItemStyle);
    view.SetGetItemIconProc(&getItemIcon);
    view.SetGetToolTipTextProc(&getToolTip);
    view.SetCanSelectItemProc(&ask<&CTrackerData::canSelect>);
    view.SetSelectItemProc(&doSelect);
    view.SetItemDoubleClickProc(&ask<&CTrackerData::execute>);
    view.SetGetContextMenuProc(&askSelection<&CTrackerData::getContextMenu>);
    view.SetSelectionKeyDownProc(&doKeyDown);
    view.SetCanDeleteSelectionProc(
        +[](HVDoc, int32_t, void* tree) { return askSelection<&CTrackerData::canRemove>(tree); });
    view.SetDeleteSelectionProc(+[](HVDoc, int32_t, bool, void* tree) { held(tree)->onRemove(); });
    view.SetCanMoveSelectionProc(+[](HVDoc, int32_t, HVTreeItemType place, HVTreeNode node, void* tree) {
      return moveSelection(place, node, tree, true);
    });
    view.SetMoveSelectionProc(+[](HVDoc, int32_t, HVTreeItemType place, HVTreeNode node, bool, void* tree) {
      return moveSelection(place, node, tree, false);
    });
    view.SetFreeItemProc(&freeItem);
  }
};

TrackerTree::TrackerTree(HVView parent, ResourceID root, ShowViews showViews)
    : root_(root), showViews_(std::move(showViews)), view_(HVTreeViewClass::create(parent)) {
  // The procedures get this raw pointer back as their last argument. The view must therefore not
  // outlive the tree, and the destructor destroys it.
  view_.SetData(this);
  view_.SetCanDrop(true);
  Procedures::install(view_);
}

TrackerTree::~TrackerTree() {
  guarded([this] { view_.DestroyView(); });
}

// --- The selection -----------------------------------------------------------------------------------------

void TrackerTree::setSelection(const Data& data, bool isSelected) {
  // Data that are no longer valid are treated like a deselected row. The member is cleared before
  // didSelect(false) runs, so a driver that asks for the selection finds none.
  if (!isSelected || !data->isValid()) {
    if (selection_ == data) std::exchange(selection_, nullptr)->didSelect(false);
    return;
  }
  // The new selection is in place before any driver is called, and selecting the same row again
  // does nothing.
  if (std::exchange(selection_, data) == data) return;
  data->willSelect(true);
  // willSelect and showViews can run code that selects another row or removes this one. Without
  // the two checks, the views of the old row would replace those of the new one.
  if (selection_ == data) showViews_(data.get());
  if (selection_ == data) data->didSelect(true);
}

void TrackerTree::showAndSelect(HVTreeNode node) {
  // The rows above are opened first, from the parent up to the top, since a row below a closed one
  // cannot be scrolled to.
  for (HVTreeNode above = node; (above = view_.GetItem(kParentItem, above));) view_.SetItemOpen(above, true);
  view_.ScrollTo(node, 0);
  view_.ClickItem(node, false, false);
}

void TrackerTree::select(const CEStr& url) {
  // A feed that was just added has no row until the waiting updates are applied, and find would
  // miss it.
  applyUpdates();
  if (const CTrackerData* const data = find(url)) showAndSelect(data->node());
}

bool TrackerTree::hasUnread() const {
  return std::ranges::any_of(topLevel_, [](const auto& feed) { return feed.second->countUnread() > 0; });
}

void TrackerTree::goToNextUnread() {
  HVTreeNode node = selection_ ? selection_->node() : nullptr;
  // Without a selection there is no place to start from, and nothing happens. Rows that cannot be
  // selected are passed over, as are those already read.
  while (node && (node = view_.GetNextInDisplayOrder(node)))
    if (CTrackerData* const data = dataOf(node); data && data->canSelect() && !data->isRead())
      return showAndSelect(node);
}

void TrackerTree::onRemove() {
  const Data data = selection_;
  if (!data) return;
  // The URL is read before the removal, which may detach the data from its parent. It stays empty
  // for a row at the top, and then nothing else is selected here.
  const CEStr parentURL = data->getParent() ? data->getParent()->getURL() : CEStr();
  if (data->onRemove() && !parentURL.isEmpty()) select(parentURL);
}

// Feeds change their order, and items their group. True has the view move the node.
bool TrackerTree::moveItem(const Data& source, const Data& target, HVTreeItemType place, bool isTest) {
  const bool isBeside = place == kPreviousSibling || place == kNextSibling;
  if (isTopLevelFeed(*source)) {
    if (!isBeside || !isTopLevelFeed(*target)) return false;
    if (!isTest) moveInSavedOrder(source->getID(), target->getID(), place == kPreviousSibling);
    return true;
  }
  const auto* const article = dynamic_cast<const CArticleData*>(source.get());
  // An item can only go to a group of its own resource. Dropped onto a group, the target itself is
  // that group; dropped beside another item, it is the target's parent.
  if (!article || !isGroup(isBeside ? target->getParent() : target.get()) || target->getID() != article->getID())
    return false;
  const auto ui = target->getFeedUI();
  const CEStr& url = article->getFeedURL();
  const CAgg::Vector from = article->getNodeGroups(), to = (isBeside ? *target->getParent() : *target).getNodeGroups();
  if (!ui->canModifyGroups(url)) return false;
  if (isTest) return ui->canModifyItemGroup(url, article->index(), from, to);
  // Read before the driver is called, because its change may take the article out of the tree.
  const ResourceID top = article->topmost().getID();
  ui->modifyItemGroup(url, article->index(), from, to);
  updatePanel(top);  // the driver says where it stands now
  return false;
}
