// Makes a stamp of one's own from a picture or a PDF page, or changes the name, the category and the picture of one.
#pragma once

#include <optional>

#include "plugin/ui/framework/dialogs/CHavrTDMDialog.h"
#include "plugin/ui/properties/CStampPreview.h"

class CStamp;

class CTDMStampCreate : public CHavrTDMDialog {
 public:
  // Both answer the id of the button that closed the dialog. A new stamp begins with the choice of its picture.
  static int32_t FrontCreateStampsDialog(const CHSText* suggestedCategory);
  static int32_t EditStamp(CStamp* stamp);
  static void createStampExecute(void* suggestedCategory);  // a CHSText, or null

  void InitSelf() override;
  void Notify(ITDMNotifier notifier) override;
  bool ValidateAndSave() override;
  void DestroySelf() override {}

 private:
  CTDMStampCreate(CStamp* stamp, const CHSText* suggestedCategory);

  int32_t run();
  bool selectStamp();
  void fillCategories();
  void removePlaceholder();
  void setButtons();
  bool ValidateCategoryAndNameStrings(const CHSText& category, const CHSText& name) const;

  CStamp* const stamp_;  // null: a new one
  std::optional<CHSText> suggestedCategory_;
  MoxObj picture_;  // that was chosen, if any
  std::optional<CStampPreview> preview_;
  bool hasPlaceholder_ = false;  // as the first of the categories
};
