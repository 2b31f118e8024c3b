/*
 * Gives the Stamp tool's button its menu, an item for the host's own menus and a tool tip with a
 * picture. The constructor hands the host static callbacks with this object as their data, and
 * each callback casts that pointer back. One menu, held by menu_, serves both the button and the
 * items that GetMenuItemProc makes. A click runs the base class's execute at once and leaves the
 * question for the user's name to a deferred call.
 */
#include "plugin/stamps/tools/CHVStampAnnotToolButton.h"

#include "host/api/viewer/ButtonExtras.h"
#include "host/api/viewer/HostIcons.h"
#include "plugin/core/PluginIdentity.h"
#include "plugin/platform/unix/ZStrings.h"
#include "plugin/stamps/store/CStamps.h"
#include "plugin/stamps/tools/StampsMenu.h"
#include "plugin/ui/comments/CTDMIdentityDlg.h"
#include "plugin/ui/comments/DynamicDocAnnot.h"
#include "resources/strings/stamps.h"

CHVStampAnnotToolButton::CHVStampAnnotToolButton(CHVAnnotTool* tool) : menu_(newStampsMenu(*this)) {
  init(tool, true);
  HavrView::setButtonMenu(getHVToolButton(), menu_.get());
  HavrView::setButtonMenuItemMaker(getHVToolButton(), &GetMenuItemProc, this);
  HavrView::setButtonWillShowTooltip(getHVToolButton(), &NotifyTooltip, this);
}

CHVStampAnnotToolButton::~CHVStampAnnotToolButton() {
  HavrViewUserInterface::cancelDeferredCall(&askForIdentity, nullptr);
  // The menu's fill callback has this button as its data, so it is taken off before the button
  // goes, in case the menu is still held elsewhere.
  HavrView::setMenuWillShow(menu_.get(), nullptr, nullptr);
}

void CHVStampAnnotToolButton::execute() {
  if (!HavrView::activeDocument() || DynamicDocAnnot()) return;
  // Cancelling first keeps one question pending at most, even when clicks follow each other
  // quickly.
  HavrViewUserInterface::cancelDeferredCall(&askForIdentity, nullptr);
  HavrViewUserInterface::callDeferred(&askForIdentity, nullptr);
  CHVAnnotToolButton::execute();
}

void CHVStampAnnotToolButton::askForIdentity(void*) { CTDMIdentityDlg::FrontIdentityDlgIfNoNameEntered(); }

HVMenuItem CHVStampAnnotToolButton::GetMenuItemProc(HVToolButton, void* data) {
  auto& button = *static_cast<CHVStampAnnotToolButton*>(data);
  const HVMenuItem item = HavrView::newMenuItem(miGetZString(IDS_STAMPS_MENU).c_str(), "Marqel:Tools:Stamps",
                                                button.menu_.get(), true, 0, 0, nullptr, gExtensionID);
  HavrView::setMenuItemEnabled(item, &doComputeEnabled, static_cast<CHVToolButton*>(&button));
  HavrView::setMenuItemVisible(item, &doComputeVisible, static_cast<CHVToolButton*>(&button));
  return item;
}

void CHVStampAnnotToolButton::NotifyTooltip(HVToolButton hostButton, void* data) {
  auto& button = *static_cast<CHVStampAnnotToolButton*>(data);
  // Cleared first, so that the early return below leaves no picture of an earlier stamp.
  HavrView::setButtonTooltipPicture(hostButton, nullptr);
  const CStamp* const stamp = button.computeEnabled() ? CStamps()->getStampDefault() : nullptr;
  if (!stamp || !stamp->hasPicture()) return;
  const auto [width, height] =
      stamp->getScaledAndConstrainedDimensions(HavrViewUserInterface::scaledToText(CStamp::kSampleWidth),
                                               HavrViewUserInterface::scaledToText(CStamp::kSampleHeight));
  // The margin counts twice in each direction, once for either side of the stamp.
  const Offscreen picture(width + 2 * CStamp::kMargin, height + 2 * CStamp::kMargin);
  stamp->drawSample(HavrView::modelDocumentOf(HavrView::activeDocument()), picture.canvas(), picture.bounds());
  HavrView::setButtonTooltipPicture(hostButton, picture.get());
}
