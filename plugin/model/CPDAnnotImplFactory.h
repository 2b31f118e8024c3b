// Makes the models of one subtype. Each subtype registers one with gCPDAnnotFactory at its start.
//
//   void PDSquareInit() {
//     gCPDAnnotFactory->addImplFactory(Square_K, std::make_unique<CPDAnnotImplFactoryOf<CPDSquare>>());
//   }
//   void PDSquareTerm() { gCPDAnnotFactory->removeImplFactory(Square_K); }
#pragma once

#include <memory>

#include "plugin/model/CPDAnnotImpl.h"

class CPDAnnotImplFactory {
 public:
  virtual ~CPDAnnotImplFactory() = default;

  // A new annotation with all the properties of the record, on the page that it names. Null: there can be none.
  virtual std::unique_ptr<CPDAnnotImpl> newAnnot(HSAtom subtype, PDDoc document, CAgg& params) = 0;
  virtual std::unique_ptr<CPDAnnotImpl> fromPDAnnot(HSAtom subtype, PDAnnot annot) = 0;

 protected:
  // "rect", or a square of 100 points at the origin when that is missing or has no area.
  static HSFixedRect rectOfNewAnnot(CAgg& params);
  // Gives a new annotation its properties, and hangs its pop-up in its place unless they say where it is.
  static void applyNewParams(CPDAnnotImpl& annot, CAgg& params, bool heelsPopup = true);
};

// The factory for a model that has the constructors (PDDoc, const HSFixedRect&) and (PDAnnot). Subtypes that are not
// placed by their rectangle override newAnnot.
template <class Model, bool HeelsPopup = true>
class CPDAnnotImplFactoryOf : public CPDAnnotImplFactory {
 public:
  std::unique_ptr<CPDAnnotImpl> newAnnot(HSAtom subtype, PDDoc document, CAgg& params) override {
    auto annot = std::make_unique<Model>(document, rectOfNewAnnot(params));
    applyNewParams(*annot, params, HeelsPopup);
    return annot;
  }
  std::unique_ptr<CPDAnnotImpl> fromPDAnnot(HSAtom subtype, PDAnnot annot) override {
    return std::make_unique<Model>(annot);
  }
};
