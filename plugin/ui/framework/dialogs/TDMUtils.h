// Texts and lists of dialogs in the plug-in's own types. Nothing happens for a null item, entry or dialog.
#pragma once

#include <span>

#include "plugin/core/text/CEStr.h"
#include "plugin/platform/unix/StTDMResourceContext.h"
#include "plugin/platform/unix/ZStrings.h"
#include "plugin/ui/framework/dialogs/ITDMHandles.h"
#include "resources/StrIDS.h"

namespace TDMUtils {

bool IsTDMAvailable();

// --- The text of an ITDMItem, ITDMEntry or ITDMListEntry, and the title of an ITDMDialog

void SetHSText(const auto& holder, const CHSText& text) { holder.setText(text); }
void SetEStrText(const auto& holder, const CEStr& text) { holder.setText(std::u16string_view(text.utf16())); }
CEStr GetEStrText(const auto& holder) { return CEStr(holder.getText().get()); }
inline void SetDialogText(ITDMDialog dialog, StrIDS id) { dialog.setText(miGetZString(id)); }

// The item wraps the text and takes the height that it needs, none for an empty text. The items below and the dialog
// follow; those of the listed ids keep their places until the dialog is next laid out.
void SetTextAndResize(ITDMItem item, const CHSText& text, std::span<const int32_t> ignored = {},
                      bool movesUpWhenShorter = true);

// --- Lists. The new entry is answered.

// Inserts the text behind all entries that do not come after it in the user's language.
ITDMEntry InsertStringToItemList(ITDMItem item, const CHSText& text, bool select = false, int32_t id = 0);
ITDMEntry InsertStringToItemList(ITDMItem item, StrIDS text, bool select = false, int32_t id = 0);
ITDMEntry AddStringToItemList(ITDMItem item, const CHSText& text, bool select = false, int32_t id = 0);
ITDMEntry AddStringToItemList(ITDMItem item, StrIDS text, bool select = false, int32_t id = 0);
ITDMListEntry AddStringToItemHierarchyList(ITDMHierarchyList list, const CHSText& text, bool select = false,
                                           int32_t id = 0);
inline ITDMEntry AddSeparatorToItemList(ITDMItem item) { return item.getList().appendSeparator(); }

inline ITDMEntry GetSelectedEntry(ITDMItem item) { return item.getList().getActiveEntry(); }
inline int32_t GetIndexOfSelectedEntry(ITDMItem item) { return GetSelectedEntry(item).getIndex(); }  // -1: none
// When no entry is selected, a combo box answers what is typed into it, any other list no text at all.
CHSText GetTextOfSelectedEntry(ITDMItem item);
void SetSelectedEntryByIndex(ITDMItem item, int32_t index);
// Selects the first entry with that text. False, and nothing changes, when there is none.
bool SetSelectedEntryByText(ITDMItem item, const CHSText& text);
// Where only one entry can be selected, the others cease to be; in a hierarchy they always do.
inline void SmartSelect(ITDMEntry entry, bool select) { entry.select(select); }
void SmartSelect(ITDMListEntry entry, bool select);

void RemoveAllEntries(ITDMItem item);

}  // namespace TDMUtils
