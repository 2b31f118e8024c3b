#include "plugin/ui/framework/views/CHVFontNameWidget.h"

CHVFontNameWidget::CHVFontNameWidget(HVView parent, uint32_t flags, MoxDoc document,
                                     HVPopupButtonView::ExecuteProcedure* execute, void* executeData, uint32_t itemId)
    : CFontNameWidget(flags, document), button_(HVPopupButtonView::findById(parent, itemId)) {
  button_.SetDoFocusBounce(true);
  button_.SetExecuteProc(execute, executeData);
}

CHVFontNameWidget::~CHVFontNameWidget() { button_.DestroyView(); }

void CHVFontNameWidget::loadFonts() {
  loadAllFonts();
  setFontNames();
}

void CHVFontNameWidget::appendItem(const CHSText& text, const FontNameData* data) {
  button_.Append(text.get());
  button_.SetItemData(int16_t(getNumItems() - 1), const_cast<FontNameData*>(data));
}

const CFontNameWidget::FontNameData* CHVFontNameWidget::getItemData(int32_t index) {
  return static_cast<const FontNameData*>(button_.GetItemData(int16_t(index)));
}
