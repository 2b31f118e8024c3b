/*
 * Converts text between Unicode and the codes of a PDF font; the host label marks text in the
 * font's own codes and decides whether the way back has to ask the font.
 */
#include "plugin/richtext/fonts/EStrFontEncoding.h"

#include "host/api/PDModel.h"
#include "plugin/richtext/fonts/CFontEncodingConverter.h"

EStrEncoding EStrGetPDFontEncoding(PDFont font) { return CFontEncodingConverter(font).getEncoding(); }

EStr EStrSetEncodingWithPDFont(EStr text, PDFont font) {
  const CFontEncodingConverter converter(font);
  const std::string codes = converter.toFontEncoding(EStrGetUnits(text));
  if (converter.getEncoding() == EStrEncoding::host && !codes.empty())
    return EStrSetBytesWithSize(text, codes.data(), EStrEncoding::host, int32_t(codes.size()));
  EStrSetEncoding(text, converter.getEncoding() == EStrEncoding::pdfDoc ? EStrEncoding::pdfDoc : EStrEncoding::utf16);
  return text;
}

EStr EStrSetEncodingToUCSFromPDFont(EStr text, PDFont font) {
  if (EStrGetEncoding(text) != EStrEncoding::host || EStrIsNull(text)) {
    EStrSetEncoding(text, EStrEncoding::utf16);
    return text;
  }
  const int32_t length = EStrGetLen(text);
  std::string units(2 * std::size_t(length), '\0');
  const auto convert = [&] {
    return PDModel::fontTextToUnicode(font, EStrGetBytes(text), length, reinterpret_cast<uint8_t*>(units.data()),
                                      int32_t(units.size()));
  };
  int32_t size = convert();
  // A negative result is the size needed: three codes get 6 bytes at first, and an answer of -8
  // makes room for 8 and converts again.
  if (size < 0) {  // ligatures stand for several characters
    units.resize(std::size_t(-size));
    size = convert();
  }
  // When nothing could be converted, the text stays as it was, still labelled host.
  return size > 0 ? EStrSetUCSBytesWithSize(text, units.data(), size) : text;
}
