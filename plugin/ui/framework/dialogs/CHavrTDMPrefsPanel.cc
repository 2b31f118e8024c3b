/*
 * Registers a preferences page with the host through a record of plain callbacks, each of which
 * turns the client data back into the object and calls the matching method. Load builds a
 * temporary dialog from the layout, moves its root item under the host's parent and drops the
 * dialog. dispose ends that stay, and Load may then run again on the same object. The record is
 * handed over by address from construction to destruction, so the object must not move.
 */
#include "plugin/ui/framework/dialogs/CHavrTDMPrefsPanel.h"

#include "plugin/core/HostExceptions.h"
#include "plugin/platform/unix/StTDMResourceContext.h"
#include "plugin/platform/unix/ZStrings.h"

namespace {
// The pointer must be stored as a CHavrTDMPrefsPanel, as InitPrefsPanel does, because a cast from
// void adjusts nothing for a subclass.
CHavrTDMPrefsPanel& panelOf(void* clientData) { return *static_cast<CHavrTDMPrefsPanel*>(clientData); }
}  // namespace

CHavrTDMPrefsPanel::CHavrTDMPrefsPanel(StrIDS name, int32_t layout, HSAtom panel)
    : name_(miGetZString(name)), layout_(layout) {
  InitPrefsPanel(panel);
}

CHavrTDMPrefsPanel::CHavrTDMPrefsPanel(std::string name, std::string layoutName, HSAtom panel)
    : name_(std::move(name)), layoutName_(std::move(layoutName)) {
  InitPrefsPanel(panel);
}

CHavrTDMPrefsPanel::~CHavrTDMPrefsPanel() {
  guarded([this] { HavrViewUserInterface::unregisterPreferencePanel(&record_); });
}

void CHavrTDMPrefsPanel::InitPrefsPanel(HSAtom panel) {
  record_ = {
      .atom = panel,
      .clientData = this,
      .getUIName = [](void* self) { return panelOf(self).GetName().c_str(); },
      .load = [](UITItem parent, HVRect* bounds, void* self) { panelOf(self).Load(parent, bounds); },
      .dispose = [](void* self) { panelOf(self).dispose(); },
      .show = [](void* self) { panelOf(self).Show(); },
      .hide = [](void* self) { panelOf(self).Hide(); },
      .validate = [](void* self) { return panelOf(self).Validate(); },
      .saveData = [](void* self) { panelOf(self).Save(); },
      .notifyEvent = [](void* self, TDMNotifier notifier) { panelOf(self).Notify(notifier); },
      .isPreferredPanel = [](void* self) { return panelOf(self).IsPreferredPanel(); },
  };
  HavrViewUserInterface::registerPreferencePanel(&record_);
}

// The items leave the dialog that they were built in, which goes at once.
void CHavrTDMPrefsPanel::Load(UITItem parent, HVRect* bounds) {
  if (!getTDMUITConversionSuite()) raiseHostError(kErrorBadState);
  const StTDMResourceContext context;
  const ITDMDialog dialog = TDMUITConversionSuite::createDialog(GetMLPlugin(), layoutName_.c_str(), layout_,
                                                                kTDMPanelStyle, nullptr, nullptr, 0, nullptr);
  const CUITItem root(dialog.getItem(kTDMRootItem));
  const HVRect size = dialog.getBounds();
  // The root must change its parent before the dialog is destroyed, and the size is read before
  // that too. A missing root is reported only afterwards, so that the dialog is not left behind.
  if (root.item()) UITItemSuite::setParent(root.item(), parent);
  TDMDialogSuite::destroyDialog(dialog);
  if (!root.item()) raiseHostError(kErrorBadParameter);
  // The top left corner stays the host's: with left 20 and a dialog from 5 to 305, right becomes
  // 320.
  bounds->right = bounds->left + size.right - size.left;
  bounds->bottom = bounds->top + size.bottom - size.top;
  // Hide and getItem work on item_, so it is set before InitSelf looks for its items.
  item_ = root;
  Hide();
  InitSelf();
}

void CHavrTDMPrefsPanel::dispose() {
  if (!item_.item()) return;
  // DestroySelf can still reach the items. Clearing item_ afterwards makes a second dispose do
  // nothing.
  guarded([this] { DestroySelf(); });
  item_ = {};
}

ITDMItem CHavrTDMPrefsPanel::getItem(int32_t id) const {
  return item_.item() && getTDMUITConversionSuite() ? TDMUITConversionSuite::findPanelItem(item_.item(), id)
                                                    : TDMItem{};
}
