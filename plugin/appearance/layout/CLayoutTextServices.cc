// Text of CLayout that needs shaping, fonts for every script or styles: the host lays it out, and what it gives
// back is appended as it is.
#include <algorithm>

#include "host/api/Core.h"
#include "host/api/HavrSupport.h"
#include "plugin/appearance/layout/CLRichText.h"
#include "plugin/appearance/layout/CLayout.h"
#include "plugin/core/HostExceptions.h"
#include "plugin/core/text/CHSText.h"
#include "plugin/core/values/HSCab.h"

namespace {

constexpr int32_t kErrorNoLayoutContext = 0x40000007;

// A size of zero is refused before the host is asked. autosizeComplexText does not call this,
// since there a zero asks for a size to be worked out.
void requireSize(const ATSTextAttributesRec& attributes) {
  if (attributes.size == 0) raiseHostError(kErrorBadParameter);
}

// Callers keep the result as a temporary inside one expression, so the host text lives until the
// call they forward to has returned.
CHSText hostText(const CEStr& text) { return CHSText::adopt(HSTextFromEStr(text.get())); }

}  // namespace

// --- The layout context ------------------------------------------------------------------------------------

void CLayout::initComplexLayout(MoxDoc document, uint16_t a, uint16_t b, bool prime) {
  // A context already open for this document is kept as it is, and then a, b and prime have no
  // effect.
  if (complexLayout_ && complexDocument_ == document) return;
  termComplexLayout();
  complexLayout_.reset(HavrTextServices::openContext(document, a, b));
  if (!complexLayout_) raiseHostError(kErrorNoLayoutContext);
  // Recorded only once the context is open. When opening fails, both members stay empty after
  // termComplexLayout, so the next call tries again.
  complexDocument_ = document;
  if (prime) HavrTextServices::afterOpen(complexLayout_.get());
}

void CLayout::termComplexLayout() {
  complexLayout_.reset();
  complexDocument_ = {};
}

// Most methods here start with this, because they hand the context to the host without looking at
// it again.
void CLayout::ensureLayoutContext() const {
  if (!complexLayout_) raiseHostError(kErrorBadState);
}

// Without a context there is nothing to collect, so this returns quietly where the other methods
// raise.
void CLayout::commitComplexLayout() {
  if (!complexLayout_) return;
  int32_t count = 0;
  // The host's array goes back through freeBlock when the scope is left, so the loop may only use
  // it in place. The count starts at zero, so that the loop does nothing if the host leaves it
  // untouched.
  const std::unique_ptr<ATSResourceRec, void (*)(ATSResourceRec*)> resources(
      HavrTextServices::contextResources(complexLayout_.get(), &count),
      [](ATSResourceRec* block) { HavrSupport::freeBlock(block); });
  for (int32_t i = 0; i < count; ++i) {
    const ATSResourceRec& resource = resources.get()[i];
    addResource(resource.kind, resource.name, kNoAtom, resource.object);
  }
}

void CLayout::setComplexTextAttrs(const ATSTextAttributesRec& attributes, uint16_t flag) {
  ensureLayoutContext();
  requireSize(attributes);
  HavrTextServices::setDefaultAttributes(complexLayout_.get(), &attributes, flag);
}

void CLayout::primeFudgeForLayoutState(HSText fontName, HSFixed size) {
  ensureLayoutContext();
  HavrTextServices::assumeFont(complexLayout_.get(), CHSText(fontName).getHSAtom(), size);
}

// --- Measuring ------------------------------------------------------------------------------------------------

void CLayout::measureComplexText(HSText text, const ATSTextAttributesRec& attributes, HSFixed& width, HSFixed& height) {
  ensureLayoutContext();
  requireSize(attributes);
  // Cleared after the checks: a refused call leaves the caller's values alone, and a host that
  // writes nothing yields zeros.
  width = height = 0;
  HavrTextServices::measureText(complexLayout_.get(), text, &attributes, &width, &height);
}

void CLayout::measureComplexText(const CEStr& text, const ATSTextAttributesRec& attributes, HSFixed& width,
                                 HSFixed& height) {
  measureComplexText(hostText(text).get(), attributes, width, height);
}

HSFixedRect CLayout::getComplexTextExtent(uint16_t flag) {
  ensureLayoutContext();
  HSFixedRect extent;
  HavrTextServices::textExtent(complexLayout_.get(), &extent, flag, 0);
  return extent;
}

HSFixed CLayout::autosizeComplexText(HSText text, const ATSTextAttributesRec* attributes, HSFixed width, HSFixed height,
                                     bool multiline, HSFixed minSize, HSFixed maxSize) {
  constexpr HSFixed kLargestOfLines = 12 * kFixedOne, kLargestOfOneLine = 144 * kFixedOne;
  ensureLayoutContext();
  // Works on a copy, so the caller's attributes keep their size of zero.
  ATSTextAttributesRec sized = attributes ? *attributes : ATSTextAttributesRec();
  if (sized.size == 0) {
    // The largest size to begin with, held down by the height and then by maxSize unless that is
    // zero. One line in a height of 20 with a maxSize of 18 gives min(144, 20) = 20, then 18;
    // several lines would start from 12.
    sized.size = std::min(multiline ? kLargestOfLines : kLargestOfOneLine, height);
    if (maxSize != 0) sized.size = std::min(sized.size, maxSize);
  }
  // Null attributes are passed on as null, not as the copy. The host gets the addresses of this
  // method's own width and height, so the caller does not see changes to them.
  return HavrTextServices::fittingSize(complexLayout_.get(), text, attributes ? &sized : nullptr, &width, &height,
                                       multiline, minSize, maxSize);
}

HSFixed CLayout::autosizeComplexText(const CEStr& text, const ATSTextAttributesRec* attributes, HSFixed width,
                                     HSFixed height, bool multiline, HSFixed minSize, HSFixed maxSize) {
  return autosizeComplexText(hostText(text).get(), attributes, width, height, multiline, minSize, maxSize);
}

// --- Text ---------------------------------------------------------------------------------------------------------

// The host's operators count on colours and text state as they are at the beginning.
void CLayout::resetForComplexText() {
  // Whatever the host returns is appended unchanged, so each flowing method calls this first. The
  // values are the PDF defaults: no extra spacing or rise, plain filling, and a horizontal scale
  // of 100 percent.
  resetGState();
  setTextCharacterSpacing(0);
  setTextWordSpacing(0);
  setTextHorizontalScaling(100 * kFixedOne);
  setTextRise(0);
  setTextRender(0);
}

// Takes over the host text, so callers pass a fresh result and do not release it themselves.
void CLayout::catComplexText(HSText content) { catString(CHSText::adopt(content).utf8()); }

void CLayout::flowComplexText(HSText text, const ATSTextAttributesRec& attributes, const HSFixedRect& rect,
                              bool onlyInside) {
  ensureLayoutContext();
  requireSize(attributes);
  // Comes after the checks, so that a refused call adds nothing to the content.
  resetForComplexText();
  catComplexText(HavrTextServices::flowText(complexLayout_.get(), text, &attributes, &rect, onlyInside));
}

void CLayout::flowComplexText(const CEStr& text, const ATSTextAttributesRec& attributes, const HSFixedRect& rect,
                              bool onlyInside) {
  flowComplexText(hostText(text).get(), attributes, rect, onlyInside);
}

void CLayout::flowComplexRichText(const CAgg& rich, const ATSTextAttributesRec& attributes, const HSFixedRect& rect,
                                  bool onlyInside) {
  ensureLayoutContext();
  requireSize(attributes);
  // Converted before the reset, so that a failure here leaves the content as it was. The owner
  // keeps the runs alive until the host has flowed them.
  const HSCabinetOwner runs = CAgg2HSCab(rich);
  resetForComplexText();
  catComplexText(HavrTextServices::flowRichText(complexLayout_.get(), runs.get(), &attributes, &rect, onlyInside));
}

HSFixed CLayout::flowComplexRichText(CLRichText& rich, const HSFixedRect& rect, uint16_t flag, bool& overflow) {
  ensureLayoutContext();
  if (!rich.get()) raiseHostError(kErrorBadState);
  resetForComplexText();
  // Filled in by the host while the argument of catComplexText is worked out, hence ready when it
  // is returned.
  HSFixed height = 0;
  catComplexText(HavrTextServices::flowNextPiece(complexLayout_.get(), rich.get(), &rect, flag, &overflow, &height));
  return height;
}

void CLayout::flowComplexRichTextString(HSText text, const ATSTextAttributesRec& attributes, const HSFixedRect& rect,
                                        bool onlyInside) {
  ensureLayoutContext();
  requireSize(attributes);
  resetForComplexText();
  catComplexText(HavrTextServices::flowRichString(complexLayout_.get(), text, &attributes, &rect, onlyInside));
}

void CLayout::emitComplexText(const HSFixedRect& rect, bool onlyInside) {
  ensureLayoutContext();
  resetForComplexText();
  // No text or attributes are handed over, so what is drawn depends on what the context already
  // holds.
  catComplexText(HavrTextServices::emitContent(complexLayout_.get(), &rect, onlyInside));
}

void CLayout::drawBarcode(const ATSBarcodeAttributesRec& barcode, const ATSTextAttributesRec& attributes,
                          const HSFixedRect& rect) {
  ensureLayoutContext();
  resetForComplexText();
  // For a symbology that the host cannot draw, a light grey box fills the place of the barcode.
  if (HavrTextServices::canDrawBarcode(barcode.symbology))
    return catComplexText(HavrTextServices::drawBarcode(complexLayout_.get(), &barcode, &attributes, &rect));
  CLayout box;  // the host's content leaves the bounds alone, too
  // Saved and restored around the box, so that its grey does not colour what follows once the
  // description is appended here.
  box.gsave();
  box.setFillGray(kFixedOne * 3 / 4);
  box.rect(rect);
  box.fill();
  box.grestore();
  catString(box.getDesc());
}

// Records a font and an open text object without writing any operator, for text that did not come
// through this class's own methods. The matrix is marked as not current, so its reset value must
// not be taken for the real position.
void CLayout::doFudgeState(HSAtom font, HSFixed size) {
  state_.font = font;
  state_.fontSize = size;
  state_.textMatrix = {};
  state_.textMatrixIsCurrent = false;  // the text may have gone on
  inText_ = true;
}
