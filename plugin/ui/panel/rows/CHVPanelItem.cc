/*
 * Ties a row to its item in the host's panel and to its comment. insert() comes first, as the
 * other calls on the item need it. Children and siblings are looked up through the host each time,
 * while the parent is remembered.
 */
#include "plugin/ui/panel/rows/CHVPanelItem.h"

#include "plugin/core/CLazyAtom.h"
#include "plugin/model/CPDAnnot.h"
#include "plugin/ui/panel/CHVAnnotPanelHandler.h"

using namespace HavrViewUserInterface;

CHVPanelItem* CHVPanelItem::of(CPDAnnot* annot) {
  if (!annot) return nullptr;
  const auto entry = annot->getClientMap().find(PanelItem_K);
  return entry != annot->getClientMap().end() ? static_cast<CHVPanelItem*>(entry->second) : nullptr;
}

void CHVPanelItem::insert(HVPanelItemType position, CHVPanelItem* relative) {
  item_ = insertPanelItem(panel(), position, relative ? relative->item_ : HVPanelItem());
  // With kPanelBefore the relative is a sibling and must not be null; otherwise it is the parent,
  // or null at the top level.
  parent_ = position == kPanelBefore ? relative->parent_ : relative;
  setPanelItemClientData(panel(), item_, this);
  if (CPDAnnot* const annot = getData()) annot->getClientMap()[PanelItem_K] = this;
}

HVPanelView CHVPanelItem::panel() const { return handler_.getPanelView(); }

CHVPanelItem* CHVPanelItem::firstChild() const {
  return handler_.getCHVPanelItem(relatedPanelItem(panel(), kPanelRelationFirstChild, item_));
}
CHVPanelItem* CHVPanelItem::nextSibling() const {
  return handler_.getCHVPanelItem(relatedPanelItem(panel(), kPanelRelationNextSibling, item_));
}
int32_t CHVPanelItem::depth() const { return panelItemDepth(panel(), item_); }

bool CHVPanelItem::isOpen() const { return panelItemFlag(panel(), item_, kPanelItemOpen); }
bool CHVPanelItem::isSelected() const { return panelItemFlag(panel(), item_, kPanelItemSelected); }
void CHVPanelItem::setOpen(bool open) { setPanelItemFlag(panel(), item_, kPanelItemOpen, open); }
void CHVPanelItem::setSelected(bool selected) { setPanelItemFlag(panel(), item_, kPanelItemSelected, selected); }

// didAttach() comes last because it may start an edit, which needs views that are built and
// filled.
void CHVPanelItem::attach(HVView view) {
  init(view);
  refresh();
  didAttach();
}

// The first child to ask makes the group. The parent owns it, so it outlasts the views of single
// rows.
void CHVPanelItem::alignWithSiblings(HSAtom column, const CHVBaseView& view) const {
  if (!parent_) return;
  CHVMaxWidthGroupMax& group = parent_->columns_[column];
  if (!group) group.reset(newWidthGroup());
  addToWidthGroup(group.get(), view.view());
}
