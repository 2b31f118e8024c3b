#include "plugin/model/PrepNewAnnotParams.h"

#include "host/api/HavrView.h"
#include "plugin/model/CHVPrefMgr.h"
#include "plugin/model/CHVReviewRules.h"
#include "plugin/model/CPDAnnotFactory.h"
#include "plugin/model/SubtypeInfo.h"

namespace {

// "Note"; no text when nobody has registered the kind with the viewer.
CEStr nameOfSubtype(HSAtom subtype) {
  CEStr name;
  withSubtypeInfo(subtype, [&name](const HVAnnotHandlerInfo& info) { name = CEStr(info.name); });
  return name;
}

// The author that a review or the preferences prescribe. No text when they prescribe none: then anybody may choose one.
CEStr prescribedAuthor(HVDoc document) {
  CEStr name = gCHVReviewRules->getReviewerName(document);
  if (name.isNull() && gCHVPrefMgr->getPref("alwaysUseIdent").toHSBool()) name = gCHVReviewRules->getUserName(document);
  return name;
}

// The default author starts as the log-in name. Until somebody chooses another, the name in the identity stands for it.
CEStr defaultAuthor(const CAgg& defaults) {
  CHSText name;
  HavrView::identityText(kLoginName, name.get());
  if (defaults[author_K].toEStr() != CEStr(name.get())) return defaults[author_K].toEStr();
  HavrView::userName(name.get());
  return CEStr(name.get());
}

}  // namespace

CEStr authorOfNewAnnots(HVDoc document) {
  const CEStr prescribed = prescribedAuthor(document);
  return prescribed.isNull() ? defaultAuthor(gCPDAnnotFactory->getDefaults(Annot_K)) : prescribed;
}

void prepNewAnnotParams(HVDoc document, CAgg& params, const CHSText* subject) {
  const CEStr author = prescribedAuthor(document);
  if (!author.isNull()) params[author_K] = author;
  const HSAtom subtype = params[type_K].toHSAtom();
  const CAgg defaults =
      gCPDAnnotFactory->getDefaults(subtype, params.has(intent_K) ? params[intent_K].toHSAtom() : kNoAtom);
  if (!params.has(author_K)) params[author_K] = defaultAuthor(defaults);

  if (params.has(subject_K)) return;
  if (subject && subject->get()) {
    params[subject_K] = CEStr(subject->get());
  } else if (defaults.has(subject_K)) {
    params[subject_K] = defaults[subject_K];
  } else if (CEStr name = nameOfSubtype(subtype); !name.isNull()) {
    params[subject_K] = std::move(name);
  }
}
