/*
 * Keeps a tab in step with a subject that is either a set of comments or a tool. The handler calls
 * onUpdate() to include the panel, which builds its edits the first time and resets them each
 * time, and exclude() to let go of the subject. The edits read and write through getParams() and
 * setParams(). An observed change of a comment does not touch the items directly; it asks the
 * viewer for an update, which leads back to onUpdate().
 */
#include "plugin/ui/properties/CTDMMarqelPropsPanel.h"

#include "plugin/interaction/tools/CHVAnnotTool.h"
#include "plugin/model/CPDAnnotFactory.h"
#include "plugin/model/PrepNewAnnotParams.h"
#include "plugin/ui/comments/DefaultsFromComment.h"

namespace UI = HavrViewUserInterface;

CTDMMarqelPropsPanel::CTDMMarqelPropsPanel(HSAtom name, StrIDS title, int32_t layout, bool useSubtypeLayer)
    : CTDMPropertyPanel(name, title, layout), useSubtypeLayer_(useSubtypeLayer) {}

// Observing ends first, so that nothing reported while the defaults are made reaches an object
// that is being destroyed.
CTDMMarqelPropsPanel::~CTDMMarqelPropsPanel() {
  gCPDAnnotFactory->removeOmniObserver(this);
  makeDefaultIfTicked();
}

// Works on the current subject, so it has to run before subject_ is replaced or cleared. It does
// nothing for a tool or for several comments.
void CTDMMarqelPropsPanel::makeDefaultIfTicked() {
  if (showsSingleComment() && UI::makeDefaultIsTicked(group_))
    guarded([this] { makeDefaultsFrom(*subject_->getAnnots().front()); });
}

// --- In its group --------------------------------------------------------------------------------

void CTDMMarqelPropsPanel::registerWithGroup(HVPropertyGroup group, int32_t position) {
  group_ = group;
  UI::addPropertyPanel(group, GetPropertyPanel(), position);
}

// The cast takes two steps because `object` was stored as a CTDMPropertyPanel pointer and has to
// be read back as one first. The second step is unchecked, so the name has to be that of a panel
// of this class.
CTDMMarqelPropsPanel* CTDMMarqelPropsPanel::lookUpPanel(HVPropertyGroup group, HSAtom name) {
  const HVPropertyPanel* const record = UI::propertyPanelOfId(group, name);
  return record ? static_cast<CTDMMarqelPropsPanel*>(static_cast<CTDMPropertyPanel*>(record->object)) : nullptr;
}

void CTDMMarqelPropsPanel::onUpdate(std::shared_ptr<const CPropsSubject> subject,
                                    const MarqelPropsUIUtil::PropEditPrivileges& privileges) {
  // Compares the comments and not the subjects, since the handler makes a new subject for each
  // update even if the selection is the same.
  if (subject_ && subject_->getAnnots() != subject->getAnnots()) makeDefaultIfTicked();
  subject_ = std::move(subject);
  privileges_ = privileges;
  // init() waits until the group, subject and privileges are set, because the edits look up their
  // items through the panel. The filter is taken once, right after it, so an edit added later
  // would not be watched.
  if (!std::exchange(initialized_, true)) {
    init();
    paramsFilter_ = getParamsFilter();
  }
  gCPDAnnotFactory->addOmniObserver(this);
  refresh();
  UI::includePropertyPanel(group_, GetName(), true);
  UI::showMakeDefault(group_, !subject_->isTool());
  UI::enableMakeDefault(group_, showsSingleComment());
}

// The order matters: paramsDidChange() uses subject_ without a test, so observing has to end
// before it becomes null, and makeDefaultIfTicked() still needs it.
void CTDMMarqelPropsPanel::exclude() {
  UI::includePropertyPanel(group_, GetName(), false);
  gCPDAnnotFactory->removeOmniObserver(this);
  makeDefaultIfTicked();
  subject_ = nullptr;
}

bool CTDMMarqelPropsPanel::showsSingleComment() const { return subject_ && subject_->getAnnots().size() == 1; }

ITDMItem CTDMMarqelPropsPanel::getPanelItem(const char* id) const {
  TDMItem item;
  UI::itemOfPropertyPanel(group_, GetName(), itemId(id), &item);
  return item;
}

void CTDMMarqelPropsPanel::showItems(std::initializer_list<const char*> ids, bool on) const {
  for (const char* id : ids) getPanelItem(id).show(on);
}

// --- Values --------------------------------------------------------------------------------------

HSAtom CTDMMarqelPropsPanel::getToolSubtype() const {
  return subject_->getTool() ? subject_->getTool()->getAnnotSubtypeForTool() : HSAtom(Annot_K);
}

// With the shared layer the subtype takes the place of the intent, so that tools which differ only
// in intent use the same defaults.
HSAtom CTDMMarqelPropsPanel::getToolIntent() const {
  return useSubtypeLayer_ ? getToolSubtype() : subject_->getToolIntent();
}

CAgg CTDMMarqelPropsPanel::getParams(std::initializer_list<HSAtom> keys) const {
  if (!subject_) return CAgg::HSAtomMap();
  CAgg params = subject_->getParams(keys, getToolSubtype(), getToolIntent());
  if (CHVAnnotTool* const tool = subject_->getTool()) {  // what it adds to the defaults
    // Type and intent are there as input for the preparation. Only the requested keys are copied
    // back, and they replace what the subject gave.
    CAgg added = CAgg::HSAtomMap{{type_K, getToolSubtype()}, {intent_K, getToolIntent()}};
    const CHSText subject = params.has(subject_K) ? params[subject_K].toCHSText() : tool->getSubject();
    prepNewAnnotParams(subject_->getDoc(), added, &subject);
    for (const HSAtom key : keys)
      if (added.has(key)) params[key] = added[key];
  }
  return params;
}

// A change that names the author without the right to edit it is dropped whole, together with its
// other keys.
void CTDMMarqelPropsPanel::setParams(CAgg params) const {
  const auto subject = subject_;  // an observer of the change may open a dialog, during which updates go on
  if (subject && mayEdit() && (mayEditAuthor() || !params.has(author_K)))
    subject->setParams(std::move(params), getToolSubtype(), getToolIntent());
}

// --- Changes -------------------------------------------------------------------------------------

void CTDMMarqelPropsPanel::refresh() {
  for (const auto& edit : edits_) edit->reset();
}

std::vector<HSAtom> CTDMMarqelPropsPanel::getParamsFilter() const {
  std::vector<HSAtom> keys;
  for (const auto& edit : edits_) keys.insert(keys.end(), edit->getParamsUsed().begin(), edit->getParamsUsed().end());
  return keys;
}

void CTDMMarqelPropsPanel::PanelNotify(ITDMItem item, int32_t) {
  UI::updateProperties();  // also when nothing gets written: the item then goes back to what holds
  for (const auto& edit : edits_) edit->PanelNotify(item);
}

// Hears of changes to comments that this panel does not show, hence the test for the subject.
void CTDMMarqelPropsPanel::paramsDidChange(CPDAnnot* annot, const CAgg& change) {
  if (subject_->contains(annot) && MarqelPropsUIUtil::cares(paramsFilter_, change)) UI::updateProperties();
}
