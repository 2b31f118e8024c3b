// A text that is only read. It wraps to the width that it gets, and however long it is, it does not widen a window.
#pragma once

#include "host/widgets/Theme.h"
#include "host/widgets/Widget.h"

namespace viewer {

class Label : public Widget {
 public:
  explicit Label(std::string text = {}) { Widget::setText(std::move(text)); }

  // The text is plain: no character has a meaning.
  void setText(std::string text) override;
  // The caption has "&" before the access key.
  void setCaption(std::string caption);
  // After this, the field has the access key, and this text as its accessible name.
  void describe(Widget& field);
  Widget* described() const { return field_.get(); }

  // With 1, as at first, each line of the text is cut with an ellipsis. With 0 it wraps. With more it wraps, and is cut
  // after so many lines.
  void setLines(int lines);
  // The width is in characters: the label takes more room only where there is some to spare.
  void setWidestByItself(int characters);
  void setFont(const FontStyle& font);
  const FontStyle& font() const { return font_; }
  void setColor(const Color& color);
  void setTextAlignment(Align alignment);

 protected:
  GtkWidget* build() override;
  void update() override;
  Widths measureWidths() override;
  int measureHeight(int width) override;

 private:
  std::string shownText() const;
  gboolean draw(GdkEventExpose* event);
  gboolean accessKeyPressed(gboolean isShared);

  WidgetPtr<> field_;
  FontStyle font_;
  Color color_;
  Align alignment_ = Align::Start;
  int lines_ = 1, widestByItself_ = 56;
  bool isCaption_ = false;
};

}  // namespace viewer
