// Asks for the new name of a category of stamps, and renames it.
#pragma once

#include "plugin/ui/framework/dialogs/CHavrTDMDialog.h"

class CTDMEditCategoryDialog : public CHavrTDMDialog {
 public:
  explicit CTDMEditCategoryDialog(CHSText oldName) : oldName_(std::move(oldName)) {}

  int32_t FrontDialog();  // the id of the button that closed it
  const CHSText& getNewName() const { return newName_; }

  void InitSelf() override;
  bool ValidateAndSave() override;
  void DestroySelf() override {}

 private:
  CHSText oldName_, newName_;
};
