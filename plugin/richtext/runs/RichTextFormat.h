// How styled text looks: what runs (CRichTextRun) and formattings to apply (CRichTextState) have in common.
//
// The properties lie in a record: entries under atoms, the form in which styled text travels between subsystems.
// Whoever makes or reads records uses the keys here. Copies share the record until one of them changes.
#pragma once

#include <cstdint>
#include <memory>
#include <vector>

#include "host/api/HostTypes.h"
#include "plugin/core/CLazyAtom.h"
#include "plugin/core/values/CAgg.h"

enum class RichTextAlignment : int32_t { kLeft = 0, kRight = 1, kCenter = 2 };

class RichTextFormat {
 public:
  static const CLazyAtom sm_textKey;
  static const CLazyAtom sm_textFontKey;   // atom: what the resources call the font; 0 when none is chosen
  static const CLazyAtom sm_underlineKey;  // boolean, like the next three
  static const CLazyAtom sm_strikeThroughKey;
  static const CLazyAtom sm_superScriptKey;   // raised, at half size
  static const CLazyAtom sm_subScriptKey;     // lowered, at half size
  static const CLazyAtom sm_textSizeKey;      // double, in points
  static const CLazyAtom sm_textColorKey;     // colour value
  static const CLazyAtom sm_alignmentKey;     // atom: "left", "right" or "center"
  static const CLazyAtom sm_fontStyleKey;     // atom: "normal", "italic" ...
  static const CLazyAtom sm_fontWeightKey;    // integer, 100 to 900
  static const CLazyAtom sm_fontFamilyKey;    // vector of atoms, the best first
  static const CLazyAtom sm_fontStretchKey;   // atom: "normal", "condensed" ...
  static const CLazyAtom sm_endParagraphKey;  // boolean: a paragraph ends with the run
  static const CLazyAtom sm_changeMarker;     // boolean: changed since the text was wrapped
  static const CLazyAtom sm_synthItalicKey;   // boolean, like the next: the font has no such face, so it is imitated
  static const CLazyAtom sm_synthBoldKey;

  bool isUnderlined() const { return isSet(sm_underlineKey); }
  bool isStrikethrough() const { return isSet(sm_strikeThroughKey); }
  bool isSuperscript() const { return isSet(sm_superScriptKey); }
  bool isSubscript() const { return isSet(sm_subScriptKey); }
  HSFixed getFontSize() const;
  PDColorValue getColor() const;  // in RGB; black when nothing is said
  HSAtom getFont() const;         // kNoAtom when nothing is said, 0 when no font is chosen
  RichTextAlignment getAlignment() const;
  HSAtom getStyle() const;
  int32_t getWeight() const;
  std::vector<HSAtom> getFontFamily() const;

  // Whether two records say the same of the text's look. The font's name does not count: it follows from the rest.
  // Afterwards both have a void entry for each property that they lack, and a void font style reads as atom 0.
  static bool compareFormatting(CAgg& a, CAgg& b);
  static void removeVoids(CAgg& record);

 protected:
  RichTextFormat();
  explicit RichTextFormat(const CAgg& record);

  const CAgg* find(HSAtom key) const;  // null when the record has no such entry
  bool isSet(HSAtom key) const;
  HSAtom stretchOr(HSAtom usual) const;
  void put(HSAtom key, CAgg value);
  void remove(HSAtom key);
  void putColor(const PDColorValue& color);        // in RGB
  void putAlignment(RichTextAlignment alignment);  // a number that is no alignment changes nothing
  bool compareFormatting(RichTextFormat& other);
  const CAgg& record() const { return *record_; }

 private:
  CAgg& ownRecord();  // shared with nobody: for changes

  std::shared_ptr<CAgg> record_;  // an atom-keyed map
};
