// Measures what the records of reviews add to opening, saving, and to every look at a menu.
#include <memory>

#include "bench/Bench.h"
#include "bench/ShownDocument.h"
#include "plugin/collab/records/CWorkflowMgr.h"
#include "plugin/core/CPDDoc.h"
#include "plugin/review/commands/ReviewCommands.h"

namespace {

// A document under review, among that many records.
struct Reviews {
  // Every record starts on the shown document. All but the last are then detached and get an ID of
  // their own: with 10, records 0 to 8 become review-0 to review-8 and record 9 stays with the
  // document.
  explicit Reviews(int count) {
    const CWorkflowMgr::Batch batch;
    for (int i = 0; i < count; ++i) {
      CWorkflowInfo* const review = CWorkflowMgr::get().addInfoForDoc(document, false);
      review->setInvitees("ann@example.org;bo@example.org");
      if (i == count - 1) break;
      review->setPDDoc({});
      review->setDocID("review-" + std::to_string(i));
    }
  }
  // The records live in the one manager of the program, so they have to be taken out before the
  // next measurement counts its own. The comma expression removes a record and then returns true
  // for the visit.
  ~Reviews() {
    const CWorkflowMgr::Batch batch;
    CWorkflowMgr::get().visitDocs([](CWorkflowInfo* review) { return CWorkflowMgr::get().removeInfo(review), true; });
  }

  // Has its initializer here, so it is open before the constructor body attaches records to it,
  // and it closes only after the destructor body has removed them.
  const bench::ShownDocument document{bench::fileWithPages(1)};
};

// Opens a second document, not the one under review. The temporary closes at the end of the
// statement, so both steps count. The reviews are captured only to keep their records in the
// manager.
bench::Measurement::Work opening(int count) {
  return [reviews = std::make_shared<Reviews>(count), file = bench::fileWithPages(1)] { bench::ShownDocument{file}; };
}

bench::Measurement::Work saving(int count) {
  return [reviews = std::make_shared<Reviews>(count)] { CPDDoc(reviews->document).save(kSaveFull); };
}

bench::Measurement::Work asking(int count) {
  return [reviews = std::make_shared<Reviews>(count)] { bench::keep(InitiatedEmailReviewVisibleProc(nullptr)); };
}

// Each action runs with 10 and with 1,000 records, so the difference within a pair is what the
// records cost.
const bench::Measurement all[] = {
    {"Records: open and close,    10 records", [] { return opening(10); }},
    {"Records: open and close, 1,000 records", [] { return opening(1'000); }},
    {"Records: save,    10 records", [] { return saving(10); }},
    {"Records: save, 1,000 records", [] { return saving(1'000); }},
    {"Records: ask a menu item,    10 records", [] { return asking(10); }},
    {"Records: ask a menu item, 1,000 records", [] { return asking(1'000); }},
};

}  // namespace
