// The members of CSSFontData that read styled text. They live here, so that fonts need not know runs.
#include "host/api/HSExtra.h"
#include "plugin/richtext/fonts/CSSFontData.h"
#include "plugin/richtext/runs/CRichTextRun.h"
#include "plugin/richtext/runs/CRichTextState.h"

void CSSFontData::setPropsFromCAgg(const CAgg& record) {
  // Going through a state brings the entries of the record to their usual kinds before they are
  // read.
  const CRichTextState state(record);
  const HSAtom width = state.getStretch();
  // A state says "Normal" where no stretch is given; the font data gets the style sheet word that
  // runs use.
  setProps(state.getWeight(), state.getStyle(), width == Normal_K ? HSAtom(cssNormal_K) : width, kScriptUnknown,
           state.getFontFamily());
}

void CSSFontData::setPropsFromRichTextRun(const CRichTextRun& run) {
  // Only here is there text to judge the script by; the other two pass it as unknown.
  const int32_t bestScript = HSExtra::bestScript(CHSText(run.getUnits()).get(), kScriptUnknown);
  setProps(run.getWeight(), run.getStyle(), run.getStretch(), bestScript, run.getFontFamily());
}

void CSSFontData::setPropsFromRichTextState(const CRichTextState& state) {
  std::vector<HSAtom> names = state.getFontFamily();
  // Without a family the search for a font would have no name to begin with, so one is supplied.
  if (names.empty()) names = {Helvetica_K};
  setProps(state.getWeight(), state.getStyle(), state.getStretch(), kScriptUnknown, names);
}
