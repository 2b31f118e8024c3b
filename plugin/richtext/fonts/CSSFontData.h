// A font in the words of style sheets, and the fonts found for it.
//
// Styled text names families, a weight, a style and a stretch, but no particular font. This holds such a description
// for one run or one style, finds out how well a font matches it, and puts the best one into a document:
//
//   CSSFontData data(FontGetDefaultStore(document));
//   data.setPropsFromRichTextRun(run);
//   CFontManager::GetOrCreateMatchingFont(data, false, false);
//   run.setFont(data.getResourceName(), data.resources);
#pragma once

#include <cstdint>
#include <vector>

#include "host/api/HostTypes.h"
#include "host/api/PDSysFont.h"
#include "plugin/core/CLazyAtom.h"
#include "plugin/core/text/CHSText.h"

class CAgg;
class CRichTextRun;
class CRichTextState;

class CSSFontData {
 public:
  struct FontResRec {
    HSAtom family = 0;
    PDSysFont sysFont = {};  // the best installed font so far
    HSAtom resName = 0;      // what the document calls the font that stands for the family; 0 when none does yet
  };

  explicit CSSFontData(MoxObj resources);  // the font store that fonts are looked up and made in

  // --- The description -------------------------------------------------------------------------------
  // These replace weight, style and stretch. Families are added behind those that are there; a generic one becomes
  // `generic`, and is a family too when there is no other.
  void setPropsFromCAgg(const CAgg& record);  // a run as a record
  void setPropsFromRichTextRun(const CRichTextRun& run);
  void setPropsFromRichTextState(const CRichTextState& state);  // without families: Helvetica
  void setPropsFromMoxObj(MoxObj font);                         // what a document's font is, with its one family

  std::vector<HSAtom> getFamilyNames() const;
  bool wantsBold() const { return weight >= 700; }
  bool wantsItalic() const { return style == cssItalic_K; }
  // "font: italic bold 'Times New Roman',serif 12.0pt". Size 0 is the usual one.
  CHSText createCSSFontDescriptor(HSFixed size) const;
  // Whether both name the same width of letters, each in the words of style sheets or of font descriptors.
  static bool stretchMatches(HSAtom a, HSAtom b);
  // The same description; a list of families equals each longer one that begins like it.
  friend bool operator==(const CSSFontData& a, const CSSFontData& b);

  // --- Fonts that match it -----------------------------------------------------------------------------
  // Whether a font that may not be embedded is wanted at all: the user decides.
  bool checkEmbedPrefs(PDSysFont font) const;
  bool checkEmbedPrefs(PDEFont font) const;

  // Offers an installed font. True when it is exactly what is described; else the best one offered is kept, and
  // what it lacks is imitated.
  bool cacheMatchingFont(PDSysFont font, const OSFontProperties& properties);
  // Offers a font that the document has under that name. Taken only when it is exactly what is described.
  bool cacheMatchingFont(HSAtom name, const OSFontProperties& properties);
  // Takes a built-in font for one of the families and puts it into the document.
  bool cacheMatchingBaseFont();
  // Puts the installed font that was kept into the document. One that cannot be had becomes Helvetica.
  void createFonts();

  PDSysFont getSysFont() const;    // the first one kept, or null
  HSAtom getResourceName() const;  // of the font found; 0 when there is none

  MoxObj resources;
  int32_t weight = 400;
  HSAtom style;  // "normal", "italic"
  int32_t script = 0;
  HSAtom stretch;  // "normal", "condensed" ...
  FontResRec generic;
  std::vector<FontResRec> families;  // the best first

  bool inexact = true;  // no exact match yet
  bool synthBold = false, synthItalic = false;
  CRichTextRun* owner = nullptr;  // its user's: the run that it was made for

 private:
  void setProps(int32_t newWeight, HSAtom newStyle, HSAtom newStretch, int32_t newScript,
                const std::vector<HSAtom>& names);

  bool useNonEmbeddable_, useSymbolicNonEmbeddable_;
};
