/*
 * Draws a new line between two points, and edits the caption of an existing one where it stands.
 * awaken builds the edit parameters so that the text sits on the middle of the caption, and hands
 * them to a CLineHavrTextEditMgr, which stores the text when the edit ends. Creation and its ghost
 * both leave the geometry to the PDLine functions.
 */
#include "plugin/tools/lines/CHVLineToolBase.h"

#include <algorithm>

#include "plugin/core/geometry/HFFixedNumber.h"
#include "plugin/interaction/handlers/CHVAnnotAnnotHandler.h"
#include "plugin/model/CPDAnnotFactory.h"
#include "plugin/model/types/lines/CPDLineTools.h"
#include "plugin/richtext/fonts/BuiltInFonts.h"
#include "resources/strings/drawing-tools.h"

namespace {

class CLineHavrTextEditMgr : public CAnnotTextEditMgr {
 public:
  CLineHavrTextEditMgr(CHVLineToolBase& tool, CPDAnnot& annot, HVPageView pageView,
                       const ATSInteractiveParamsRec& parameters)
      : CAnnotTextEditMgr(tool, annot, pageView, parameters), rect_(parameters.rect) {}

 private:
  void end(CPDAnnot& annot) override {
    if (!endedByEscape()) store(annot);
    const HVDoc document = HavrView::documentOfPageView(getPageView());
    // The line is selected again after the edit, provided that its annotation is still there and
    // the document has not been closed meanwhile.
    if (getAnnot() && HavrView::documentIsLive(document)) CHVAnnotAnnotHandler::updateSelect(0, document, &annot, 1);
  }
  CAgg paramsForRuns(const CPDAnnot&, const CAgg::Vector& runs) override {
    return CAgg::HSAtomMap{{richContents_K, runs}};
  }
  // The background uses the rectangle from the start of the edit, which is why rect_ is a copy.
  MoxObj makeFirstBackground(CPDAnnot& annot) override { return annot.generateBackground(&rect_, nullptr); }

  HSFixedRect rect_;
};

// Margins that leave the largest box with its middle there. The text is edited in the middle of the box.
HSFixedRect marginsRound(const CFPPoint& middle, const CFPRect& rect) {
  // `aside` is twice the distance from the centre of the rectangle to the middle wanted, and goes
  // to the opposite side. In a rectangle from 0 to 100 with the middle at 70 it is 140 - 100 = 40:
  // the left margin becomes 40, and the box from 40 to 100 has its middle at 70. With 30 it is -40
  // and the right margin gets it.
  const double aside = 2 * middle.h - rect.left - rect.right, up = 2 * middle.v - rect.bottom - rect.top;
  return {.left = toFixed(std::max(aside, 0.0)),
          .top = toFixed(std::max(-up, 0.0)),
          .right = toFixed(std::max(-aside, 0.0)),
          .bottom = toFixed(std::max(up, 0.0))};
}

}  // namespace

void CHVLineToolBase::awaken(HVPageView pageView, CPDAnnot& annot, int32_t x, int32_t y) {
  if (!prepareEdit(pageView, annot)) return;
  const CAgg defaults = gCPDAnnotFactory->getDefaults(annot.getSubtype(), annot.getIntent());
  ATSInteractiveParamsRec parameters = newEditParameters(kEditCaption, IDS_LINE_PROPERTY_TITLE);
  // The caption is edited at the rotation of the page, not at the angle of the line.
  parameters.rotation = int16_t(PDModel::pageRotation(annot.getPDPage()));
  parameters.rect = annot.getParam(rect_K).toFixedRect();
  parameters.margins = marginsRound(PDLineGetCaptionMiddle(annot), CFPRect::fromFixed(parameters.rect));
  // A caption that is there looks as it is drawn on the line: black where its text names no colour.
  const bool isNew = annot.getParamAsText(contents_K).isEmpty();
  parameters.attributes = {.font = CAgg(FontGetBaseName(defaults[textFont_K].toHSAtom())).toCHSText().release(),
                           .size = toFixed(defaults[textSize_K].todouble()),
                           .color = isNew ? defaults[textColor_K].toPDColorValueRec() : PDColorValue{kColorGray, {}},
                           .alignment = 1,
                           .isLabel = true};
  openEdit(std::make_unique<CLineHavrTextEditMgr>(*this, annot, pageView, parameters), pageView, x, y);
}

void CHVLineToolBase::createAnnot(HVPageView pageView, const CFPPoint& start, const CFPPoint& end) {
  CAgg params;
  PDLineSetUpNewParams(HavrView::pageOfPageView(pageView), start, end, params);
  newAnnot(pageView, std::move(params));
}

void CHVLineToolBase::doGhostLayout(PDPage page, const CFPPoint& start, const CFPPoint& end, CLayout& layout) {
  CommentLineProperties properties;
  // The tool type serves as the intent, so the ghost of the Arrow tool is laid out as an arrow.
  properties.intent = getToolType();
  PDLineDoLayOutCreationGhost(layout, properties, page, start, end);
}
