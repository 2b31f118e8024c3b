// A straight line between two points. It can have endings, carry its contents as a caption, and stand off the points
// on leaders, as the dimensions in a drawing do.
#pragma once

#include <optional>

#include "host/api/COMMENTS.h"
#include "plugin/model/types/lines/CPDLineBase.h"
#include "plugin/model/types/lines/LineCaption.h"
#include "plugin/model/types/lines/LineKeyPoints.h"

class CPDLine : public CPDLineBase {
 public:
  CPDLine(PDDoc document, const CFPPoints& points);  // the first two of them
  explicit CPDLine(PDAnnot annot) : CPDLineBase(annot) {}

  // "points", "leaderLength", "leaderExtend", "leaderOffset", "doCaption", "captionStyle" (Inline, Top), "capOffsetH"
  // and "capOffsetV". A new "rect" without points moves and stretches the line.
  void getParams(CPDParamsRequest& request) override;
  void setParams(CAgg& params) override;

  MoxObj generateBackground(const HSFixedRect* box, HSFixedRect* bounds) override;  // a pale line without caption
  HSFixed hitTest(HSFixedPoint point) override;
  bool suppressPopup() override { return getBool(Cap_K); }  // the text shows already
  void doInMovementLayout(CLayout& layout, double dx, double dy, double scale) override;

  // What tools draw in the meantime: a new line as it will be, and a dragged one thin and blue, if wanted with the
  // frame of its caption.
  static void layOutCreationGhost(CLayout& layout, const CommentLineProperties& properties, const CFPPoint& start,
                                  const CFPPoint& end);
  static void layOutManipulationGhost(CLayout& layout, const LineKeyPoints& points, const LineEndings& endings,
                                      const HSFixedQuad* caption = nullptr);

  // The key points of a line with these properties.
  static LineKeyPoints keyPointsOf(const CAgg& params);

 protected:
  MoxObj createAppearance() override;
  HSFixedPoint getOwnHeelPoint() override;  // the middle

 private:
  struct CaptionOffset {
    int32_t h = 0, v = 0;
    friend bool operator==(const CaptionOffset&, const CaptionOffset&) = default;
  };

  CFPPoints getLine() const;  // two points; none when the entry is broken
  void setLine(const CFPPoints& points);
  void fitLine(const CFPRect& old);  // to the new rectangle
  CaptionOffset getCaptionOffset() const;
  void setCaptionOffset(const CaptionOffset& offset);
  LineKeyPoints getKeyPoints() const;
  std::optional<LineCaption> getCaption(const LineKeyPoints& points);
  void layOut(CLayout& layout, bool withCaption);
};

void PDLineInit();
void PDLineTerm();
