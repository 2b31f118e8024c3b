// The "Redaction Code Editor". It works on a copy of the code sets, and OK writes the files that have changed.
#pragma once

#include "plugin/stamps/redaction/RedactCodeSet.h"
#include "plugin/ui/framework/dialogs/CHavrTDMDialog.h"
#include "resources/StrIDS.h"

class CTDMRedactCodesDialog : public CHavrTDMDialog {
 public:
  CTDMRedactCodesDialog(RedactCodeSets sets, int32_t set, int32_t code)  // the two start selected
      : sets_(std::move(sets)), firstSet_(set), firstCode_(code) {}

  int32_t DoModal();  // kTDMOKItem: all is saved
  const RedactCodeSets& mGetList() const { return sets_; }
  bool hasTriedToSave() const { return hasTriedToSave_; }  // then files may have changed although it was cancelled

 private:
  void InitSelf() override;
  void Notify(ITDMNotifier notifier) override;
  bool ValidateAndSave() override;
  void DestroySelf() override {}

  void addSet();
  void removeSets();
  void renameSet();
  void importSets();
  void exportSet();
  void addCode();
  void removeCodes();
  void renameCode();

  RedactCodeSet* mGetActiveSet();  // null unless just one is selected
  RedactCode* mGetActiveCode();
  int32_t countShownSets() const;
  void showSets(int32_t selected);
  void showCodes(int32_t selected = -1);
  void mRefreshSelection();
  void tellFailure(StrIDS what, const CHSText& setName, const CHSText& reason) const;

  RedactCodeSets sets_;
  const int32_t firstSet_, firstCode_;
  bool hasTriedToSave_ = false;
};
