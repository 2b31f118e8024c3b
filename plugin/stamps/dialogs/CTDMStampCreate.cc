#include "plugin/stamps/dialogs/CTDMStampCreate.h"

#include "host/api/FormsPrivateHFT.h"
#include "plugin/core/GetScratchPDDoc.h"
#include "plugin/platform/unix/ShowWaitCursor.h"
#include "plugin/platform/unix/StTDMResourceContext.h"
#include "plugin/stamps/dialogs/StampNames.h"
#include "plugin/stamps/store/CStamps.h"
#include "plugin/ui/framework/dialogs/TDMUtils.h"
#include "resources/strings/stamps.h"

CTDMStampCreate::CTDMStampCreate(CStamp* stamp, const CHSText* suggestedCategory) : stamp_(stamp) {
  if (stamp) suggestedCategory_ = stamp->getCategory();
  if (suggestedCategory) suggestedCategory_ = *suggestedCategory;
}

void CTDMStampCreate::createStampExecute(void* suggestedCategory) {
  FrontCreateStampsDialog(static_cast<const CHSText*>(suggestedCategory));
}

int32_t CTDMStampCreate::FrontCreateStampsDialog(const CHSText* suggestedCategory) {
  CTDMStampCreate dialog(nullptr, suggestedCategory);
  return dialog.selectStamp() ? dialog.run() : kTDMCancelItem;
}

int32_t CTDMStampCreate::EditStamp(CStamp* stamp) { return CTDMStampCreate(stamp, nullptr).run(); }

int32_t CTDMStampCreate::run() {
  const StTDMResourceContext context;
  return Modal(document_, "CTDMStampCreate", 10007);
}

bool CTDMStampCreate::selectStamp() {
  const CHSText title = miGetZString(IDS_STAMPCREATE_SELECT);
  MoxObj chosen;
  if (!FormsPrivateHFT::chooseImageAsForm(PDModel::objectStore(GetScratchPDDoc(true)), &chosen, document_, title.get()))
    return false;
  picture_ = chosen;
  if (preview_) {
    preview_->setStamp(picture_);
    setButtons();
  }
  return true;
}

void CTDMStampCreate::InitSelf() {
  SetContextHelpID("Dlg_CreateStamp");
  fillCategories();
  preview_.emplace(getItem("prvw")).setStamp(stamp_ ? stamp_->getPreview({}) : picture_);
  getItem("name").setText(stamp_ ? stamp_->getDisplayName() : miGetZString(IDS_NAME_TYPE_HERE));
  getItem("optc").setBoolean(!stamp_);
  getItem("optc").show(!stamp_);
  if (stamp_) TDMUtils::SetDialogText(*this, IDS_STAMPCREATE_EDIT_TITLE);
  if (stamp_ || hasPlaceholder_)
    getItem(kTDMOKItem).enable(false);
  else
    setButtons();
}

void CTDMStampCreate::fillCategories() {
  constexpr std::size_t kLongestOffered = 256;  // a list is as wide as its widest entry
  const ITDMItem field = getItem("cate");
  hasPlaceholder_ = !suggestedCategory_;
  if (hasPlaceholder_) TDMUtils::AddStringToItemList(field, IDS_CATEGORY_TYPE_HERE, true);
  std::vector<CHSText> categories = CStamps()->getNonUserCategories();
  std::erase_if(categories, [](const CHSText& category) { return CStamps()->isHiddenCategory(category); });
  std::ranges::move(CStamps()->getUserCategories(), std::back_inserter(categories));
  for (const CHSText& category : categories)
    if (category.charLen() <= kLongestOffered)
      TDMUtils::AddStringToItemList(field, category, category == suggestedCategory_);
}

void CTDMStampCreate::removePlaceholder() {
  if (!std::exchange(hasPlaceholder_, false)) return;
  const ITDMItem field = getItem("cate");
  const CHSText typed = field.getText();
  field.getList().removeEntry(0);
  if (field.getText() != typed) field.setText(typed);
}

void CTDMStampCreate::setButtons() {
  getItem(kTDMOKItem)
      .enable(!withoutSpaces(getItem("cate").getText()).isEmpty() &&
              !withoutSpaces(getItem("name").getText()).isEmpty());
}

void CTDMStampCreate::Notify(ITDMNotifier notifier) {
  const int32_t id = notifier.getItem().getId();
  const bool isTyping = notifier.isType(kTDMIntermediateChangeNotifier);
  if ((id == itemId("cate") || id == itemId("name")) && (isTyping || notifier.isUserChange())) {
    if (isTyping && id == itemId("cate")) removePlaceholder();
    setButtons();
  } else if (id == itemId("brws") && notifier.isUserChange()) {
    selectStamp();
  } else {
    CHavrTDMDialog::Notify(notifier);
  }
}

// A stamp in a hidden category could never be chosen.
bool CTDMStampCreate::ValidateCategoryAndNameStrings(const CHSText& category, const CHSText& name) const {
  if (category.isEmpty() || name.isEmpty() || !checkForSeparator(category + name)) return false;
  const bool isPredefined = category == miGetZString(IDS_CATEGORY_TYPE_HERE) ||
                            (CStamps()->isHiddenCategory(category) && CStamps()->isNonUserCategory(category));
  return !isPredefined || refusePredefinedCategory(category);
}

bool CTDMStampCreate::ValidateAndSave() {
  const CHSText category = withoutSpaces(getItem("cate").getText()), name = withoutSpaces(getItem("name").getText());
  if (!ValidateCategoryAndNameStrings(category, name)) return false;
  const ShowWaitCursor busy;
  return stamp_ ? CStamps()->changeStampInfo(stamp_, name, category, picture_, false)
                : CStamps()->createStamp(picture_, name, category, getItem("optc").getBoolean(), true);
}
