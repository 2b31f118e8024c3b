// Rich text set in lines by Pango, to be measured and drawn.
#pragma once

#include <memory>
#include <vector>

#include "host/widgets/editor/TextLook.h"

namespace viewer {

class RichParagraphs {
 public:
  // With a number of lines the text is run together and cut there. A text that is longer than anybody reads ends in
  // dots.
  RichParagraphs(const std::vector<ShownRun>& runs, const TextLook& look, int lines = 0);

  int heightAt(int width);               // an empty text has one line
  void draw(cairo_t* cairo, int width);  // in the source colour, where the runs have none
  const std::string& text() const { return text_; }

 private:
  using Layout = std::unique_ptr<PangoLayout, decltype(&g_object_unref)>;
  void addParagraph(const std::vector<ShownRun>& runs, const TextLook& look, int lines);

  std::vector<Layout> paragraphs_;
  std::string text_;
};

}  // namespace viewer
