/*
 * Remembers which documents have no place for their review comments and offers a message bar row
 * for them. SetPlaceIsMissing keeps the set; the row uses lacksPlace as its condition and
 * choosePlace as its action.
 */
#include "plugin/collab/manager/MissingPlace.h"

#include <set>

#include "host/api/HavrView.h"
#include "host/api/Pathlet.h"
#include "host/api/viewer/StatusItems.h"
#include "plugin/collab/CHVCollabMgr.h"
#include "plugin/collab/bar/OfferRow.h"
#include "plugin/collab/records/ReviewEnvironment.h"
#include "resources/strings/collab-manager.h"

namespace {

std::set<HVDoc> gWithoutPlace;  // their reviews could not begin

bool lacksPlace(HVDoc document) {
  return gWithoutPlace.contains(document) && HVDocIsInBrowser(document) && !gCHVCollabMgr->isOpenForCollab(document) &&
         !gCHVCollabMgr->isCollabDupe(document) && !gCHVCollabMgr->getShowAnnotToolsWhenNoCollab(document) &&
         HavrView::documentPermits(document, kPermAnnotations, kPermCreate);
}

void choosePlace(HVDoc document) {
  // The document stays in the set here: a new attempt to begin follows, and SetPlaceIsMissing
  // alone takes it out.
  HavrViewUserInterface::runURLCommand("havrela:Review?preference=Collaboration");
  gCHVCollabMgr->begin(document);
}

constexpr OfferRow kRow{.name = "ReviewingPlaceStatus",
                        .icon = "A_OnlineSharedReview_Lg_N.png",
                        .text = IDS_REVIEW_WITHOUT_PLACE,
                        .button = "BBR:ChoosePlace",
                        .label = IDS_REVIEW_CHOOSE_PLACE,
                        .help = IDS_REVIEW_CHOOSE_PLACE_TIP,
                        .isActive = &lacksPlace,
                        .accept = &choosePlace};

}  // namespace

void SetPlaceIsMissing(HVDoc document, bool isMissing) {
  // Dropped on each call, so that handles of closed documents do not pile up.
  std::erase_if(gWithoutPlace, [](HVDoc known) { return !HavrView::documentIsLive(known); });
  if (isMissing) {
    gWithoutPlace.insert(document);
    // Asked after the insertion, because lacksPlace looks in the set.
    if (lacksPlace(document)) ShowOfferRow(kRow, document);
  } else if (gWithoutPlace.erase(document) > 0) {
    HavrView::refreshStatusItems(document, true);
  }
}
