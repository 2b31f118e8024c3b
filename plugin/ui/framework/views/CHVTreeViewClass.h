// The wrapper of a tree.
#pragma once

#include "host/api/views/HVTreeView.h"
#include "plugin/ui/framework/views/CHVBaseView.h"

class CHVTreeViewClass : public CHVBaseView {
 public:
  using CHVBaseView::CHVBaseView;

  CHV_FORWARD(Suspend, HVTreeViewClass::suspend)
  CHV_FORWARD(Resume, HVTreeViewClass::resume)
  CHV_FORWARD(InsertItem, HVTreeViewClass::insertItem)
  CHV_FORWARD(InsertCustomItem, HVTreeViewClass::insertCustomItem)
  CHV_FORWARD(GetItem, HVTreeViewClass::getItem)
  CHV_FORWARD(RemoveAllItems, HVTreeViewClass::removeAllItems)
  CHV_FORWARD(RemoveItem, HVTreeViewClass::removeItem)
  CHV_FORWARD(ForceResize, HVTreeViewClass::forceResize)
  CHV_FORWARD(ClickItem, HVTreeViewClass::clickItem)
  CHV_FORWARD(DeselectAll, HVTreeViewClass::deselectAll)
  CHV_FORWARD(SetItemData, HVTreeViewClass::setItemData)
  CHV_FORWARD(GetItemData, HVTreeViewClass::getItemData)
  CHV_FORWARD(SetData, HVTreeViewClass::setData)
  CHV_FORWARD(SetItemOpen, HVTreeViewClass::setItemOpen)
  CHV_FORWARD(IsItemSelected, HVTreeViewClass::isItemSelected)
  CHV_FORWARD(SetCanDrop, HVTreeViewClass::setCanDrop)
  CHV_FORWARD(GetNextInDisplayOrder, HVTreeViewClass::getNextInDisplayOrder)
  CHV_FORWARD(SetGetItemTextProc, HVTreeViewClass::setItemTextProc)
  CHV_FORWARD(SetGetItemIconProc, HVTreeViewClass::setItemIconProc)
  CHV_FORWARD(SetGetItemStyleProc, HVTreeViewClass::setItemStyleProc)
  CHV_FORWARD(SetGetToolTipTextProc, HVTreeViewClass::setToolTipTextProc)
  CHV_FORWARD(SetCanSelectItemProc, HVTreeViewClass::setCanSelectItemProc)
  CHV_FORWARD(SetSelectItemProc, HVTreeViewClass::setSelectItemProc)
  CHV_FORWARD(SetOpenItemProc, HVTreeViewClass::setOpenItemProc)
  CHV_FORWARD(SetItemDoubleClickProc, HVTreeViewClass::setItemDoubleClickProc)
  CHV_FORWARD(SetSelectionKeyDownProc, HVTreeViewClass::setSelectionKeyDownProc)
  CHV_FORWARD(SetGetContextMenuProc, HVTreeViewClass::setContextMenuProc)
  CHV_FORWARD(SetCanDeleteSelectionProc, HVTreeViewClass::setCanDeleteSelectionProc)
  CHV_FORWARD(SetDeleteSelectionProc, HVTreeViewClass::setDeleteSelectionProc)
  CHV_FORWARD(SetCanMoveSelectionProc, HVTreeViewClass::setCanMoveSelectionProc)
  CHV_FORWARD(SetMoveSelectionProc, HVTreeViewClass::setMoveSelectionProc)
  CHV_FORWARD(SetFreeItemProc, HVTreeViewClass::setFreeItemProc)

  void ScrollTo(HVTreeNode node, int32_t value) const { forward(HVTreeViewClass::scrollToItem, node, value); }
};
