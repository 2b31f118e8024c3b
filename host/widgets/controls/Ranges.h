// Controls that show a number within a range.
#pragma once

#include "host/widgets/Widget.h"

namespace viewer {

class RangeControl : public Widget {
 public:
  double minimum() const { return minimum_; }
  double maximum() const { return maximum_; }
  double step() const { return step_; }
  double value() const;  // within the range
  void setRange(double minimum, double maximum);
  void setStep(double step);
  void setValue(double value);

 protected:
  Widths measureWidths() override;

  double minimum_ = 0, maximum_ = 100, step_ = 1, value_ = 0;
};

// A slider sends Editing while it moves, and Changed once, when the button or the key is let go.
class Slider : public RangeControl {
 public:
  bool takesFocus() const override { return true; }
  // The text is the value in digits.
  void setText(std::string text) override { setValue(g_ascii_strtod(text.c_str(), nullptr)); }
  std::string text() const override;

 protected:
  GtkWidget* build() override;
  void update() override;

 private:
  void moved();
  gboolean grabbed(GdkEvent* event);
  gboolean released(GdkEvent* event);

  bool isHeld_ = false, hasMoved_ = false;
};

class ProgressBar : public RangeControl {
 protected:
  GtkWidget* build() override;
  void update() override;
};

}  // namespace viewer
