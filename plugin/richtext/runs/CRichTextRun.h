// Characters of one look, in their place in a styled text.
//
// Styled text in comments is a list of runs (CRichTextRunVector). A run knows where it begins in the text, the
// font of the document that it is measured with, and how wide and high it gets. Its text is UTF-16 and all
// indexes count its units. Measures are in points, in user space.
#pragma once

#include <cstdint>
#include <memory>
#include <optional>
#include <string>
#include <string_view>

#include "plugin/core/text/CEStr.h"
#include "plugin/richtext/runs/RichTextFormat.h"
#include "plugin/richtext/wrap/MeasuredFont.h"

class CRichTextState;
class CSSFontData;

class CRichTextRun : public RichTextFormat {
 public:
  // The resources hold the run's font, as Font / name.
  CRichTextRun(const CAgg& record, int32_t start, MoxObj resources);
  CRichTextRun(const CRichTextRun& other, int32_t start, std::u16string_view text);  // other text in the same look
  CRichTextRun(const CRichTextState& state, const CEStr& text, MoxObj resources);    // begins at 0

  CAgg getRecord() const;  // with its text, and whether it ends a paragraph or has changed

  // --- Its look ------------------------------------------------------------------------------------
  // A change marks the run as changed, unless a line says otherwise. A new style, weight, stretch or family
  // drops the font, which has to be chosen anew.
  void setUnderlined(bool underlined);
  void setStrikethrough(bool strikethrough);
  void setSuperscript(bool superscript);  // ends a subscript; and back
  void setSubscript(bool subscript);
  void setFontSize(HSFixed size);
  void setColor(const PDColorValue& color);
  void setAlignment(RichTextAlignment alignment);
  void setStyle(HSAtom style);  // no mark
  void setWeight(int32_t weight);
  void setFontFamily(const std::vector<HSAtom>& names);
  void setStretch(HSAtom stretch);
  HSAtom getStretch() const { return stretchOr(cssNormal_K); }

  void setFont(HSAtom name) { setFont(name, resources_); }  // no mark
  void setFont(HSAtom name, MoxObj resources);
  // Takes the font found for a description whose first family, weight, style and stretch the run has; else false.
  bool setFontFromCSSData(const CSSFontData& data);
  MoxObj getResources() const { return resources_; }
  PDFont getFontObj() const { return font_->font(); }  // null when the resources lack the font
  bool getSynthItalic() const { return isSet(sm_synthItalicKey); }
  bool getSynthBold() const { return isSet(sm_synthBoldKey); }
  void setSynthItalic(bool synthItalic) { put(sm_synthItalicKey, synthItalic); }
  void setSynthBold(bool synthBold) { put(sm_synthBoldKey, synthBold); }

  void setState(const CRichTextState& state);  // what the state says of all of its text

  bool compareState(CRichTextRun& other) { return compareFormatting(other); }  // see RichTextFormat
  friend bool operator==(CRichTextRun& a, CRichTextRun& b) { return a.text_ == b.text_ && a.compareState(b); }

  // --- Its text ------------------------------------------------------------------------------------
  CEStr getText() const { return CEStr(getUnits()); }
  std::u16string_view getUnits() const { return text_; }
  int32_t getNChars() const { return int32_t(text_.size()); }
  void setText(std::u16string_view text) { replaceText(text, 0, getNChars()); }
  void appendText(std::u16string_view text) { insertText(text, getNChars()); }
  void insertText(std::u16string_view text, int32_t at) { replaceText(text, at, at); }
  void replaceText(std::u16string_view text, int32_t from, int32_t to);  // counted from the run's first character
  // Keeps the first characters and answers a run with the others, which ends paragraph and line if this one did.
  CRichTextRun split(int32_t at);
  // Answers a run with those characters of this one that lie within that range of the whole text, without the mark of a
  // line end.
  CRichTextRun getPart(int32_t from, int32_t to) const;
  void merge(const CRichTextRun& other);  // takes over the text of the next run, and what ends there

  int32_t getIndexForChar(char16_t character) const;  // behind its first occurrence; -1 without one
  bool isCharTerminated(char16_t character) const { return text_.ends_with(character); }

  // --- Its place in the whole text -------------------------------------------------------------------
  int32_t getCharOffset() const { return start_; }
  int32_t getEndIndex() const { return start_ + getNChars(); }
  void setIndices(int32_t start) { start_ = start; }
  bool isIndexAtStart(int32_t index) const { return index == start_; }
  bool isIndexAtEnd(int32_t index) const { return index == getEndIndex(); }

  // --- Marks -------------------------------------------------------------------------------------------
  bool getParagraphTag() const { return endsParagraph_; }
  void insertParagraphTag() { endsParagraph_ = true; }
  void removeParagraphTag() { endsParagraph_ = false; }
  bool hasChanged() const { return hasChanged_; }
  void setChangeMarker() { hasChanged_ = true; }
  void clearChangeMarker() { hasChanged_ = false; }

  // The last wrapped line that ended in the run; indexes count from the start of the text.
  void setEndsLine(int32_t line, int32_t index) { lineEnd_ = {line, index - start_}; }
  void clearEndsLine() { lineEnd_.reset(); }
  std::optional<int32_t> getEndsLine(int32_t index) const;  // the line that ended there
  void updateLine(int32_t by);                              // that line has moved down by so many

  // --- Measures ------------------------------------------------------------------------------------------
  HSFixed getFontSize() const { return fontSize_; }
  HSFixed getDisplayFontSize() const { return displayFontSize_; }  // smaller for sub- and superscripts
  HSFixed getTextRise() const;
  HSFixed getHeight() const;
  HSFixed getXHeight() const;
  HSFixed getDescent() const;         // below the line's baseline: negative
  HSFixed getDisplayDescent() const;  // below the run's own
  HSFixed getWidth(int32_t index) const;
  HSFixed getRunWidth(bool trimTrailing) const;  // with or without the white space at the end
  int32_t getIndexFromOffset(HSFixed x) const;
  HSFixed getOffsetFromIndex(int32_t index, bool includeTrailing) const;

  // Where the layout put the run's beginning on the baseline.
  void setOrigin(HSFixedPoint origin) { origin_ = origin; }
  HSFixedRect getBBox(bool trimWhite) const;

 private:
  struct LineEnd {
    int32_t line;
    int32_t index;  // from the run's first character
  };
  struct Widths {  // for the font size 1
    int64_t all = 0, leadingWhite = 0, trailingWhite = 0;
  };

  void takeMarks();  // out of the record
  void updateSizes();
  void loadFont();
  void dropFont();  // and what imitated a face of it
  bool change(HSAtom key, bool isSet);
  const Widths& widths() const;

  int32_t start_ = 0;
  std::u16string text_;
  MoxObj resources_;
  std::shared_ptr<const MeasuredFont> font_;
  HSFixed fontSize_ = 0, displayFontSize_ = 0;
  HSFixedPoint origin_;
  std::optional<LineEnd> lineEnd_;
  bool endsParagraph_ = false;
  bool hasChanged_ = false;
  mutable std::optional<Widths> widths_;
};

// 0xRRGGBB as a colour; all bits set mean black.
PDColorValue HSUns32ToColorValue(uint32_t packed);
