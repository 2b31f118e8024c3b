// The list of fonts in a pop-up button view, which it destroys at its end.
//
// Nothing in Marqel shows it: the dialogs have CTDMFontNameWidget.
#pragma once

#include "plugin/richtext/fonts/CFontNameWidget.h"
#include "plugin/ui/framework/views/ControlViews.h"

class CHVFontNameWidget : public CFontNameWidget {
 public:
  // The button is the one with that identifier below the parent. Without one the list stays empty.
  CHVFontNameWidget(HVView parent, uint32_t flags, MoxDoc document, HVPopupButtonView::ExecuteProcedure* execute,
                    void* executeData, uint32_t itemId);
  ~CHVFontNameWidget() override;

  void loadFonts();

 protected:
  void clearFontList() override { button_.ClearList(); }
  void appendItem(const CHSText& text, const FontNameData* data) override;
  void appendSeparator() override { button_.AppendSeparator(); }
  void deleteItem(int32_t index) override { button_.DeleteItem(int16_t(index)); }
  const FontNameData* getItemData(int32_t index) override;
  int32_t getNumItems() override { return button_.GetNumItems(); }
  int32_t getSelection() override { return button_.GetSelection(); }
  void setSelection(int32_t index) override { button_.SetSelection(int16_t(index)); }
  void clearSelection() override { setSelection(-1); }

 private:
  CHVPopupButtonView button_;
};
