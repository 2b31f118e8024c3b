// Comments as a reader sees them: colours on the page, and the entries that say where they lie.
#pragma once

#include "host/api/HavrSupport.h"
#include "host/api/Mox.h"
#include "tests/support/DrawnPage.h"
#include "tests/support/ShownComments.h"

inline HSFixedPoint fixedPoint(double h, double v) { return CFPPoint{h, v}.toFixedPoint(); }

inline uint32_t colorAt(PDDoc document, int page, double x, double y) {
  return colorAt(CSmartPDPage(document, page), x, y);
}

// The sides of a rectangle entry, in whole points as far as they are: "10 20 30.5 40"; empty when it is missing.
inline std::string numbersOf(CPDAnnot* annot, HSAtom key) {
  const MoxObj array = Mox::entryValue(PDModel::annotationObject(annot->getAnnot()), key);
  std::string text;
  if (Mox::objectType(array) != kMoxArray) return text;
  for (int32_t i = 0; i < Mox::arrayLength(array); ++i) {
    char number[32];
    std::snprintf(number, sizeof number, "%.4g",
                  HavrSupport::fixedToDouble(Mox::fixedValue(Mox::elementValue(array, i))));
    text += (i > 0 ? " " : "") + std::string(number);
  }
  return text;
}
