/*
 * The panel shows the states that reviewers gave to a comment, as a list of two levels: a heading
 * for each listed state model and below it one line for each record of its audit trail. It has no
 * edits and writes nothing. refresh() builds the list anew each time from the first comment of the
 * subject, and the texts come from resource patterns whose placeholders filledIn() replaces. The
 * parameter filter names the keys that belong to states and replies, not to fields.
 */
#include "plugin/ui/properties/panels/CTDMAuditPropsPanel.h"

#include <algorithm>

#include "host/api/viewer/Mnemonics.h"
#include "plugin/core/CLazyAtom.h"
#include "plugin/core/miTime.h"
#include "plugin/model/CHVReviewRules.h"
#include "plugin/model/CPDAnnot.h"
#include "plugin/model/StateModels.h"
#include "plugin/platform/unix/ZStrings.h"
#include "plugin/ui/framework/dialogs/TDMUtils.h"
#include "resources/strings/properties.h"

namespace {

constinit const CLazyAtom Basic_K{"Basic"};
constinit const CLazyAtom CollabStatus_K{"CollabStatus"};

// Fills in all the parts in one pass, so that an author called "{state}" keeps that name.
CHSText filledIn(StrIDS pattern, std::initializer_list<std::pair<std::u16string_view, CHSText>> values) {
  const CHSText text = miGetZString(pattern);
  std::u16string result;
  // At each position either a whole placeholder is replaced or one unit is copied. For "{user}:
  // {state}" that takes 6 units, then the colon and the blank singly, then 7. Inserted text is
  // never searched again, and an unknown placeholder stays as it is.
  for (std::u16string_view rest = text.units(); !rest.empty();) {
    const auto value = std::ranges::find_if(values, [&](const auto& one) { return rest.starts_with(one.first); });
    result += value != values.end() ? value->second.units() : rest.substr(0, 1);
    rest.remove_prefix(value != values.end() ? value->first.size() : 1);
  }
  return CHSText(std::u16string_view(result));
}

bool isListed(const CHVActionHandler& model, HVDoc document) {
  // This model is left out even if it isn't hidden, so the test comes first.
  if (model.getModel() == CollabStatus_K) return false;
  // Of the hidden models only Basic_K can appear, and only if the review rules ask for it in this
  // document.
  return !model.isHidden() || (model.getModel() == Basic_K && gCHVReviewRules->getShowBasicAuditTrail(document));
}

CHSText describeChange(const CHVActionHandler& model, const CAgg& record) {
  const HSTimeRec time = record[modDate_K].toHSTimeRec();
  // A negative year marks a time that isn't valid; the date then stays empty in the sentence.
  const bool hasDate = record.has(modDate_K) && time.year >= 0;
  return filledIn(IDS_ACTION_AUDIT_CHANGE,
                  {{u"{user}", record[author_K].toCHSText()},
                   {u"{state}", model.getStateName(record[state_K].toHSAtom())},
                   {u"{datetime}", hasDate ? HSTextFromTimeRec(time, HSTimeForm::localDisplay) : CHSText()}});
}

}  // namespace

CTDMAuditPropsPanel::CTDMAuditPropsPanel(HSAtom name) : CTDMMarqelPropsPanel(name, IDS_AUDITPROPSPANEL_TITLE, 10010) {}

void CTDMAuditPropsPanel::init() {
  TDMItemSuite::setPictureByName(getPanelItem("hlpi"), "C_Info_Xl_N.png");
  TDMUtils::SetHSText(getPanelItem("hlpt"), CHSText(miGetZString(IDS_AUDITPROPSPANEL_HELPTIP)));
}

// A state is a reply, and a comment hears of a change among its replies as one of "refType".
std::vector<HSAtom> CTDMAuditPropsPanel::getParamsFilter() const { return {state_K, stateModel_K, refType_K}; }

void CTDMAuditPropsPanel::refresh() {
  const ITDMHierarchyList list = getPanelItem("audt").getHierarchyList();
  // The list is emptied before the early return, so that a subject without comments doesn't keep
  // the history of the last one.
  list.removeAll();
  const auto subject = getSubject();
  if (subject->getAnnots().empty()) return;
  for (const auto& [name, model] : stateModelsOf(subject->getAnnots().front()->getDoc())) {
    if (!isListed(model, subject->getDoc())) continue;
    CHSText title = model.getTitle();
    // Titles can carry a menu mnemonic, whose mark has no place in a heading.
    HavrViewUserInterface::stripMnemonic(title.ensure());
    const ITDMListEntry heading =
        TDMUtils::AddStringToItemHierarchyList(list, filledIn(IDS_ACTION_AUDIT_ENTRY, {{u"{action}", title}}));
    // A model without records still gets its heading, with an empty list below.
    const ITDMHierarchyList changes = heading.createChildList();
    for (const CAgg& record : model.getAuditTrail(subject->getAnnots().front()))
      TDMUtils::AddStringToItemHierarchyList(changes, describeChange(model, record));
    heading.expand(true);
  }
}
