// Pages of 612 x 792 points with lines of text whose letters are easy to point at: each is 12 points wide, the first
// begins at x = 100, and the lines stand at y = 700, 670 ... The signs # $ % & stand for the first four letters of
// Hebrew.
#pragma once

#include <string>
#include <vector>

#include "tests/fixtures/PdfText.h"

struct PageOfText {
  std::vector<std::string> lines;
  std::vector<std::string> annotations = {};  // the entries of each
  std::string entries = {};                   // of the page itself: "/Rotate 90"
  std::string moreContents = {};
};

inline double xOfLetter(double index) { return 100 + 12 * index; }  // its left edge
inline double yOfLine(int line) { return 705 - 30 * line; }         // inside its letters

// The catalogue is object 1, the first annotation object 4.
inline PdfText pagesOfText(const std::vector<PageOfText>& pages) {
  const auto reference = [](size_t number) { return " " + std::to_string(number) + " 0 R"; };
  size_t firstPage = 4;
  for (const PageOfText& page : pages) firstPage += page.annotations.size();
  std::string kids;
  for (size_t i = 0; i < pages.size(); ++i) kids += reference(firstPage + 2 * i);

  PdfText text;
  text.add("<< /Type /Catalog /Pages 2 0 R >>");
  text.add("<< /Type /Pages /MediaBox [0 0 612 792] /Count " + std::to_string(pages.size()) + " /Kids [" + kids +
           "] >>");
  std::string widths;
  for (int code = 32; code <= 122; ++code) widths += " 600";
  text.add("<< /Type /Font /Subtype /Type1 /BaseFont /Courier /FirstChar 32 /LastChar 122 /Widths [" + widths +
           "] /Encoding << /Differences [35 /afii57664 /afii57665 /afii57666 /afii57667] >> >>");
  for (const PageOfText& page : pages)
    for (const std::string& annotation : page.annotations) text.add("<< /Type /Annot " + annotation + " >>");
  size_t annotation = 4;
  for (size_t i = 0; i < pages.size(); ++i) {
    std::string annotations, contents = "BT /F 20 Tf 30 TL 100 700 Td";
    for (size_t count = pages[i].annotations.size(); count > 0; --count) annotations += reference(annotation++);
    for (const std::string& line : pages[i].lines) contents += " (" + line + ") Tj T*";
    text.add("<< /Type /Page /Parent 2 0 R /Resources << /Font << /F 3 0 R >> >> /Annots [" + annotations +
             "] /Contents" + reference(firstPage + 2 * i + 1) + pages[i].entries + " >>");
    text.addStream("", contents + " ET " + pages[i].moreContents);
  }
  return text;
}
