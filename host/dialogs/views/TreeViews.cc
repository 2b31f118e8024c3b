// The table of the tree. Operations that no plug-in has needed so far are left empty, and say so.
#include <algorithm>

#include "host/dialogs/views/TreeView.h"
#include "host/dialogs/views/ViewsStart.h"

namespace viewer {
namespace {

namespace Tree = HVTreeViewClass;
using Procedures = TreeView::Procedures;

TreeView& treeOf(HVView view) { return widgetOf<TreeView>(view); }
// A null node yields the root's record and a node from elsewhere raises, so the entries below that
// go through here need no check of their own.
HVTreeNodeRec& nodeOf(HVView view, HVTreeNode node) { return treeOf(view).nodeOf(node); }

// Setter names the table entry and Member the field it fills. Both are template arguments because
// the lambda is one too and therefore cannot capture anything. Setting a procedure again replaces
// the earlier one.
template <const auto& Setter, auto Member>
void provideProcedure(HostTable& table) {
  table.provide<Setter, [](HVView view, auto* procedure) { treeOf(view).procedures.*Member = procedure; }>();
}

void provideProcedures(HostTable& table) {
  using namespace HVTreeViewClass;
  provideProcedure<setItemTextProc, &Procedures::text>(table);
  provideProcedure<setItemIconProc, &Procedures::icon>(table);
  provideProcedure<setItemStyleProc, &Procedures::style>(table);
  provideProcedure<setCanSelectItemProc, &Procedures::canSelect>(table);
  provideProcedure<setSelectItemProc, &Procedures::select>(table);
  provideProcedure<setOpenItemProc, &Procedures::open>(table);
  provideProcedure<setSelectionKeyDownProc, &Procedures::keyDown>(table);
  provideProcedure<setContextMenuProc, &Procedures::contextMenu>(table);
  provideProcedure<setCanDeleteSelectionProc, &Procedures::canDelete>(table);
  provideProcedure<setDeleteSelectionProc, &Procedures::deleteSelection>(table);
  provideProcedure<setCanMoveSelectionProc, &Procedures::canMove>(table);
  provideProcedure<setMoveSelectionProc, &Procedures::move>(table);
  provideProcedure<setFreeItemProc, &Procedures::free>(table);
  provideProcedure<setToolTipTextProc, &Procedures::toolTip>(table);
  provideProcedure<setItemDoubleClickProc, &Procedures::doubleClick>(table);
}

// With the option as a template argument, each instance is a plain function of view and bool,
// whose address can go straight into the table.
template <bool TreeView::Options::*Option>
void setOption(HVView view, bool on) {
  treeOf(view).setOption(Option, on);
}

HVTreeNode insertItem(HVView view, HVTreeItemType place, HVTreeNode node) {
  return treeOf(view).insert(place, nodeOf(view, node));
}

// This compares handles only, so a node that is not in the tree answers false here instead of
// raising.
bool isSelected(HVView view, HVTreeNode node) { return std::ranges::count(treeOf(view).selection(), node) > 0; }

void provideSelection(HostTable& table) {
  table.provide<Tree::clickItem, [](HVView view, HVTreeNode node, bool extends, bool toggles) {
    // A plain click on B passes on = true, keepsOthers = false. With B already selected, a
    // toggling click passes false and true, so only B is to be dropped. Extending alone always
    // passes on = true, even for a selected node.
    treeOf(view).select(nodeOf(view, node), !toggles || !isSelected(view, node), extends || toggles);
  }>();
  table.provide<Tree::deselectAll, [](HVView view) { treeOf(view).changeSelection({}); }>();
  table.provide<Tree::isItemSelected, &isSelected>();
}

}  // namespace

void provideTreeViews() {
  HostTable& table = *gHVTreeViewClassFTab;
  table.provide<Tree::create, [](HVView parent) { return newView<TreeView>(parent, 0); }>();
  table.provide<Tree::insertItem, &insertItem>();
  table.provide<Tree::insertCustomItem, [](HVView view, HVTreeItemType place, HVTreeNode node, void* custom) {
    // The check comes before the insertion, so a refused call adds no node.
    if (custom) raise(kErrorBadParameter, "nodes have no views of their own");
    return insertItem(view, place, node);
  }>();
  table.provide<Tree::removeItem, [](HVView view, HVTreeNode node) { treeOf(view).remove(nodeOf(view, node)); }>();
  // Null resolves to the root, for which remove takes away everything below it.
  table.provide<Tree::removeAllItems, [](HVView view) { treeOf(view).remove(nodeOf(view, nullptr)); }>();
  table.provide<Tree::getItem, [](HVView view, HVTreeItemType place, HVTreeNode node) {
    return treeOf(view).related(place, nodeOf(view, node));
  }>();
  table.provide<Tree::getNextInDisplayOrder, [](HVView view, HVTreeNode node) {
    // Passing the root as the limit lets the walk leave the subtree of the given node.
    return treeOf(view).following(nodeOf(view, node), nodeOf(view, nullptr));
  }>();
  table.provide<Tree::setItemOpen,
                [](HVView view, HVTreeNode node, bool open) { treeOf(view).open(nodeOf(view, node), open); }>();
  table.provide<Tree::setData, [](HVView view, void* data) { treeOf(view).data = data; }>();
  // With a null node this sets the data of the root's record, which is separate from the data of
  // the whole tree set above.
  table.provide<Tree::setItemData, [](HVView view, HVTreeNode node, void* data) { nodeOf(view, node).data = data; }>();
  table.provide<Tree::getItemData, [](HVView view, HVTreeNode node) { return nodeOf(view, node).data; }>();
  table.provide<Tree::suspend, [](HVView view) { treeOf(view).suspend(true); }>();
  // Suspensions nest, so each suspend needs a resume of its own.
  table.provide<Tree::resume, [](HVView view) { treeOf(view).suspend(false); }>();
  // No size is passed on; the root makes the tree ask about all its nodes once more.
  table.provide<Tree::forceResize, [](HVView view) { treeOf(view).askAbout(nodeOf(view, nullptr)); }>();
  table.provide<Tree::scrollToItem,
                [](HVView view, HVTreeNode node, int32_t) { treeOf(view).scrollTo(nodeOf(view, node)); }>();
  table.provide<Tree::setCanDrop, &setOption<&TreeView::Options::takesDrops>>();
  provideSelection(table);
  provideProcedures(table);
}

}  // namespace viewer
