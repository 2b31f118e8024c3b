// Does the work of GTK's own input method while it lives: letters wait until it has to hand them over, or until more
// have come than it puts together at a time, as for the syllables of Korean.
#pragma once

#include <gtk/gtk.h>

#include <string>
#include <utility>

class PatientInputMethod {
 public:
  // Some wait until they lose the keyboard. Other programs would hand the letters over later than that, unless they are
  // told to drop them.
  enum class HandsOver { WhenReset, WhenLeft, Later };
  static constexpr HandsOver kAll[] = {HandsOver::WhenReset, HandsOver::WhenLeft, HandsOver::Later};

  explicit PatientInputMethod(HandsOver when, size_t atATime = std::string::npos)
      : methods_(GTK_IM_CONTEXT_CLASS(g_type_class_ref(GTK_TYPE_IM_CONTEXT_SIMPLE))) {
    before = *methods_;
    most = atATime;
    methods_->filter_keypress = [](GtkIMContext* self, GdkEventKey* event) -> gboolean {
      const guint32 letter = gdk_keyval_to_unicode(event->keyval);
      if (event->type != GDK_KEY_PRESS || event->state || letter < 'a' || letter > 'z') {
        if (event->type == GDK_KEY_PRESS && !event->is_modifier) handOver(self);
        return before.filter_keypress(self, event);
      }
      if (waiting.size() == most) handOver(self);
      waiting += char(letter);
      g_signal_emit_by_name(self, "preedit-changed");
      return TRUE;
    };
    methods_->get_preedit_string = [](GtkIMContext*, gchar** text, PangoAttrList** looks, gint* caret) {
      if (text) *text = g_strdup(waiting.c_str());
      if (looks) *looks = pango_attr_list_new();
      if (caret) *caret = int(waiting.size());
    };
    methods_->reset = when == HandsOver::WhenReset ? &handOver : [](GtkIMContext*) {};
    methods_->focus_out = when == HandsOver::WhenLeft ? &handOver : &drop;
  }
  ~PatientInputMethod() {
    *methods_ = before;
    waiting.clear();
  }
  PatientInputMethod(const PatientInputMethod&) = delete;
  PatientInputMethod& operator=(const PatientInputMethod&) = delete;

 private:
  static void handOver(GtkIMContext* self) {
    if (waiting.empty()) return;
    const std::string text = std::exchange(waiting, "");
    g_signal_emit_by_name(self, "preedit-changed");
    g_signal_emit_by_name(self, "commit", text.c_str());
  }

  static void drop(GtkIMContext* self) {
    waiting.clear();
    g_signal_emit_by_name(self, "preedit-changed");
  }

  static inline GtkIMContextClass before;
  static inline std::string waiting;
  static inline size_t most = std::string::npos;
  GtkIMContextClass* const methods_;
};
