#include "plugin/ui/comments/DefaultsFromComment.h"

#include "plugin/appearance/objects/CKeepPDDocFlags.h"
#include "plugin/model/CPDAnnotFactory.h"
#include "plugin/model/Defaults.h"
#include "plugin/richtext/fonts/CSSFontData.h"
#include "plugin/richtext/fonts/CSSFontSearch.h"
#include "plugin/richtext/fonts/FontStore.h"

namespace {

// The caption of a line gives new lines their font.
void takeLookOfCaption(CAgg& params, PDDoc document) {
  if (params[richContents_K].toVector().empty()) return;
  const CAgg run = params[richContents_K][0];
  for (const HSAtom key : {HSAtom(textSize_K), HSAtom(textColor_K)})
    if (run.has(key)) params[key] = run[key];
  const CKeepPDDocFlags keepFlags(document);
  CSSFontData font(FontGetDefaultStore(PDModel::objectStore(document)));
  font.setPropsFromCAgg(run);
  if (FontGetFromCSSFontProperties(font.resources, font)) params[textFont_K] = font.getResourceName();
}

}  // namespace

void makeDefaultsFrom(const CPDAnnot& annot) {
  const HSAtom subtype = annot.getSubtype();
  if (subtype == Underline_K || subtype == Squiggly_K) DefaultsSetUnderlineStyle(subtype);
  CAgg params = annot.getParams();
  for (const CLazyAtom* own : {&author_K, &lock_K, &refType_K, &state_K, &stateModel_K}) params.remove(*own);
  if (subtype == Line_K) takeLookOfCaption(params, annot.getDoc());
  gCPDAnnotFactory->setDefaults(subtype, annot.getIntent(), params);
}
