/*
 * Gives notes their review state, a colour that is white by default, and an upgrade of old ones as
 * they are read. Wrapping an existing annotation runs maybeUpgradeOldNote, which brings flags,
 * pop-up and rectangle into line with the icon base class.
 */
#include "plugin/model/types/icons/CPDNote.h"

#include "host/api/Mox.h"
#include "plugin/appearance/objects/CKeepPDDocFlags.h"
#include "plugin/core/HostExceptions.h"
#include "plugin/core/values/HFPDColorValue.h"
#include "plugin/model/CPDAnnotFactory.h"

namespace {

PDColorValue white() { return HFPDColorValueSet(kColorRGB, kFixedOne, kFixedOne, kFixedOne); }

}  // namespace

CPDNote::CPDNote(PDAnnot annot) : CPDIconAnnot(annot) {
  // Cannot move to the base constructor: setRect may need getUsualIcon, which is still pure
  // virtual there.
  guarded([this] { CPDNote::maybeUpgradeOldNote(); });
}

void CPDNote::getParams(CPDParamsRequest& request) {
  CPDIconAnnot::getParams(request);
  request.fill(state_K, [this] { return getString(State_K); });
  request.fill(stateModel_K, [this] { return getString(StateModel_K); });
}

void CPDNote::setParams(CAgg& params) {
  CPDIconAnnot::setParams(params);
  if (CAgg* state = given(params, state_K)) setString(State_K, state->toEStr());
  if (CAgg* model = given(params, stateModel_K)) setString(StateModel_K, model->toEStr());
}

PDColorValue CPDNote::getStrokeColor() { return getColor(C_K, white()); }
void CPDNote::setStrokeColor(const PDColorValue& color) {
  if (setColor(C_K, color, white())) setAppearanceDirty();
}

void CPDNote::maybeUpgradeOldNote() {
  constexpr uint32_t kLikeAnIcon = kAnnotNoZoom | kAnnotNoRotate;
  const uint32_t flags = getFlags();
  const bool knowsIfOpen = Mox::hasEntry(getDictionary(), Open_K);
  // An upgraded note has no Open entry and both flags, so a second call ends here.
  if (!knowsIfOpen && (flags & kLikeAnIcon) == kLikeAnIcon) return;

  const CKeepPDDocFlags keepFlags(getDoc());
  // Read before the entry goes, as the pop-up and the hidden flag both depend on it.
  const bool isOpen = getBool(Open_K);
  if (knowsIfOpen) {
    Mox::removeEntry(getDictionary(), Open_K);
    setPopupOpen(isOpen);
  }
  // An open note is there to be read; any other hidden one stays hidden.
  setFlags((isOpen ? flags & ~kAnnotHidden : flags) | kLikeAnIcon);
  // Without a picture the rectangle takes the size of the icon; its upper left corner stays.
  if (!Mox::hasEntry(getDictionary(), AP_K)) setRect(getRect());
}

void PDNoteInit() { gCPDAnnotFactory->addImplFactory(Text_K, std::make_unique<CPDIconAnnotFactoryOf<CPDNote>>()); }

void PDNoteTerm() { gCPDAnnotFactory->removeImplFactory(Text_K); }
