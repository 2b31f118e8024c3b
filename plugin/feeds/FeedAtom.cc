#include "plugin/feeds/FeedAtom.h"

#include <string_view>
#include <unordered_set>

#include "plugin/core/ForeignWords.h"
#include "synchronizer/shared/FeedNames.h"

namespace {

// Whether the word is one of the format's own. These become atoms only when they are first used, which may be after a
// feed has used up its ration of new atoms.
bool isOwnWordOfFeeds(std::string_view word) {
  static const std::unordered_set<std::string_view> words = {
      MARQEL_XFDF_NAMESPACE ":popup",
      MARQEL_XFDF_NAMESPACE ":view3D",
      MARQEL_XFDF_NAMESPACE ":vertices",
      MARQEL_XFDF_NAMESPACE ":inklist",
      MARQEL_XFDF_NAMESPACE ":gesture",
      MARQEL_XFDF_NAMESPACE ":richDefaults",
      MARQEL_XFDF_NAMESPACE ":TOVR_OverlayCode",
      MARQEL_REVIEWS_NAMESPACE ":reviewID",
      MARQEL_REVIEWS_NAMESPACE ":initiator",
      MARQEL_REVIEWS_NAMESPACE ":reviewer",
      MARQEL_REVIEWS_NAMESPACE ":email",
      MARQEL_REVIEWS_NAMESPACE ":corporation",
      MARQEL_REVIEWS_NAMESPACE ":title",
      MARQEL_REVIEWS_NAMESPACE ":displayName",
      MARQEL_REVIEWS_NAMESPACE ":isAdmin",
      MARQEL_REVIEWS_NAMESPACE ":deadline",
  };
  return words.contains(word);
}

}  // namespace

std::optional<HSAtom> FeedAtom(const CEStr& word) {
  static int made = 0;
  const std::string text = word.utf8();
  if (HSAtom atom; Core::existingAtom(text.c_str(), &atom)) return atom;
  if (!isOwnWord(text) && !isOwnWordOfFeeds(text)) {
    if (text.size() > kLongestFeedAtom || made == kFeedAtomRation) return std::nullopt;
    ++made;
  }
  return Core::atomFromText(text.c_str());
}
