/*
 * Carries progress reports of long operations into a line of a document's window. The callbacks in
 * kMonitor get only the document's number, look the line up again at each call, and do nothing
 * when there is none. begin and end count nested operations, while setText and setValue store what
 * they get and pass through show, which limits how often it draws and then draws at once.
 */
#include "host/view/window/ProgressLine.h"

#include <algorithm>

#include "host/api/viewer/Progress.h"
#include "host/core/Texts.h"
#include "host/view/window/Windows.h"
#include "host/widgets/Theme.h"

namespace viewer {
namespace {

// These times are in microseconds. What is done at once does not flicker.
constexpr gint64 kFirstShowing = 200'000, kShowingInterval = 50'000;

// The monitor's data are the document's number, since its window may close meanwhile.
ProgressLine* lineOf(void* clientData) {
  const auto serial = uint32_t(reinterpret_cast<uintptr_t>(clientData));
  return progressLineOf({serial, serial});
}

// The pack stands before clientData, where it cannot be deduced from a call, so a use that passes
// a value names its types.
template <auto Member, class... Arguments>
void tell(Arguments... arguments, void* clientData) {
  if (ProgressLine* line = lineOf(clientData)) (line->*Member)(arguments...);
}

constexpr HSProgressMonitor kMonitor{
    .begin = &tell<&ProgressLine::begin>,
    .end = &tell<&ProgressLine::end>,
    .setDuration = &tell<&ProgressLine::setDuration, int32_t>,
    .setValue = &tell<&ProgressLine::setValue, int32_t>,
    .getDuration = [](void* data) { return lineOf(data) ? lineOf(data)->duration() : 0; },
    .getValue = [](void* data) { return lineOf(data) ? lineOf(data)->value() : 0; },
    .setText = [](HSText text, void* data) { tell<&ProgressLine::setText, std::string>(utf8Of(text), data); }};

}  // namespace

ProgressLine::ProgressLine()
    : box_(gtk_hbox_new(FALSE, 8)), label_(gtk_label_new(nullptr)), bar_(gtk_progress_bar_new()) {
  gtk_widget_set_size_request(bar_, scaled(180), scaled(10));
  GtkWidget* middle = gtk_alignment_new(0, 0.5, 0, 0);
  gtk_container_add(GTK_CONTAINER(middle), bar_);
  gtk_misc_set_padding(GTK_MISC(label_), 8, 4);
  gtk_box_pack_start(GTK_BOX(box_), label_, FALSE, FALSE, 0);
  gtk_box_pack_start(GTK_BOX(box_), middle, FALSE, FALSE, 0);
  gtk_widget_show(label_);
  gtk_widget_show_all(middle);
}

void ProgressLine::begin() {
  // An inner begin leaves text, value and duration of the outer operation as they are.
  if (depth_++ > 0) return;
  duration_ = value_ = 0;
  gtk_label_set_text(GTK_LABEL(label_), "");
  // Work that ends within 0.2 seconds is never drawn.
  nextShowing_ = g_get_monotonic_time() + kFirstShowing;
}

void ProgressLine::end() {
  // An end without a begin is ignored, so the depth cannot become negative.
  if (depth_ > 0 && --depth_ == 0) gtk_widget_hide(box_);
}

void ProgressLine::setText(const std::string& text) {
  gtk_label_set_text(GTK_LABEL(label_), text.c_str());
  show();
}

// Draws nothing itself; the next show uses the new duration.
void ProgressLine::setDuration(int32_t duration) { duration_ = duration; }

void ProgressLine::setValue(int32_t value) {
  value_ = value;
  show();
}

// The main loop does not run meanwhile.
void ProgressLine::show() {
  if (depth_ == 0 || g_get_monotonic_time() < nextShowing_) return;
  nextShowing_ = g_get_monotonic_time() + kShowingInterval;
  // 30 of 120 gives 0.25, and 150 of 120 is held at 1. Without a duration the bar stays empty.
  gtk_progress_bar_set_fraction(GTK_PROGRESS_BAR(bar_),
                                duration_ > 0 ? std::clamp(double(value_) / duration_, 0.0, 1.0) : 0);
  gtk_widget_show(box_);
  GtkWidget* window = gtk_widget_get_toplevel(box_);
  if (!gtk_widget_get_window(window)) return;
  // The new size must be settled before the drawing, since both would otherwise wait for the main
  // loop.
  gtk_container_check_resize(GTK_CONTAINER(window));
  gdk_window_process_updates(gtk_widget_get_window(window), TRUE);
  gdk_flush();
}

void provideProgress() {
  gHavrViewHFT->provide<HavrView::progressMonitor, [](HVDoc document, void** clientData) {
    if (!document) document = frontDocument();
    // lineOf turns this number back into the document.
    if (clientData) *clientData = reinterpret_cast<void*>(uintptr_t(document.index));
    return progressLineOf(document) ? &kMonitor : nullptr;
  }>();
  // The operations of this viewer raise their errors.
  gHavrViewHFT->provide<HavrView::reportProcedure, [](HVDoc, void** clientData) -> HSReportProcedure* {
    if (clientData) *clientData = nullptr;
    return nullptr;
  }>();
}

}  // namespace viewer
