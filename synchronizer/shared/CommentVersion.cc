/*
 * Decides which of two versions of a comment stands, and tells when words would be lost by it.
 * Words are reduced to a short digest; a history is a row of marks (digest, number, kind) with the
 * present one last, and is stored as text with commas. Versions are compared by whether the
 * history of one covers the present mark of the other, and the time of change matters where marks
 * do not settle it. `replace` then takes in the history of the version that gives way.
 */
#include "synchronizer/shared/CommentVersion.h"

#include <algorithm>
#include <charconv>
#include <map>
#include <tuple>
#include <utility>

#include "synchronizer/shared/CollabHashString.h"

namespace {

constexpr std::size_t kMostMarks = 100;  // nobody changes a comment that often. A feed from a stranger might say so

// UTF-8 compares bytewise in the order of the code points, so ranges of strings work here. The
// second range takes in DEL, the C1 controls, the no-break space and stray continuation bytes.
bool isSeen(std::string_view character) {
  const bool isControlOrBlank = character <= " " || (character >= "\x7F" && character <= "\u00A0");
  return !isControlOrBlank && character != "\u2028" && character != "\u2029" && character != "\uFEFF" &&
         !(character >= "\uFFF9" && character <= "\uFFFF");
}

// Whoever adopts a comment puts a line before its words (IDS_SHARED_REVIEW_ON_BEHALF_OF) and a blank one, and changes
// none of them. Another may adopt it after that.
std::string_view withoutFormerAuthors(std::string_view words) {
  constexpr const char* kLineEnds = "\r\n";
  while (words.starts_with("On behalf of ")) {
    const std::size_t end = std::min(words.find_first_of(kLineEnds), words.size()),
                      next = std::min(words.find_first_not_of(kLineEnds, end), words.size());
    // In "On behalf of Ann\n\nFix" the line ends at 16 and the words begin at 18, so "Fix" is
    // left. With a single "\n" they begin at 17, and the line counts as part of the words.
    if (next < end + 2) break;
    words.remove_prefix(next);
  }
  return words;
}

// "A", "A.2", "~A.1" or "?A.1". A dot before the digest is what earlier versions had for the wave. The digest is empty
// for what would break the lists.
Mark markOf(std::string_view text) {
  constexpr const char* kCharacters = "ABCDEFGHIJKLMNOPQRSTUVWXYZabcdefghijklmnopqrstuvwxyz0123456789_-";
  Mark mark;
  if (text.starts_with('?')) mark.kind = Mark::kUnsigned;
  if (text.starts_with('~') || text.starts_with('.')) mark.kind = Mark::kKept;
  text.remove_prefix(mark.kind != Mark::kSigned);
  const std::size_t length = std::min(text.find_first_not_of(kCharacters), text.size());
  // Anything but a dot after the digest, as in "A!2", leaves it empty, and `add` then drops the
  // mark.
  if (length == text.size() || text[length] == '.') mark.digest = text.substr(0, length);
  if (length < text.size()) std::from_chars(&text[length] + 1, text.data() + text.size(), mark.times);
  return mark;
}

std::string wholeTextOf(const Mark& mark) {
  const char* const sign = mark.kind == Mark::kUnsigned ? "?" : mark.kind == Mark::kKept ? "~" : "";
  return sign + mark.digest + "." + std::to_string(mark.times);
}

}  // namespace

// Blanks and invisible characters do not count, so a change of white space alone keeps the digest.
// Words with nothing to see all get `kNoWords`.
std::string digestOfWords(std::string_view words) {
  constexpr std::size_t kLength = 8;
  std::string seen;
  words = withoutFormerAuthors(words);
  while (!words.empty()) {
    const auto first = static_cast<unsigned char>(words.front());
    const std::string_view character = words.substr(0, first < 0xC0 ? 1 : first < 0xE0 ? 2 : first < 0xF0 ? 3 : 4);
    if (isSeen(character)) seen += character;
    words.remove_prefix(character.size());
  }
  return seen.empty() ? Mark::kNoWords : CollabHashString(seen).substr(0, kLength);
}

// --- Histories -------------------------------------------------------------------------------------

History::History(std::string_view list) {
  std::multimap<std::string, Mark> whole;
  while (!list.empty()) {
    const std::size_t end = std::min(list.find(','), list.size());
    const std::string_view text = list.substr(0, end);
    list.remove_prefix(std::min(end + 1, list.size()));
    Mark mark = markOf(text);
    // The search starts at 1, since a dot in front is a sign. Numbered marks wait in `whole` until
    // their digest comes alone, which sets their place: "A.2,A,B" gives A with 2, then B.
    if (text.find('.', 1) != text.npos) {
      whole.emplace(mark.digest, mark);
      continue;
    }
    const auto [first, last] = whole.equal_range(mark.digest);
    if (first == last) add(std::move(mark));
    for (auto same = first; same != last; ++same) add(same->second);
    whole.erase(first, last);
    if (marks_.size() > kMostMarks) marks_.erase(marks_.begin());
  }
}

std::string History::list() const {
  std::vector<std::string> texts, digests;
  for (const Mark& mark : marks_) {
    // A digest moves to the place of its last mark, so that the present one is last again when the
    // list is read.
    std::erase(digests, mark.digest);
    digests.push_back(mark.digest);
    const bool isOnlyOne = std::ranges::count(marks_, mark.digest, &Mark::digest) == 1;
    if (!isOnlyOne || mark.kind != Mark::kSigned || mark.times > 1) texts.push_back(wholeTextOf(mark));
  }
  texts.insert(texts.end(), digests.begin(), digests.end());
  std::string list;
  // The cut is made at the front: numbered marks go first, then the oldest digests.
  for (std::size_t at = texts.size() - std::min(texts.size(), kMostMarks); at < texts.size(); at++)
    list.append(list.empty() ? "" : ",").append(texts[at]);
  return list;
}

bool History::isPlain() const { return marks_.size() == 1 && present().kind == Mark::kSigned && present().times == 1; }

bool History::hasHad(const Mark& mark) const {
  return std::ranges::any_of(marks_, [&](const Mark& known) {
    return known.covers(mark) && (known.kind != Mark::kKept || known.times > mark.times);
  });
}

bool History::covers(const Mark& mark) const {
  return std::ranges::any_of(marks_, [&](const Mark& known) { return known.covers(mark); });
}

// Of one kind each digest stands once, with the highest number.
void History::add(Mark mark) {
  if (mark.digest.empty()) return;
  const auto same =
      std::ranges::find_if(marks_, [&](const Mark& m) { return m.digest == mark.digest && m.kind == mark.kind; });
  if (same != marks_.end()) {
    mark.times = std::max(mark.times, same->times);
    marks_.erase(same);
  }
  marks_.push_back(std::move(mark));
}

void History::writeOver(const std::string& digest) {
  std::erase_if(marks_, [former = present().digest](const Mark& mark) { return mark.digest == former; });
  // The number is taken after the former marks are gone, so writing the same digest over itself
  // starts at 1 again.
  add({digest, nextTimeOf(digest), Mark::kUnsigned});
}

void History::grow(const std::string& digest, bool again) {
  // After A and B, a return to A puts it last with the number 2, which tells it from the first A.
  if (present().digest != digest || again) add({digest, nextTimeOf(digest)});
}

int32_t History::nextTimeOf(const std::string& digest) const {
  int32_t next = 1;
  for (const Mark& mark : marks_)
    if (mark.digest == digest) next = std::max(next, mark.times + 1);
  return next;
}

// Words that have come back were there before.
Mark History::takePresent() {
  Mark last = present();
  // Of A.2, A.1 stays behind; a mark with the number 1 goes altogether.
  if (last.times > 1)
    marks_.back().times--;
  else if (!marks_.empty())
    marks_.pop_back();
  return last;
}

void History::growFrom(History former) {
  // The former marks come first and the own ones are added again after them, so the own present
  // mark stays last.
  for (Mark& mark : std::exchange(marks_, std::move(former.marks_))) add(std::move(mark));
}

// --- Versions --------------------------------------------------------------------------------------

// A deletion has the marks of all words that it has meant. What comes after it has others.
bool CommentVersion::knows(const CommentVersion& other) const {
  // Words know of a deletion just when the deletion does not know them. The inner call gets a
  // version that is not deleted, so it goes no deeper.
  if (other.isDeleted && !isDeleted) return !other.knows(*this);
  if (isDeleted && history.isEmpty()) return modified > other.modified;  // by an earlier version, which noted no marks
  return history.covers(other.history.present());
}

bool CommentVersion::hasHad(const CommentVersion& other) const {
  if (isDeleted && history.isEmpty()) return knows(other);
  const Mark mark = other.history.present();
  return (!isDeleted && history.present().digest == mark.digest) || history.hasHad(mark);
}

bool CommentVersion::isLaterThan(const CommentVersion& other) const {
  const bool hasSameWords = history.present().digest == other.history.present().digest;
  return knows(other) && (!other.knows(*this) || (hasHad(other) && !other.hasHad(*this)) ||
                          (hasSameWords && modified > other.modified));
}

// Words that nobody signs never win.
bool CommentVersion::outlives(const CommentVersion& other) const {
  // When both or neither is later, the ranks decide. They compare the same way from either side,
  // so both agree on the winner; equal ranks give false.
  if (isLaterThan(other) != other.isLaterThan(*this)) return isLaterThan(other);
  const auto rankOf = [](const CommentVersion& version) {
    const Mark mark = version.history.present();
    return std::tuple(!version.isDeleted, mark.kind != Mark::kUnsigned, version.modified, mark.digest, mark.times,
                      version.look);
  };
  return rankOf(*this) > rankOf(other);
}

// A mark may have come without the note that keeps its words: then that is made once more.
bool CommentVersion::replace(const CommentVersion& other) {
  // If this has A, B and the other A, C, then C is lost: it becomes a kept mark, and the history
  // ends as ~C, A, B. Whether C was known must be asked before `growFrom`, after which it would
  // be.
  History former = other.history;
  Mark given = former.takePresent();
  const bool isLost = !other.isDeleted && !hasHad(other) && given.digest != Mark::kNoWords;
  if (isLost) given.kind = Mark::kKept;
  if (other.isDeleted || !knows(other)) former.add(std::move(given));
  history.growFrom(std::move(former));
  return isLost;
}
