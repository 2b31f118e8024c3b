// Lists the user's own stamps by category, to create, edit, delete and down-sample them.
#pragma once

#include <optional>
#include <vector>

#include "plugin/ui/framework/dialogs/CHavrTDMDialog.h"
#include "plugin/ui/properties/CStampPreview.h"

class CStamp;

class CTDMStampsMgr : public CHavrTDMDialog {
 public:
  static void manageStampsExecute(void*);

  void InitSelf() override;
  void Notify(ITDMNotifier notifier) override;
  bool ValidateAndSave() override { return true; }
  void DestroySelf() override {}

 private:
  struct Row {
    CHSText category;
    CStamp* stamp = nullptr;  // null: the category itself
    ITDMListEntry entry = {};
  };

  // The list is made anew after each command. The stamp is selected, else the category, else the first row.
  void reset(const CHSText& category = {}, const CStamp* stamp = nullptr);
  void PopulateCategoryList(ITDMHierarchyList list, const CHSText& category);
  std::optional<Row> selectedRow() const;
  void SelectedChangedForStampHierarchy();

  void createStamp();
  void edit(const Row& row);
  void deleteStamp(const Row& row);
  void compressStamp(const Row& row);

  std::vector<Row> rows_;
  std::optional<CStampPreview> preview_;
};
