// The list of fonts in a pop-up list of a dialog. It is filled when it is made.
#pragma once

#include "plugin/richtext/fonts/CFontNameWidget.h"
#include "plugin/ui/framework/dialogs/TDMUtils.h"

// The base class works with positions in a list; these overrides carry that out on the entries of
// a dialog item.
class CTDMFontNameWidget : public CFontNameWidget {
 public:
  CTDMFontNameWidget(ITDMItem item, uint32_t flags, MoxDoc document) : CFontNameWidget(flags, document), item_(item) {
    // These calls stand here and not in the base's constructor, where the overrides below would
    // not yet be reached and item_ would not be set.
    loadAllFonts();
    setFontNames();
  }

 protected:
  void clearFontList() final { TDMUtils::RemoveAllEntries(item_); }
  // The entry carries only the pointer, which getItemData casts back, so the font data must
  // outlive the entry.
  void appendItem(const CHSText& text, const FontNameData* data) final {
    TDMUtils::AddStringToItemList(item_, text).setUserData(const_cast<FontNameData*>(data));
  }
  void appendSeparator() final { TDMUtils::AddSeparatorToItemList(item_); }
  void deleteItem(int32_t index) final { item_.getList().removeEntry(index); }
  const FontNameData* getItemData(int32_t index) final {
    return static_cast<const FontNameData*>(item_.getList().getEntry(index).getUserData());
  }
  int32_t getNumItems() final { return item_.getList().getCount(); }
  int32_t getSelection() final { return TDMUtils::GetIndexOfSelectedEntry(item_); }
  // A negative index means that no font is to be selected.
  void setSelection(int32_t index) final {
    index < 0 ? clearSelection() : TDMUtils::SetSelectedEntryByIndex(item_, index);
  }
  void clearSelection() final { TDMUtils::GetSelectedEntry(item_).select(false); }

 private:
  ITDMItem item_;
};
