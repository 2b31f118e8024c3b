// The text on a line: its contents, in the line, above it, or wherever the user has dragged it.
//
//   const CAgg params = annot->getParams(LineCaption::properties());
//   if (const auto caption = LineCaption::of(params, start, end, pageRotation)) quad = caption->getQuad(2);
//
// Drawing, hit tests and handles all place it here, so that they agree.
#pragma once

#include <initializer_list>
#include <optional>

#include "plugin/model/types/lines/CPDLineBase.h"
#include "plugin/model/types/lines/LineKeyPoints.h"

class LineCaption {
 public:
  // The caption of the line drawn from `start` to `end` on a page turned by so many degrees. No result without a text.
  static std::optional<LineCaption> of(const CAgg& params, const CFPPoint& start, const CFPPoint& end,
                                       int32_t pageRotation);
  static std::initializer_list<HSAtom> properties();

  // Draws text and line, in the colour and width of the layout. The endings are left to the caller.
  void layOut(CLayout& layout, MoxDoc document, const LineEndings& endings) const;

  bool isTooWide() const { return isTooWide_; }  // to lie between the endings, which then point inwards
  bool contains(HSFixedPoint point) const;
  HSFixedQuad getQuad(double margin) const;          // round the text
  CFPPoint getOffset(const CFPPoint& middle) const;  // that brings the middle of the text there

 private:
  // The fields below are in coordinates of the line: it runs to the right, through the origin.
  struct Text {
    CAgg runs;
    CHSText font;
    HSFixed size = 0;
    double width = 0, height = 0;

    ATSTextAttributesRec attributes() const;
    void measure();
  };

  void place(const LineLeaders& leaders, bool isOnTop);
  void layOutText(CLayout& layout, MoxDoc document) const;
  void layOutConnector(CLayout& layout) const;
  void layOutLine(CLayout& layout, const LineEndings& endings) const;
  bool isAside() const { return isAbove_ || isBelow_ || isLeft_ || isRight_; }

  Text text_;
  CFPMatrix toPage_;
  double lineWidth_ = 0, length_ = 0;
  bool turnsText_ = false;  // which would stand on its head otherwise

  // Where the user has dragged the text to, from the middle of the line, and whether that is clear of the middle and
  // of the leaders.
  CFPPoint offset_;
  bool isAbove_ = false, isBelow_ = false, isLeft_ = false, isRight_ = false, isBeyond_ = false;

  CFPRect box_;  // of the text
  bool isTooWide_ = false;
  bool isDragged_ = false;  // the text lies there, not in its usual place
};
