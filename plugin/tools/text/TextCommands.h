// How the commands for the page's text reach a person: as items of the menu of the button "Text Edits", as items of the
// context menu of selected text, and as text operations of the host.
#pragma once

#include "host/api/viewer/TextCursor.h"
#include "plugin/viewer/HFHVMenu.h"
#include "resources/StrIDS.h"

// The active document, once the host has agreed to a new comment in it; else null.
HVDoc GetDocumentToCommentOn();

// --- The menu "Marqel:TextEditsMenu" -------------------------------------------------------------
HVMenu GetTextEditsMenu();  // made for whoever needs it first

// An item of that menu, for as long as the object lives. Its name is "Marqel:TextEditMenu:" and its type.
class CHVTextEditsMenuItem {
 public:
  struct Command {
    const char* type;
    const char* iconName;  // or null
    StrIDS label;
    HavrView::ExecuteProcedure* execute;
    HavrView::ConditionProcedure* enabled = nullptr;
    void* data = nullptr;
  };
  static constexpr int32_t kAboveSeparator = -1;

  explicit CHVTextEditsMenuItem(const Command& command, int32_t index = kAboveSeparator);
  ~CHVTextEditsMenuItem();
  CHVTextEditsMenuItem(const CHVTextEditsMenuItem&) = delete;
  CHVTextEditsMenuItem& operator=(const CHVTextEditsMenuItem&) = delete;

 private:
  HVMenuItem item_;
};

// --- The context menu "Select" -------------------------------------------------------------------
inline constexpr char kReplaceContextItem[] = "Marqel:MakeReplaceContext";
inline constexpr char kHighlightContextItem[] = "Marqel:MakeHighlightContext";
inline constexpr char kAddNoteContextItem[] = "Marqel:MakeAddNoteContext";
inline constexpr char kUnderlineContextItem[] = "Marqel:MakeUnderlineContext";
inline constexpr char kStrikeoutContextItem[] = "Marqel:MakeStrikeoutContext";

// Adds one of these five items, which stand in this order behind the host's own. Adds nothing unless text is selected.
void AddToSelectMenu(HVMenu menu, const HFHVMenuItemParts& item);

// --- Text operations -----------------------------------------------------------------------------
struct TextOperation {
  enum Groups { kSelect = 1, kTextEdits = 2 };
  const char* name;
  const char* iconName;
  StrIDS title;
  int32_t order;
  int groups;
  bool isForCursor = false;  // else for selected text
};
void RegisterTextOperation(const TextOperation& operation, HavrView::ExecuteProcedure* execute,
                           HavrView::ConditionProcedure* enabled, void* data = nullptr);
