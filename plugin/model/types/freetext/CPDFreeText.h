// Text that shows on the page itself: in a box, typed straight onto the page (the intent FreeTextTypewriter), or in a
// box with a line to what it speaks of (FreeTextCallout). The rectangle of the properties is the box.
//
// Its text is always styled. What the runs leave open comes from a default style, /DS, which other programs know as
// well. Text without a style of its own follows when the default changes.
//
// The functions live in one file a subject: CPDFreeText.cc (properties), CPDFreeTextStyle.cc (text and its style),
// CPDFreeTextAppearance.cc; see also CPDFreeTextCallout.h and CPDFreeTextTools.h.
#pragma once

#include <optional>

#include "plugin/core/values/HSCab.h"
#include "plugin/model/types/CPDDrawnAnnot.h"
#include "plugin/model/types/freetext/CPDFreeTextCallout.h"

class CRichTextState;

class CPDFreeText : public CPDDrawnAnnot {
 public:
  CPDFreeText(PDDoc document, const HSFixedRect& rect) : CPDDrawnAnnot(document, rect, FreeText_K) {}
  explicit CPDFreeText(PDAnnot annot) : CPDDrawnAnnot(annot) {}

  // "fillColor" of the box, "strokeColor" of border and line; "lineEnding", and "callout" with the points of the line:
  // start, knee and end, two numbers each, or none. Of the text: "textFont", "textSize", "linespacing" and
  // "alignment", or all of it as "richDefaults", a run without text.
  void getParams(CPDParamsRequest& request) override;
  void setParams(CAgg& params) override;
  bool standsAlone(HSAtom key) const override { return key != strokeColor_K && CPDDrawnAnnot::standsAlone(key); }
  static CAgg calloutToAgg(const CalloutLine& line);
  // Nothing when there is no line. Raises for other than 4 or 6 numbers.
  static std::optional<CalloutLine> calloutFromAgg(const CAgg& numbers);

  PDColorValue getFillColor() const { return getColor(C_K); }
  void setFillColor(const PDColorValue& color);
  PDColorValue getStrokeColor() override { return getTextColors().fill; }
  void setStrokeColor(const PDColorValue& color) override;
  _BorderRec getBorder() override;
  void setLineEnding(HSAtom style);
  // Without an entry, it is the rotation of the text as it shows.
  int16_t getRotate() const override;
  void setRotate(int16_t degrees) override;
  bool canCopy() override { return !hasWordsInPictureOnly(); }  // they would stay behind
  bool isCallout() const { return getIntent() == FreeTextCallout_K; }

  CAgg getRichContents() override;
  void setRichContents(const CAgg& runs) override;
  HSFixed getLeading() const;  // from one baseline to the next; 0: as the font has it
  void setLeading(HSFixed leading);
  static ATSFontMetricsInfo getDefaultFontMetrics(PDDoc document, const CAgg& params);  // zeros when they name no font

  MoxObj generateBackground(const HSFixedRect* box, HSFixedRect* bounds) override;  // all but the text
  MoxObj getSelectedShapeAppearance() override;                                     // the same, filled with black
  void doInMovementLayout(CLayout& layout, double dx, double dy, double scale) override;

  // Draws a box, and with `line` a callout. The line begins with its ending.
  static void layOut(CLayout& layout, const AppearanceParams& params, const CFPRect& box,
                     const std::optional<CalloutLine>& line);

 protected:
  MoxObj createAppearance() override;
  bool hasPopup() const override { return false; }  // the text shows already

 private:
  std::optional<CalloutLine> getCalloutPoints() const;
  void setCalloutPoints(const CalloutLine& line);
  void moveCallout(const CFPRect& oldBox);

  HSCabinetOwner getDefaultMarkupFont();
  CAgg getDefaultStyle();  // the same as a run without text
  void setDefaultMarkupFont();
  CAgg getRichDefaults();
  void setRichDefaults(const CAgg& style);
  void putDefaultStyle(const CRichTextState& state, bool withTextFont);  // that of /DA, not its own
  void setTextStyle(CAgg& params);
  void putText(HSAtom key, const CEStr& text);

  AppearanceParams getAppearanceParams();
  void layOutShape(CLayout& layout, const AppearanceParams& params, const CFPRect& box);
  void layOutAll(CLayout& layout);
  void layOutRichText(CLayout& layout, HSFixed borderWidth, const CFPRect& box);
  void flowRichText(CLayout& layout, const HSFixedRect& room);
  bool showsItsText();
  bool hasWordsInPictureOnly();

  bool hasNewText_ = false;  // that no appearance shows yet
  MoxObj selectedShape_;     // in the scratch document; null until somebody asks for it
  CFPRect selectedBox_;      // where that lies
};

void PDFreeTextInit();
void PDFreeTextTerm();
