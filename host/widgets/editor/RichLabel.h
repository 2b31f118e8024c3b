// Rich text that is only read. It wraps to the width that it gets. It has no background of its own: the paper of its
// look only says what it stands on.
#pragma once

#include <optional>

#include "host/widgets/Views.h"
#include "host/widgets/editor/RichParagraphs.h"

namespace viewer {

// The padding round the text is the same for a label and for an editor, so that it does not jump when editing starts.
inline constexpr int kRichTextPadding = 3;

class RichLabel : public Widget, public OwnViewClass {
 public:
  explicit RichLabel(int lines = 0) : lines_(lines) {}  // at most; 0: all

  const char* viewType() const override { return "HVRichStaticText"; }
  void setRuns(RichText runs);
  const RichText& runs() const { return runs_; }
  void setText(std::string text) override;
  std::string text() const override;
  const TextLook& look() const { return look_; }
  void setLook(const TextLook& look);

 protected:
  GtkWidget* build() override;
  void update() override;
  Widths measureWidths() override;
  int measureHeight(int width) override;

 private:
  RichParagraphs& paragraphs();
  void forgetLines();
  void restyled(GtkStyle* before);
  gboolean draw(GdkEventExpose* event);

  const int lines_;
  RichText runs_;
  TextLook look_;
  std::optional<RichParagraphs> paragraphs_;
};

}  // namespace viewer
