/*
 * Fills the record of callbacks through which the viewer drives a tab. Each callback finds its
 * object through the record and passes the call on, so derived panels deal only with their items.
 */
#include "plugin/ui/properties/CTDMPropertyPanel.h"

#include "plugin/platform/unix/StTDMResourceContext.h"
#include "plugin/platform/unix/ZStrings.h"

namespace {

// The constructor stores `this` as a CTDMPropertyPanel pointer, so the cast has to name this class
// and not a derived one.
CTDMPropertyPanel& panelOf(HVPropertyPanel* record) { return *static_cast<CTDMPropertyPanel*>(record->object); }

}  // namespace

CTDMPropertyPanel::CTDMPropertyPanel(HSAtom name, StrIDS title, int32_t layout)
    : name_(name), title_(title), layout_(layout) {
  // The record is a member of the object that `destroy` deletes, so it must not be used after that
  // call.
  record_ = {
      .object = this,
      .create = [](HVPropertyPanel* record) { return panelOf(record).CreateDlg(); },
      .destroy = [](HVPropertyPanel* record) { delete &panelOf(record); },
      .getID = [](HVPropertyPanel* record) { return panelOf(record).GetName(); },
      .getTitle = [](HVPropertyPanel* record) { return panelOf(record).GetTitle().release(); },
      .itemChanged =
          [](HVPropertyPanel* record, TDMItem item, TDMNotifier notifier, int32_t id) {
            // A change with a notifier passes only if the person made it, so values set by code do
            // not come back as edits. Without a notifier it counts as the person's.
            if (!notifier || ITDMNotifier(notifier).isUserChange()) panelOf(record).PanelNotify(item, id);
          },
  };
}

CHSText CTDMPropertyPanel::GetTitle() const { return miGetZString(title_); }

TDMDialog CTDMPropertyPanel::CreateDlg() const {
  if (!getTDMUITConversionSuite()) return {};
  const StTDMResourceContext context;
  return TDMUITConversionSuite::createDialog(GetMLPlugin(), "", layout_, kTDMPanelStyle, nullptr, nullptr, 0, nullptr);
}
