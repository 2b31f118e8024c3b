#include "host/view/text/PageTyping.h"

#include <gdk/gdkkeysyms.h>

#include "host/api/views/HVTextEditView.h"
#include "host/core/HostStart.h"
#include "host/core/InterfaceState.h"
#include "host/view/input/Input.h"
#include "host/view/input/PageInput.h"
#include "host/view/input/SelectTool.h"
#include "host/view/page/PageArea.h"
#include "host/view/text/TextCursor.h"
#include "host/view/text/TextMenu.h"
#include "host/widgets/Signals.h"

namespace viewer {
namespace {

// A key procedure that gets this code while no character is begun takes it for an insertion without text.
constexpr uint16_t kEndOfCharacter = 0x11;

bool isMenuKey(const GdkEventKey& event) {
  return event.keyval == GDK_KEY_Menu || (event.keyval == GDK_KEY_F10 && event.state & GDK_SHIFT_MASK);
}

}  // namespace

bool correctsTextByTyping(HVTool* tool) { return HavrView::toolType(tool) == atom("TextEdits"); }

PageTyping::PageTyping(PageArea& area, GtkWidget* canvas)
    : area_(area), canvas_(canvas), inputMethod_(gtk_im_multicontext_new()) {
  gtk_im_context_set_use_preedit(inputMethod_, FALSE);  // the input method shows what is unfinished by itself
  gtk_widget_add_events(canvas, GDK_KEY_RELEASE_MASK);
  connect<&PageTyping::committed>(inputMethod_, "commit", this);
  connect<&PageTyping::pressed>(canvas, "key-press-event", this);
  connect<&PageTyping::released>(canvas, "key-release-event", this);
  connect<&PageTyping::clicked>(canvas, "button-press-event", this);
  connect<&PageTyping::focusChanged>(canvas, "focus-in-event", this);
  connect<&PageTyping::focusChanged>(canvas, "focus-out-event", this);
}

PageTyping::~PageTyping() {
  for (gpointer source : {gpointer(canvas_), gpointer(inputMethod_)})
    g_signal_handlers_disconnect_matched(source, G_SIGNAL_MATCH_DATA, 0, 0, nullptr, nullptr, this);
  gtk_im_context_set_client_window(inputMethod_, nullptr);
  g_object_unref(inputMethod_);
}

TextCursor* PageTyping::cursor() const {
  return area_.view() && area_.hasFocus() ? TextCursor::activeIn(area_.view()->handle()) : nullptr;
}

bool PageTyping::takesText() const { return cursor() && correctsTextByTyping(HavrView::activeTool()); }

bool PageTyping::filter(GdkEventKey* event) {
  if (!std::exchange(isListening_, true)) {
    gtk_im_context_set_client_window(inputMethod_, area_.window());
    gtk_im_context_focus_in(inputMethod_);
  }
  if (const std::optional<HVCaretLine> line = cursor()->deviceLine()) {
    const GdkRectangle place{line->topX, std::min(line->topY, line->baseY), 1, std::abs(line->baseY - line->topY)};
    gtk_im_context_set_cursor_location(inputMethod_, &place);
  }
  return gtk_im_context_filter_keypress(inputMethod_, event);
}

bool PageTyping::showMenu() {
  const PageView& view = *area_.view();
  const TextCursor* const placed = TextCursor::placedIn(view.handle());
  if (!placed || !(cursor() || hasSelectedText(view.shownDocument()))) return false;
  const HVCaretLine line = placed->deviceLine().value_or(HVCaretLine());
  return showTextMenu(view.handle(), std::clamp(line.baseX, 0, view.width()), std::clamp(line.baseY, 0, view.height()));
}

gboolean PageTyping::pressed(GdkEventKey* event) {
  if (!area_.view() || !area_.hasFocus()) return FALSE;
  if (isMenuKey(*event)) return showMenu();
  if (!takesText()) return FALSE;
  const HVPageView view = area_.view()->handle();
  if (filter(event)) return TRUE;

  const uint16_t key = keyCodeOf(*event);
  uint16_t modifiers = modifiersOf(event->state);
  if (key != kReturnKey && key != kEnterKey && !HavrView::isDeletionKey(key, modifiers)) return FALSE;
  // Key procedures know "a whole word" by the bit of Alt; on this desktop people press Control for it.
  if (HavrView::isDeletionKey(key, modifiers) && modifiers == kControlKey) modifiers = kAltKey;
  interfaceChanged();
  cursor()->scrollIntoView();
  // Both Enter keys begin a correction without text. While one is being typed, the main one breaks its line.
  const bool begins = key == kEnterKey || (key == kReturnKey && !HavrViewUserInterface::activeTextField(view));
  return isTakenByPlugin(view, begins ? kEndOfCharacter : key, modifiers);
}

gboolean PageTyping::released(GdkEventKey* event) { return takesText() && filter(event); }

// The first character may open a note; the key procedures put the others there.
void PageTyping::committed(gchar* text) {
  if (!area_.view()) return;
  const HVPageView view = area_.view()->handle();
  interfaceChanged();
  if (const TextCursor* place = cursor()) place->scrollIntoView();
  offerTextToPlugins(view, text, 0);
}

gboolean PageTyping::clicked(GdkEventButton*) {
  if (isListening_) gtk_im_context_reset(inputMethod_);
  return FALSE;
}

gboolean PageTyping::focusChanged(GdkEventFocus* event) {
  if (!event->in && std::exchange(isListening_, false)) gtk_im_context_focus_out(inputMethod_);
  if (const TextCursor* shown = area_.view() ? TextCursor::activeIn(area_.view()->handle()) : nullptr)
    shown->invalidate();
  return FALSE;
}

}  // namespace viewer
