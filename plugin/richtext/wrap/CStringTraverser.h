// Text in one font as wrapping and measuring see it: each UTF-16 unit has a width and a class that tells where
// lines may end. CRichTextStringTraverser does the same for styled text; what works on a traverser works on both.
//
//   const std::u16string units = text.utf16();
//   CStringTraverser traverser(units, font);
//   std::vector<std::u16string_view> lines;
//   traverser.wrap(&lines, HavrSupport::divideFixed(width, fontSize));
//
// Widths here are parts of the font size: one em is kFixedOne. Those of styled text are in points.
#pragma once

#include <cstdint>
#include <memory>
#include <string_view>
#include <vector>

#include "host/api/HostTypes.h"
#include "plugin/richtext/wrap/CClass.h"
#include "plugin/richtext/wrap/MeasuredFont.h"

class WrapMonitor;

// A character and where it stands on its line.
struct TextPosition {
  int32_t index = 0;
  HSFixed offset = 0;
  HSFixed width = 0;
  friend bool operator==(const TextPosition&, const TextPosition&) = default;
};

class CStringTraverser {
 public:
  // The text stays the caller's. Without a font every unit is one em wide.
  explicit CStringTraverser(std::u16string_view text, PDFont font = {})
      : CStringTraverser(text, MeasuredFont::of(font)) {}
  CStringTraverser(std::u16string_view text, std::shared_ptr<const MeasuredFont> font);
  virtual ~CStringTraverser() = default;
  CStringTraverser(const CStringTraverser&) = delete;
  CStringTraverser& operator=(const CStringTraverser&) = delete;

  int32_t length() const { return int32_t(text_.size()); }
  CClass getCClass(int32_t index) const { return CharClassFromUCS(text_[std::size_t(index)], isJapanese_); }

  // --- Lines -------------------------------------------------------------------------------------------
  // A line holds its units as they are in the text, with the spaces and the line end behind its last word. A text
  // that ends with a line end has no empty line behind it; only an empty text gives one. They answer how many lines
  // there are; lines and monitor may be null, and 0 means any number of lines.
  int32_t wrap(std::vector<std::u16string_view>* lines, HSFixed width, int32_t maxLines = 0,
               WrapMonitor* monitor = nullptr) {
    return wrapFromIndex(lines, width, 0, maxLines, monitor);
  }
  int32_t wrapFromIndex(std::vector<std::u16string_view>* lines, HSFixed width, int32_t start, int32_t maxLines = 0,
                        WrapMonitor* monitor = nullptr);
  int32_t countLines(HSFixed width, int32_t maxLines = 0) { return wrap(nullptr, width, maxLines); }

  // --- Measures ------------------------------------------------------------------------------------------
  // White space at the end counts only when asked for.
  HSFixed measure(bool includeTrailing) { return measureToEnd(0, includeTrailing); }
  HSFixed measureToEnd(int32_t start, bool includeTrailing);
  // An index behind the end gives the length of the text and no width.
  TextPosition offsetFromIndex(int32_t index, bool includeTrailing);
  // The character whose beginning is nearest. Behind the end the offset stays as it is.
  TextPosition indexFromOffset(HSFixed offset);

  int32_t countContiguousSpaces(int32_t index) const;         // from there on
  int32_t countContiguousSpacesReverse(int32_t index) const;  // from there back

  // --- Breaks ----------------------------------------------------------------------------------------------
  // Whether a line may end behind the unit or the spaces that follow it. Nothing in front of the lower index
  // counts, nor does the unit there; -1 for no such limit.
  bool canBreak(int32_t lower, int32_t index) const;
  // The index behind the last word that may end a line at or before the index; the lower index when there is none.
  int32_t findFirstBreak(int32_t lower, int32_t index) const;
  // The index behind the first word that may end a line at or after the index, spaces there left out; else the length.
  int32_t findFirstBreakReverse(int32_t index) const;

 protected:
  virtual HSFixed getWidth(int32_t index) { return font_->width(text_[std::size_t(index)]); }
  virtual bool isLineBreak(int32_t index) { return text_[std::size_t(index)] == u'\r'; }
  virtual void setLineBreak(int32_t) {}  // a line ends behind the unit

  void setText(std::u16string_view text) { text_ = text; }

 private:
  bool isSpace(int32_t index) const { return text_[std::size_t(index)] == u' '; }
  bool isBlank(int32_t index) const { return isSpace(index) || IsWithoutWidth(getCClass(index)); }
  int32_t endOfLine(int32_t start, HSFixed width);
  int32_t endOfFullLine(int32_t start, int32_t overflow);

  std::u16string_view text_;
  std::shared_ptr<const MeasuredFont> font_;
  bool isJapanese_;
};
