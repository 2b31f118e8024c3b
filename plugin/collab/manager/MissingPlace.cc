#include "plugin/collab/manager/MissingPlace.h"

#include "host/api/HavrView.h"
#include "host/api/Pathlet.h"
#include "plugin/collab/manager/CHVCollabMgr.h"
#include "plugin/collab/records/ReviewEnvironment.h"
#include "plugin/collab/status/OfferRow.h"
#include "resources/strings/collab-manager.h"

namespace {

bool lacksPlace(HVDoc document) {
  return HVDocIsInBrowser(document) && !gCHVCollabMgr->isOpenForCollab(document) &&
         !gCHVCollabMgr->isCollabDupe(document) && !gCHVCollabMgr->getShowAnnotToolsWhenNoCollab(document) &&
         HavrView::documentPermits(document, kPermAnnotations, kPermCreate);
}

void choosePlace(HVDoc document) {
  HavrViewUserInterface::runURLCommand("havrela:Review?preference=Collaboration");
  gCHVCollabMgr->begin(document, true, false);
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

void TellOfMissingPlace(HVDoc document) {
  if (lacksPlace(document)) ShowOfferRow(kRow, document);
}
