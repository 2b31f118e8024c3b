#include "plugin/collab/script/DeclinedReviews.h"

#include <map>

#include "host/api/HavrView.h"
#include "plugin/collab/CHVCollabMgr.h"
#include "plugin/collab/bar/OfferRow.h"
#include "resources/strings/collab-script.h"

namespace {

std::map<HVDoc, ReviewInvitation> gDeclined;

bool isOffered(HVDoc view) { return gDeclined.contains(view) && !gCHVCollabMgr->isSharedReview(view); }

void join(HVDoc view) {
  ReviewInvitation invitation = gDeclined.at(view);
  invitation.isWished = true;
  if (RegisterReview(view, invitation) == Registration::kDone) gDeclined.erase(view);
}

constexpr OfferRow kRow{.name = "ReviewingDeclinedStatus",
                        .icon = "A_OnlineSharedReview_Lg_N.png",
                        .text = IDS_SHARED_REVIEW_NOT_JOINED,
                        .button = "SR:Join",
                        .label = IDS_JOIN_SHARED_REVIEW,
                        .help = IDS_JOIN_SHARED_REVIEW_TIP,
                        .isActive = &isOffered,
                        .accept = &join};

}  // namespace

void OfferToJoinLater(HVDoc view, const ReviewInvitation& invitation) {
  if (!HavrView::documentIsLive(view)) return;
  std::erase_if(gDeclined, [](const auto& entry) { return !HavrView::documentIsLive(entry.first); });
  gDeclined.insert_or_assign(view, invitation);
  ShowOfferRow(kRow, view);
}

void DeclinedReviewsTerm() { gDeclined.clear(); }
