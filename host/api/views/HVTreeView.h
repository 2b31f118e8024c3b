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
using TreeProcedure = void(void* treeData);
using NodeProcedure = void(HVTreeNode node, void* treeData);
using NodeTest = bool(HVTreeNode node, void* treeData);
using Visitor = bool(HVTreeNode node, void* treeData, void* clientData);  // false ends the walk
using TextProcedure = const char*(HVTreeNode node, void* treeData);       // copied at once
using IconProcedure = HVIconBundle(HVTreeNode node, void* treeData);
using StyleProcedure = bool(HVTreeNode node, int32_t* style, void* treeData);
using ColorProcedure = PDColorValue*(HVTreeNode node, PDColorValue* colour, void* treeData);
using ToolTipProcedure = HSText(HVTreeNode node, void* treeData);  // stays the caller's
using OffsetProcedure = int32_t(HVTreeNode node, void* treeData);
using EstimateProcedure = int32_t(HVTreeNode node, int32_t value, void* treeData);
using AttachProcedure = void(HVTreeNode node, HVView attached, void* treeData);
using ChangeTextProcedure = void(HVTreeNode node, const char* text, void* treeData);
using MenuProcedure = HVMenu(void* treeData);  // the host shows and releases it
using KeyProcedure = bool(HVDoc document, int32_t value, uint16_t key, int16_t modifiers, void* treeData);
using SelectionTest = bool(HVDoc document, int32_t value, void* treeData);
using SelectionProcedure = void(HVDoc document, int32_t value, void* treeData);
using DeleteProcedure = void(HVDoc document, int32_t value, bool flag, void* treeData);
using MoveTest = bool(HVDoc document, int32_t value, HVTreeItemType place, HVTreeNode node, void* treeData);
// True: the tree moves the nodes.
using MoveProcedure = bool(HVDoc document, int32_t value, HVTreeItemType place, HVTreeNode node, bool flag,
                           void* treeData);
using CutTest = bool(HVDoc document, void* treeData);
using CutProcedure = void(HVDoc document, void* treeData);
using PasteTest = bool(HVDoc document, HVTreeItemType place, void* treeData);
using PasteProcedure = void(HVDoc document, HVTreeItemType place, void* treeData);

inline constexpr HostOperation<&gHVTreeViewClassFTab, 1000, HVView(HVView parent)> create{"create"};
inline constexpr HostOperation<&gHVTreeViewClassFTab, 1001, HVTreeNode(HVView view)> createItem{"createItem"};
inline constexpr HostOperation<&gHVTreeViewClassFTab, 1002,
                               HVTreeNode(HVView view, HVTreeItemType place, HVTreeNode node)>
    insertItem{"insertItem"};
inline constexpr HostOperation<&gHVTreeViewClassFTab, 1003,
                               HVTreeNode(HVView view, HVTreeItemType place, HVTreeNode node, void* custom)>
    insertCustomItem{"insertCustomItem"};
// With its subtree; the free procedure is called for every node.
inline constexpr HostOperation<&gHVTreeViewClassFTab, 1004, void(HVView view, HVTreeNode node)> removeItem{
    "removeItem"};
inline constexpr HostOperation<&gHVTreeViewClassFTab, 1005, void(HVView view)> removeAllItems{"removeAllItems"};
inline constexpr HostOperation<&gHVTreeViewClassFTab, 1006, void(HVView view, HVTreeNode node)> freeItem{"freeItem"};

inline constexpr HostOperation<&gHVTreeViewClassFTab, 1010,
                               HVTreeNode(HVView view, HVTreeItemType place, HVTreeNode node)>
    getItem{"getItem"};
// Display order and indexes take in the children of closed nodes; "visible" and "open" leave them out.
inline constexpr HostOperation<&gHVTreeViewClassFTab, 1011, int32_t(HVView view)> getItemCount{"getItemCount"};
inline constexpr HostOperation<&gHVTreeViewClassFTab, 1012, HVTreeNode(HVView view, int32_t index)> getItemAtIndex{
    "getItemAtIndex"};
inline constexpr HostOperation<&gHVTreeViewClassFTab, 1013, int32_t(HVView view, HVTreeNode node)> getItemIndex{
    "getItemIndex"};
inline constexpr HostOperation<&gHVTreeViewClassFTab, 1014, HVTreeNode(HVView view, HVTreeNode node)>
    getNextInDisplayOrder{"getNextInDisplayOrder"};
inline constexpr HostOperation<&gHVTreeViewClassFTab, 1015, HVTreeNode(HVView view, HVTreeNode node)>
    getPreviousInDisplayOrder{"getPreviousInDisplayOrder"};
inline constexpr HostOperation<&gHVTreeViewClassFTab, 1016, HVTreeNode(HVView view, HVTreeNode node)> getNextVisible{
    "getNextVisible"};
inline constexpr HostOperation<&gHVTreeViewClassFTab, 1017, HVTreeNode(HVView view, HVTreeNode node)>
    getPreviousVisible{"getPreviousVisible"};
inline constexpr HostOperation<&gHVTreeViewClassFTab, 1018, void(HVView view, int32_t* first, int32_t* last)>
    getVisibleIndexRange{"getVisibleIndexRange"};
// All below the node, at any depth.
inline constexpr HostOperation<&gHVTreeViewClassFTab, 1019,
                               void(HVView view, HVTreeNode node, Visitor* visit, void* clientData)>
    enumerateItems{"enumerateItems"};
inline constexpr HostOperation<&gHVTreeViewClassFTab, 1020, HVView(HVView view)> getRootItemView{"getRootItemView"};

// These call the open procedure.
inline constexpr HostOperation<&gHVTreeViewClassFTab, 1030,
                               void(HVView view, HVTreeNode node, bool open, bool withSubtree)>
    openItem{"openItem"};
inline constexpr HostOperation<&gHVTreeViewClassFTab, 1031, void(HVView view, HVTreeNode node, bool open)> setItemOpen{
    "setItemOpen"};
inline constexpr HostOperation<&gHVTreeViewClassFTab, 1033, void(HVView view, HVTreeNode node, bool open)> openAllItems{
    "openAllItems"};
inline constexpr HostOperation<&gHVTreeViewClassFTab, 1032, bool(HVView view, HVTreeNode node)> isItemOpen{
    "isItemOpen"};
inline constexpr HostOperation<&gHVTreeViewClassFTab, 1034, int32_t(HVView view)> getOpenItemCount{"getOpenItemCount"};
inline constexpr HostOperation<&gHVTreeViewClassFTab, 1035, HVTreeNode(HVView view, int32_t index)> getOpenItem{
    "getOpenItem"};
inline constexpr HostOperation<&gHVTreeViewClassFTab, 1036, int32_t(HVView view, HVTreeNode node)> getOpenIndex{
    "getOpenIndex"};

// These call the select procedure before they return, for what is selected and for what is no longer.
inline constexpr HostOperation<&gHVTreeViewClassFTab, 1040, void(HVView view, HVTreeNode node, bool on)> selectItem{
    "selectItem"};
inline constexpr HostOperation<&gHVTreeViewClassFTab, 1041, void(HVView view)> deselectAll{"deselectAll"};
inline constexpr HostOperation<&gHVTreeViewClassFTab, 1044,
                               void(HVView view, HVTreeNode node, bool extends, bool toggles)>
    clickItem{"clickItem"};
inline constexpr HostOperation<&gHVTreeViewClassFTab, 1042, bool(HVView view, HVTreeNode node)> isItemSelected{
    "isItemSelected"};
inline constexpr HostOperation<&gHVTreeViewClassFTab, 1043, bool(HVView view, HVTreeNode node)> canSelectItem{
    "canSelectItem"};
inline constexpr HostOperation<&gHVTreeViewClassFTab, 1045, HVTreeNode(HVView view)> getFirstSelected{
    "getFirstSelected"};
inline constexpr HostOperation<&gHVTreeViewClassFTab, 1046, int32_t(HVView view)> getSelectedItemCount{
    "getSelectedItemCount"};
// Answers how many were written.
inline constexpr HostOperation<&gHVTreeViewClassFTab, 1047,
                               int32_t(HVView view, HVTreeNode* nodes, int32_t first, int32_t capacity)>
    getSelection{"getSelection"};
inline constexpr HostOperation<&gHVTreeViewClassFTab, 1048, void(HVView view, Visitor* visit, void* clientData)>
    enumerateSelectedItems{"enumerateSelectedItems"};
inline constexpr HostOperation<&gHVTreeViewClassFTab, 1049, bool(HVView view, bool flag)> deleteSelectedItems{
    "deleteSelectedItems"};
inline constexpr HostOperation<&gHVTreeViewClassFTab, 1050,
                               void(HVView view, HVTreeNode node, HVTreeItemType place, bool flag)>
    moveSelectedItems{"moveSelectedItems"};

inline constexpr HostOperation<&gHVTreeViewClassFTab, 1060, void(HVView view, void* treeData)> setData{"setData"};
inline constexpr HostOperation<&gHVTreeViewClassFTab, 1061, void*(HVView view)> getData{"getData"};
inline constexpr HostOperation<&gHVTreeViewClassFTab, 1062, void(HVView view, HVTreeNode node, void* data)> setItemData{
    "setItemData"};
inline constexpr HostOperation<&gHVTreeViewClassFTab, 1063, void*(HVView view, HVTreeNode node)> getItemData{
    "getItemData"};
inline constexpr HostOperation<&gHVTreeViewClassFTab, 1064,
                               const PDColorValue*(HVView view, HVTreeNode node, PDColorValue* colour)>
    getItemColor{"getItemColor"};

// Nothing is asked or drawn until resume; nests.
inline constexpr HostOperation<&gHVTreeViewClassFTab, 1070, void(HVView view)> suspend{"suspend"};
inline constexpr HostOperation<&gHVTreeViewClassFTab, 1071, void(HVView view)> resume{"resume"};
inline constexpr HostOperation<&gHVTreeViewClassFTab, 1072, void(HVView view, HVTreeNode node)> redrawItem{
    "redrawItem"};
inline constexpr HostOperation<&gHVTreeViewClassFTab, 1073, void(HVView view)> forceResize{"forceResize"};
inline constexpr HostOperation<&gHVTreeViewClassFTab, 1074, void(HVView view)> updateHighlights{"updateHighlights"};
inline constexpr HostOperation<&gHVTreeViewClassFTab, 1075, void(HVView view, int32_t x, int32_t y)> scrollTo{
    "scrollTo"};
inline constexpr HostOperation<&gHVTreeViewClassFTab, 1076, void(HVView view, HVTreeNode node, int32_t value)>
    scrollToItem{"scrollToItem"};

inline constexpr HostOperation<&gHVTreeViewClassFTab, 1080, void(HVView view, bool on)> setMultipleSelect{
    "setMultipleSelect"};
inline constexpr HostOperation<&gHVTreeViewClassFTab, 1081, void(HVView view, bool on)> setCanSelect{"setCanSelect"};
inline constexpr HostOperation<&gHVTreeViewClassFTab, 1082, void(HVView view, bool on)> setCanEdit{"setCanEdit"};
inline constexpr HostOperation<&gHVTreeViewClassFTab, 1083, void(HVView view, bool on)> setCanDrop{"setCanDrop"};
inline constexpr HostOperation<&gHVTreeViewClassFTab, 1084, void(HVView view, bool on)> setWantsCutPaste{
    "setWantsCutPaste"};
inline constexpr HostOperation<&gHVTreeViewClassFTab, 1085, void(HVView view, bool on)> setDrawLines{"setDrawLines"};
inline constexpr HostOperation<&gHVTreeViewClassFTab, 1086, void(HVView view, bool on)> setWantsHiddenScrollBars{
    "setWantsHiddenScrollBars"};
inline constexpr HostOperation<&gHVTreeViewClassFTab, 1087, void(HVView view, bool on)> setWantsDisabledScrollBars{
    "setWantsDisabledScrollBars"};

inline constexpr HostOperation<&gHVTreeViewClassFTab, 1200, void(HVView view, TextProcedure* procedure)>
    setItemTextProc{"setItemTextProc"};
inline constexpr HostOperation<&gHVTreeViewClassFTab, 1201, void(HVView view, IconProcedure* procedure)>
    setItemIconProc{"setItemIconProc"};
inline constexpr HostOperation<&gHVTreeViewClassFTab, 1202, void(HVView view, StyleProcedure* procedure)>
    setItemStyleProc{"setItemStyleProc"};
inline constexpr HostOperation<&gHVTreeViewClassFTab, 1203, void(HVView view, ColorProcedure* procedure)>
    setItemColorProc{"setItemColorProc"};
inline constexpr HostOperation<&gHVTreeViewClassFTab, 1204, void(HVView view, ToolTipProcedure* procedure)>
    setToolTipTextProc{"setToolTipTextProc"};
inline constexpr HostOperation<&gHVTreeViewClassFTab, 1205, void(HVView view, NodeTest* procedure)> setCanShowIconProc{
    "setCanShowIconProc"};
inline constexpr HostOperation<&gHVTreeViewClassFTab, 1206, void(HVView view, OffsetProcedure* procedure)>
    setItemViewOffsetProc{"setItemViewOffsetProc"};
inline constexpr HostOperation<&gHVTreeViewClassFTab, 1207, void(HVView view, EstimateProcedure* procedure)>
    setEstimateHeightProc{"setEstimateHeightProc"};
inline constexpr HostOperation<&gHVTreeViewClassFTab, 1208, void(HVView view, EstimateProcedure* procedure)>
    setEstimateWidthProc{"setEstimateWidthProc"};
inline constexpr HostOperation<&gHVTreeViewClassFTab, 1209, void(HVView view, AttachProcedure* procedure)>
    setAttachViewProc{"setAttachViewProc"};
inline constexpr HostOperation<&gHVTreeViewClassFTab, 1210, void(HVView view, NodeProcedure* procedure)>
    setDetachViewProc{"setDetachViewProc"};
inline constexpr HostOperation<&gHVTreeViewClassFTab, 1211, void(HVView view, NodeTest* procedure)>
    setCanSelectItemProc{"setCanSelectItemProc"};
inline constexpr HostOperation<&gHVTreeViewClassFTab, 1212, void(HVView view, NodeProcedure* procedure)>
    setSelectItemProc{"setSelectItemProc"};
inline constexpr HostOperation<&gHVTreeViewClassFTab, 1213, void(HVView view, NodeProcedure* procedure)>
    setOpenItemProc{"setOpenItemProc"};
inline constexpr HostOperation<&gHVTreeViewClassFTab, 1214, void(HVView view, NodeProcedure* procedure)>
    setItemActionProc{"setItemActionProc"};
inline constexpr HostOperation<&gHVTreeViewClassFTab, 1215, void(HVView view, NodeProcedure* procedure)>
    setItemDoubleClickProc{"setItemDoubleClickProc"};
inline constexpr HostOperation<&gHVTreeViewClassFTab, 1216, void(HVView view, KeyProcedure* procedure)>
    setSelectionKeyDownProc{"setSelectionKeyDownProc"};
inline constexpr HostOperation<&gHVTreeViewClassFTab, 1217, void(HVView view, MenuProcedure* procedure)>
    setContextMenuProc{"setContextMenuProc"};
inline constexpr HostOperation<&gHVTreeViewClassFTab, 1218, void(HVView view, NodeProcedure* procedure)>
    setHighlightItemProc{"setHighlightItemProc"};
inline constexpr HostOperation<&gHVTreeViewClassFTab, 1219, void(HVView view, TreeProcedure* procedure)>
    setUpdateHighlightsProc{"setUpdateHighlightsProc"};
inline constexpr HostOperation<&gHVTreeViewClassFTab, 1220, void(HVView view, NodeTest* procedure)>
    setCanChangeItemTextProc{"setCanChangeItemTextProc"};
inline constexpr HostOperation<&gHVTreeViewClassFTab, 1221, void(HVView view, ChangeTextProcedure* procedure)>
    setChangeItemTextProc{"setChangeItemTextProc"};
inline constexpr HostOperation<&gHVTreeViewClassFTab, 1222, void(HVView view, SelectionTest* procedure)>
    setCanDeleteSelectionProc{"setCanDeleteSelectionProc"};
inline constexpr HostOperation<&gHVTreeViewClassFTab, 1223, void(HVView view, DeleteProcedure* procedure)>
    setDeleteSelectionProc{"setDeleteSelectionProc"};
inline constexpr HostOperation<&gHVTreeViewClassFTab, 1224, void(HVView view, MoveTest* procedure)>
    setCanMoveSelectionProc{"setCanMoveSelectionProc"};
inline constexpr HostOperation<&gHVTreeViewClassFTab, 1225, void(HVView view, MoveProcedure* procedure)>
    setMoveSelectionProc{"setMoveSelectionProc"};
inline constexpr HostOperation<&gHVTreeViewClassFTab, 1226, void(HVView view, CutTest* procedure)>
    setCanCutSelectionProc{"setCanCutSelectionProc"};
inline constexpr HostOperation<&gHVTreeViewClassFTab, 1227, void(HVView view, CutProcedure* procedure)>
    setCutSelectionProc{"setCutSelectionProc"};
inline constexpr HostOperation<&gHVTreeViewClassFTab, 1228, void(HVView view, PasteTest* procedure)> setCanPasteProc{
    "setCanPasteProc"};
inline constexpr HostOperation<&gHVTreeViewClassFTab, 1229, void(HVView view, PasteProcedure* procedure)> setPasteProc{
    "setPasteProc"};
inline constexpr HostOperation<&gHVTreeViewClassFTab, 1230, void(HVView view, SelectionTest* procedure)>
    setCanDoSelectionPropertiesProc{"setCanDoSelectionPropertiesProc"};
inline constexpr HostOperation<&gHVTreeViewClassFTab, 1231, void(HVView view, SelectionProcedure* procedure)>
    setDoSelectionPropertiesProc{"setDoSelectionPropertiesProc"};
inline constexpr HostOperation<&gHVTreeViewClassFTab, 1232, void(HVView view, NodeProcedure* procedure)>
    setFreeItemProc{"setFreeItemProc"};
inline constexpr HostOperation<&gHVTreeViewClassFTab, 1233, void(HVView view, TreeProcedure* procedure)> setDestroyProc{
    "setDestroyProc"};

inline constexpr HostOperation<&gHVTreeViewClassFTab, 1300, TextProcedure*(HVView view)> getItemTextProc{
    "getItemTextProc"};
inline constexpr HostOperation<&gHVTreeViewClassFTab, 1301, IconProcedure*(HVView view)> getItemIconProc{
    "getItemIconProc"};
inline constexpr HostOperation<&gHVTreeViewClassFTab, 1302, StyleProcedure*(HVView view)> getItemStyleProc{
    "getItemStyleProc"};
inline constexpr HostOperation<&gHVTreeViewClassFTab, 1303, ColorProcedure*(HVView view)> getItemColorProc{
    "getItemColorProc"};
inline constexpr HostOperation<&gHVTreeViewClassFTab, 1311, NodeTest*(HVView view)> getCanSelectItemProc{
    "getCanSelectItemProc"};
inline constexpr HostOperation<&gHVTreeViewClassFTab, 1312, NodeProcedure*(HVView view)> getSelectItemProc{
    "getSelectItemProc"};
inline constexpr HostOperation<&gHVTreeViewClassFTab, 1313, NodeProcedure*(HVView view)> getOpenItemProc{
    "getOpenItemProc"};
inline constexpr HostOperation<&gHVTreeViewClassFTab, 1314, NodeProcedure*(HVView view)> getItemActionProc{
    "getItemActionProc"};
inline constexpr HostOperation<&gHVTreeViewClassFTab, 1316, KeyProcedure*(HVView view)> getSelectionKeyDownProc{
    "getSelectionKeyDownProc"};
inline constexpr HostOperation<&gHVTreeViewClassFTab, 1317, MenuProcedure*(HVView view)> getContextMenuProc{
    "getContextMenuProc"};
inline constexpr HostOperation<&gHVTreeViewClassFTab, 1318, NodeProcedure*(HVView view)> getHighlightItemProc{
    "getHighlightItemProc"};
inline constexpr HostOperation<&gHVTreeViewClassFTab, 1319, TreeProcedure*(HVView view)> getUpdateHighlightsProc{
    "getUpdateHighlightsProc"};
inline constexpr HostOperation<&gHVTreeViewClassFTab, 1320, NodeTest*(HVView view)> getCanChangeItemTextProc{
    "getCanChangeItemTextProc"};
inline constexpr HostOperation<&gHVTreeViewClassFTab, 1321, ChangeTextProcedure*(HVView view)> getChangeItemTextProc{
    "getChangeItemTextProc"};
inline constexpr HostOperation<&gHVTreeViewClassFTab, 1322, SelectionTest*(HVView view)> getCanDeleteSelectionProc{
    "getCanDeleteSelectionProc"};
inline constexpr HostOperation<&gHVTreeViewClassFTab, 1323, DeleteProcedure*(HVView view)> getDeleteSelectionProc{
    "getDeleteSelectionProc"};
inline constexpr HostOperation<&gHVTreeViewClassFTab, 1324, MoveTest*(HVView view)> getCanMoveSelectionProc{
    "getCanMoveSelectionProc"};
inline constexpr HostOperation<&gHVTreeViewClassFTab, 1325, MoveProcedure*(HVView view)> getMoveSelectionProc{
    "getMoveSelectionProc"};
inline constexpr HostOperation<&gHVTreeViewClassFTab, 1326, CutTest*(HVView view)> getCanCutSelectionProc{
    "getCanCutSelectionProc"};
inline constexpr HostOperation<&gHVTreeViewClassFTab, 1327, CutProcedure*(HVView view)> getCutSelectionProc{
    "getCutSelectionProc"};
inline constexpr HostOperation<&gHVTreeViewClassFTab, 1328, PasteTest*(HVView view)> getCanPasteProc{"getCanPasteProc"};
inline constexpr HostOperation<&gHVTreeViewClassFTab, 1329, PasteProcedure*(HVView view)> getPasteProc{"getPasteProc"};
inline constexpr HostOperation<&gHVTreeViewClassFTab, 1330, SelectionTest*(HVView view)>
    getCanDoSelectionPropertiesProc{"getCanDoSelectionPropertiesProc"};
inline constexpr HostOperation<&gHVTreeViewClassFTab, 1331, SelectionProcedure*(HVView view)>
    getDoSelectionPropertiesProc{"getDoSelectionPropertiesProc"};
inline constexpr HostOperation<&gHVTreeViewClassFTab, 1332, NodeProcedure*(HVView view)> getFreeItemProc{
    "getFreeItemProc"};
inline constexpr HostOperation<&gHVTreeViewClassFTab, 1333, TreeProcedure*(HVView view)> getDestroyProc{
    "getDestroyProc"};
}  // namespace HVTreeViewClass
