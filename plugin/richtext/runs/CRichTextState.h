// A formatting to be applied: the usual look of a text box, or what the runs of a selection have in common.
//
// It also says of each property whether it counts. Setters make it count; so does set(), and update() takes out
// what differs:
//
//   state.set(first);
//   state.update(second);      // now it holds what both share
//   other.setState(state);
#pragma once

#include <bitset>

#include "plugin/richtext/runs/RichTextFormat.h"

class CRichTextRun;

enum class RichTextProperty {
  kUnderline,
  kStrikethrough,
  kSuperscript,
  kSubscript,
  kFontSize,
  kColor,
  kFont,
  kAlignment,
  kStyle,
  kWeight,
  kFamily,
  kStretch,
};

class CRichTextState : public RichTextFormat {
 public:
  CRichTextState() = default;                                                  // nothing counts
  explicit CRichTextState(const CAgg& defaults) : RichTextFormat(defaults) {}  // the same

  void set(const CRichTextRun& run);
  void update(const CRichTextRun& run);
  bool isUniform(RichTextProperty property) const { return uniform_[std::size_t(property)]; }
  friend bool operator==(CRichTextState& a, CRichTextState& b) {
    return a.uniform_ == b.uniform_ && a.compareFormatting(b);
  }

  // "Normal" when nothing is said, where a run has "normal": then a state and a run differ.
  HSAtom getStretch() const { return stretchOr(Normal_K); }

  void setUnderlined(bool underlined) { apply(RichTextProperty::kUnderline, sm_underlineKey, underlined); }
  void setStrikethrough(bool through) { apply(RichTextProperty::kStrikethrough, sm_strikeThroughKey, through); }
  void setSuperscript(bool superscript);  // ends a subscript; and back
  void setSubscript(bool subscript);
  void setFontSize(HSFixed size);
  void setColor(const PDColorValue& color);
  void setFont(HSAtom name) { apply(RichTextProperty::kFont, sm_textFontKey, name); }
  void setAlignment(RichTextAlignment alignment);
  // These drop the font, which has to be chosen anew.
  void setStyle(HSAtom style);
  void setWeight(int32_t weight);
  void setStretch(HSAtom stretch);
  void setFontFamily(const std::vector<HSAtom>& names);

 private:
  void apply(RichTextProperty property, HSAtom key, CAgg value);
  void setUniform(RichTextProperty property, bool uniform = true) { uniform_[std::size_t(property)] = uniform; }

  std::bitset<12> uniform_;
};
