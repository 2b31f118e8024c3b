// A tree whose nodes are asked for their text and icon when they are drawn. Every procedure gets the tree's one pointer
// of client data. A node stays the same pointer until it is removed.
#pragma once

#include "host/api/views/HVView.h"

using HVTreeNode = struct HVTreeNodeRec*;
// A place, as seen from a node. A null node stands for the root, which does not show.
enum HVTreeItemType : int32_t {
  kFirstChild = 0,
  kLastChild = 1,
  kPreviousSibling = 2,
  kNextSibling = 3,
  kParentItem = 4
};
inline constexpr int32_t kTreeItemEmphasised = 2;  // in the style of a node

inline HFT gHVTreeViewClassFTab = nullptr;
namespace HVTreeViewClass {
using NodeProcedure = void(HVTreeNode node, void* treeData);
using NodeTest = bool(HVTreeNode node, void* treeData);
using TextProcedure = const char*(HVTreeNode node, void* treeData);  // copied at once
using IconProcedure = HVIconBundle(HVTreeNode node, void* treeData);
using StyleProcedure = bool(HVTreeNode node, int32_t* style, void* treeData);
using ToolTipProcedure = HSText(HVTreeNode node, void* treeData);  // stays the caller's
using MenuProcedure = HVMenu(void* treeData);                      // the host shows and releases it
using KeyProcedure = bool(HVDoc document, int32_t value, uint16_t key, int16_t modifiers, void* treeData);
using SelectionTest = bool(HVDoc document, int32_t value, void* treeData);
using DeleteProcedure = void(HVDoc document, int32_t value, bool flag, void* treeData);
using MoveTest = bool(HVDoc document, int32_t value, HVTreeItemType place, HVTreeNode node, void* treeData);
// When the procedure answers true, the tree moves the nodes.
using MoveProcedure = bool(HVDoc document, int32_t value, HVTreeItemType place, HVTreeNode node, bool flag,
                           void* treeData);

inline constexpr HostOperation<&gHVTreeViewClassFTab, 1000, HVView(HVView parent)> create{"create"};
inline constexpr HostOperation<&gHVTreeViewClassFTab, 1002,
                               HVTreeNode(HVView view, HVTreeItemType place, HVTreeNode node)>
    insertItem{"insertItem"};
inline constexpr HostOperation<&gHVTreeViewClassFTab, 1003,
                               HVTreeNode(HVView view, HVTreeItemType place, HVTreeNode node, void* custom)>
    insertCustomItem{"insertCustomItem"};
// Removes the node with its subtree; the free procedure is called for every node.
inline constexpr HostOperation<&gHVTreeViewClassFTab, 1004, void(HVView view, HVTreeNode node)> removeItem{
    "removeItem"};
inline constexpr HostOperation<&gHVTreeViewClassFTab, 1005, void(HVView view)> removeAllItems{"removeAllItems"};

inline constexpr HostOperation<&gHVTreeViewClassFTab, 1010,
                               HVTreeNode(HVView view, HVTreeItemType place, HVTreeNode node)>
    getItem{"getItem"};
// This visits the children of closed nodes too.
inline constexpr HostOperation<&gHVTreeViewClassFTab, 1014, HVTreeNode(HVView view, HVTreeNode node)>
    getNextInDisplayOrder{"getNextInDisplayOrder"};

// This calls the open procedure.
inline constexpr HostOperation<&gHVTreeViewClassFTab, 1031, void(HVView view, HVTreeNode node, bool open)> setItemOpen{
    "setItemOpen"};

// These call the select procedure before they return, for what is selected and for what is no longer.
inline constexpr HostOperation<&gHVTreeViewClassFTab, 1041, void(HVView view)> deselectAll{"deselectAll"};
inline constexpr HostOperation<&gHVTreeViewClassFTab, 1044,
                               void(HVView view, HVTreeNode node, bool extends, bool toggles)>
    clickItem{"clickItem"};
inline constexpr HostOperation<&gHVTreeViewClassFTab, 1042, bool(HVView view, HVTreeNode node)> isItemSelected{
    "isItemSelected"};

inline constexpr HostOperation<&gHVTreeViewClassFTab, 1060, void(HVView view, void* treeData)> setData{"setData"};
inline constexpr HostOperation<&gHVTreeViewClassFTab, 1062, void(HVView view, HVTreeNode node, void* data)> setItemData{
    "setItemData"};
inline constexpr HostOperation<&gHVTreeViewClassFTab, 1063, void*(HVView view, HVTreeNode node)> getItemData{
    "getItemData"};

// Until resume nothing is asked or drawn. The pairs nest.
inline constexpr HostOperation<&gHVTreeViewClassFTab, 1070, void(HVView view)> suspend{"suspend"};
inline constexpr HostOperation<&gHVTreeViewClassFTab, 1071, void(HVView view)> resume{"resume"};
inline constexpr HostOperation<&gHVTreeViewClassFTab, 1073, void(HVView view)> forceResize{"forceResize"};
inline constexpr HostOperation<&gHVTreeViewClassFTab, 1076, void(HVView view, HVTreeNode node, int32_t value)>
    scrollToItem{"scrollToItem"};

inline constexpr HostOperation<&gHVTreeViewClassFTab, 1083, void(HVView view, bool on)> setCanDrop{"setCanDrop"};

inline constexpr HostOperation<&gHVTreeViewClassFTab, 1200, void(HVView view, TextProcedure* procedure)>
    setItemTextProc{"setItemTextProc"};
inline constexpr HostOperation<&gHVTreeViewClassFTab, 1201, void(HVView view, IconProcedure* procedure)>
    setItemIconProc{"setItemIconProc"};
inline constexpr HostOperation<&gHVTreeViewClassFTab, 1202, void(HVView view, StyleProcedure* procedure)>
    setItemStyleProc{"setItemStyleProc"};
inline constexpr HostOperation<&gHVTreeViewClassFTab, 1204, void(HVView view, ToolTipProcedure* procedure)>
    setToolTipTextProc{"setToolTipTextProc"};
inline constexpr HostOperation<&gHVTreeViewClassFTab, 1211, void(HVView view, NodeTest* procedure)>
    setCanSelectItemProc{"setCanSelectItemProc"};
inline constexpr HostOperation<&gHVTreeViewClassFTab, 1212, void(HVView view, NodeProcedure* procedure)>
    setSelectItemProc{"setSelectItemProc"};
inline constexpr HostOperation<&gHVTreeViewClassFTab, 1213, void(HVView view, NodeProcedure* procedure)>
    setOpenItemProc{"setOpenItemProc"};
inline constexpr HostOperation<&gHVTreeViewClassFTab, 1215, void(HVView view, NodeProcedure* procedure)>
    setItemDoubleClickProc{"setItemDoubleClickProc"};
inline constexpr HostOperation<&gHVTreeViewClassFTab, 1216, void(HVView view, KeyProcedure* procedure)>
    setSelectionKeyDownProc{"setSelectionKeyDownProc"};
inline constexpr HostOperation<&gHVTreeViewClassFTab, 1217, void(HVView view, MenuProcedure* procedure)>
    setContextMenuProc{"setContextMenuProc"};
inline constexpr HostOperation<&gHVTreeViewClassFTab, 1222, void(HVView view, SelectionTest* procedure)>
    setCanDeleteSelectionProc{"setCanDeleteSelectionProc"};
inline constexpr HostOperation<&gHVTreeViewClassFTab, 1223, void(HVView view, DeleteProcedure* procedure)>
    setDeleteSelectionProc{"setDeleteSelectionProc"};
inline constexpr HostOperation<&gHVTreeViewClassFTab, 1224, void(HVView view, MoveTest* procedure)>
    setCanMoveSelectionProc{"setCanMoveSelectionProc"};
inline constexpr HostOperation<&gHVTreeViewClassFTab, 1225, void(HVView view, MoveProcedure* procedure)>
    setMoveSelectionProc{"setMoveSelectionProc"};
inline constexpr HostOperation<&gHVTreeViewClassFTab, 1232, void(HVView view, NodeProcedure* procedure)>
    setFreeItemProc{"setFreeItemProc"};
}  // namespace HVTreeViewClass
