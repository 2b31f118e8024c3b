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

HOST_OPERATION(gHVTreeViewClassFTab, 1000, create, HVView(HVView parent));
HOST_OPERATION(gHVTreeViewClassFTab, 1002, insertItem, HVTreeNode(HVView view, HVTreeItemType place, HVTreeNode node));
HOST_OPERATION(gHVTreeViewClassFTab, 1003, insertCustomItem,
               HVTreeNode(HVView view, HVTreeItemType place, HVTreeNode node, void* custom));
// Removes the node with its subtree; the free procedure is called for every node.
HOST_OPERATION(gHVTreeViewClassFTab, 1004, removeItem, void(HVView view, HVTreeNode node));
HOST_OPERATION(gHVTreeViewClassFTab, 1005, removeAllItems, void(HVView view));

HOST_OPERATION(gHVTreeViewClassFTab, 1010, getItem, HVTreeNode(HVView view, HVTreeItemType place, HVTreeNode node));
// This visits the children of closed nodes too.
HOST_OPERATION(gHVTreeViewClassFTab, 1014, getNextInDisplayOrder, HVTreeNode(HVView view, HVTreeNode node));

// This calls the open procedure.
HOST_OPERATION(gHVTreeViewClassFTab, 1031, setItemOpen, void(HVView view, HVTreeNode node, bool open));

// These call the select procedure before they return, for what is selected and for what is no longer.
HOST_OPERATION(gHVTreeViewClassFTab, 1041, deselectAll, void(HVView view));
HOST_OPERATION(gHVTreeViewClassFTab, 1044, clickItem, void(HVView view, HVTreeNode node, bool extends, bool toggles));
HOST_OPERATION(gHVTreeViewClassFTab, 1042, isItemSelected, bool(HVView view, HVTreeNode node));

HOST_OPERATION(gHVTreeViewClassFTab, 1060, setData, void(HVView view, void* treeData));
HOST_OPERATION(gHVTreeViewClassFTab, 1062, setItemData, void(HVView view, HVTreeNode node, void* data));
HOST_OPERATION(gHVTreeViewClassFTab, 1063, getItemData, void*(HVView view, HVTreeNode node));

// Until resume nothing is asked or drawn. The pairs nest.
HOST_OPERATION(gHVTreeViewClassFTab, 1070, suspend, void(HVView view));
HOST_OPERATION(gHVTreeViewClassFTab, 1071, resume, void(HVView view));
HOST_OPERATION(gHVTreeViewClassFTab, 1073, forceResize, void(HVView view));
HOST_OPERATION(gHVTreeViewClassFTab, 1076, scrollToItem, void(HVView view, HVTreeNode node, int32_t value));

HOST_OPERATION(gHVTreeViewClassFTab, 1083, setCanDrop, void(HVView view, bool on));

HOST_OPERATION(gHVTreeViewClassFTab, 1200, setItemTextProc, void(HVView view, TextProcedure* procedure));
HOST_OPERATION(gHVTreeViewClassFTab, 1201, setItemIconProc, void(HVView view, IconProcedure* procedure));
HOST_OPERATION(gHVTreeViewClassFTab, 1202, setItemStyleProc, void(HVView view, StyleProcedure* procedure));
HOST_OPERATION(gHVTreeViewClassFTab, 1204, setToolTipTextProc, void(HVView view, ToolTipProcedure* procedure));
HOST_OPERATION(gHVTreeViewClassFTab, 1211, setCanSelectItemProc, void(HVView view, NodeTest* procedure));
HOST_OPERATION(gHVTreeViewClassFTab, 1212, setSelectItemProc, void(HVView view, NodeProcedure* procedure));
HOST_OPERATION(gHVTreeViewClassFTab, 1213, setOpenItemProc, void(HVView view, NodeProcedure* procedure));
HOST_OPERATION(gHVTreeViewClassFTab, 1215, setItemDoubleClickProc, void(HVView view, NodeProcedure* procedure));
HOST_OPERATION(gHVTreeViewClassFTab, 1216, setSelectionKeyDownProc, void(HVView view, KeyProcedure* procedure));
HOST_OPERATION(gHVTreeViewClassFTab, 1217, setContextMenuProc, void(HVView view, MenuProcedure* procedure));
HOST_OPERATION(gHVTreeViewClassFTab, 1222, setCanDeleteSelectionProc, void(HVView view, SelectionTest* procedure));
HOST_OPERATION(gHVTreeViewClassFTab, 1223, setDeleteSelectionProc, void(HVView view, DeleteProcedure* procedure));
HOST_OPERATION(gHVTreeViewClassFTab, 1224, setCanMoveSelectionProc, void(HVView view, MoveTest* procedure));
HOST_OPERATION(gHVTreeViewClassFTab, 1225, setMoveSelectionProc, void(HVView view, MoveProcedure* procedure));
HOST_OPERATION(gHVTreeViewClassFTab, 1232, setFreeItemProc, void(HVView view, NodeProcedure* procedure));
}  // namespace HVTreeViewClass
