/*
 * Makes the parts of a PDF font dictionary that follow from a font face: the name of a subset, the
 * descriptor with its metrics, and the key and dictionary for the embedded program. The last two
 * both depend on the kind of outlines, so they have to be asked about the same face.
 */
#include "host/text/FontDictionaries.h"

#include <cmath>
#include <random>

#include "host/api/PDSysFont.h"

namespace viewer {

std::string subsetName(const std::string& fontName) {
  // Seeded once and shared by later calls. Six letters allow about 309 million marks, so a
  // repetition is unlikely but not checked.
  static std::mt19937 random{std::random_device()()};
  std::string name;
  for (int i = 0; i < 6; ++i) name += char('A' + random() % 26);
  return name + '+' + fontName;
}

// Halves round away from zero: 12.5 gives 13, and -12.5 gives -13.
QPDFObjectHandle number(double value) { return QPDFObjectHandle::newInteger(std::lround(value)); }

QPDFObjectHandle newFontDescriptor(const FontFace& face, const std::string& name, uint32_t flags) {
  const FaceMetrics& metrics = face.metrics();
  QPDFObjectHandle descriptor = QPDFObjectHandle::newDictionary();
  descriptor.replaceKey("/Type", QPDFObjectHandle::newName("/FontDescriptor"));
  descriptor.replaceKey("/FontName", QPDFObjectHandle::newName("/" + name));
  descriptor.replaceKey("/Flags", QPDFObjectHandle::newInteger(flags));
  descriptor.replaceKey("/FontBBox", QPDFObjectHandle::newArray({number(metrics.left), number(metrics.bottom),
                                                                 number(metrics.right), number(metrics.top)}));
  descriptor.replaceKey("/ItalicAngle", number(metrics.italicAngle));
  descriptor.replaceKey("/Ascent", number(metrics.ascent));
  // The metrics count the descent downwards, while PDF wants it negative below the baseline: 212
  // becomes -212.
  descriptor.replaceKey("/Descent", number(-metrics.descent));
  descriptor.replaceKey("/CapHeight", number(metrics.capHeight));
  descriptor.replaceKey("/XHeight", number(metrics.xHeight));
  descriptor.replaceKey("/StemV", number(metrics.stemWidth));
  return descriptor;
}

const char* programKey(const FontFace& face) {
  switch (face.outlines()) {
    case FontFace::Outlines::kTrueType:
      return "/FontFile2";
    case FontFace::Outlines::kCFF:
      return "/FontFile3";
    default:
      return "/FontFile";
  }
}

QPDFObjectHandle programDictionary(const FontFace& face, bool isCID) {
  QPDFObjectHandle dictionary = QPDFObjectHandle::newDictionary();
  // Data put into the stream has to be deflated to match this.
  dictionary.replaceKey("/Filter", QPDFObjectHandle::newName("/FlateDecode"));
  // FontFile3 holds several formats, so the stream must name its own.
  if (face.outlines() == FontFace::Outlines::kCFF)
    dictionary.replaceKey("/Subtype", QPDFObjectHandle::newName(isCID ? "/CIDFontType0C" : "/Type1C"));
  return dictionary;
}

}  // namespace viewer
