// The picture of another document's page in a report, with the lines and labels that point at places on it. The page
// that speaks of them is thought to lie right beside it.
#pragma once

#include <set>

#include "plugin/appearance/layout/CLayout.h"

// Brings pages into the report's document. One that is shown again right away comes only once.
class CReportSourceForms {
 public:
  struct Forms {
    MoxObj contents, comments;  // in the coordinates of the page; either may be null
  };

  explicit CReportSourceForms(MoxDoc target) : target_(target) {}
  MoxDoc target() const { return target_; }
  // Raises when the page's document does not permit it.
  const Forms& of(PDPage page, const HSFixedRect& box, bool ignoresLayers);

 private:
  void meet(PDDoc document);

  const MoxDoc target_;
  std::set<PDDoc> known_;
  std::pair<MoxObj, bool> lastRequest_;
  Forms last_;
};

class CReportSourcePage {
 public:
  // The picture stands upright in the middle of a page of the report, as large as fits.
  CReportSourcePage(CReportSourceForms& forms, PDPage page, const HSFixedRect& pageRect, bool ignoresLayers,
                    bool isFramed);

  bool shows(PDPage page) const;
  CLayout& layout() { return layout_; }

  // Draws one half of the line here, the other on the report's page. The entry lies there, the rectangle on the source.
  void drawAssoc(CLayout& report, HSFixedRect entry, const HSFixedRect& rect, const PDColorValue& color,
                 double opacity);
  // Draws prepared text in a small box that hangs from that point of the source.
  void drawAssocText(HSFixedPoint point, const CAgg::Vector& text);

 private:
  HSFixedPoint inPicture(HSFixedPoint point) const;
  void putBesideOthers(HSFixedRect& label);

  const MoxDoc document_;
  const MoxObj page_;
  const HSFixedRect pageRect_;
  HSFixedRect box_;
  HSFixedMatrix matrix_;
  CLayout layout_;
  std::vector<HSFixedRect> labels_;
};
