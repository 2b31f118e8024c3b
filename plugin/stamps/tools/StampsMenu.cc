/*
 * Builds the stamps menu and handles the choice of a stamp from it. newStampsMenu makes an empty
 * menu; when the host is about to show it, refreshStampsMenu clears it and appends the favourites,
 * the categories and the commands. The submenu of a category stays empty in the same way until its
 * own callback runs, so its stamps get their items only when it opens. Items carry the name atom
 * of a stamp as their data, and the callbacks look the stamp up again each time. Choosing one
 * makes it the default and then does the same as the tool's button.
 */
#include "plugin/stamps/tools/StampsMenu.h"

#include "host/api/viewer/HostIcons.h"
#include "host/api/views/CanvasText.h"
#include "host/api/views/Pickers.h"
#include "plugin/core/CLazyAtom.h"
#include "plugin/core/PluginIdentity.h"
#include "plugin/interaction/tools/CHVToolButton.h"
#include "plugin/stamps/dialogs/CTDMStampCreate.h"
#include "plugin/stamps/dialogs/CTDMStampsMgr.h"
#include "plugin/stamps/palette/CHVStampsPalette.h"
#include "plugin/stamps/store/CStamps.h"
#include "plugin/stamps/tools/CHVStamp.h"
#include "plugin/ui/comments/StateMenus.h"
#include "resources/strings/stamps.h"

namespace {

using HavrView::kMenuEnd;

// Items know their stamp by its name: a menu may outlive it.
void* dataOf(const CStamp& stamp) { return reinterpret_cast<void*>(uintptr_t(stamp.getNameAtom())); }
// The data is the atom's number in the guise of a pointer: it must never be dereferenced, and
// nobody has to free it.
HSAtom nameIn(void* data) { return HSAtom(reinterpret_cast<uintptr_t>(data)); }
// Null once the store has no stamp of that name, so callers have to check.
const CStamp* stampIn(void* data) { return CStamps()->getStamp(Core::atomText(nameIn(data))); }

// "&" would mark an access key, and "-" alone make a separator.
CHSText titleOf(const CHSText& name) {
  // Shortening comes before the doubling, so that it cannot cut an "&&" in two and the added
  // characters do not count towards the length. "R&D" becomes "R&&D", and a lone "-" becomes a
  // dash that makes no separator.
  CHSText title = name == "-" ? "–" : shortenedName(name);
  title.replace("&", "&&");
  return title;
}

// --- Items with a picture ----------------------------------------------------------------------------------

struct PreviewLayout {
  // Drawn as plain text and not as a menu title, so its "&" are not doubled as titleOf does.
  CHSText caption;
  HVRect picture, text;
};

// Measuring and drawing both call this, so that the item gets just the room that its picture and
// caption take.
PreviewLayout layOut(const CStamp& stamp, HVCanvas canvas) {
  PreviewLayout layout{shortenedName(stamp.getDisplayName()), {}, {}};
  int32_t textWidth = 0, textHeight = 0;
  HavrViewUserInterface::measureTextInRect(canvas, layout.caption.get(), kOneLineOfText, &textWidth, &textHeight);
  // The caption's height is taken off first, so that picture and caption share the sample height:
  // of 100 units with a line of 14, the picture may have 86.
  const auto [width, height] =
      stamp.getScaledAndConstrainedDimensions(HavrViewUserInterface::scaledToText(CStamp::kSampleWidth),
                                              HavrViewUserInterface::scaledToText(CStamp::kSampleHeight) - textHeight);
  layout.picture = {0, 0, width + 2 * CStamp::kMargin, height + 2 * CStamp::kMargin};
  // Starts at the picture's left margin and right below its frame, so the picture's rectangle has
  // to be set before this one.
  layout.text = {CStamp::kMargin, layout.picture.bottom, CStamp::kMargin + textWidth,
                 layout.picture.bottom + textHeight};
  return layout;
}

// The width is that of the wider of frame and caption, since a long name may reach beyond a narrow
// stamp. When the stamp is gone, the host's values stay as they are.
void MeasureStamp(HVCanvas canvas, int32_t* width, int32_t* height, void* data) {
  const CStamp* const stamp = stampIn(data);
  if (!stamp) return;
  const PreviewLayout layout = layOut(*stamp, canvas);
  *width = std::max(layout.picture.right, layout.text.right);
  *height = layout.text.bottom;
}

void DrawStampForMenu(HVCanvas canvas, const PDColorValue* textColor, int32_t, int32_t, void* data) {
  const CStamp* const stamp = stampIn(data);
  if (!stamp) return;
  const PreviewLayout layout = layOut(*stamp, canvas);
  stamp->drawSample(HavrView::modelDocumentOf(HavrView::activeDocument()), canvas, layout.picture);
  HavrViewUserInterface::setCanvasColor(canvas, textColor);
  HavrViewUserInterface::drawTextInRect(canvas, layout.caption.get(), &layout.text, kOneLineOfText);
}

void ChooseStamp(void* data) {
  // Comes before the button is executed, because the tool places whichever stamp is the default.
  CStamps()->setStampAsDefaultByName(nameIn(data));
  CHVStampToolButtonExecute();
}

HVMenuItemReference createStampPreviewMenuItem(const CStamp& stamp) {
  const std::string name = "Marqel:Stamp:" + stamp.getName().utf8();
  HVMenuItemReference item(HavrView::newMenuItemWithText(titleOf(stamp.getDisplayName()).get(), name.c_str(), nullptr,
                                                         0, 0, nullptr, gExtensionID));
  // Both calls get the same data, so the stamp that is drawn is also the one that is chosen.
  HavrView::setMenuItemExecute(item.get(), &ChooseStamp, dataOf(stamp));
  HavrViewUserInterface::setMenuItemDrawing(item.get(), &DrawStampForMenu, &MeasureStamp, dataOf(stamp));
  return item;
}

// --- The sections of the menu ------------------------------------------------------------------------------

void appendForButton(HVMenu menu, HVMenuItemReference item, void* button) {
  HavrView::setMenuItemEnabled(item.get(), &CHVToolButton::doComputeEnabled, button);
  HFHVMenuAppend(menu, std::move(item));
}

// The category is that of the stamp in the data.
void refreshSubMenuItemsForCategory(HVMenu menu, void* data) {
  // Clearing comes before the lookup: when the stamp that stands for the category is gone, the
  // submenu is empty and does not show the items of last time.
  HVClearMenu(menu);
  const CStamp* const first = stampIn(data);
  if (!first) return;
  for (const CStamp* stamp : CStamps()->getStampsToOffer(first->getCategory())) {
    HFHVMenuAddSeparator(menu, kMenuEnd);
    HFHVMenuAppend(menu, createStampPreviewMenuItem(*stamp));
  }
}

void refreshStampCategoryMenus(HVMenu menu, const std::vector<CHSText>& categories, const char* kind, void* button) {
  int count = 0;
  for (const CHSText& category : categories) {
    // The first stamp stands for the category in the submenu's data, as its atom needs no owner
    // while a text would. A category without stamps has none and is left out.
    const CStamp* const first = CStamps()->getFirstStampForCategory(category);
    if (!first || CStamps()->isHiddenCategory(category)) continue;
    // Only the categories that are shown are numbered, and the kind keeps the names of the two
    // calls apart: the second user category shown gets "USER1", the second of the others
    // "NON_USER1".
    const std::string suffix = kind + std::to_string(count++);
    const std::string menuName = "Marqel:StampsCatMenu" + suffix, itemName = "Marqel:StampsCatMenuItem" + suffix;
    const HVMenuReference submenu(HavrView::newMenu(menuName.c_str(), menuName.c_str(), gExtensionID));
    HavrView::setMenuWillShow(submenu.get(), &refreshSubMenuItemsForCategory, dataOf(*first));
    appendForButton(menu,
                    HVMenuItemReference(HavrView::newMenuItemWithText(titleOf(category).get(), itemName.c_str(),
                                                                      submenu.get(), 0, 0, nullptr, gExtensionID)),
                    button);
  }
}

template <bool IsFavorite>
void markDefault(void*) {
  // The default is looked up when the command runs, not when the menu is filled; without one
  // nothing happens.
  if (const CStamp* const stamp = CStamps()->getStampDefault()) CStamps()->markStampAsFavorite(stamp, IsFavorite);
}

template <bool IsFavorite>
bool defaultIs(void*) {
  // Serves as the enabled check of the two commands below. Both compare the same answer with
  // opposite values, so just one of them is enabled at a time: removing for a favourite, adding
  // for any other stamp.
  return CStamps()->isStampFavorite(CStamps()->getStampDefault()) == IsFavorite;
}

void refreshFavoritesMenu(HVMenu menu, void* button) {
  const HVMenuReference submenu(HavrView::newMenu("", "Marqel:FavoriteStampsSubMenu", gExtensionID));
  HFHVMenuAddMenuItemEx(
      submenu.get(), kMenuEnd,
      {"Marqel:RemoveFaveStamp", IDS_STAMP_REMOVE_CURRENT_FAVE, &markDefault<false>, &defaultIs<true>});
  HFHVMenuAddMenuItemEx(submenu.get(), kMenuEnd,
                        {"Marqel:AddFaveStamp", IDS_STAMP_ADD_CURRENT_FAVE, &markDefault<true>, &defaultIs<false>});
  HFHVMenuAddMenuItemEx(menu, kMenuEnd,
                        {.name = "Marqel:FavoriteStamps",
                         .title = IDS_STAMP_FAVORITES_MENU,
                         .enabled = &CHVToolButton::doComputeEnabled,
                         .data = button,
                         .submenu = submenu.get()});
}

// The data is the tool's button, which the items need for their enabled check. Favourites come
// first, then the user's own categories, then the others.
void refreshStampsMenu(HVMenu menu, void* button) {
  HVClearMenu(menu);
  for (const CStamp* stamp : CStamps()->getFavoriteStamps()) {
    appendForButton(menu, createStampPreviewMenuItem(*stamp), button);
    HFHVMenuAddSeparator(menu, kMenuEnd);
  }
  refreshStampCategoryMenus(menu, CStamps()->getUserCategories(), "USER", button);
  refreshStampCategoryMenus(menu, CStamps()->getNonUserCategories(), "NON_USER", button);
  refreshFavoritesMenu(menu, button);

  HFHVMenuAddSeparator(menu, kMenuEnd);
  // The item is made from the clipboard tool's button and is left out while there is no such
  // button.
  if (const HVToolButton paste =
          HavrView::toolbarButtonNamed(nullptr, CHVToolButton::getToolButtonName(StampFromClipboard_K)))
    HFHVMenuAppend(menu, HVMenuItemReference(HavrView::newMenuItemOfButton(paste, false)));
  HFHVMenuAddSeparator(menu, kMenuEnd);
  // This command and the ones below get no enabled check from the button, unlike the stamps above.
  HFHVMenuAddMenuItemEx(menu, kMenuEnd,
                        {"Marqel:CreateCustomStamp", IDS_STAMP_CREATE_MENU, &CTDMStampCreate::createStampExecute});
  HFHVMenuAddMenuItemEx(menu, kMenuEnd,
                        {"Marqel:ManageStamps", IDS_STAMP_MANAGE_MENU, &CTDMStampsMgr::manageStampsExecute});
  HFHVMenuAddSeparator(menu, kMenuEnd);
  HFHVMenuAddMenuItemEx(
      menu, kMenuEnd, {"Marqel:ShowStampsPalette", IDS_STAMP_SHOW_PALETTE, &CHVStampsPalette::ShowPaletteMenuItemExec});
}

}  // namespace

HVMenuReference newStampsMenu(CHVToolButton& button) {
  HVMenuReference menu(HavrView::newMenu("MarqelStampsMenu", "Marqel:MarqelStampsMenu", gExtensionID));
  // Only the address of the button is taken, since its constructor calls this while the button is
  // still being built. The button must live as long as the callback is set; its destructor takes
  // it off.
  HavrView::setMenuWillShow(menu.get(), &refreshStampsMenu, &button);
  return menu;
}
