#include "plugin/stamps/dialogs/CTDMStampsMgr.h"

#include "plugin/platform/unix/ShowWaitCursor.h"
#include "plugin/platform/unix/StTDMResourceContext.h"
#include "plugin/stamps/dialogs/CTDMEditCategoryDialog.h"
#include "plugin/stamps/dialogs/CTDMStampCreate.h"
#include "plugin/stamps/store/CStamps.h"
#include "plugin/ui/framework/dialogs/CTDMWarningDlg.h"
#include "plugin/ui/framework/dialogs/TDMUtils.h"
#include "resources/strings/stamps.h"

namespace {

ITDMListEntry appendEntry(ITDMHierarchyList list, const CHSText& name, const char* picture) {
  const ITDMListEntry entry = TDMUtils::AddStringToItemHierarchyList(list, shortenedName(name));
  TDMListEntrySuite::setPicture(entry, 0, picture);
  return entry;
}

bool confirm(StrIDS question) {
  return CTDMWarningDlg({}, question, IDS_STAMP_WARNING, kTDMOKItem).DoModal() == kTDMOKItem;
}

}  // namespace

void CTDMStampsMgr::manageStampsExecute(void*) {
  const StTDMResourceContext context;
  CTDMStampsMgr().Modal(DefaultParent(), "CTDMStampsMgr", 10006);
}

void CTDMStampsMgr::InitSelf() {
  preview_.emplace(getItem("prvw"));
  reset();
}

// --- The list ----------------------------------------------------------------------------------------------

void CTDMStampsMgr::reset(const CHSText& category, const CStamp* stamp) {
  const ITDMHierarchyList list = getItem("cats").getHierarchyList();
  rows_.clear();
  list.removeAll();
  for (const CHSText& name : CStamps()->getUserCategories()) PopulateCategoryList(list, name);
  for (const CHSText& name : CStamps()->getNonUserCategories())
    if (CStamps()->nonUserCategoryHasCustomStamps(name)) PopulateCategoryList(list, name);

  auto wanted = stamp ? std::ranges::find(rows_, stamp, &Row::stamp) : rows_.end();
  if (wanted == rows_.end()) wanted = std::ranges::find(rows_, category, &Row::category);
  if (wanted == rows_.end()) wanted = rows_.begin();
  if (wanted != rows_.end()) TDMUtils::SmartSelect(wanted->entry, true);
  SelectedChangedForStampHierarchy();
}

void CTDMStampsMgr::PopulateCategoryList(ITDMHierarchyList list, const CHSText& category) {
  const ITDMListEntry entry = appendEntry(list, category, "A_StampCategory_Sm_N.png");
  rows_.push_back({category, nullptr, entry});
  const ITDMHierarchyList children = entry.createChildList();
  for (CStamp* stamp : CStamps()->getOrderedStampsForCategory(category))
    if (stamp->IsUserCreatedStamp())
      rows_.push_back({category, stamp, appendEntry(children, stamp->getDisplayName(), "A_StampPalette_Sm_N.png")});
  entry.expand(true);
}

std::optional<CTDMStampsMgr::Row> CTDMStampsMgr::selectedRow() const {
  const auto row = std::ranges::find(rows_, getItem("cats").getHierarchyList().getFirstSelectedInTree(), &Row::entry);
  return row == rows_.end() ? std::nullopt : std::optional(*row);
}

void CTDMStampsMgr::SelectedChangedForStampHierarchy() {
  const std::optional<Row> row = selectedRow();
  const CStamp* const stamp = row ? row->stamp : nullptr;
  const bool isOwn = stamp || (row && CStamps()->isUserCategory(row->category));
  getItem("edit").enable(isOwn);
  getItem("dele").enable(isOwn);
  getItem("optc").enable(isOwn &&
                         !(stamp ? stamp->IsStampCompressed() : CStamps()->isCategoryCompressed(row->category)));
  preview_->setStamp(stamp ? stamp->getPreview({}) : MoxObj());
}

// --- Commands. The store reports what fails ------------------------------------------------------------------

void CTDMStampsMgr::Notify(ITDMNotifier notifier) {
  const int32_t id = notifier.isUserChange() ? notifier.getItem().getId() : 0;
  const std::optional<Row> row = id ? selectedRow() : std::nullopt;
  if (id == itemId("cats"))
    SelectedChangedForStampHierarchy();
  else if (id == itemId("crea"))
    createStamp();
  else if (id == itemId("edit") && row)
    edit(*row);
  else if (id == itemId("dele") && row)
    deleteStamp(*row);
  else if (id == itemId("optc") && row)
    compressStamp(*row);
  else
    CHavrTDMDialog::Notify(notifier);
}

void CTDMStampsMgr::createStamp() {
  if (CTDMStampCreate::FrontCreateStampsDialog(nullptr) == kTDMOKItem) reset({}, CStamps()->getStampDefault());
}

void CTDMStampsMgr::edit(const Row& row) {
  if (row.stamp) {
    if (CTDMStampCreate::EditStamp(row.stamp) == kTDMOKItem) reset({}, row.stamp);
  } else if (CTDMEditCategoryDialog dialog(row.category); dialog.FrontDialog() == kTDMOKItem) {
    reset(dialog.getNewName());
  }
}

void CTDMStampsMgr::deleteStamp(const Row& row) {
  if (!row.stamp && !CStamps()->isEmptyCategory(row.category) && !confirm(IDS_DELETE_CATEGORY_WARNING)) return;
  const ShowWaitCursor busy;
  const bool isGone = row.stamp ? CStamps()->deleteStamp(row.stamp) : CStamps()->deleteCategory(row.category);
  reset(row.category, isGone ? nullptr : row.stamp);
}

void CTDMStampsMgr::compressStamp(const Row& row) {
  if (!row.stamp && !confirm(IDS_COMPRESS_STAMPS_WARNING)) return;
  const ShowWaitCursor busy;
  row.stamp ? CStamps()->compressStamp(row.stamp) : CStamps()->compressCategory(row.category);
  reset(row.category, row.stamp);
}
