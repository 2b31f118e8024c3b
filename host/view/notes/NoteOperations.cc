// The operations of plug-ins on pop-up notes, and the events that notes follow.
#include <limits>

#include "host/api/viewer/TextOfField.h"
#include "host/core/HostStart.h"
#include "host/core/InterfaceState.h"
#include "host/pdf/Notifications.h"
#include "host/pdf/annotations/Annotations.h"
#include "host/view/ViewStart.h"
#include "host/view/comments/CommentPointer.h"
#include "host/view/notes/NoteContents.h"
#include "host/view/notes/NoteMenu.h"
#include "host/view/notes/NoteWindow.h"
#include "host/view/page/PageArea.h"
#include "host/view/panels/Panels.h"
#include "host/view/text/PageTyping.h"
#include "host/widgets/InputMethods.h"
#include "host/widgets/ParentWindow.h"

namespace viewer {
namespace {

PageArea* areaOf(HVDoc document) { return PageArea::of(HavrView::pageViewOf(document)); }

// A pop-up that belongs to no document is an error of the caller and raises. A document that is
// merely not shown gives null.
PageArea* areaShowing(PDAnnot popup) {
  const ObjectStore* store = ObjectStore::find(dictionaryOf(popup));
  if (!store || !store->document()) raise(kErrorBadParameter, "there is no such pop-up");
  return areaOf(HavrView::documentShowing(store->document()->handle()));
}

// Answers the area; null when the document is not shown.
PageArea* showPageOf(PDAnnot popup, int32_t page) {
  PageArea* const area = areaShowing(popup);
  // The view moves only if the page is outside the range of shown pages, so a page already in
  // sight does not jump.
  if (area && (page < area->view()->firstShownPage() || page > area->view()->lastShownPage()))
    area->view()->goToPage(page);
  return area;
}

void openPopup(PDAnnot popup, int32_t page) {
  PageArea* const area = showPageOf(popup, page);
  // The pop-up is opened in the document even when no area shows it. One that is open already is
  // left unchanged, but the notes are still brought up to date.
  if (!PDModel::isPopupOpen(popup)) changeQuietly(popup, [&] { PDModel::setPopupOpen(popup, true); });
  if (area) area->notes().update();
}

// The page that the caller names is ignored in favour of the pop-up's own. requiredPopupOf makes a
// missing pop-up or raises, and activate wants the comment, hence the way back through
// popupParentOf.
void focusPopup(PDAnnot annotation, PDPage, int32_t) {
  const PDAnnot popup = requiredPopupOf(annotation);
  PageArea* const area = showPageOf(popup, PDModel::annotationPageNumber(popup));
  if (area) area->notes().activate(popupParentOf(popup));
}

// Answers an empty field when the view has no area or none of its notes is active.
HVTextField activeTextField(HVPageView view) {
  PageArea* const area = PageArea::of(view);
  const NoteWindow* const note = area ? area->notes().active() : nullptr;
  return note ? viewOf(note->editor()) : HVTextField{};
}

PDAnnot annotationOfTextField(HVTextField field) {
  PDAnnot comment;
  // The field does not tell its area, so the active note of each one is compared. The answer stays
  // null if none matches.
  PageArea::forEach([&](PageArea& area) {
    if (const NoteWindow* const note = area.notes().active(); note && viewOf(note->editor()) == field)
      comment = note->comment();
  });
  return comment;
}

// Serves both viewOfTextField and textObjectOfField: the text object is the editor itself, which
// is why setTextState can turn it back with widgetOf.
HVView editorOfField(HVTextField field) { return viewOf(widgetOf<TextEditor>(field)); }

void setTextState(HVTextObject object, HSCabinet state) {
  TextEditor& editor = widgetOf<TextEditor>(object);
  // On a read-only note the call does nothing and reports no error.
  if (!editor.options().isReadOnly) editor.buffer().typeOver(runsOf(state));
}

void updateAllNotes() {
  PageArea::forEach([](PageArea& area) { area.notes().update(); });
}

// Ends a half-typed character before a save, also in the comments list, whose texts the plug-in keeps then.
void finishTypedCharacter(PDDoc document, const PDSaveParameters*, void*) {
  const HVDoc shown = HavrView::documentShowing(document);
  finishComposing(shown);
  const HVWindow window = HavrView::windowOf(shown);
  // The widget with the focus may lie outside the notes, so it is asked for through the window.
  if (window) finishCharacterIn(gtk_window_get_focus(GTK_WINDOW(window->widget)));
}

// The two listeners for a save take the two lowest numbers: the half-typed character is finished
// with the first, and the notes store their text with the next.
void followEvents() {
  Notifications::modelDocumentWillBeSaved.listen(nullptr, &finishTypedCharacter, nullptr,
                                                 std::numeric_limits<int32_t>::min());
  Notifications::modelDocumentWillBeSaved.listen(
      nullptr,
      [](PDDoc document, const PDSaveParameters*, void*) {
        if (PageArea* const area = areaOf(HavrView::documentShowing(document))) area->notes().keepChanges();
      },
      nullptr, std::numeric_limits<int32_t>::min() + 1);
  // A cleared selection also ends typing in a note of that document.
  Notifications::selectionWasCleared.listen(
      nullptr,
      [](HVDoc document, void*) {
        if (PageArea* const area = areaOf(document)) area->notes().deactivate();
      },
      nullptr, std::numeric_limits<int32_t>::min() + 1);
  // Any preference may bear on where notes lie, so its name is not looked at and all notes are
  // placed anew.
  Notifications::preferenceDidChange.listen(
      nullptr, [](const char*, const char*, void*) { PageArea::forEach([](PageArea& area) { area.notes().place(); }); },
      nullptr);
  whenShownPanelChanges([](HVDoc) { updateAllNotes(); });
  whenInterfaceChanges([] {
    // Notes are placed anew only if followSelection answers true.
    if (OpenNotes::followSelection()) PageArea::forEach([](PageArea& area) { area.notes().place(); });
  });
  whenHoveredCommentChanges([](HVPageView view, PDAnnot comment) {
    // Every area is told, not just the one under the pointer: the others get a null comment, which
    // takes back what they were told before.
    PageArea::forEach(
        [&](PageArea& area) { area.notes().pointerIsOnComment(&area == PageArea::of(view) ? comment : PDAnnot()); });
  });
}

}  // namespace

void provideOpenNotes() {
  namespace UI = HavrViewUserInterface;
  HostTable& table = *gHavrViewUserInterfaceHFT;
  table.provide<UI::openPopup, &openPopup>();
  table.provide<UI::focusPopup, &focusPopup>();
  table.provide<UI::activeTextField, &activeTextField>();
  table.provide<UI::annotationOfTextField, &annotationOfTextField>();
  // This entry and the next share one function, so a plug-in gets the same handle from both.
  table.provide<UI::viewOfTextField, &editorOfField>();
  table.provide<UI::textObjectOfField, &editorOfField>();
  table.provide<UI::setTextState, &setTextState>();
  table.provide<UI::textState, [](HVTextObject object, HSCabinet state) {
    // The runs go into the cabinet that the caller brought, in place of what it held.
    replaceRuns(state, widgetOf<TextEditor>(object).buffer().runs());
  }>();
  table.provide<UI::selectInTextObject, [](HVTextObject object, int32_t start, int32_t end) {
    widgetOf<TextEditor>(object).buffer().select(start, end);
  }>();
  // The menu's entry in the other table is provided here too, so one call sets up all that
  // plug-ins need for notes.
  provideNoteMenu();
  followEvents();
}

}  // namespace viewer
