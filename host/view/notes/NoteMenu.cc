/*
 * Builds the context menu of a note, runs it, and tells plug-ins which comment it is for. That
 * comment is set just while newContextMenu runs; the commands of the text reach their editor
 * through a shared pointer when they are chosen.
 */
#include "host/view/notes/NoteMenu.h"

#include <algorithm>

#include "host/api/viewer/NoteMenu.h"

namespace viewer {
namespace {

PDAnnot gBuiltFor;
WidgetPtr<TextEditor> gEditor;

// The operation is a template argument because the lambdas capture nothing.
template <HVEditOperation Operation>
void addCommand(HVMenu menu, const char* title, const char* name) {
  addMenuItem(menu, {.title = title,
                     .name = name,
                     .execute =
                         [](void*) {
                           if (gEditor) gEditor->perform(Operation);
                         },
                     .enabled = [](void*) { return gEditor && gEditor->canPerform(Operation); }});
}

}  // namespace

void showNoteMenu(PDAnnot comment, TextEditor* editor, const MenuPlace& place) {
  gEditor = editor;
  gBuiltFor = comment;
  const Reference<HVMenuRec> menu = newContextMenu(kNoteMenuName);
  gBuiltFor = {};
  const auto ofPlugins = std::ssize(menu->items);
  if (gEditor) {
    addCommand<kEditUndo>(menu.get(), "&Undo Typing", "NoteUndo");
    addCommand<kEditCut>(menu.get(), "Cu&t Text", "NoteCut");
    addCommand<kEditCopy>(menu.get(), "&Copy Text", "NoteCopy");
    addCommand<kEditPaste>(menu.get(), "&Paste Text", "NotePaste");
    addCommand<kEditSelectAll>(menu.get(), "Select &All", "NoteSelectAll");
    addSeparator(menu.get());
  }
  // With two items of plug-ins and six of the text, the rotation by two puts the six in front.
  std::ranges::rotate(menu->items, menu->items.begin() + ofPlugins);  // the text comes first
  if (!menu->items.empty()) runMenu(menu.get(), place);
}

void provideNoteMenu() {
  gHavrViewHFT->provide<HavrView::annotationOfPopupMenu, [] { return gBuiltFor; }>();
}

}  // namespace viewer
