// A styled text as wrapped lines. RichTextWrapMonitor fills it in and keeps it up to date while the text is edited;
// whoever lays the text out reads it line by line.
//
// Nothing in Marqel calls these but richtext/flow: the viewer lays out text boxes (CLayout::flowComplexRichText).
#pragma once

#include <cstdint>
#include <memory>
#include <vector>

#include "host/api/HostTypes.h"
#include "plugin/richtext/runs/CRichTextRunVector.h"

class CRichTextLines {
 public:
  CRichTextLines() = default;
  CRichTextLines(const CRichTextLines& other) : wrapWidth(other.wrapWidth) { assign(other, 0, other.size()); }
  CRichTextLines(CRichTextLines&&) = default;
  CRichTextLines& operator=(CRichTextLines other) {
    lines_.swap(other.lines_);
    wrapWidth = other.wrapWidth;
    return *this;
  }

  int32_t size() const { return int32_t(lines_.size()); }
  CRichTextRunVector& operator[](int32_t index) { return at(index).runs; }
  const CRichTextRunVector& operator[](int32_t index) const { return lines_[std::size_t(index)]->runs; }
  // What was made to show the line; the null object when nothing was.
  MoxObj getXObjApp(int32_t index) const { return lines_[std::size_t(index)]->appearance; }

  void check(int32_t count);   // at least so many, with empty ones at the end
  void resize(int32_t count);  // exactly so many
  void clear() { lines_.clear(); }
  void erase(int32_t index) { lines_.erase(lines_.begin() + index); }
  void setData(CRichTextRunVector line, MoxObj appearance, int32_t index);  // makes the line when it is missing
  void insertData(CRichTextRunVector line, MoxObj appearance, int32_t index);
  void append(CRichTextRunVector line, MoxObj appearance) { insertData(std::move(line), appearance, size()); }
  void assign(const CRichTextLines& source, int32_t start, int32_t count);

  HSFixed wrapWidth = 0;  // that the lines were made for

 private:
  struct Line {
    CRichTextRunVector runs;
    MoxObj appearance;
  };
  Line& at(int32_t index) { return *lines_[std::size_t(index)]; }

  std::vector<std::unique_ptr<Line>> lines_;  // so that an edit at the top moves only pointers
};

// Measures all lines: as wide as the widest one and as high as all together. Answers how the widest one is aligned.
RichTextAlignment GetExtentsForRichTextLines(const CRichTextLines& lines, HSFixed& width, HSFixed& height);
