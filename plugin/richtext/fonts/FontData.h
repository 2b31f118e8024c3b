// One font that a text can have, wherever it comes from: built in, installed, or in a document.
#pragma once

#include <cstdint>
#include <optional>
#include <variant>

#include "host/api/HostTypes.h"
#include "host/api/PDSysFont.h"
#include "plugin/richtext/fonts/CSSFontData.h"
#include "plugin/richtext/fonts/ContentFont.h"

class FontData {
 public:
  struct InDocument {  // in its font store
    MoxDoc document;
    HSAtom name;
    friend bool operator==(const InDocument&, const InDocument&) = default;
  };

  explicit FontData(HSAtom builtInFont) : font_(builtInFont) {}
  explicit FontData(PDSysFont font) : font_(font) {}
  explicit FontData(InDocument font) : font_(font) {}

  bool isFont(PDSysFont font) const { return font_ == Font(font); }
  bool isFont(const InDocument& font) const { return font_ == Font(font); }

  const OSFontProperties& GetOSFontProperties();  // looked up once
  bool matches(CSSFontData& data);  // exactly; else the data may keep an installed font for want of a better

  uint32_t GetPermissions() const { return attributes().protection; }  // PDSysFontProtection
  uint32_t GetFlags() const { return attributes().flags; }             // PDSysFontFlags
  bool IsEmbedded() const;                                             // in its document

  HSAtom GetResourceName() const;                      // what the font store calls it
  HSAtom GetOrCreateFontInDR(MoxObj resources) const;  // also puts the font there, if it is missing

 private:
  using Font = std::variant<HSAtom, PDSysFont, InDocument>;

  PDSysFontAttributes attributes() const;  // of the installed font, or of that from which a document has its own
  MoxObj dictionary() const;               // of a document's font; null for others, and when it was deleted
  ContentFont contentFont() const;         // the same

  Font font_;
  std::optional<OSFontProperties> properties_;
};
