/*
 * Sets up the ways to mark text and ties them to the host's buttons, menus and text operations. An
 * Init function builds the tool of a Feature record, then the button and commands that need it;
 * the matching Term takes them down again. Commands reach the host as static functions with the
 * record's address as their data, and go through the record to the tool's createFromSel. The
 * records outlive their tools, so a command that arrives after Term finds no tool and does
 * nothing.
 */
#include "plugin/tools/text/CHVTextMarkups.h"

#include <memory>
#include <optional>

#include "plugin/interaction/tools/CHVAnnotToolButton.h"
#include "plugin/model/CPDAnnotFactory.h"
#include "plugin/model/Defaults.h"
#include "plugin/platform/unix/ZStrings.h"
#include "plugin/tools/text/CHVTextMarkHandler.h"
#include "plugin/tools/text/CHVTextMarkupTool.h"
#include "plugin/tools/text/EditingMarks.h"
#include "plugin/tools/text/TextCommands.h"
#include "resources/strings/text-edits.h"

namespace {

// --- Tools and handlers --------------------------------------------------------------------------

// The tool and the handler of one subtype.
class CHVTextMarkup : public CHVTextMarkupHandler, public CHVTextMarkupTool {
 public:
  // One object is both handler and tool, and its tool type is the subtype itself. Both bases are
  // complete before it is registered, so it can already answer for its subtype then.
  explicit CHVTextMarkup(const Kind& kind) : CHVTextMarkupHandler(kind), CHVTextMarkupTool(kind.subtype, kind.subtype) {
    registerHandler();
    init();
  }
};

// The one kind here that sets marksContents, so a highlight with a text gets the small icon beside
// it.
struct CHVHighlight : CHVTextMarkup {
  CHVHighlight()
      : CHVTextMarkup(
            {Highlight_K, IDS_HIGHLIGHT_UINAME, IDS_ACCESS_LABEL_HIGHLIGHT, "A_HilightTextDyn_Lg_N.bundle", true}) {}
};

struct CHVStrikeOut : CHVTextMarkup {
  CHVStrikeOut()
      : CHVTextMarkup({StrikeOut_K, IDS_STRIKEOUT_UINAME, IDS_ACCESS_LABEL_STRIKEOUT, "A_DeleteTextDyn_Lg_N.bundle"}) {}
};

struct CHVSquiggly : CHVTextMarkup {
  CHVSquiggly()
      : CHVTextMarkup({Squiggly_K, IDS_SQUIGGLY_UINAME, IDS_ACCESS_LABEL_SQUIGGLY, "A_ULSquigglyDyn_Lg_N.bundle"}) {}
  bool isStickyDefault() const override { return false; }
};

// Its marks may get another subtype than Underline, which then becomes their intent too. The tool
// type stays Underline, and so does the subtype that its handler answers for.
struct CHVUnderline : CHVTextMarkup {
  CHVUnderline()
      : CHVTextMarkup({Underline_K, IDS_UNDERLINE_UINAME, IDS_ACCESS_LABEL_UNDERLINE, "A_UnderlineDyn_Lg_N.bundle"}) {}
  // The style is chosen among the tool's properties.
  HSAtom getAnnotSubtypeForTool() override { return DefaultsGetUnderlineStyle(); }
};

// A tool without a handler: what it makes has the subtype Highlight, which the handler in
// CHVHighlight covers. The tool type differs from the subtype so that the intent, HighlightNote,
// tells these marks from plain highlights.
struct CHVHighlightNote : CHVTextMarkupTool {
  CHVHighlightNote() : CHVTextMarkupTool(HighlightNote_K, Highlight_K) { init(); }
  bool shouldDoPopup() const override { return true; }
  CHSText getSubject() override { return miGetZString(IDS_HIGHLIGHT_NOTE_SUBJECT); }
};

// --- Buttons and commands ------------------------------------------------------------------------

class CHVTextMarkupToolButton : public CHVAnnotToolButton {
 public:
  struct Looks {
    StrIDS help, label;
    const char *iconName, *smallIconName;
  };
  // Keeps a reference to the tool but a copy of the looks. The tool must therefore outlive the
  // button, while the looks may be a temporary, as they are in the Init functions below.
  CHVTextMarkupToolButton(CHVTextMarkupTool& tool, const Looks& looks, bool usual) : tool_(tool), looks_(looks) {
    init(&tool, usual);
  }

  HSAtom getType() const override { return tool_.getToolType(); }
  StrIDS getHelpID() override { return looks_.help; }
  StrIDS getShowLabelID() override { return looks_.label; }
  const char* getIconName() override { return looks_.iconName; }
  const char* getSmallIconName() const override { return looks_.smallIconName; }
  HSAtom getFlyout() override { return None_K; }
  bool isOkToBeAFavoriteToolBtn() const override { return true; }

  // Text that is selected is marked, and the tool that selected it stays.
  void execute() override {
    // With a selection the tool is used without being activated; otherwise the press is handled as
    // for other annotation tools.
    GetTextSelection(HavrView::activeDocument()) ? tool_.createFromSel() : CHVAnnotToolButton::execute();
  }

 private:
  CHVTextMarkupTool& tool_;
  const Looks looks_;
};

// One way to mark text. The host cannot forget a text operation or a context menu, so it gets the address of this
// record, which stays, and never that of the tool.
struct Feature {
  // Null before Init and after end. The static functions below take this as the sign whether the
  // feature is in use.
  std::unique_ptr<CHVTextMarkupTool> tool;
  std::optional<CHVTextMarkupToolButton> button;
  std::optional<CHVTextEditsMenuItem> menuItem;
  HFHVMenuItemParts contextItem;

  // Needs the record at an address that does not change, for it hands out "this" three times. The
  // context item is filled in before the procedure that reads it is registered.
  void offerCommands(const char* contextName, StrIDS contextTitle, const TextOperation& operation) {
    contextItem = {contextName, contextTitle, &createFromSel, &canCreateFromSel, nullptr, nullptr, this};
    HavrView::registerContextMenuProcedure(Select_K, &addContextMenu, this);
    RegisterTextOperation(operation, &createFromSel, &canCreateFromSel, this);
  }
  void addMenuItem(const char* type, const char* iconName, StrIDS label) {
    // The command calls the same two functions as the context menu and the text operation, so all
    // three are enabled under the same conditions and make the same marks.
    menuItem.emplace(CHVTextEditsMenuItem::Command{type, iconName, label, &createFromSel, &canCreateFromSel, this});
  }
  void end() {
    // The button refers to the tool and must go before it. The context item stays filled, but
    // addContextMenu no longer offers it once the tool is null.
    menuItem.reset();
    button.reset();
    tool.reset();
  }

  static Feature& of(void* data) { return *static_cast<Feature*>(data); }
  // The test of the tool comes first, so after end the answer is no, whatever is selected.
  static bool canCreateFromSel(void* data) { return of(data).tool && GenericTextEditsEnabledProc(); }
  static void createFromSel(void* data) {
    if (of(data).tool) of(data).tool->createFromSel();
  }
  static void addContextMenu(HSAtom, HVMenu menu, void* data) {
    if (of(data).tool) AddToSelectMenu(menu, of(data).contextItem);
  }
};

// Never destroyed: the host may have gone by the time the program ends.
Feature &gSquiggly = *new Feature, &gHighlight = *new Feature, &gHighlightNote = *new Feature,
        &gUnderline = *new Feature, &gStrikeOut = *new Feature;

using Looks = CHVTextMarkupToolButton::Looks;
// Flags that can be combined: they tell with which tools an operation is offered, the selecting
// one alone or "TextEdits" as well.
constexpr int kSelect = TextOperation::kSelect, kBothTools = kSelect | TextOperation::kTextEdits;

}  // namespace

// This one has a tool and a handler but neither button nor commands, so its Term has just the tool
// to release.
void CHVSquigglyInit() { gSquiggly.tool = std::make_unique<CHVSquiggly>(); }

void CHVHighlightInit() {
  gHighlight.tool = std::make_unique<CHVHighlight>();
  // The tool must exist by now, since the button is built on a reference to it. The last argument
  // marks the button as a usual one, which those of underline and cross-out are not.
  gHighlight.button.emplace(*gHighlight.tool,
                            Looks{IDS_HIGHLIGHT_TOOL, IDS_HIGHLIGHT_SHOW_LABEL_TEXT, "A_HighlightTextTool_Lg_N.png",
                                  "A_HighlightTextTool_Sm_N.png"},
                            true);
  gHighlight.offerCommands(kHighlightContextItem, IDS_CONTEXT_HIGHLIGHT_TEXT,
                           {"Highlight", "C_HighlightText_Md_N.png", IDS_TITLE_TEXTEDIT_OP_HIGHLIGHT, 50, kSelect});
  gHighlight.addMenuItem("HighlightSel", "A_HilightTextDyn_Sm_N.bundle", IDS_TEXTEDITS_ITEM_HIGHLIGHT);
}

void CHVHighlightNoteInit() {
  // There is no button for this tool; its ways in are the context menu, the text operation and the
  // menu item.
  gHighlightNote.tool = std::make_unique<CHVHighlightNote>();
  gHighlightNote.offerCommands(kAddNoteContextItem, IDS_CONTEXT_ADD_NOTE_TO_TEXT,
                               {"Note", "A_TextNoteDyn_Lg_N.bundle", IDS_TITLE_TEXTEDIT_OP_ADDNOTE, 40, kBothTools});
  gHighlightNote.addMenuItem("HighlightNote", "A_TextNoteDyn_Sm_N.bundle", IDS_TEXTEDITS_ITEM_ADD_NOTE);
}

void CHVUnderlineInit() {
  gUnderline.tool = std::make_unique<CHVUnderline>();
  gUnderline.button.emplace(*gUnderline.tool,
                            Looks{IDS_UNDERLINE_TOOL, IDS_UNDERLINE_SHOW_LABEL_TEXT, "A_UnderlineTextTool_Lg_N.png",
                                  "A_UnderlineTextTool_Sm_N.png"},
                            false);
  gUnderline.offerCommands(kUnderlineContextItem, IDS_CONTEXT_UNDERLINE_TEXT,
                           {"Underline", "A_UnderlineStraight_Md_N.png", IDS_TITLE_TEXTEDIT_OP_UNDERLINE, 60, kSelect});
  gUnderline.addMenuItem("UnderlineSel", "A_UnderlineDyn_Sm_N.bundle", IDS_TEXTEDITS_ITEM_UNDERLINE);
}

void CHVStrikeOutInit() {
  gStrikeOut.tool = std::make_unique<CHVStrikeOut>();
  gStrikeOut.button.emplace(*gStrikeOut.tool,
                            Looks{IDS_STRIKEOUT_TOOL, IDS_STRIKEOUT_SHOW_LABEL_TEXT, "A_StrikethruTextTool_Lg_N.png",
                                  "A_StrikethruTextTool_Sm_N.png"},
                            false);
  // Crossing out and adding a note are the two operations offered with "TextEdits" too.
  gStrikeOut.offerCommands(
      kStrikeoutContextItem, IDS_CONTEXT_STRIKEOUT_TEXT,
      {"Strikeout", "C_StrikeThroughText_Md_N.png", IDS_TITLE_TEXTEDIT_OP_STRIKEOUT, 30, kBothTools});
  // Though its type is "DeleteSel", this item runs the cross-out tool's createFromSel like the
  // other commands. It does not call DeleteSelection, so the insertion point is not collapsed here
  // and "TextEdits" is not activated.
  gStrikeOut.addMenuItem("DeleteSel", "A_DeleteTextDyn_Sm_N.bundle", IDS_TEXTEDITS_ITEM_DELETE);
}

// Term functions leave the host's registrations in place; these find a null tool from now on.
void CHVSquigglyTerm() { gSquiggly.end(); }
void CHVHighlightTerm() { gHighlight.end(); }
void CHVHighlightNoteTerm() { gHighlightNote.end(); }
void CHVUnderlineTerm() { gUnderline.end(); }
void CHVStrikeOutTerm() { gStrikeOut.end(); }
