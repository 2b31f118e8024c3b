// Plays random reviews by mail: RandomMailReview.h tells what may happen in them, and what must hold. For others, and
// to find the shortest story of a fault, see RandomStory.h.
#include "tests/plugin/collab/records/RandomMailReview.h"
#include "tests/support/WithPlugin.h"

namespace {

using RandomMailReviewTest = WithPlugin;

TEST_F(RandomMailReviewTest, noWordIsLostInRandomReviews) {
  if (DistantReviewer::serves()) return;
  constexpr unsigned kReviews = 8, kMostSteps = 60;
  RandomMailReview::Viewers viewers;
  random_story::play(kReviews, kMostSteps, [&](const random_story::Plan& plan) {
    const RandomMailReview::Options options{.hasOutsider = plan.number % 2 > 0,
                                            .hasImports = plan.number % 3 > 0,
                                            .hasEditors = plan.number % 7 > 2,
                                            .areClocksWrong = plan.number % 5 > 2};
    RandomMailReview review(options, viewers);
    for (const unsigned step : plan.steps) review.step(plan.seeds.at(step));
    review.end();
    return random_story::Outcome{options.text(), review.faults(), review.story()};
  });
}

}  // namespace
