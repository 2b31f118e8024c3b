// The small modal window in which the label of a measurement is added or edited.
//
//   const auto editor = LabelEditView::GetLabelEditView(document, false, label);
//   if (editor->Modal() == CHVDialogView::kAccepted) label = editor->GetLabel();
#pragma once

#include <memory>

#include "plugin/core/text/CHSText.h"
#include "plugin/ui/framework/views/CHVDialogView.h"
#include "plugin/ui/framework/views/CHVTextEditView.h"

class LabelEditView : public CHVDialogView {
 public:
  // When adding, the field starts empty. The window goes with the editor.
  static std::unique_ptr<LabelEditView> GetLabelEditView(HVDoc document, bool adding, const CHSText& initialText);

  // The label as it was entered, without control characters.
  CHSText GetLabel() const;

 private:
  LabelEditView(HVWindow window, CHSText initialText) : CHVDialogView(window), initialText_(std::move(initialText)) {}

  void InitializeView() override;
  void ShutdownView() override {}
  void NotifyOfEvent(int32_t kind, HVView view) override;
  void addField(HVView root);
  static bool EditCommitProc(HVView view, HSCabinet runs, void* editor);

  CHSText initialText_;
  CHVTextEditView field_;
};
