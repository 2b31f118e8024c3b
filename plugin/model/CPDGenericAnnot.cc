/*
 * Registers a plain factory for each of the listed subtypes with gCPDAnnotFactory, which must
 * exist by then. Such a factory makes a CPDGenericAnnot either from the properties of a new
 * comment or around an annotation that is already there.
 */
#include "plugin/model/CPDGenericAnnot.h"

#include "plugin/model/CPDAnnotFactory.h"

namespace {

class CPDGenericAnnot : public CPDAnnotImpl {
 public:
  using CPDAnnotImpl::CPDAnnotImpl;
  // Gives an empty object even when forced, as nothing is drawn for these subtypes.
  MoxObj generateAppearance(bool force) override { return {}; }
};

class CPDGenericAnnotImplFactory : public CPDAnnotImplFactory {
 public:
  std::unique_ptr<CPDAnnotImpl> newAnnot(HSAtom subtype, PDDoc document, CAgg& params) override {
    // The constructor needs the rectangle, so that is taken from the properties first; the rest is
    // applied to the finished object.
    auto annot = std::make_unique<CPDGenericAnnot>(document, rectOfNewAnnot(params), subtype);
    applyNewParams(*annot, params);
    return annot;
  }
  std::unique_ptr<CPDAnnotImpl> fromPDAnnot(HSAtom subtype, PDAnnot annot) override {
    return std::make_unique<CPDGenericAnnot>(annot);
  }
};

}  // namespace

void PDGenericAnnotInit() {
  for (const CLazyAtom* subtype :
       {&Caret_K, &Circle_K, &FileAttachment_K, &FreeText_K, &Highlight_K, &Ink_K, &Line_K, &Polygon_K, &PolyLine_K,
        &Redact_K, &Square_K, &Squiggly_K, &Stamp_K, &StrikeOut_K, &Text_K, &Underline_K})
    gCPDAnnotFactory->addImplFactory(*subtype, std::make_unique<CPDGenericAnnotImplFactory>());
}
