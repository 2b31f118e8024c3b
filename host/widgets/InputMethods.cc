#include "host/widgets/InputMethods.h"

namespace viewer {

UnfinishedText unfinishedTextOf(GtkIMContext* method) {
  gchar* utf8 = nullptr;
  gint caret = 0;  // in characters
  gtk_im_context_get_preedit_string(method, &utf8, nullptr, &caret);
  const UnfinishedText unfinished{utf8, size_t(g_utf8_offset_to_pointer(utf8, caret) - utf8)};
  g_free(utf8);
  return unfinished;
}

// Some methods hand the text over when they are reset, some only when they lose the keyboard. Others would do so a
// moment later, when it is for another place: what they show then is handed over here.
void finishCharacter(GtkIMContext* method, GtkWidget* typedInto) {
  g_object_ref(method);
  gtk_im_context_reset(method);
  const std::string left = unfinishedTextOf(method).text;
  bool isHandedOver = left.empty();
  const auto listen = +[](GtkIMContext*, gchar*, bool* hears) { *hears = true; };
  const gulong listener = g_signal_connect(method, "commit", G_CALLBACK(listen), &isHandedOver);
  gtk_im_context_focus_out(method);
  g_signal_handler_disconnect(method, listener);
  if (!isHandedOver) g_signal_emit_by_name(method, "commit", left.c_str());
  const bool isInUse = G_OBJECT(method)->ref_count > 1;
  if (isInUse && gtk_widget_has_focus(typedInto)) gtk_im_context_focus_in(method);
  g_object_unref(method);
}

void finishCharacterIn(GtkWidget* focus) {
  if (!focus || !gtk_widget_is_focus(focus)) return;
  if (GTK_IS_TEXT_VIEW(focus))
    finishCharacter(GTK_TEXT_VIEW(focus)->im_context, focus);
  else if (GTK_IS_ENTRY(focus))
    finishCharacter(GTK_ENTRY(focus)->im_context, focus);
}

}  // namespace viewer
