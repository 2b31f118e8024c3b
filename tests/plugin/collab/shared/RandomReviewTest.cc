// Plays random reviews: RandomReview.h tells what may happen in them, and what must hold in the end. RandomStory.h
// tells how to play others.
#include "tests/plugin/collab/shared/RandomReview.h"
#include "tests/support/WithPlugin.h"

namespace {

RandomReview::Options optionsOf(unsigned number) {
  std::mt19937 random(number);
  const auto happens = [&] { return random() % 10 < 4; };
  return {.feedsVanish = happens(),
          .folderIsAway = happens(),
          .hasAdministrator = happens(),
          .isSentUnopened = happens(),
          .synchronizersAreKilled = happens(),
          .clocks = unsigned(random() % 4)};
}

using RandomReviewTest = WithPlugin;

TEST_F(RandomReviewTest, noWordIsLostInRandomReviews) {
  if (DistantReviewer::serves()) return;
  RandomReview::Viewers viewers;
  random_story::play(8, 40, [&](const random_story::Plan& plan) {
    const RandomReview::Options options = optionsOf(plan.number);
    RandomReview review(options, viewers);
    for (const unsigned step : plan.steps) review.step(plan.seeds.at(step));
    std::vector<RandomReview::Fault> faults = review.end();
    return random_story::Outcome{options.text(), std::move(faults), review.story()};
  });
}

}  // namespace
