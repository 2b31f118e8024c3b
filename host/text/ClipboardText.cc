// Text that other programs have copied.
#include <gtk/gtk.h>

#include <memory>

#include "host/api/HavrTextServices.h"
#include "host/api/viewer/InputPauses.h"
#include "host/core/Encodings.h"
#include "host/text/RichMarkup.h"
#include "host/text/TextStart.h"

namespace viewer {
namespace {

// Answers null without a screen.
GtkClipboard* clipboard() { return gdk_display_get_default() ? gtk_clipboard_get(GDK_SELECTION_CLIPBOARD) : nullptr; }

// Empty when nothing is offered as HTML or the markup cannot be read, so that copiedRuns can turn
// to plain text.
RichText copiedMarkup(GtkClipboard* source) {
  struct Free {
    void operator()(GtkSelectionData* data) const { gtk_selection_data_free(data); }
  };
  const std::unique_ptr<GtkSelectionData, Free> data(
      gtk_clipboard_wait_for_contents(source, gdk_atom_intern_static_string("text/html")));
  // GTK gives a negative length when the data could not be fetched.
  const int length = data ? gtk_selection_data_get_length(data.get()) : 0;
  if (length <= 0) return {};
  const auto* const bytes = reinterpret_cast<const char*>(gtk_selection_data_get_data(data.get()));
  return runsOfMarkup({bytes, size_t(length)}).value_or(RichText());
}

// GTK hands over a string of its own allocation, or null when there is no text.
RichText copiedText(GtkClipboard* source) {
  const std::unique_ptr<gchar, decltype(&g_free)> text(gtk_clipboard_wait_for_text(source), &g_free);
  return text && *text ? RichText{{fromUTF8(text.get()), {}, false}} : RichText();
}

// Prefers markup, which can carry styles, to plain text. The caller owns the cabinet, which is an
// empty one without a screen.
HSCabinet copiedRuns() {
  GtkClipboard* const source = clipboard();
  if (!source) return newCabinet().release();
  // GTK runs its main loop while it waits for the other program, so events can arrive in between.
  // The guard covers both reads.
  const HavrViewUserInterface::InputWaits wait;
  const RichText rich = copiedMarkup(source);
  return cabinetOf(rich.empty() ? copiedText(source) : rich).release();
}

}  // namespace

void provideClipboardText() {
  HostTable& table = *gHavrTextServicesHFT;
  table.provide<HavrTextServices::hasClipboardText, [] {
    GtkClipboard* const source = clipboard();
    if (!source) return false;
    // Asking for the kinds of content waits in the main loop as well.
    const HavrViewUserInterface::InputWaits wait;
    return gtk_clipboard_wait_is_text_available(source) != FALSE;
  }>();
  table.provide<HavrTextServices::clipboardRichText, &copiedRuns>();
}

}  // namespace viewer
