// Table "PDSysFont": the fonts of this machine.
//
// The list is made when somebody first asks, has the same order each time, and stays for the run. A
// font is called by its PostScript name ("LiberationSans-Bold"); documents know it by that name too.
#pragma once

#include <compare>

#include "host/api/HostTable.h"
#include "host/api/HostTypes.h"

inline HFT gPDSysFontHFT = nullptr;

using PDEFont = HostHandle<struct PDEFontTag>;     // a font for page contents; see PDFEditWrite.h
using PDEEncoding = const struct PDEEncodingRec*;  // what its codes stand for; see PDFEditWrite.h

enum PDSysFontFlags : uint32_t {  // as in font descriptors
  kFontFixedPitch = 0x01,
  kFontSerif = 0x02,
  kFontSymbolic = 0x04,
  kFontScript = 0x08,  // looks written by hand
  kFontNonsymbolic = 0x20,
  kFontItalic = 0x40,
};

enum PDSysFontProtection : uint32_t {  // what the licence forbids
  kNoEmbedding = 0x01,
  kNoEditableEmbedding = 0x02,  // embedded for display and print only
};

enum PDSysFontPackage : int32_t {  // the file that a font comes in
  kPackageType1 = 1,               // Type 1 or bare CFF
  kPackageTrueType = 2,
  kPackageOpenTypeCFF = 6,
  kPackageOpenTypeCID = 7,       // CFF with the characters of a collection
  kPackageOpenTypeTrueType = 8,  // TrueType with tables for complex scripts
};

struct PDSysFontAttributes {
  HSAtom name = 0;
  HSAtom type = 0;  // "Type1", "TrueType" or "Type0"
  uint32_t flags = 0;
  HSAtom psName = 0;
  HSAtom ordering = kNoAtom;  // "Japan1", "CNS1", "GB1", "Korea1" ...; none for a font without a collection
  uint32_t protection = 0;    // 0: may be embedded
  int32_t packageType = 0;
};

// A font in the words of style sheets.
struct OSFontProperties {
  int32_t size = sizeof(OSFontProperties);
  int32_t weight = 0;  // 100 to 900: 400 is normal, 700 bold
  bool italic = false;
  int32_t script = 0;        // HSScript: whom the font is made for
  HSAtom stretch = kNoAtom;  // "Normal", "UltraCondensed" ... as in font descriptors
  HSAtom generic = 0;        // "serif", "sans-serif", "monospace", "cursive" or "Symbol"; 0 when not known
  HSAtom family = kNoAtom;
};

enum HSFontStyle : int8_t { kRegularStyle = 0, kBoldStyle = 1, kItalicStyle = 2, kBoldItalicStyle = 3 };

// One font. It is good for the whole run. The operations of the table are members, since table and handle share their
// name:
//
//   if (PDSysFont::fontStyleCode(font) == kBoldStyle) ...
class PDSysFont {
 public:
  using Record = struct PDSysFontRec;
  constexpr PDSysFont() = default;
  constexpr PDSysFont(std::nullptr_t) {}
  constexpr explicit PDSysFont(const Record* record) : record_(record) {}

  constexpr explicit operator bool() const { return record_ != nullptr; }
  constexpr const Record* record() const { return record_; }  // for the host
  friend constexpr bool operator==(PDSysFont, PDSysFont) = default;
  friend constexpr auto operator<=>(PDSysFont, PDSysFont) = default;

  // The visitor gets every font, until it answers false.
  using Visitor = bool(PDSysFont font, void* clientData);
  static HOST_OPERATION(gPDSysFontHFT, 1000, enumerateFonts, void(Visitor* visit, void* clientData));
  // Finds the font by the name in the record; null when there is none. The size is that of the record.
  static HOST_OPERATION(gPDSysFontHFT, 1015, fontForAttributes,
                        PDSysFont(const PDSysFontAttributes* attributes, int32_t size, int32_t option));
  // Answers the installed font from which a document's font was made, or null.
  static HOST_OPERATION(gPDSysFontHFT, 1020, fontForContentFont, PDSysFont(PDEFont font, int32_t option));

  static HOST_OPERATION(gPDSysFontHFT, 1050, fontAttributes,
                        void(PDSysFont font, PDSysFontAttributes* attributes, int32_t size));
  static HOST_OPERATION(gPDSysFontHFT, 1055, fontProperties, void(PDSysFont font, OSFontProperties* properties));
  static HOST_OPERATION(gPDSysFontHFT, 1060, fontName, HSAtom(PDSysFont font));
  static HOST_OPERATION(gPDSysFontHFT, 1065, fontFamilyName, HSAtom(PDSysFont font));
  // Gives the family's name, in the user's language where the font knows it.
  static HOST_OPERATION(gPDSysFontHFT, 1070, fontFamilyText, void(PDSysFont font, HSText text));
  // Answers what font dialogs call it, together with its style code: "Liberation Sans". It lasts for the run.
  static HOST_OPERATION(gPDSysFontHFT, 1075, fontFaceName, const char*(PDSysFont font));
  static HOST_OPERATION(gPDSysFontHFT, 1080, fontStyleCode, int8_t(PDSysFont font));
  static HOST_OPERATION(gPDSysFontHFT, 1085, fontScript, int32_t(PDSysFont font));
  // Answers the path of the font's file; null when the file has gone.
  static HOST_OPERATION(gPDSysFontHFT, 1090, fontPlatformData, const void*(PDSysFont font));
  // Answers the flags for PDFEditWrite::newContentFontEncoded with that encoding (null: the font's own); -1 when the
  // font cannot have it. Raises system 3, number 0x55 when the files of the font's collection are missing.
  static HOST_OPERATION(gPDSysFontHFT, 1095, fontCreationFlags, int32_t(PDSysFont font, PDEEncoding encoding));
  // Callers name every font that they set text in. The host does nothing with it.
  static HOST_OPERATION(gPDSysFontHFT, 1100, notifyFontUse, void(PDFont font));

 private:
  const Record* record_ = nullptr;
};
