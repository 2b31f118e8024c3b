// Plays random reviews at a web address: RandomWebReview.h tells what may happen in them, and what must hold in the
// end. RandomStory.h tells how to play others.
#include "tests/plugin/collab/stores/RandomWebReview.h"
#include "tests/support/WithPlugin.h"

namespace {

using RandomWebReviewTest = WithPlugin;

TEST_F(RandomWebReviewTest, noWordIsLostInRandomReviews) {
  if (DistantReviewer::serves()) return;
  RandomWebReview::Stage stage;
  random_story::play(10, 40, [&](const random_story::Plan& plan) {
    RandomWebReview review(plan.number, stage);
    for (const unsigned step : plan.steps) review.step(plan.seeds.at(step));
    return review.end();
  });
}

}  // namespace
