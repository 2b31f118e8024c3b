#include "plugin/collab/script/DeclinedReviews.h"

#include <map>

#include "host/api/HSExtra.h"
#include "host/api/HavrView.h"
#include "host/api/viewer/StatusItems.h"
#include "host/api/viewer/Toolbars.h"
#include "plugin/appearance/viewer/IconBundles.h"
#include "plugin/collab/manager/CHVCollabMgr.h"
#include "plugin/collab/status/StatusCommand.h"
#include "plugin/platform/unix/ZStrings.h"
#include "resources/strings/collab-script.h"

namespace {

constexpr const char* kRow = "ReviewingDeclinedStatus";
constexpr const char* kIcon = "A_OnlineSharedReview_Lg_N.png";
constexpr int32_t kPriority = 0x30014;

std::map<HVDoc, ReviewInvitation> gDeclined;

bool isOffered(HVDoc view) { return gDeclined.contains(view) && !gCHVCollabMgr->isSharedReview(view); }

void describe(HVCommand, HVDoc view, HSCabinet properties) {
  const HSAtom name = Core::atomFromText(kRow);
  HSExtra::putAtom(properties, "MDCE:Name", name);
  HSExtra::putAtom(properties, "MDCE:ToolBar", name);
  HSExtra::putPointer(properties, "MDCE:Icon", "HVIcon", miGetIconBundle6FromName(kIcon), nullptr);
  HSExtra::putText(properties, "MDCE:Description", CHSText(miGetZString(IDS_SHARED_REVIEW_NOT_JOINED)).release());
  HSExtra::putInteger(properties, "MDCE:Priority", kPriority);
  HSExtra::putBoolean(properties, "MDCE:Active", isOffered(view));
}

void join(void*) {
  const HVDoc view = HavrView::activeDocument();
  if (!isOffered(view)) return;
  ReviewInvitation invitation = gDeclined.at(view);
  invitation.isWished = true;
  if (RegisterReview(view, invitation) != Registration::kDone) return;
  gDeclined.erase(view);
  if (HavrView::documentIsLive(view)) HavrView::refreshStatusItems(view, true);
}

void makeToolbar() {
  constexpr int32_t kButtonFlags = 3;
  constexpr int16_t kLabelPriority = 800;
  const HVToolbar toolbar = HavrView::newToolbar(kRow, "");
  const HVToolButton button =
      HavrView::newButton(Core::atomFromText("SR:Join"), miGetIconBundle6FromName(kIcon), 1, false);
  HavrView::setButtonExecute(button, &join, nullptr);
  HavrView::setButtonLabel(button, CHSText(miGetZString(IDS_JOIN_SHARED_REVIEW)).get(), kLabelPriority);
  HavrView::setButtonHelpText(button, miGetZString(IDS_JOIN_SHARED_REVIEW_TIP).c_str());
  HavrView::setButtonFlags(button, kButtonFlags);
  HavrView::addButton(toolbar, button, false, nullptr);
}

}  // namespace

void OfferToJoinLater(HVDoc view, const ReviewInvitation& invitation) {
  if (!HavrView::documentIsLive(view)) return;
  std::erase_if(gDeclined, [](const auto& entry) { return !HavrView::documentIsLive(entry.first); });
  if (!HavrView::toolbarNamed(kRow)) {
    RegisterStatusCommand(kRow, &describe);
    makeToolbar();
  }
  gDeclined.insert_or_assign(view, invitation);
  HavrView::refreshStatusItems(view, true);
}

void DeclinedReviewsTerm() { gDeclined.clear(); }
