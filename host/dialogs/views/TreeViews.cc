// The table of the tree. Operations that no plug-in has needed so far are left empty, and say so.
#include <algorithm>

#include "host/dialogs/views/TreeView.h"
#include "host/dialogs/views/ViewsStart.h"

namespace viewer {
namespace {

namespace Tree = HVTreeViewClass;
using Procedures = TreeView::Procedures;

TreeView& treeOf(HVView view) { return widgetOf<TreeView>(view); }
HVTreeNodeRec& nodeOf(HVView view, HVTreeNode node) { return treeOf(view).nodeOf(node); }

template <const auto& Setter, auto Member>
void provideSetter(HostTable& table) {
  table.provide<Setter, [](HVView view, auto* procedure) { treeOf(view).procedures.*Member = procedure; }>();
}

template <const auto& Setter, const auto& Getter, auto Member>
void provideProcedure(HostTable& table) {
  provideSetter<Setter, Member>(table);
  table.provide<Getter, [](HVView view) { return treeOf(view).procedures.*Member; }>();
}

void provideProcedures(HostTable& table) {
  using namespace HVTreeViewClass;
  provideProcedure<setItemTextProc, getItemTextProc, &Procedures::text>(table);
  provideProcedure<setItemIconProc, getItemIconProc, &Procedures::icon>(table);
  provideProcedure<setItemStyleProc, getItemStyleProc, &Procedures::style>(table);
  provideProcedure<setCanSelectItemProc, getCanSelectItemProc, &Procedures::canSelect>(table);
  provideProcedure<setSelectItemProc, getSelectItemProc, &Procedures::select>(table);
  provideProcedure<setOpenItemProc, getOpenItemProc, &Procedures::open>(table);
  provideProcedure<setSelectionKeyDownProc, getSelectionKeyDownProc, &Procedures::keyDown>(table);
  provideProcedure<setContextMenuProc, getContextMenuProc, &Procedures::contextMenu>(table);
  provideProcedure<setCanDeleteSelectionProc, getCanDeleteSelectionProc, &Procedures::canDelete>(table);
  provideProcedure<setDeleteSelectionProc, getDeleteSelectionProc, &Procedures::deleteSelection>(table);
  provideProcedure<setCanMoveSelectionProc, getCanMoveSelectionProc, &Procedures::canMove>(table);
  provideProcedure<setMoveSelectionProc, getMoveSelectionProc, &Procedures::move>(table);
  provideProcedure<setFreeItemProc, getFreeItemProc, &Procedures::free>(table);
  provideProcedure<setDestroyProc, getDestroyProc, &Procedures::destroy>(table);
  provideSetter<setToolTipTextProc, &Procedures::toolTip>(table);
  provideSetter<setCanShowIconProc, &Procedures::canShowIcon>(table);
  provideSetter<setItemDoubleClickProc, &Procedures::doubleClick>(table);
}

template <bool TreeView::Options::*Option>
void setOption(HVView view, bool on) {
  treeOf(view).setOption(Option, on);
}

HVTreeNode insertItem(HVView view, HVTreeItemType place, HVTreeNode node) {
  return treeOf(view).insert(place, nodeOf(view, node));
}

// The procedure may remove nodes.
void enumerate(HVView view, const std::vector<HVTreeNode>& nodes, Tree::Visitor* visit, void* clientData) {
  for (HVTreeNode node : nodes) {
    const TreeView* const tree = findWidget<TreeView>(view);
    if (!tree || (tree->has(node) && !visit(node, tree->data, clientData))) return;
  }
}

bool isSelected(HVView view, HVTreeNode node) { return std::ranges::count(treeOf(view).selection(), node) > 0; }

void provideSelection(HostTable& table) {
  table.provide<Tree::selectItem,
                [](HVView view, HVTreeNode node, bool on) { treeOf(view).select(nodeOf(view, node), on, true); }>();
  table.provide<Tree::clickItem, [](HVView view, HVTreeNode node, bool extends, bool toggles) {
    treeOf(view).select(nodeOf(view, node), !toggles || !isSelected(view, node), extends || toggles);
  }>();
  table.provide<Tree::deselectAll, [](HVView view) { treeOf(view).changeSelection({}); }>();
  table.provide<Tree::isItemSelected, &isSelected>();
  table.provide<Tree::getSelectedItemCount, [](HVView view) { return int32_t(treeOf(view).selection().size()); }>();
  table.provide<Tree::getFirstSelected, [](HVView view) {
    return treeOf(view).selection().empty() ? nullptr : treeOf(view).selection().front();
  }>();
  table.provide<Tree::enumerateSelectedItems, [](HVView view, Tree::Visitor* visit, void* clientData) {
    enumerate(view, std::vector(treeOf(view).selection()), visit, clientData);
  }>();
}

}  // namespace

void provideTreeViews() {
  HostTable& table = *gHVTreeViewClassFTab;
  table.provide<Tree::create, [](HVView parent) { return newView<TreeView>(parent, 0); }>();
  table.provide<Tree::insertItem, &insertItem>();
  table.provide<Tree::insertCustomItem, [](HVView view, HVTreeItemType place, HVTreeNode node, void* custom) {
    if (custom) raise(kErrorBadParameter, "nodes have no views of their own");
    return insertItem(view, place, node);
  }>();
  table.provide<Tree::removeItem, [](HVView view, HVTreeNode node) { treeOf(view).remove(nodeOf(view, node)); }>();
  table.provide<Tree::removeAllItems, [](HVView view) { treeOf(view).remove(nodeOf(view, nullptr)); }>();
  table.provide<Tree::getItem, [](HVView view, HVTreeItemType place, HVTreeNode node) {
    return treeOf(view).related(place, nodeOf(view, node));
  }>();
  table.provide<Tree::getNextInDisplayOrder, [](HVView view, HVTreeNode node) {
    return treeOf(view).following(nodeOf(view, node), nodeOf(view, nullptr));
  }>();
  table.provide<Tree::enumerateItems, [](HVView view, HVTreeNode node, Tree::Visitor* visit, void* clientData) {
    enumerate(view, treeOf(view).below(nodeOf(view, node)), visit, clientData);
  }>();
  table.provide<Tree::setItemOpen,
                [](HVView view, HVTreeNode node, bool open) { treeOf(view).open(nodeOf(view, node), open); }>();
  table.provide<Tree::isItemOpen, [](HVView view, HVTreeNode node) { return nodeOf(view, node).isOpen; }>();
  table.provide<Tree::setData, [](HVView view, void* data) { treeOf(view).data = data; }>();
  table.provide<Tree::getData, [](HVView view) { return treeOf(view).data; }>();
  table.provide<Tree::setItemData, [](HVView view, HVTreeNode node, void* data) { nodeOf(view, node).data = data; }>();
  table.provide<Tree::getItemData, [](HVView view, HVTreeNode node) { return nodeOf(view, node).data; }>();
  table.provide<Tree::suspend, [](HVView view) { treeOf(view).suspend(true); }>();
  table.provide<Tree::resume, [](HVView view) { treeOf(view).suspend(false); }>();
  table.provide<Tree::redrawItem, [](HVView view, HVTreeNode node) { treeOf(view).askAbout(nodeOf(view, node)); }>();
  table.provide<Tree::forceResize, [](HVView view) { treeOf(view).askAbout(nodeOf(view, nullptr)); }>();
  table.provide<Tree::scrollToItem,
                [](HVView view, HVTreeNode node, int32_t) { treeOf(view).scrollTo(nodeOf(view, node)); }>();
  table.provide<Tree::setMultipleSelect, &setOption<&TreeView::Options::selectsMany>>();
  // Only a node whose procedure allows it could be edited, and there is no such procedure yet.
  table.provide<Tree::setCanEdit, [](HVView, bool) {}>();
  table.provide<Tree::setCanDrop, &setOption<&TreeView::Options::takesDrops>>();
  table.provide<Tree::setDrawLines, &setOption<&TreeView::Options::drawsLines>>();
  table.provide<Tree::setWantsHiddenScrollBars, &setOption<&TreeView::Options::keepsScrollBars>>();
  table.provide<Tree::setWantsDisabledScrollBars, &setOption<&TreeView::Options::keepsScrollBars>>();
  provideSelection(table);
  provideProcedures(table);
}

}  // namespace viewer
