/*
 * Puts a row with one button into the message bar. The first ShowOfferRow for a name registers a
 * status command and builds the toolbar; later calls just refresh the document's items. The
 * command's properties come from `describe`, which finds the row by the command's name, and a
 * click goes to `accept`, which gets the row as its data.
 */
#include "plugin/collab/bar/OfferRow.h"

#include <map>

#include "host/api/Core.h"
#include "host/api/HSExtra.h"
#include "host/api/HavrView.h"
#include "host/api/viewer/StatusItems.h"
#include "host/api/viewer/Toolbars.h"
#include "plugin/collab/bar/StatusCommand.h"
#include "plugin/core/text/CHSText.h"
#include "plugin/platform/unix/ZStrings.h"
#include "plugin/viewer/IconBundles.h"

namespace {

constexpr int32_t kPriority = 0x30014;

// Holds addresses, not copies, and so do the buttons: a row must live as long as the program.
std::map<HSAtom, const OfferRow*> gRows;

void describe(HVCommand command, HVDoc document, HSCabinet properties) {
  const HSAtom name = HavrView::commandName(command);
  // The command and the toolbar share the row's name, which is also the key here. An unknown name
  // would throw.
  const OfferRow& row = *gRows.at(name);
  HSExtra::putAtom(properties, "MDCE:Name", name);
  HSExtra::putAtom(properties, "MDCE:ToolBar", name);
  HSExtra::putPointer(properties, "MDCE:Icon", "HVIcon", miGetIconBundle6FromName(row.icon), nullptr);
  HSExtra::putText(properties, "MDCE:Description", CHSText(miGetZString(row.text)).release());
  HSExtra::putInteger(properties, "MDCE:Priority", kPriority);
  // The document is tested first, so isActive is not called with null.
  HSExtra::putBoolean(properties, "MDCE:Active", document && row.isActive(document));
}

void accept(void* data) {
  const auto& row = *static_cast<const OfferRow*>(data);
  const HVDoc document = HavrView::activeDocument();
  // The click applies to the document that is active now, and the offer may have lapsed since the
  // row was drawn, so it is asked again.
  if (!document || !row.isActive(document)) return;
  row.accept(document);
  // Accepting may have closed the document.
  if (HavrView::documentIsLive(document)) HavrView::refreshStatusItems(document, true);
}

void makeToolbar(const OfferRow& row) {
  constexpr int32_t kButtonFlags = 3;
  constexpr int16_t kLabelPriority = 800;
  const HVToolbar toolbar = HavrView::newToolbar(row.name, "");
  const HVToolButton button =
      HavrView::newButton(Core::atomFromText(row.button), miGetIconBundle6FromName(row.icon), 1, false);
  HavrView::setButtonExecute(button, &accept, const_cast<OfferRow*>(&row));
  HavrView::setButtonLabel(button, CHSText(miGetZString(row.label)).get(), kLabelPriority);
  HavrView::setButtonHelpText(button, miGetZString(row.help).c_str());
  HavrView::setButtonFlags(button, kButtonFlags);
  HavrView::addButton(toolbar, button, false, nullptr);
}

}  // namespace

void ShowOfferRow(const OfferRow& row, HVDoc document) {
  if (!HavrView::documentIsLive(document)) return;
  if (!HavrView::toolbarNamed(row.name)) {
    // The toolbar's existence marks the set-up as done. The row is entered before the command is
    // registered, because `describe` relies on finding it.
    gRows[Core::atomFromText(row.name)] = &row;
    RegisterStatusCommand(row.name, &describe);
    makeToolbar(row);
  }
  HavrView::refreshStatusItems(document, true);
}
