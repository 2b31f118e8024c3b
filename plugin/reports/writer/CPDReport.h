// Writes a report into a new document of its own: text that flows over pages, columns, images, dividers, a header and
// a footer. Text can be tied to a page of another document: a picture of that page then comes before the report's page,
// or beside it, and a line or a label shows the place.
//
//   CPDReport report;
//   report.writeText(runs, {.page = page, .rect = commentRect});
//   const PDDoc document = report.finish();
//
// Scripts reach it as the class "Report" (CHQSReport.h). What cannot be written raises.
#pragma once

#include <memory>
#include <optional>
#include <string>
#include <unordered_map>
#include <vector>

#include "plugin/appearance/layout/CLayout.h"
#include "plugin/core/CPDDoc.h"
#include "plugin/core/values/CAgg.h"
#include "plugin/reports/writer/CReportSourcePage.h"

struct CReportTextState {
  HSAtom style = kNoAtom;    // a text style of the host
  HSFixed size = kFixedOne;  // a factor
  PDColorValue color{kColorRGB}, assocColor{kColorRGB};
  float assocOpacity = 1;
  float indent = 0;  // negative after more outdents than indents
};

// What a text is about. The rectangle and the point lie on that page.
struct CReportAssoc {
  PDPage page = {};
  std::optional<HSFixedRect> rect = {};
  bool drawsLine = true;
  CAgg::Vector label = {};
  std::optional<HSFixedPoint> labelPoint = {};  // else the top left corner of the rectangle
  bool ignoresLayers = false;                   // its picture also has the comments that do not print
};

struct CReportImage {
  MoxObj xobject = {};  // fills the unit square; null: there is nothing to draw
  int32_t width = 0, height = 0;
};

class CPDReport {
 public:
  using Text = CAgg::Vector;  // runs, with sizes as RichTextPrepForFlow takes them

  // Letter, and margins of half an inch, where none is given. Raises kErrorBadParameter for boxes that are empty or
  // larger than pages can be, and for margins outside the page.
  explicit CPDReport(std::optional<HSFixedRect> pageRect = {}, std::optional<HSFixedRect> marginRect = {});
  ~CPDReport();  // closes the document unless finish has given it away
  CPDReport(const CPDReport&) = delete;
  CPDReport& operator=(const CPDReport&) = delete;

  PDDoc getPDDoc() const { return doc_; }
  PDDoc finish();  // ends the last page. The caller closes the document, and writes nothing more
  void nextPage();

  // --- How it looks
  const PDColorValue& getColor() const { return state_.color; }
  void setColor(const PDColorValue& color) { state_.color = color; }
  const PDColorValue& getAssocColor() const { return state_.assocColor; }
  void setAssocColor(const PDColorValue& color) { state_.assocColor = color; }
  double getAssocOpacity() const { return state_.assocOpacity; }
  void setAssocOpacity(double opacity) { state_.assocOpacity = float(std::clamp(opacity, 0.0, 1.0)); }
  HSAtom getStyle() const { return state_.style; }
  void setStyle(HSAtom style) { state_.style = style; }
  HSFixed getSize() const { return state_.size; }
  void setSize(HSFixed size) { state_.size = size; }
  bool getJoinAssocs() const { return joinAssocs_; }  // a page and the picture of its source share a sheet
  void setJoinAssocs(bool join) { joinAssocs_ = join; }

  // --- Where it goes
  HSFixed getIndent() const;
  void setIndent(HSFixed amount);
  void indent(HSFixed amount, const CReportImage& icon = {});  // the icon fills the new room
  void outdent(HSFixed amount);
  bool setColumnWidths(const std::vector<double>& widths);  // false: they do not fit, and nothing changes
  std::vector<double> getColumnWidths() const;              // the whole width, then those from the second column on

  // --- Writing
  // Writes into the first column. Answers what the text covers on its first page; without text a rectangle turned
  // inside out.
  HSFixedRect writeText(Text text, const CReportAssoc& assoc = {});
  // In the first column the image lies left of the text, in the indentation.
  void writeImage(HSFixed width, const CReportImage& image, int32_t column, bool advance);
  void divide(HSFixed thickness, bool newPageOk);  // below all columns, which end there
  // Header and footer keep the size, style and colour that text has now. A header is written at once on a page that is
  // still empty.
  void setHeaderText(Text text);
  void setFooterText(Text text);

  // Makes an image of an icon's pixels; its swatch gets the colour. Equal ones share one image; too few pixels give
  // none.
  CReportImage createImageResource(const PDColorValue& color, int32_t width, int32_t height, std::string pixels);

 private:
  struct RunningText {
    Text text;
    CReportTextState state;
  };
  class RunningScope;

  static bool isCAggEmpty(const Text& text);
  void prepare(Text& text) const;
  HSFixed measurePreppedTextHeight(const Text& text, HSFixed width) const;
  HSFixedRect flow(Text text, const CReportAssoc& assoc, bool continuesPages);
  void associate(const CReportAssoc& assoc, const HSFixedRect* entry);
  HSFixed getAdjustedLeft() const;
  void moveIndent(float to);

  void openPage();
  void closePage();
  void addPage(CLayout& layout, const HSFixedRect& mediaBox);
  void joinPages(CLayout& left, CLayout& right);
  void writeHeader();
  void writeFooter();

  HSFixedRect pageRect_, marginRect_;
  CPDDoc doc_;
  CReportSourceForms sourceForms_;
  std::unordered_map<std::string, MoxObj> images_;  // by pixels, size and colour
  CReportTextState state_;
  std::optional<RunningText> header_, footer_;
  HSFixed footerHeight_ = 0;
  bool inHeaderFooter_ = false;
  bool joinAssocs_ = false;

  // The page that is being written. It joins the document when it is closed.
  std::unique_ptr<CLayout> layout_;
  HSFixedRect area_;                  // what is left of the first column
  std::vector<HSFixedRect> columns_;  // what is left of the other columns
  std::optional<CReportSourcePage> source_;
  bool joinPending_ = false;
};
