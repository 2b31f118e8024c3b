// Finds the font for a text that names none.
//
// It knows the built-in fonts, those of each document and the installed ones by their families. Going through the
// installed fonts starts with the first question and goes on in idle time; a question that needs them all has them
// all. Whoever gives runs their fonts asks GetOrCreateFonts.
#pragma once

#include <cstdint>
#include <vector>

#include "host/api/HostTypes.h"
#include "plugin/core/values/CAgg.h"
#include "plugin/richtext/fonts/CSSFontData.h"
#include "plugin/richtext/fonts/FontData.h"

class CFontManager {
 public:
  // --- A font in the document: noted in the data (getResourceName) and made when missing ------------------
  // With `refresh`, fonts that the document got meanwhile count too. Embedded fonts that may not be written with are
  // passed over, unless restrictions are ignored.
  static void GetOrCreateMatchingFont(CSSFontData& data, bool refresh, bool ignoreRestrictions);
  static void GetOrCreateFonts(std::vector<CSSFontData>& list, bool ignoreRestrictions);  // all for one document
  // Any font for the script that the data want. Without one, Helvetica or kNoAtom.
  static HSAtom GetFontForScript(CSSFontData& data, bool helveticaFallback);

  // --- What the best known font is like; nothing is made -----------------------------------------------------
  static FontData* GetMatchingFontData(const CSSFontData& data, bool refresh);  // ours; null when there is none
  static void GetOSFontProperties(const CSSFontData& data, OSFontProperties& properties);  // unchanged without a font
  // A font that nobody knows may be embedded: nothing is embedded then.
  static bool CanEmbedFont(const CSSFontData& data, bool& symbolic);
  // The same for the fonts of all runs. `symbolic` says whether one that may not be embedded has symbols instead of
  // letters.
  static bool CanEmbedFonts(const CAgg::Vector& runs, MoxObj resources, bool& symbolic, bool& multiple);

  // Whether the machine has character maps and a font for text in that script (HSScript); else the user, who may be
  // reading that document, is told once.
  static bool CheckRequiredResources(int32_t script, MoxDoc document);
  static bool CheckRequiredResources(const CSSFontData& data, MoxDoc document);  // for the script of its best font

  // --- Documents: their fonts are read when somebody first asks, and anew after a save ----------------------------
  static void LoadDoc(MoxDoc document);    // adds those that are not known yet
  static bool RemoveDoc(MoxDoc document);  // false when it had none

 private:
  static void Init();
  static void Term();
  static void LoadNames();
};
