#include "plugin/ui/framework/views/LabelEditView.h"

#include "host/api/HSExtra.h"
#include "plugin/core/PluginIdentity.h"
#include "plugin/ui/framework/views/ContainerViews.h"
#include "plugin/ui/framework/views/ControlViews.h"
#include "plugin/ui/framework/views/StaticViews.h"
#include "resources/strings/buttons.h"
#include "resources/strings/label-editor.h"

namespace {

constexpr uint32_t kOkButton = viewId("idok"), kCancelButton = viewId("cncl");
constexpr int32_t kFieldWidth = 250, kLongestLabel = 1023;
constexpr int32_t kMargin = 12, kSpacing = 6;
constexpr int32_t kWithoutControlCharacters = 8;

CHSText localized(StrIDS id) {
  CHSText text;
  text.set(id);
  return text;
}

void addButtons(HVView root) {
  const CHVTableContainerView row(HVTableContainerView::create(root, 0, 0));
  row.SetNumColumns(2);
  row.SetGutters(kSpacing, 0);
  for (auto [id, label] : {std::pair(kOkButton, IDS_OK), std::pair(kCancelButton, IDS_CANCEL)})
    CHVPlatformPushButtonView(HVPlatformPushButtonView::create(row.view(), id)).SetText(localized(label).get());
}

}  // namespace

std::unique_ptr<LabelEditView> LabelEditView::GetLabelEditView(HVDoc document, bool adding,
                                                               const CHSText& initialText) {
  const HVWindow window = HavrView::isInBrowser(document)
                              ? HavrViewUserInterface::newDocumentWindow("LabelEditView", document, kModalLayer,
                                                                         kFixedDialogWindow, nullptr, gExtensionID)
                              : HavrView::newWindow(kModalLayer, kFixedDialogWindow, nullptr, gExtensionID);
  std::unique_ptr<LabelEditView> editor(new LabelEditView(window, adding ? CHSText() : initialText));
  HavrView::setWindowTitle(window, localized(adding ? IDS_ADD_LABEL : IDS_EDIT_LABEL).get());
  return editor;
}

CHSText LabelEditView::GetLabel() const {
  CHSText label;
  field_.GetText(label.get());
  HSExtra::filterText(label.get(), kWithoutControlCharacters);
  return label;
}

void LabelEditView::InitializeView() {
  if (field_.view()) return;
  const CHVTableContainerView root(HVTableContainerView::getWindowRoot(GetHVWindow(), 0));
  root.SetNumColumns(1);
  root.SetGlobalOffsets({kMargin, kMargin, kMargin, kMargin});
  root.SetGutters(0, kMargin);
  root.SetHAlign(kAlignFill);
  addField(root.view());
  root.SetHAlign(kAlignEnd);
  addButtons(root.view());
}

void LabelEditView::addField(HVView root) {
  const CHVTableContainerView row(HVTableContainerView::create(root, 0, 0));
  row.SetNumColumns(2);
  row.SetGutters(kMargin, 0);
  row.SetVAlign(kAlignCentre);
  CHVStaticTextView(HVStaticTextView::create(row.view(), 0)).SetText(localized(IDS_LABEL).get());

  field_.SetHVBaseView(HVTextEditView::create(row.view(), {.oneLine = true}));
  field_.SetCommitOnEnter(true);
  field_.SetCommitProc(&EditCommitProc);
  field_.SetCommitData(this);
  field_.SetMinimumWidth(kFieldWidth);
  field_.SetMaximumWidth(kFieldWidth);
  field_.SetAutoResize(false, false, false);
  field_.SetTextLimit(kLongestLabel);
  field_.SetText(initialText_.ensure());
  field_.SelectAll();
}

void LabelEditView::NotifyOfEvent(int32_t kind, HVView view) {
  if (kind != kViewActivated) return;
  const uint32_t id = HavrViewUserInterface::idOfView(view);
  if (id == kOkButton) EndModal(kAccepted);
  if (id == kCancelButton) EndModal(kCancelled);
}

bool LabelEditView::EditCommitProc(HVView, HSCabinet, void* editor) {
  static_cast<LabelEditView*>(editor)->EndModal(kAccepted);
  return true;
}
