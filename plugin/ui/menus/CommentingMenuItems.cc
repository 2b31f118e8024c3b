/*
 * Puts together menu items for commenting: adding a note, the Commenting toolbar, summarizing, and
 * a submenu of tools. The tool items are made from the buttons of the Commenting toolbar, so a
 * tool whose button is missing simply gets no item. The note and summary items carry their
 * conditions as data for HFHVGenericBoolProc, and run their command through a callback.
 */
#include "plugin/ui/menus/CommentingMenuItems.h"

#include "plugin/core/PluginIdentity.h"
#include "plugin/interaction/tools/CHVTool.h"
#include "plugin/interaction/tools/CHVToolButton.h"
#include "plugin/model/CPDAnnot.h"
#include "plugin/model/HFHVGenericBoolProc.h"
#include "plugin/platform/unix/ZStrings.h"
#include "plugin/reports/commands/SummarizeCommand.h"
#include "plugin/tools/text/TextCommands.h"
#include "plugin/ui/comments/NewComments.h"
#include "plugin/viewer/HFHVSelection.h"
#include "plugin/viewer/IconBundles.h"
#include "resources/strings/comments-menu.h"
#include "resources/strings/filter-menu.h"
#include "resources/strings/summaries.h"

namespace {

void addComment(void*) {
  const HVDoc document = GetDocumentToCommentOn();
  // Without a document the page view is not asked for and the note stays null, so the command does
  // nothing.
  if (CPDAnnot* note = document ? HVAddComment(HavrView::pageViewOf(document)) : nullptr)
    HFHVFocusNote(document, note->getAnnot(), note->getPopup());
}

// The order of the names is the order in the menu. The toolbar is looked up again for each name
// and nothing is kept between calls, so a button that is not there is passed over without ending
// the list.
void appendTools(HVMenu menu, std::initializer_list<const char*> tools, bool withFlyout = false) {
  for (const char* tool : tools) {
    const HSAtom name = CHVToolButton::getToolButtonName(Core::atomFromText(tool));
    if (const HVToolButton button = HavrView::toolbarButtonNamed(HavrView::toolbarNamed("Commenting"), name))
      HFHVMenuAppend(menu, HVMenuItemReference(HavrView::newMenuItemOfButton(button, withFlyout)));
  }
}

}  // namespace

void AddMenuItemAddComment(HVMenu menu, int32_t index) {
  HFHVMenuAddMenuItemEx(menu, index,
                        {.name = "Marqel:AddComment",
                         .title = IDS_TITLE_ADD_COMMENT,
                         .execute = &addComment,
                         .enabled = &HFHVGenericBoolProc,
                         .data = HFHVConditions(kMayComment),
                         .shortcut = '6',
                         .modifiers = kControlModifier,
                         .icon = miGetIconBundle6FromName("A_NoteToolDyn_Sm_N.bundle")});
}

// The host's item bears the bare name of the toolbar, which here would be taken for the submenu of tools.
void AppendCommentingToolbarItem(HVMenu menu) {
  const HVToolbar toolbar = HavrView::toolbarNamed("Commenting");
  HVMenuItemReference item(toolbar ? HavrView::toolbarMenuItem(toolbar) : nullptr);
  // Without the toolbar the item is null, and there is nothing to give a title to.
  if (item) HavrView::setMenuItemTitle(item.get(), CHSText(miGetZString(IDS_FILTER_TOOLBAR)).get());
  HFHVMenuAppend(menu, std::move(item));
}

// Visibility is tested with kNotInBrowser alone, enabling with kMaySummarize as well. So a browser
// hides the item, while a document that only lacks the right to be summarized shows it disabled.
void AddMenuSummarizeComments(HVMenu menu, int32_t index) {
  HFHVMenuAddMenuItemEx(menu, index,
                        {.name = "Marqel:SummarizeComments",
                         .title = IDS_TITLE_SUMMARIZE_COMMENTS,
                         .execute = [](void*) { MarqelSummarize(false); },
                         .enabled = &HFHVGenericBoolProc,
                         .visible = [](void*) { return HFHVGenericBoolProc(HFHVConditions(kNotInBrowser)); },
                         .data = HFHVConditions(kMaySummarize | kNotInBrowser)});
}

HVMenuReference MQTaskMenuCreateCommentingToolsMenu() {
  // The reference owns the menu until it is returned; the bare handle below is only for filling
  // it.
  HVMenuReference owned(HavrView::newMenu("CommentingTools", "Marqel:CommentingTools", gExtensionID));
  const HVMenu menu = owned.get();
  appendTools(menu, {"Text"});
  // The item found belongs to the text edits menu, so a copy goes into this one. If that menu has
  // no such item, the entry is left out.
  if (const HVMenuItemReference item{
          HavrViewUserInterface::menuItemNamed(GetTextEditsMenu(), "Marqel:TextEditMenu:TextEdits")})
    HFHVMenuAppend(menu, HVMenuItemReference(HavrView::copyMenuItem(item.get())));
  appendTools(menu, {"Stamp"});
  // The stamp tool comes twice: first as a plain item, then as one with the button's flyout.
  appendTools(menu, {"Stamp"}, true);
  for (const auto& group : std::initializer_list<std::initializer_list<const char*>>{
           {"Highlight", "Underline", "StrikeOut"},
           {"FileAttachment"},
           {"FreeTextCallout", "FreeText", "PolygonCloud", "LineArrow", "Square", "Circle", "Line", "PolyLine",
            "Polygon"},
           {"Ink", "EraseInk"}}) {
    // The separator goes before each group, so it also parts the first group from the text and
    // stamp items above.
    HFHVMenuAddSeparator(menu, HavrView::kMenuEnd);
    appendTools(menu, group);
  }
  return owned;
}
