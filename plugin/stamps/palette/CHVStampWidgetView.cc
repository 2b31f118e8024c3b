/*
 * Draws one stamp of the palette and turns clicks, keys and the context menu into commands on the
 * store. A left click, a key and the menu's first item share one callback, which makes the stamp
 * the default and then runs the Stamp tool's button. Commands get the stamp and the document in a
 * small record on the stack. What they change comes back to the widget from outside, through
 * Highlight, SetText or a redraw.
 */
#include "plugin/stamps/palette/CHVStampWidgetView.h"

#include "host/api/viewer/HostIcons.h"
#include "host/api/viewer/Panels.h"
#include "host/api/views/CanvasBrushes.h"
#include "plugin/core/PluginIdentity.h"
#include "plugin/stamps/dialogs/CTDMStampCreate.h"
#include "plugin/stamps/store/CStamps.h"
#include "plugin/stamps/tools/CHVStamp.h"
#include "plugin/ui/comments/CTDMIdentityDlg.h"
#include "plugin/viewer/HFHVMenu.h"
#include "plugin/viewer/HVRect.h"
#include "resources/strings/stamps.h"

namespace {

// What the commands of a stamp work on. Not the widget: a command may end it.
struct Chosen {
  CStamp* stamp;
  HVDoc document;
};
Chosen& chosenIn(void* data) { return *static_cast<Chosen*>(data); }

void SelectItemCallback(void* data) {
  // Covers both calls below, so that the tool is started for the widget's own document; with the
  // shared palette the document is null and this does nothing.
  const DocumentContext context(chosenIn(data).document);
  CStamps()->setStampAsDefault(chosenIn(data).stamp);
  CHVStampToolButtonExecute();
}
void EditItemCallback(void* data) { CTDMStampCreate::EditStamp(chosenIn(data).stamp); }
void DeleteItemCallback(void* data) { CStamps()->deleteStamp(chosenIn(data).stamp); }
void AddFavoriteItemCallback(void* data) { CStamps()->markStampAsFavorite(chosenIn(data).stamp, true); }
void RemoveFavoriteItemCallback(void* data) { CStamps()->markStampAsFavorite(chosenIn(data).stamp, false); }
void EditIdentityCallback(void*) { CTDMIdentityDlg(false).DoModal(); }

// The record is taken by value and each item's data points at this copy, so a command has to run
// before this function returns.
void PopulateAndShowStampContextMenu(Chosen chosen, int32_t x, int32_t y) {
  const HVMenuReference menu(HavrView::newMenu("CHVStampsPalette::PopulateAndShowStampContextMenu",
                                               "Marqel:CHVStampsPalette::PopulateAndShowStampContextMenu",
                                               gExtensionID));
  const auto add = [&](const char* name, StrIDS title, HavrView::ExecuteProcedure* execute) {
    HFHVMenuAddMenuItemEx(menu.get(), HavrView::kMenuEnd,
                          {.name = name, .title = title, .execute = execute, .data = &chosen});
  };
  add("Marqel:SelectStamp", IDS_STAMP_SELECT, &SelectItemCallback);
  HFHVMenuAddSeparator(menu.get(), HavrView::kMenuEnd);
  // A favourite offers only its removal from the favourites here: a user's own stamp has to be
  // unmarked before this menu lets it be edited or deleted.
  if (CStamps()->isStampFavorite(chosen.stamp)) {
    add("Marqel:RemoveFavorite", IDS_STAMP_REMOVE_FAVE, &RemoveFavoriteItemCallback);
  } else {
    if (chosen.stamp->IsUserCreatedStamp()) {
      add("Marqel:EditStamp", IDS_STAMP_EDIT, &EditItemCallback);
      add("Marqel:DeleteStamp", IDS_STAMP_DELETE, &DeleteItemCallback);
    }
    add("Marqel:AddFavorite", IDS_STAMP_ADD_FAVE, &AddFavoriteItemCallback);
  }
  add("Marqel:EditIdentity", IDS_STAMP_EDIT_IDENTITY, &EditIdentityCallback);
  HavrView::popMenuUpOnScreen(menu.get(), int16_t(x), int16_t(y), true);
}

}  // namespace

CHVStampWidgetView::CHVStampWidgetView(HVDoc document, HVView parent, const CStamp& stamp)
    : document_(document), stamp_(stamp) {
  const auto [width, height] =
      stamp.getScaledAndConstrainedDimensions(HavrViewUserInterface::scaledToText(CStamp::kSampleWidth),
                                              HavrViewUserInterface::scaledToText(CStamp::kSampleHeight));
  // The size must be known before create(), since DoGetDesiredSize only hands it out.
  size_ = {width + 2 * CStamp::kMargin, height + 2 * CStamp::kMargin};
  create(parent);
  SetText(shortenedName(stamp.getDisplayName()).get());
}

void CHVStampWidgetView::Highlight(bool on) {
  // highlightDefault calls this for each widget in turn, so only a real change may cost a redraw.
  if (std::exchange(isHighlighted_, on) != on) InvalidateRect(nullptr);
}

void CHVStampWidgetView::DoDraw(HVCanvas canvas, const HVRect& bounds) {
  stamp_.drawSample(HavrView::modelDocumentOf(document_), canvas, bounds);
  // The highlight takes the place of the focus rectangle; a chosen stamp shows no separate sign of
  // the keyboard.
  if (isHighlighted_) {
    HavrViewUserInterface::setBrush(canvas, kBrushSelection);
    HVRect inner = bounds;
    HVRectInset(inner, 1, 1);
    // Two outlines, the second one unit further in, make a frame of double thickness.
    for (const HVRect& frame : {bounds, inner}) HavrViewUserInterface::drawRectOutline(canvas, &frame);
  } else if (HasFocus()) {
    HavrViewUserInterface::drawFocusRect(canvas, &bounds);
  }
}

bool CHVStampWidgetView::DoClick(int32_t, int32_t) {
  // The widget holds its stamp as const, so the store is asked by name for the one that commands
  // may change.
  Chosen chosen{CStamps()->getStamp(stamp_.getName()), document_};
  SelectItemCallback(&chosen);
  return true;
}

bool CHVStampWidgetView::DoRightClick(int32_t x, int32_t y) {
  // The click is in the view's coordinates, but the menu is placed on the screen.
  ToScreenPoint(&x, &y);
  PopulateAndShowStampContextMenu({CStamps()->getStamp(stamp_.getName()), document_}, x, y);
  return true;
}

bool CHVStampWidgetView::DoKeyDown(uint16_t key) { return (key == '\n' || key == '\r' || key == ' ') && DoClick(0, 0); }
