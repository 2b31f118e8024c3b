/*
 * Merges two RSS feeds by reading both, and their common base, into items and lists, deciding for
 * each key what stays, and then patching the text of ours. Feed records the byte ranges of items
 * and lists, so that whatever is not changed is copied as it stands. Merge::join decides about one
 * key and also edits the joined lists of deletions and words and collects replies for lost words.
 * Therefore the items must be joined before those lists and the additions are written. Comments
 * are matched by key: the guid of an item, which for an entry of a list is computed from its page
 * and name.
 */
#include "synchronizer/program/reading/FeedMerge.h"

#include <algorithm>
#include <charconv>
#include <cstdio>
#include <ctime>
#include <functional>
#include <map>
#include <unordered_map>

#include "synchronizer/program/reading/XmlFile.h"
#include "synchronizer/shared/CommentVersion.h"
#include "synchronizer/shared/FeedNames.h"
#include "synchronizer/shared/LostTexts.h"
#include "synchronizer/shared/ReviewFeedFormat.h"

namespace {

using Attribute = CommentAttribute;

// Answers the text without the marks of its styles.
std::string plainText(std::string_view markup) {
  // Each entity is replaced once, and the result is not read again: "&amp;lt;" becomes "&lt;", not
  // "<". An entity that is not listed stays as it is. Line breaks and ends of paragraphs must be
  // looked up before the general case, which drops a mark without a trace.
  constexpr std::pair<std::string_view, char> kCharacters[] = {{"&lt;", '<'},   {"&gt;", '>'},  {"&quot;", '"'},
                                                               {"&amp;", '&'},  {"&#9;", '\t'}, {"&#10;", '\n'},
                                                               {"<br/>", '\n'}, {"</p>", '\n'}};
  std::string text;
  while (!markup.empty()) {
    const auto known =
        std::ranges::find_if(kCharacters, [&](const auto& one) { return markup.starts_with(one.first); });
    const bool isKnown = known != std::end(kCharacters), isMark = !isKnown && markup.front() == '<';
    if (!isMark) text += isKnown ? known->second : markup.front();
    // This is the index of the last character to remove. A mark that is never closed gives npos,
    // and the next line cuts that down to the end of the text.
    const std::size_t end = isMark ? markup.find('>') : isKnown ? known->first.size() - 1 : 0;
    markup.remove_prefix(std::min(end, markup.size() - 1) + 1);
  }
  return text;
}

// Writes UTC in the form that secondsOf reads back, such as "D:20260131110000Z".
std::string dateOf(int64_t seconds) {
  const std::time_t moment = seconds;
  std::tm time{};
  gmtime_r(&moment, &time);
  char text[32];
  return {text, std::strftime(text, sizeof text, "D:%Y%m%d%H%M%SZ", &time)};
}

// Sets an attribute of the element that begins there. One attribute after the other is skipped, since a text may look
// like one.
void setAttribute(std::string& text, std::size_t element, std::string_view name, const std::string& value) {
  constexpr const char* kBlanks = " \t\r\n";
  // Each round starts at the blank before an attribute and jumps behind its closing quote. The
  // value goes in without escaping, so it must hold no quotes or markup. If the attribute is not
  // there, the text stays as it was.
  for (std::size_t at = text.find_first_of(kBlanks, element); at != text.npos;) {
    at = text.find_first_not_of(kBlanks, at);
    if (at == text.npos || text[at] == '/' || text[at] == '>') return;
    const std::size_t equals = text.find('=', at), begin = text.find_first_of("\"'", equals);
    if (begin == text.npos) return;
    const std::size_t end = text.find(text[begin], begin + 1);
    if (end == text.npos) return;
    if (text.compare(at, text.find_first_of(" \t\r\n=", at) - at, name) == 0) {
      text.replace(begin + 1, end - begin - 1, value);
      return;
    }
    at = end + 1;
  }
}

// What the merge needs to know of an item. Author and description keep their markup, so that they
// can be copied into a reply, while `words` serves for comparing.
struct Item {
  std::string key = {}, text = {};
  std::string author = {}, description = {};                             // the elements as they stand in the text
  std::string words = {};                                                // plain
  std::string name = {}, page = {}, rect = {}, date = {}, subject = {};  // of a comment
  int64_t modified = 0;                                                  // 0 when it does not say
  int64_t begin = 0, end = 0;
  // Counted from the start of the item, so 0 means that there is no such element: the item's own
  // tag comes first.
  std::size_t comment = 0;  // where its element begins in the text

  bool isSameVersionAs(const Item& other) const {
    // If either side has a date, date and words must both agree, and differences in markup do not
    // count. Without any date the whole text must be the same.
    return modified || other.modified ? modified == other.modified && words == other.words : text == other.text;
  }
  std::string textDated(int64_t seconds) const {
    std::string dated = text;
    if (comment > 0 && seconds != modified) setAttribute(dated, comment, Attribute::kDate, dateOf(seconds));
    return dated;
  }
};

// "D:20260131120000+01'00'", with "Z" or nothing for UTC.
int64_t secondsOf(const std::string& date) {
  // Anything with fewer than six numbers gives 0, the same as no date. A zone ahead of UTC is
  // subtracted: 12:00 with +01'00' is 11:00 UTC.
  std::tm time{};
  char sign = 'Z';
  int hours = 0, minutes = 0;
  if (std::sscanf(date.c_str(), "D:%4d%2d%2d%2d%2d%2d%c%2d'%2d", &time.tm_year, &time.tm_mon, &time.tm_mday,
                  &time.tm_hour, &time.tm_min, &time.tm_sec, &sign, &hours, &minutes) < 6)
    return 0;
  time.tm_year -= 1900, time.tm_mon -= 1;
  const int64_t offset = (hours * 60 + minutes) * 60;
  return timegm(&time) + (sign == '+' ? -offset : sign == '-' ? offset : 0);
}

// Answers the key of the item which the comment is or was.
std::string keyOf(const ListedComment& comment) {
  // The list holds the name as pairs of hexadecimal digits, so "4142" stands for "AB". The result
  // must equal the guid of the item, or the entry and its comment will not meet.
  std::string name;
  for (std::size_t at = 0; at + 1 < comment.name.size(); at += 2) {
    unsigned char byte = 0;
    std::from_chars(&comment.name[at], &comment.name[at] + 2, byte, 16);
    name += char(byte);
  }
  return guidOfComment(comment.page, name);
}

using List = std::map<std::string, ListedComment>;

// One list of the review element, together with the range of text that it takes up. Merge::text
// replaces that range as a whole when the joined list differs.
struct ListElement {
  const char* name;
  List comments = {};
  std::pair<int64_t, int64_t> place = {};  // where it stands, or would: nowhere in a feed that is of no review

  void read(const std::string& text) {
    // Of two entries with the same key the later one stays.
    for (const ListedComment& comment : listOfText(text)) comments[keyOf(comment)] = comment;
  }
  std::string textWith(const List& others) const {
    std::vector<ListedComment> list;
    for (const auto& [key, comment] : others) list.push_back(comment);
    // The element declares its namespace itself and so does not depend on a prefix declared around
    // it.
    return std::string("<") + name + " xmlns=\"" + kReviewsNamespace + "\">" + textOfList(list) + "</" + name + ">";
  }
};

// A feed read once and not changed afterwards. Pointers from find() lead into items_, and Merge
// compares them and holds on to them, so nothing may be added after the constructor.
class Feed {
 public:
  // The text is kept beside the parsed elements because their positions are offsets into it.
  explicit Feed(const FileDescriptor& file) : text_(file.readAll().value_or("")) {
    isRSS_ = readXmlFile(file,
                         [this](const XmlNode& element, const std::vector<XmlNode>& open) {
                           if (open.size() == 2 && element.is("", "item")) take(element);
                           if (open.size() == 2 && element.is(kReviewsNamespace, kReviewInfoElement)) takeInfo(element);
                           if (open.size() == 1 && element.is("", "channel")) endOfItems_ = element.endTag;
                           // The root ends last, so a root other than rss takes back the position
                           // that a channel has set, and isRSS() becomes false.
                           if (open.empty() && !element.is("", "rss")) endOfItems_ = 0;
                           // Elements at this depth have been taken and need not be kept. Those
                           // below must stay, as take() and takeInfo() read them as children.
                           return open.size() == 2;
                         }) &&
             endOfItems_ > 0;
  }

  bool isRSS() const { return isRSS_; }
  const std::vector<Item>& items() const { return items_; }
  const Item* find(const std::string& key) const {
    const auto found = byKey_.find(key);
    return found == byKey_.end() ? nullptr : &items_[found->second];
  }
  const ListElement& deletions() const { return deletions_; }
  const ListElement& adoptions() const { return adoptions_; }
  const ListElement& words() const { return words_; }
  History marksOf(const std::string& key) const {
    const auto listed = words_.comments.find(key);
    return listed == words_.comments.end() ? History() : History(listed->second.value);
  }
  // What it lists as deleted is a version, too. Nothing for what it does not have.
  std::optional<CommentVersion> versionOf(const std::string& key) const {
    const Item* const item = find(key);
    const auto deletion = deletions_.comments.find(key);
    // A comment that is present counts as present even if the feed also lists it as deleted.
    if (!item && deletion == deletions_.comments.end()) return std::nullopt;
    CommentVersion version{.history = marksOf(key), .isDeleted = !item};
    if (item) version.history.grow(digestOfWords(item->words));  // those that never changed are not listed
    version.modified = item ? item->modified : secondsOf(deletion->second.value);
    if (item) version.look = item->text;
    return version;
  }
  std::string textBetween(int64_t begin, int64_t end) const {
    return text_.substr(std::size_t(begin), std::size_t(end - begin));
  }
  const std::string& text() const { return text_; }
  int64_t endOfItems() const { return endOfItems_; }

 private:
  void take(const XmlNode& element) {
    Item item{.text = textBetween(element.begin, element.end), .begin = element.begin, .end = element.end};
    // An item without a guid is known by its whole text, so any change makes it another item.
    item.key = item.text;
    for (const XmlNode& child : element.children) {
      if (child.is("", "guid")) item.key = child.value();
      if (child.is("", "author")) item.author = textBetween(child.begin, child.end);
      if (child.is("", "description")) {
        item.description = textBetween(child.begin, child.end);
        item.words = plainText(child.value());
      }
      if (child.space != MARQEL_XFDF_NAMESPACE) continue;
      item.name = child.attribute(Attribute::kName), item.page = child.attribute(Attribute::kPage);
      item.rect = child.attribute(Attribute::kRect), item.date = child.attribute(Attribute::kDate);
      item.subject = child.attribute(Attribute::kSubject);
      item.modified = secondsOf(item.date);
      item.comment = std::size_t(child.begin - element.begin);
    }
    // For a repeated key the first item remains the one that is found. Merge::text leaves later
    // ones of ours as they stand.
    byKey_.emplace(item.key, items_.size());
    items_.push_back(std::move(item));
  }

  void takeInfo(const XmlNode& info) {
    for (ListElement* const element : {&deletions_, &adoptions_, &words_}) {
      // A list that does not exist yet gets an empty range just before the end tag of the review
      // element, where it would be inserted.
      if (info.endTag > info.begin) element->place = {info.endTag, info.endTag};
      for (const XmlNode& child : info.children) {
        if (!child.is(kReviewsNamespace, element->name)) continue;
        element->place = {child.begin, child.end};
        element->read(child.value());
      }
    }
  }

  const std::string text_;
  ListElement deletions_{kDeletionsElement}, adoptions_{kAdoptionsElement}, words_{kWordsElement};
  std::vector<Item> items_;
  std::unordered_map<std::string, std::size_t> byKey_;
  int64_t endOfItems_ = 0;
  bool isRSS_ = false;
};

// Answers what either side lists. If both list a comment, their date counts if it wins over ours.
template <class Wins>
List joined(List ours, const List& theirs, Wins wins) {
  // A new key is compared with itself here, which changes nothing because the comparisons are
  // strict. For the same reason ours stays when both dates are equal. With dates 100 in ours and
  // 130 in theirs, std::greater takes 130 and std::less keeps 100.
  for (const auto& [key, comment] : theirs) {
    ListedComment& present = ours.try_emplace(key, comment).first->second;
    if (wins(secondsOf(comment.value), secondsOf(present.value))) present = comment;
  }
  return ours;
}

// Enough for text between tags and for attributes in double quotes, which are the two uses below.
std::string escaped(const std::string& text) {
  std::string result;
  for (const char c : text) result += c == '&' ? "&amp;" : c == '<' ? "&lt;" : c == '"' ? "&quot;" : std::string(1, c);
  return result;
}

// Builds a new item that carries the words which lost. Its key comes from the name of the lost
// comment and the mark of its words, and keepWords looks for that key. Author and description are
// already markup and must not be escaped again.
Item replyWithWordsOf(const Item& lost, const std::string& mark) {
  Item reply{.key = guidOfComment(lost.page, nameForLostText(lost.name, mark)), .modified = lost.modified};
  reply.text = "<item><title>" + std::string(kSubjectOfLostText) + "</title>\n<guid>" + escaped(reply.key) +
               "</guid>\n" + lost.author + "\n" + lost.description + "\n<m:text xmlns:m=\"" MARQEL_XFDF_NAMESPACE "\"";
  for (const auto& [name, value] : attributesOfReply({lost.name, lost.page, lost.rect, lost.date, lost.subject, mark}))
    reply.text += std::string(" ") + name + "=\"" + escaped(value) + "\"";
  reply.text += "/></item>\n";
  return reply;
}

class Merge {
 public:
  Merge(const Feed& base, const Feed& ours, const Feed& theirs)
      : base_(base),
        ours_(ours),
        theirs_(theirs),
        deletions_(
            joined(ours.deletions().comments, theirs.deletions().comments, std::greater<>())),      // the latest date
        adoptions_(joined(ours.adoptions().comments, theirs.adoptions().comments, std::less<>())),  // the earliest
        words_(ours.words().comments) {
    // insert() keeps our entry where both list a key; join() unites the marks of such a comment
    // later.
    words_.insert(theirs.words().comments.begin(), theirs.words().comments.end());
  }

  std::string text() {
    // Sorted by place, so that the copying below can run through ours once from front to back. An
    // empty text cuts the item out.
    std::map<std::pair<int64_t, int64_t>, std::string> changes;  // by their place in ours
    for (const Item& item : ours_.items())
      if (&item == ours_.find(item.key))
        if (const std::string text = join(item.key); text != item.text) changes[{item.begin, item.end}] = text;
    for (const Item& item : theirs_.items())
      if (!ours_.find(item.key)) added_ += join(item.key);
    // Comments that are gone from both sides have no text to write. They are joined for the marks
    // that this notes.
    for (const auto& [key, deletion] : List(deletions_))
      if (!ours_.find(key) && !theirs_.find(key)) join(key);
    // Must come after the loops above, since each join may add a reply.
    if (!added_.empty()) changes[{ours_.endOfItems(), ours_.endOfItems()}] = added_;
    // Lists that are still missing share one place before the end tag, hence the appending. A feed
    // without a review element has no place and gets no lists.
    for (const auto& [element, comments] :
         {std::pair(&ours_.deletions(), &deletions_), {&ours_.adoptions(), &adoptions_}, {&ours_.words(), &words_}})
      if (element->place.second > 0 && *comments != element->comments)
        changes[element->place] += element->textWith(*comments);

    std::string merged;
    int64_t copied = 0;
    // With a change at 10 to 20, bytes 0 to 10 are copied, then the new text, and copying goes on
    // at 20. Without changes the last line returns ours untouched.
    for (const auto& [place, text] : changes) {
      merged += ours_.textBetween(copied, place.first) + text;
      copied = place.second;
    }
    return merged + ours_.textBetween(copied, std::ssize(ours_.text()));
  }

 private:
  bool isUnchanged(const Item& item) const {
    const Item* const before = base_.find(item.key);
    return before && before->isSameVersionAs(item);
  }
  // Where a feed notes no marks, its version has at least grown from the common base, also when that was a deletion.
  std::optional<CommentVersion> versionIn(const Feed& feed, const std::string& key) const {
    std::optional<CommentVersion> version = feed.versionOf(key);
    const std::optional<CommentVersion> before = version ? base_.versionOf(key) : std::nullopt;
    if (!before) return version;
    if (feed.marksOf(key).isEmpty()) version->history.growFrom(before->history);
    // The base had it deleted, this feed has it again, and the base already knew this version: the
    // deletion was taken back. The present words are noted once more, so that the return counts as
    // a change.
    const bool hasComeBack = before->isDeleted && !version->isDeleted && before->knows(*version);
    if (hasComeBack) version->history.grow(version->history.present().digest, true);
    return version;
  }

  // Answers the item that stays, or no text for a comment that is deleted.
  std::string join(const std::string& key) {
    // There are three cases: both sides have the same version, one side knows nothing of the
    // comment, or two versions compete, of which a deletion may be one.
    const Item *const here = ours_.find(key), *const there = theirs_.find(key);
    if (isSame(here, there)) {
      History marks = ours_.marksOf(key);
      // Even when the texts agree, the sides may have come there by different steps, so the marks
      // of both are kept.
      marks.growFrom(theirs_.marksOf(key));
      note(key, marks);
      return here->text;
    }
    std::optional<CommentVersion> one = versionIn(ours_, key), two = versionIn(theirs_, key);
    if (!one || !two) {  // one side has never had it, or does not list what it deletes
      const Item* const only = here ? here : there;
      // Kept if it is new or was edited since the base. Unchanged since then, it must have been
      // removed on the other side. Without a base nothing counts as unchanged, and the item stays.
      if (only && !isUnchanged(*only)) return only->text;
      if (only) words_.erase(key);  // else they would pass for those of a deletion
      return "";
    }
    const bool isOurs = one->outlives(*two);
    CommentVersion &stays = isOurs ? *one : *two, &gives = isOurs ? *two : *one;
    const Item *const winner = isOurs ? here : there, *const loser = isOurs ? there : here;
    // This changes the history of the version that stays, so it must come before the marks are
    // noted.
    if (stays.replace(gives)) keepWords(*loser, gives.history.present());
    note(key, stays.history);
    if (!winner) return "";
    // The comment has outlived its deletion and must not be listed as deleted any more. If it also
    // beat another text, it gets a later date than that one: 100 against 130 becomes 131, while
    // 100 against 90 stays 100.
    deletions_.erase(key);
    // Earlier versions take only what is newer.
    return loser ? winner->textDated(std::max(stays.modified, gives.modified + 1)) : winner->text;
  }
  void note(const std::string& key, const History& marks) {
    // A comment that neither side lists is not added here.
    if (const auto listed = words_.find(key); listed != words_.end()) listed->second.value = marks.list();
  }
  // Two changes of one second are two versions.
  bool isSame(const Item* here, const Item* there) const {
    if (!here || !there || here->text == there->text) return here && there;
    // Reached only when the texts differ. Two edits since the base then count as rivals even if
    // date and words agree, and join() has to choose between them.
    const bool haveBothChangedIt = base_.find(here->key) && !isUnchanged(*here) && !isUnchanged(*there);
    return here->isSameVersionAs(*there) && !haveBothChangedIt;
  }
  void keepWords(const Item& lost, const Mark& mark) {
    const Item reply = replyWithWordsOf(lost, mark.text());
    // versionOf also finds deleted replies, so a reply that somebody has removed does not come
    // back. A loser without a name is no comment that could be replied to.
    if (!lost.name.empty() && !ours_.versionOf(reply.key) && !theirs_.versionOf(reply.key)) added_ += reply.text;
  }

  const Feed &base_, &ours_, &theirs_;
  List deletions_, adoptions_, words_;
  std::string added_;
};

}  // namespace

std::optional<std::string> mergeFeeds(const FileDescriptor* base, const FileDescriptor& ours,
                                      const FileDescriptor& theirs) {
  // Without a base, an empty feed stands in for it, which knows no item and no deletion. The three
  // feeds must outlive the Merge, which holds references to them.
  const FileDescriptor nothing;
  const Feed own(ours), other(theirs), former(base ? *base : nothing);
  if (!own.isRSS() || !other.isRSS()) return std::nullopt;
  return Merge(former, own, other).text();
}
