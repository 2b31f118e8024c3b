#include "plugin/stamps/dialogs/CTDMEditCategoryDialog.h"

#include "plugin/platform/unix/ShowWaitCursor.h"
#include "plugin/platform/unix/StTDMResourceContext.h"
#include "plugin/stamps/dialogs/StampNames.h"
#include "plugin/stamps/store/CStamps.h"

int32_t CTDMEditCategoryDialog::FrontDialog() {
  const StTDMResourceContext context;
  return Modal(DefaultParent(), "tdmEditCategoryLInternalName", 10024);
}

void CTDMEditCategoryDialog::InitSelf() { getItem("cate").setText(oldName_); }

bool CTDMEditCategoryDialog::ValidateAndSave() {
  newName_ = withoutSpaces(getItem("cate").getText());
  if (newName_.isEmpty() || !checkForSeparator(newName_)) return false;
  if (CStamps()->isNonUserCategory(newName_)) return refusePredefinedCategory(newName_);
  const ShowWaitCursor busy;
  return newName_ == oldName_ || CStamps()->changeCategorysName(oldName_, newName_);
}
