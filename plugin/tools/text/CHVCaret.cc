/*
 * Handles caret comments and offers the commands that insert or replace text. A replacement is no
 * type of its own here but a caret grouped with a cross-out, and replacedText recognizes that pair
 * for both the selection and the icon. The Init functions put each command in two places, as a
 * text operation and as a menu item, with the same pair of functions behind both.
 */
#include "plugin/tools/text/CHVCaret.h"

#include <memory>

#include "plugin/tools/text/CHVTextMarkHandler.h"
#include "plugin/tools/text/EditingMarks.h"
#include "plugin/tools/text/TextCommands.h"
#include "plugin/tools/text/TextEditsMode.h"
#include "plugin/ui/comments/CommentSelection.h"
#include "resources/strings/text-edits.h"

namespace {

class CHVCaret : public CHVTextMarkHandler {
 public:
  CHVCaret() : CHVTextMarkHandler({Caret_K, IDS_CARET_UINAME, IDS_ACCESS_LABEL_CARET, "A_InsertTextDyn_Lg_N.bundle"}) {
    registerHandler();
  }

  void setUpSelectionVisual(CPDAnnot& caret, Handles&, CHVPageViewSelectionVisual& visual) override {
    const CPDAnnot* const replaced = replacedText(&caret);
    FixedQuadVector quads = replaced ? ToQuads(replaced->getParam(quads_K)) : FixedQuadVector();
    // The caret's own rectangle always comes first. A replacement whose struck text spans two
    // lines with a quad each thus shows three quads, a plain caret just one.
    quads.insert(quads.begin(), caret.getParam(rect_K).toCFPRect().toFixedQuad());
    visual.showQuads(quads);
  }

  HVIconBundle getIconFromAnnot(PDAnnot annot, IconType type) override {
    if (!replacedText(commentOf(annot))) return getIcon(type);
    return getIcon(type, type == kIcon83x83 ? "A_TextEditDyn_83x83_N.bundle" : "A_TextEditDyn_Lg_N.png");
  }

  static bool canInsertTextAtCursor(void*) {
    return GenericTextInsertsEnabledProc() && CaretPlaceAtCursor(HavrView::pageViewOf(HavrView::activeDocument()));
  }

  static void insertTextAtCursor(void*) {
    const HVDoc document = GetDocumentToCommentOn();
    if (!document) return;
    const HVPageView pageView = HavrView::pageViewOf(document);
    // The place is looked up anew, since the cursor may have moved after the command was enabled.
    // Without a place no caret is made and no note gets the focus.
    const std::optional<CaretPlace> place = CaretPlaceAtCursor(pageView);
    if (CPDAnnot* caret = place ? CreateCaret(pageView, *place, {}) : nullptr) FocusNoteOfMark(document, *caret);
  }

 private:
  // The cross-out of a replacement. That is a group of exactly two, led by a caret with the intent "Replace".
  static const CPDAnnot* replacedText(const CPDAnnot* caret) {
    if (!caret || caret->getIntent() != Replace_K) return nullptr;
    const std::vector<CPDAnnot*> group = groupMembersOf(*caret);
    // The order matters: a caret that is second in its group, or a group of three, counts as a
    // plain caret.
    return group.size() == 2 && group[0] == caret && group[1]->getSubtype() == StrikeOut_K ? group[1] : nullptr;
  }
};

CHVCaret* gCaret = nullptr;
CHVTextEditsMenuItem *gInsertItem = nullptr, *gReplaceItem = nullptr;

}  // namespace

void CHVCaretInit() {
  gCaret = new CHVCaret;
  RegisterTextOperation(
      {"Caret", "A_InsertText_Lg_N.png", IDS_TITLE_TEXTEDIT_OP_INSERT, 10, TextOperation::kTextEdits, true},
      &CHVCaret::insertTextAtCursor, &CHVCaret::canInsertTextAtCursor);
  gInsertItem = new CHVTextEditsMenuItem({"Caret", "A_InsertTextDyn_Sm_N.bundle", IDS_TEXTEDITS_ITEM_INSERT,
                                          &CHVCaret::insertTextAtCursor, &CHVCaret::canInsertTextAtCursor});
}

void CHVCaretTerm() {
  // The menu item goes before the handler, the reverse of their creation. The exchange leaves null
  // behind, so a second call deletes nothing.
  delete std::exchange(gInsertItem, nullptr);
  delete std::exchange(gCaret, nullptr);
}

void CHVReplaceAnnotInit() {
  // Needs no handler of its own, because the caret of a replacement is served by CHVCaret.
  gReplaceItem = new CHVTextEditsMenuItem({"Replace", "A_TextEditDyn_Sm_N.png", IDS_TEXTEDITS_ITEM_REPLACE,
                                           &ReplaceFromContextMenu, &GenericTextEditsEnabledProc});
  RegisterTextOperation({"Replace", "A_TextEditDyn_Lg_N.png", IDS_TITLE_TEXTEDIT_OP_REPLACE, 20,
                         TextOperation::kSelect | TextOperation::kTextEdits},
                        &ReplaceFromContextMenu, &GenericTextEditsEnabledProc);
}

void CHVReplaceAnnotTerm() { delete std::exchange(gReplaceItem, nullptr); }
