// Styled texts written on one line, for tests: runs divided by "|", a leading "_" for an underlined one, "/" for a
// carriage return, a closing "." for the end of a paragraph. "_ab|cd/." has two runs.
//
// All are set in one font, 10 points high, in which every character is half as wide as high: 5 points. A line is
// 10 points high, 2 of them below the baseline.
#pragma once

#include <string>
#include <vector>

#include "host/api/Core.h"
#include "host/api/Mox.h"
#include "plugin/appearance/objects/PIMox.h"
#include "plugin/core/CPDDoc.h"
#include "plugin/richtext/fonts/FontStore.h"
#include "plugin/richtext/runs/CRichTextRunVector.h"

constexpr HSFixed points(double value) { return HSFixed(value * kFixedOne + (value < 0 ? -0.5 : 0.5)); }

class StyledText {
 public:
  StyledText() {
    document_.create();
    const MoxDoc objects = document_.getMoxDoc();
    store_ = FontGetDefaultStore(objects);
    font_ = FontNew(store_, Core::atomFromText("Cour"));
    const MoxObj widths = PIMoxArrayEnsure(font_, Core::atomFromText("Widths")),
                 descriptor = PIMoxDictEnsure(font_, Core::atomFromText("FontDescriptor"));
    for (int i = 0; i < 256; ++i) Mox::putElement(widths, i, Mox::newInteger(objects, false, 500));
    PIMoxPutRect(descriptor, Core::atomFromText("FontBBox"),
                 {.left = 0, .top = points(800), .right = points(500), .bottom = points(-200)});
    Mox::putEntry(descriptor, Core::atomFromText("Descent"), Mox::newInteger(objects, false, -200));
    Mox::putEntry(descriptor, Core::atomFromText("XHeight"), Mox::newInteger(objects, false, 450));
  }
  ~StyledText() { document_.close(); }
  StyledText(const StyledText&) = delete;
  StyledText& operator=(const StyledText&) = delete;

  MoxDoc objects() const { return document_.getMoxDoc(); }
  MoxObj store() const { return store_; }
  PDFont font() const { return PDModel::fontFromObject(font_); }

  static CAgg record(std::string text) {
    CAgg record = CAgg::HSAtomMap{{CRichTextRun::sm_textFontKey, Core::atomFromText("Cour")},
                                  {CRichTextRun::sm_textSizeKey, 10.0}};
    if (text.starts_with('_')) {
      record[CRichTextRun::sm_underlineKey] = true;
      text.erase(0, 1);
    }
    if (text.ends_with('.')) {
      record[CRichTextRun::sm_endParagraphKey] = true;
      text.pop_back();
    }
    for (char& c : text)
      if (c == '/') c = '\r';
    record[CRichTextRun::sm_textKey] = text;
    return record;
  }
  static std::vector<CAgg> records(const std::string& notation) {
    std::vector<CAgg> records;
    for (std::size_t start = 0; start < notation.size();) {
      const std::size_t end = std::min(notation.find('|', start), notation.size());
      records.push_back(record(notation.substr(start, end - start)));
      start = end + 1;
    }
    return records;
  }
  CRichTextRunVector runs(const std::string& notation) const {
    CRichTextRunVector runs;
    runs.setRunsFromCAgg(records(notation), store_);
    runs.clearChangeMarkers();
    return runs;
  }
  static std::string notation(const CRichTextRunVector& runs) {
    std::string notation;
    for (const CRichTextRun& run : runs) {
      if (&run != &runs.front()) notation += '|';
      if (run.isUnderlined()) notation += '_';
      for (const char c : run.getText().utf8()) notation += c == '\r' ? '/' : c;
      if (run.getParagraphTag()) notation += '.';
    }
    return notation;
  }

 private:
  CPDDoc document_;
  MoxObj store_, font_;
};
