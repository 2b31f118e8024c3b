#include "plugin/collab/shared/ReviewComments.h"

#include "plugin/platform/unix/Clock.h"

int64_t SecondsOfDate(const CAgg& date) {
  constexpr HSTimeRec kOrigin{2000, 1, 1, 0, 0, 0, 0, 0, 0};
  return mdDiffTime(date.toHSTimeRec(), kOrigin);
}

ReviewComments::Comment::Comment(CAgg givenRecord, CAgg givenEnclosure)
    : record(std::move(givenRecord)),
      enclosure(std::move(givenEnclosure)),
      author(std::as_const(record)[author_K].toEStr()),
      modified(SecondsOfDate(std::as_const(record)[modDate_K])) {}

const ReviewComments::Comment* ReviewComments::find(const CAnnotRef& reference) const {
  const auto found = all_.find(reference);
  return found == all_.end() ? nullptr : found->second;
}

const ReviewComments::Feed& ReviewComments::ownFeed() const {
  static const Feed none;
  const auto found = feeds_.find(ownKey_);
  return found == feeds_.end() ? none : found->second;
}

void ReviewComments::setFeed(const std::string& key, Feed feed) {
  const bool isOwn = key == ownKey_;
  Feed& present = feeds_[key];
  const Feed former = std::exchange(present, std::move(feed));
  for (const auto& [reference, comment] : former) {
    const auto counting = all_.find(reference);
    if (counting->second != &comment) continue;
    if (const auto kept = present.find(reference); kept != present.end()) {
      counting->second = &kept->second;
    } else {
      replace(reference);
    }
  }
  for (auto& [reference, comment] : present) {
    comment.isOwnFeeds = isOwn;
    const auto [counting, isNew] = all_.emplace(reference, &comment);
    if (isOwn) counting->second = &comment;
    if (isNew) vanished_.erase(reference);
  }
  version_++;
}

// The feed whose comment counted has dropped it.
void ReviewComments::replace(const CAnnotRef& reference) {
  for (auto& [key, feed] : feeds_) {
    const auto other = feed.find(reference);
    if (other == feed.end()) continue;
    all_[reference] = &other->second;
    return;
  }
  all_.erase(reference);
  vanished_.insert(reference);
}

bool ReviewComments::keepOnlyFeeds(const std::set<std::string>& keys) {
  const auto isGone = [&](const auto& entry) { return !keys.contains(entry.first); };
  for (const auto& entry : feeds_)
    if (isGone(entry)) setFeed(entry.first, {});
  return std::erase_if(feeds_, isGone) > 0;
}
