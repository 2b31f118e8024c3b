#include "plugin/tools/text/TextEditsMode.h"

#include <string>

#include "host/api/viewer/TextOfField.h"
#include "plugin/core/CLazyAtom.h"
#include "plugin/core/HostExceptions.h"
#include "plugin/core/values/HSCab.h"
#include "plugin/model/CHVReviewRules.h"
#include "plugin/model/CHVUndoMgr.h"
#include "plugin/tools/text/EditingClipboard.h"
#include "plugin/tools/text/EditingMarks.h"
#include "plugin/tools/text/TextCommands.h"
#include "plugin/viewer/HFHVMenu.h"
#include "resources/strings/text-edits.h"

namespace {

namespace Interface = HavrViewUserInterface;

enum Key : uint16_t { kLineFeed = 0x0A, kReturn = 0x0D, kEndOfCharacter = 0x11, kForwardDelete = 0x7F };
constexpr uint16_t kByWords = 0x08, kCommandFlags = 0x02 | 0x04 | 0x10;

struct EditingMarksState {
  std::string bytes;  // of a character that is not whole yet
};
EditingMarksState gState;

// How many bytes the UTF-8 character has that begins with this one.
size_t lengthOfCharacter(uint8_t first) { return first < 0xC0 ? 1 : first < 0xE0 ? 2 : first < 0xF0 ? 3 : 4; }
bool continuesCharacter(uint16_t key) { return (key & 0xC0) == 0x80; }
// Escape, Tab, the arrows and their like are the host's.
bool isTyped(uint16_t key) { return key >= ' ' || key == kLineFeed || key == kReturn || key == kEndOfCharacter; }

bool crossOut(HVPageView pageView, HVInsertionPoint cursor, bool forward, bool byWords) {
  const HVDoc document = HavrView::documentOfPageView(pageView);
  if (!GetTextSelection(document) && cursor) {
    if (byWords)
      forward ? Interface::extendByWord(cursor, 1) : Interface::extendBackByWord(cursor, 1);
    else
      forward ? Interface::extendByCharacter(cursor, 1) : Interface::extendBackByCharacter(cursor, 1);
  }
  const PDTextSelect selection = GetTextSelection(document);
  if (!selection) return false;
  if (!ExtendAdjacentDeletion(pageView, selection)) CreateDeletion(pageView, selection);
  CollapseInsertionRange(pageView, forward);
  return true;
}

void appendToField(HVTextField field, const CEStr& text) {
  const HVTextObject object = Interface::textObjectOfField(field);
  const HSCabinetOwner state(HSExtra::newCabinet());
  Interface::textState(object, state.get());
  CAgg runs = HSCab2CAgg(state.get());
  if (runs.toVector().empty())
    runs = RichContentsOfText(text);
  else
    runs.toVector().back()["text"].toEStr() += text;
  Interface::setTextState(object, CAgg2HSCab(std::move(runs)).get());
  Interface::selectInTextObject(object, -1, -1);
}

// The first character opens a note. What an input method hands over together with it goes there too.
void type(HVPageView pageView, HVTextField field, uint16_t key, std::string& bytes) {
  if (key != kEndOfCharacter) {
    if (!continuesCharacter(key)) bytes.clear();
    bytes += char(key == kLineFeed ? uint16_t{kReturn} : key);
    if (bytes.size() < lengthOfCharacter(uint8_t(bytes.front()))) return;
  }
  const CEStr text(std::exchange(bytes, {}));
  if (field) {
    if (!text.isEmpty()) appendToField(field, text);
  } else if (const CPDAnnot* const mark = ReplaceSelection(pageView, RichContentsOfText(text))) {
    HVUndoIncludesFirstText(*mark);
  }
}

// The cursor can stand in the text that a selected comment marks. Return is for the comment then.
bool selectsComment(HVDoc document) {
  const HSAtom selected = HavrView::selectionType(document);
  return selected != kNoAtom && selected != Text_K;
}

bool useKey(HVPageView pageView, uint16_t key, uint16_t flags, std::string& bytes) {
  if (flags & kCommandFlags || !TextEditsModeActive(HavrView::documentOfPageView(pageView))) return false;
  const HVTextField field = Interface::activeTextField(pageView);
  const HVInsertionPoint cursor = GetActiveInsertionPoint(pageView);
  if (!field && !cursor) return false;
  if (HavrView::isDeletionKey(key, flags)) {
    bytes.clear();
    return crossOut(pageView, field ? nullptr : cursor, key == kForwardDelete, flags & kByWords);
  }
  if (flags & kByWords || !isTyped(key)) return false;
  if (!field && key < ' ' && selectsComment(HavrView::documentOfPageView(pageView))) return false;
  type(pageView, field, key, bytes);
  return true;
}

bool EditingMarksKeyDown(HVPageView pageView, uint16_t key, uint16_t flags, void* state) {
  std::string& kept = static_cast<EditingMarksState*>(state)->bytes;
  std::string bytes = kept;  // after a failure the key is the host's, and has left no trace here
  bool isUsed = false;
  if (guarded([&] { isUsed = useKey(pageView, key, flags, bytes); })) kept = std::move(bytes);
  return isUsed;
}

void AddReplaceContextMenu(HSAtom, HVMenu menu, void*) {
  AddToSelectMenu(menu, {.name = kReplaceContextItem,
                         .title = IDS_CONTEXT_REPLACE_TEXT,
                         .execute = &ReplaceFromContextMenu,
                         .enabled = &GenericTextEditsEnabledProc});
}

}  // namespace

bool TextEditsModeActive(HVDoc document) {
  return HavrView::toolType(HavrView::activeTool()) == TextEdits_K &&
         gCHVReviewRules->should(document, CPDFilterCategory::kFilterModify);
}

void ReplaceFromContextMenu(void*) {
  const HVDoc document = GetDocumentToCommentOn();
  if (document && GetTextSelection(document)) ReplaceSelection(HavrView::pageViewOf(document));
}

void EditingMarksInit() {
  HavrView::registerKeyProcedure(&EditingMarksKeyDown, &gState);
  EditingClipboardInit();
  HavrView::registerContextMenuProcedure(Select_K, &AddReplaceContextMenu, nullptr);
}

void EditingMarksTerm() {
  HavrView::unregisterKeyProcedure(&EditingMarksKeyDown, &gState);
  EditingClipboardTerm();
  gState = {};
}
