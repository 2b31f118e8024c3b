/*
 * Answers the same questions about a font whether it is built in, installed or in a document.
 * font_ holds one of the three, and the methods branch on it or go through dictionary() and
 * contentFont(), which are null for all but a document's font. Only the properties are cached, on
 * first use.
 */
#include "plugin/richtext/fonts/FontData.h"

#include "plugin/core/HostExceptions.h"
#include "plugin/richtext/fonts/BaseFontFaces.h"
#include "plugin/richtext/fonts/BuiltInFonts.h"
#include "plugin/richtext/fonts/FontStore.h"
#include "plugin/richtext/fonts/SysFonts.h"

const OSFontProperties& FontData::GetOSFontProperties() {
  if (properties_) return *properties_;
  OSFontProperties& properties = properties_.emplace();
  if (const HSAtom* builtIn = std::get_if<HSAtom>(&font_)) {
    properties = BaseFontGetOSFontProperties(*builtIn);
  } else if (const PDSysFont* installed = std::get_if<PDSysFont>(&font_)) {
    PDSysFont::fontProperties(*installed, &properties);
  } else {
    // A document's font that cannot be read leaves the default properties, and these stay cached,
    // so it is not tried again.
    guarded([&] { PDFEditRead::contentFontProperties(contentFont().get(), &properties, 1); });
  }
  return properties;
}

bool FontData::matches(CSSFontData& data) {
  // The font may have gone from the store, and then there is nothing to offer. This comes before
  // the properties, which are read from the dictionary.
  if (std::holds_alternative<InDocument>(font_) && !dictionary()) return false;
  const PDSysFont* const installed = std::get_if<PDSysFont>(&font_);
  return installed ? data.cacheMatchingFont(*installed, GetOSFontProperties())
                   : data.cacheMatchingFont(GetResourceName(), GetOSFontProperties());
}

bool FontData::IsEmbedded() const {
  const ContentFont font = contentFont();
  return font && PDFEditRead::isContentFontEmbedded(font.get());
}

HSAtom FontData::GetResourceName() const {
  if (const HSAtom* builtIn = std::get_if<HSAtom>(&font_)) return *builtIn;
  if (const PDSysFont* installed = std::get_if<PDSysFont>(&font_))
    return FontGetAbbrevName(PDSysFont::fontName(*installed));
  return std::get<InDocument>(font_).name;
}

HSAtom FontData::GetOrCreateFontInDR(MoxObj resources) const {
  // A document's font is not added: its name is returned without a look at the resources.
  if (!std::holds_alternative<InDocument>(font_)) FontGetOrNew(resources, GetResourceName());
  return GetResourceName();
}

PDSysFontAttributes FontData::attributes() const {
  PDSysFont installed;
  if (const PDSysFont* font = std::get_if<PDSysFont>(&font_)) installed = *font;
  // Finds the installed counterpart of a document's font. A built-in font has none here and gets
  // empty attributes.
  if (const ContentFont font = contentFont()) installed = PDSysFont::fontForContentFont(font.get(), 1);
  return installed ? SysFontAttributes(installed) : PDSysFontAttributes();
}

MoxObj FontData::dictionary() const {
  const InDocument* const font = std::get_if<InDocument>(&font_);
  // Looked up by name at each call, so no stale dictionary is held.
  return font ? FontGet(FontGetDefaultStore(font->document), font->name) : MoxObj();
}

ContentFont FontData::contentFont() const {
  const MoxObj font = dictionary();
  return font ? ContentFont::of(font) : ContentFont();
}
