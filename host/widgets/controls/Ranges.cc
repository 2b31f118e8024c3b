/*
 * Keeps a number within a range and shows it as a GTK slider or progress bar. The setters store
 * what they are given and ask for a refresh, and update() hands the result to GTK. In the other
 * direction, Slider::moved() takes the user's value from GTK, and the grab and release handlers
 * decide whether it is still being edited.
 */
#include "host/widgets/controls/Ranges.h"

#include <algorithm>
#include <cmath>

#include "host/widgets/Theme.h"

namespace viewer {

// value_ itself stays unclamped: 150 reads as 100 in a range to 100, and as 150 again once the
// range goes to 200. A reversed range answers the minimum.
double RangeControl::value() const { return std::clamp(value_, minimum_, std::max(minimum_, maximum_)); }

void RangeControl::setRange(double minimum, double maximum) {
  minimum_ = minimum;
  maximum_ = maximum;
  refresh(false);
}

void RangeControl::setStep(double step) {
  // moved() divides by the step, so zero and negative steps are ignored.
  if (step > 0) step_ = step;
  refresh(false);
}

void RangeControl::setValue(double value) {
  if (!std::isnan(value)) value_ = value;
  refresh(false);
}

Widths RangeControl::measureWidths() { return {scaled(60), scaled(140)}; }

std::string Slider::text() const {
  char digits[G_ASCII_DTOSTR_BUF_SIZE];
  return g_ascii_formatd(digits, sizeof digits, "%g", value());
}

GtkWidget* Slider::build() {
  GtkWidget* scale = gtk_hscale_new(nullptr);
  gtk_scale_set_draw_value(GTK_SCALE(scale), FALSE);
  listen<&Slider::moved>(scale, "value-changed");
  for (const char* signal : {"button-press-event", "key-press-event"}) listen<&Slider::grabbed>(scale, signal);
  for (const char* signal : {"button-release-event", "key-release-event", "focus-out-event"})
    listen<&Slider::released>(scale, signal);
  return scale;
}

void Slider::update() {
  gtk_adjustment_configure(gtk_range_get_adjustment(GTK_RANGE(gtk())), value(), minimum_, std::max(minimum_, maximum_),
                           step_, std::max(step_, (maximum_ - minimum_) / 10), 0);
}

void Slider::moved() {
  // Steps count from the minimum: with minimum 2 and step 5, a position of 10.4 becomes 12.
  const double stepped = minimum_ + std::round((gtk_range_get_value(GTK_RANGE(gtk())) - minimum_) / step_) * step_;
  if (stepped == value()) return;
  value_ = stepped;
  hasMoved_ = isHeld_;
  send(isHeld_ ? WidgetEvent::Editing : WidgetEvent::Changed);  // the wheel holds nothing
}

gboolean Slider::grabbed(GdkEvent*) {
  isHeld_ = true;
  return FALSE;
}

gboolean Slider::released(GdkEvent*) {
  isHeld_ = false;
  // A click or key that moved nothing sends nothing.
  if (std::exchange(hasMoved_, false)) send(WidgetEvent::Changed);
  return isDying();
}

GtkWidget* ProgressBar::build() { return gtk_progress_bar_new(); }

void ProgressBar::update() {
  // An empty or reversed range shows an empty bar instead of dividing by zero.
  gtk_progress_bar_set_fraction(GTK_PROGRESS_BAR(gtk()),
                                maximum_ > minimum_ ? (value() - minimum_) / (maximum_ - minimum_) : 0);
}

}  // namespace viewer
