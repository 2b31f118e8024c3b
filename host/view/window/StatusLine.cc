/*
 * Builds a line of progress, message and measures that lies at the bottom or top edge of a room.
 * The line itself is visible as long as one of its three parts is, which followParts sees to
 * whenever a part is shown or hidden. A message passes through two stages that share timer_: an
 * idle call notices that it has appeared, then a timeout hides it unless it is an error. readBy_
 * holds the time from which a person's input may hide it.
 */
#include "host/view/window/StatusLine.h"

#include <limits>
#include <utility>

#include "host/widgets/Signals.h"
#include "host/widgets/Theme.h"

namespace viewer {
namespace {

// A message of 30 characters gets 5 + 30 / 15 = 7 seconds.
constexpr int kMessageTime = 5;  // seconds, and more for a long one
constexpr int kCharactersReadInASecond = 15;
constexpr gint64 kGlance = G_USEC_PER_SEC;

}  // namespace

StatusLine::StatusLine()
    : message_(gtk_label_new(nullptr)),
      measures_(gtk_label_new(nullptr)),
      line_(gtk_event_box_new()),
      room_(gtk_alignment_new(0, 1, 1, 0)) {
  gtk_misc_set_alignment(GTK_MISC(message_), 0, 0.5);
  gtk_label_set_ellipsize(GTK_LABEL(message_), PANGO_ELLIPSIZE_END);
  GtkWidget* const row = gtk_hbox_new(FALSE, 0);
  gtk_box_pack_start(GTK_BOX(row), progress_.widget(), FALSE, FALSE, 0);
  gtk_box_pack_start(GTK_BOX(row), message_, TRUE, TRUE, 0);
  gtk_box_pack_end(GTK_BOX(row), measures_, FALSE, FALSE, 0);
  for (GtkWidget* label : {message_, measures_}) gtk_misc_set_padding(GTK_MISC(label), 8, 4);
  for (GtkWidget* part : {progress_.widget(), message_, measures_})
    connect<&StatusLine::followParts>(part, "notify::visible", this);
  GtkWidget* const frame = gtk_frame_new(nullptr);
  gtk_frame_set_shadow_type(GTK_FRAME(frame), GTK_SHADOW_OUT);
  gtk_container_add(GTK_CONTAINER(frame), row);
  gtk_container_add(GTK_CONTAINER(line_), frame);
  gtk_container_add(GTK_CONTAINER(room_), line_);
  // The pages have a window of the display, which would cover any other. Nothing can be clicked in the line.
  g_signal_connect(line_, "realize", G_CALLBACK(+[](GtkWidget* line) {
                     GdkWindow* const window = gtk_widget_get_window(line);
                     gdk_window_ensure_native(window);
                     GdkRegion* const nothing = gdk_region_new();
                     gdk_window_input_shape_combine_region(window, nothing, 0, 0);
                     gdk_region_destroy(nothing);
                   }),
                   nullptr);
  for (GtkWidget* part : {row, frame, room_}) gtk_widget_show(part);
}

StatusLine::~StatusLine() {
  // The pending callback holds a bare pointer to this object.
  if (timer_) g_source_remove(timer_);
}

// Asks for each part's own visible flag, which does not depend on line_. So a part can bring back
// a line that is hidden. With nothing left to show, the line returns to the bottom, where the next
// message then starts.
void StatusLine::followParts(GParamSpec*) {
  const auto isShown = [](GtkWidget* part) { return gtk_widget_get_visible(part); };
  const bool isWanted = isShown(progress_.widget()) || isShown(message_) || isShown(measures_);
  if (!isWanted) gtk_alignment_set(GTK_ALIGNMENT(room_), 0, 1, 1, 0);
  gtk_widget_set_visible(line_, isWanted);
}

void StatusLine::showMessage(const std::string& text, bool isError) {
  const GdkColor warning = resolved(ThemeColor::Warning);
  gchar* const color = gdk_color_to_string(&warning);
  // Escaping keeps "<" and "&" in the text from being read as markup.
  gchar* const markup = isError ? g_markup_printf_escaped("<span color='%s'>%s</span>", color, text.c_str())
                                : g_markup_escape_text(text.c_str(), -1);
  g_free(color);
  gtk_label_set_markup(GTK_LABEL(message_), markup);
  g_free(markup);
  gtk_widget_set_visible(message_, !text.empty());
  isError_ = isError;
  // Until messageAppears sets the real time, no input can hide the message.
  readBy_ = std::numeric_limits<gint64>::max();
  // This may be the idle call or the timeout of the message before, which would otherwise act on
  // the new one.
  if (timer_) g_source_remove(timer_);
  // The time of a message begins when it can be seen: after long work there is much to draw first.
  timer_ = g_idle_add_full(
      G_PRIORITY_LOW,
      [](gpointer data) -> gboolean {
        static_cast<StatusLine*>(data)->messageAppears();
        return G_SOURCE_REMOVE;
      },
      this, nullptr);
}

// An error waits for the person, who may be away.
void StatusLine::messageAppears() {
  // The idle source ends by itself when its callback returns, so its number must not be kept for a
  // later removal.
  timer_ = 0;
  const glong length = g_utf8_strlen(gtk_label_get_text(GTK_LABEL(message_)), -1);
  const auto seconds = guint(kMessageTime + length / kCharactersReadInASecond);
  // With 30 characters, an error can be hidden by input after 7 seconds and has no timeout.
  // Another message can be hidden by input after one second, and goes by itself after about 7.
  readBy_ = g_get_monotonic_time() + (isError_ ? seconds * G_USEC_PER_SEC : kGlance);
  if (isError_) return;
  timer_ = g_timeout_add_seconds(
      seconds,
      [](gpointer data) -> gboolean {
        auto* const line = static_cast<StatusLine*>(data);
        line->timer_ = 0;
        line->hideMessage();
        return G_SOURCE_REMOVE;
      },
      this);
}

void StatusLine::personGoesOn() {
  if (g_get_monotonic_time() >= readBy_) hideMessage();
}

void StatusLine::showMeasures(const std::string& text) {
  gtk_label_set_text(GTK_LABEL(measures_), text.c_str());
  gtk_widget_set_visible(measures_, !text.empty());
  // The line may just have come up under the pointer that drags.
  giveWayToPointer();
}

// With a line height of 20 and a room of 600, a height below 60 sends the line to the bottom and
// one above 540 to the top. In between it stays where it is, so it does not jump back and forth.
void StatusLine::giveWayTo(int height) {
  const int near = 3 * lineHeight();
  if (height < near)
    gtk_alignment_set(GTK_ALIGNMENT(room_), 0, 1, 1, 0);
  else if (height > room_->allocation.height - near)
    gtk_alignment_set(GTK_ALIGNMENT(room_), 0, 0, 1, 0);
}

void StatusLine::giveWayToPointer() {
  if (!isShown()) return;  // asking for the pointer takes an answer of the display, at each of its moves
  int x = 0, y = 0;
  gtk_widget_get_pointer(room_, &x, &y);
  giveWayTo(y);
}

void StatusLine::raise() {
  // There is no window of the display before the line is realized.
  if (GdkWindow* const line = gtk_widget_get_window(line_)) gdk_window_raise(line);
}

}  // namespace viewer
