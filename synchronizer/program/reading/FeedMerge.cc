#include "synchronizer/program/reading/FeedMerge.h"

#include <algorithm>
#include <charconv>
#include <cstdio>
#include <ctime>
#include <functional>
#include <map>
#include <set>
#include <unordered_map>

#include "synchronizer/program/reading/XmlFile.h"
#include "synchronizer/shared/FeedNames.h"
#include "synchronizer/shared/LostTexts.h"
#include "synchronizer/shared/ReviewFeedFormat.h"

namespace {

using Attribute = CommentAttribute;

// Answers the text without the marks of its styles.
std::string plainText(std::string_view markup) {
  constexpr std::pair<std::string_view, char> kEntities[] = {{"&lt;", '<'},  {"&gt;", '>'},   {"&quot;", '"'},
                                                             {"&amp;", '&'}, {"&#10;", '\n'}, {"&#9;", '\t'}};
  std::string text;
  while (!markup.empty()) {
    const auto entity =
        std::ranges::find_if(kEntities, [&](const auto& known) { return markup.starts_with(known.first); });
    const bool isMark = markup.front() == '<', isEntity = entity != std::end(kEntities);
    if (!isMark) text += isEntity ? entity->second : markup.front();
    const std::size_t end = isMark ? markup.find('>') : isEntity ? entity->first.size() - 1 : 0;
    markup.remove_prefix(std::min(end, markup.size() - 1) + 1);
  }
  return text;
}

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

struct Item {
  std::string key = {}, text = {};
  std::string author = {}, description = {};                             // the elements as they stand in the text
  std::string words = {};                                                // plain
  std::string name = {}, page = {}, rect = {}, date = {}, subject = {};  // of a comment
  int64_t modified = 0;                                                  // 0 when it does not say
  int64_t begin = 0, end = 0;
  std::size_t comment = 0;  // where its element begins in the text

  bool isSameVersionAs(const Item& other) const {
    return modified || other.modified ? modified == other.modified && words == other.words : text == other.text;
  }
  std::string textDated(int64_t seconds) const {
    std::string dated = text;
    if (seconds != modified) setAttribute(dated, comment, Attribute::kDate, dateOf(seconds));
    return dated;
  }
};

// "D:20260131120000+01'00'", with "Z" or nothing for UTC.
int64_t secondsOf(const std::string& date) {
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
  std::string name;
  for (std::size_t at = 0; at + 1 < comment.name.size(); at += 2) {
    unsigned char byte = 0;
    std::from_chars(&comment.name[at], &comment.name[at] + 2, byte, 16);
    name += char(byte);
  }
  return guidOfComment(comment.page, name);
}

using List = std::map<std::string, ListedComment>;

struct ListElement {
  const char* name;
  List comments = {};
  std::pair<int64_t, int64_t> place = {};  // where it stands, or would: nowhere in a feed that is of no review

  void read(const std::string& text) {
    for (const ListedComment& comment : listOfText(text)) comments[keyOf(comment)] = comment;
  }
  std::string textWith(const List& others) const {
    std::vector<ListedComment> list;
    for (const auto& [key, comment] : others) list.push_back(comment);
    return std::string("<") + name + " xmlns=\"" + kReviewsNamespace + "\">" + textOfList(list) + "</" + name + ">";
  }
};

class Feed {
 public:
  explicit Feed(const FileDescriptor& file) : text_(file.readAll().value_or("")) {
    isRSS_ = readXmlFile(file,
                         [this](const XmlNode& element, const std::vector<XmlNode>& open) {
                           if (open.size() == 2 && element.is("", "item")) take(element);
                           if (open.size() == 2 && element.is(kReviewsNamespace, kReviewInfoElement)) takeInfo(element);
                           if (open.size() == 1 && element.is("", "channel")) endOfItems_ = element.endTag;
                           if (open.empty() && !element.is("", "rss")) endOfItems_ = 0;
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
  // Those that never changed are not listed.
  WordsHistory wordsOf(const std::string& key) const {
    const auto listed = words_.comments.find(key);
    WordsHistory words(listed == words_.comments.end() ? "" : listed->second.value);
    if (const Item* const item = find(key)) words.become(digestOfWords(item->words));
    return words;
  }
  std::string textBetween(int64_t begin, int64_t end) const {
    return text_.substr(std::size_t(begin), std::size_t(end - begin));
  }
  const std::string& text() const { return text_; }
  int64_t endOfItems() const { return endOfItems_; }

 private:
  void take(const XmlNode& element) {
    Item item{.text = textBetween(element.begin, element.end), .begin = element.begin, .end = element.end};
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
    byKey_.emplace(item.key, items_.size());
    items_.push_back(std::move(item));
  }

  void takeInfo(const XmlNode& info) {
    for (ListElement* const element : {&deletions_, &adoptions_, &words_}) {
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
  for (const auto& [key, comment] : theirs) {
    ListedComment& present = ours.try_emplace(key, comment).first->second;
    if (wins(secondsOf(comment.value), secondsOf(present.value))) present = comment;
  }
  return ours;
}

// Both sides' words are known from now on. The present ones are those of the side whose comment stays.
List joinedWords(const Feed& ours, const Feed& theirs, const std::set<std::string>& takenFromTheirs) {
  List all = ours.words().comments;
  for (const auto& [key, comment] : theirs.words().comments) {
    const bool isTheirs = takenFromTheirs.contains(key);
    WordsHistory words = (isTheirs ? theirs : ours).wordsOf(key);
    words.takeIn((isTheirs ? ours : theirs).wordsOf(key));
    all.try_emplace(key, comment).first->second.value = words.text();
  }
  return all;
}

std::string escaped(const std::string& text) {
  std::string result;
  for (const char c : text) result += c == '&' ? "&amp;" : c == '<' ? "&lt;" : c == '"' ? "&quot;" : std::string(1, c);
  return result;
}

Item replyWithWordsOf(const Item& lost) {
  Item reply{.key = guidOfComment(lost.page, nameForLostText(lost.name, lost.words)), .modified = lost.modified};
  reply.text = "<item><title>" + std::string(kSubjectOfLostText) + "</title>\n<guid>" + escaped(reply.key) +
               "</guid>\n" + lost.author + "\n" + lost.description + "\n<m:text xmlns:m=\"" MARQEL_XFDF_NAMESPACE "\"";
  for (const auto& [name, value] :
       attributesOfReply({lost.name, lost.page, lost.rect, lost.date, lost.subject, lost.words}))
    reply.text += std::string(" ") + name + "=\"" + escaped(value) + "\"";
  reply.text += "/></item>\n";
  return reply;
}

}  // namespace

std::optional<std::string> mergeFeeds(const FileDescriptor* base, const FileDescriptor& ours,
                                      const FileDescriptor& theirs) {
  const FileDescriptor nothing;
  const Feed own(ours), other(theirs), former(base ? *base : nothing);
  if (!own.isRSS() || !other.isRSS()) return std::nullopt;
  const auto isUnchanged = [&](const Item& item) {
    const Item* const before = former.find(item.key);
    return before && before->isSameVersionAs(item);
  };

  List deletions =
      joined(own.deletions().comments, other.deletions().comments, std::greater<>());            // the latest date wins
  List adoptions = joined(own.adoptions().comments, other.adoptions().comments, std::less<>());  // the earliest
  std::set<std::string> takenFromTheirs;
  // A deletion is a version, too. It cannot have meant words that came from the other side, nor a comment that has come
  // back since.
  const List& formerDeletions = former.deletions().comments;
  const auto survives = [&](const Item& item) {
    const bool isOurs = &item == own.find(item.key);
    const auto deletion = deletions.find(item.key);
    if (deletion == deletions.end()) return true;
    const Item* const before = former.find(item.key);
    const auto known = formerDeletions.find(item.key);
    const bool isUnseen =
        before ? !before->isSameVersionAs(item)
               : known != formerDeletions.end() && (known->second == deletion->second || &item == other.find(item.key));
    const Kinship kinship =
        kinshipOf((isOurs ? own : other).wordsOf(item.key), (isOurs ? other : own).wordsOf(item.key));
    const bool hasOtherWords = kinship == Kinship::kOursAreLater || kinship == Kinship::kStrangers;
    if (!isUnseen && !hasOtherWords && secondsOf(deletion->second.value) > item.modified) return false;
    deletions.erase(deletion);
    return true;
  };

  std::map<std::pair<int64_t, int64_t>, std::string> changes;  // by their place in ours
  std::string added;
  const auto keepWords = [&](const Item& lost) {
    if (lost.name.empty()) return;
    const Item reply = replyWithWordsOf(lost);
    if (!own.find(reply.key) && !other.find(reply.key) && survives(reply)) added += reply.text;
  };
  for (const Item& item : own.items()) {
    const Item* const twin = other.find(item.key);
    const Item* const before = former.find(item.key);
    const WordsHistory words = own.wordsOf(item.key), othersWords = other.wordsOf(item.key);
    const Item* winner = &item;
    std::string text = item.text;
    const bool haveBothChangedIt =
        twin && before && !isUnchanged(item) && !isUnchanged(*twin) && item.text != twin->text;
    if (haveBothChangedIt || (twin && kinshipOf(words, othersWords) != Kinship::kUndecided)) {
      const LaterText later = laterOf(before ? before->words : "", {item.words, item.modified, words},
                                      {twin->words, twin->modified, othersWords});
      if (!later.isOurs) winner = twin;
      text = winner->textDated(later.modified);
      if (later.needsReply && survives(*winner)) keepWords(later.isOurs ? *twin : item);
    } else if ((isUnchanged(item) && !(twin && twin->isSameVersionAs(item))) ||
               (twin && twin->modified > item.modified)) {
      // Only the other side has changed or deleted it, or has the later version.
      winner = twin;
      text = twin ? twin->text : "";
    }
    if (winner == twin) takenFromTheirs.insert(item.key);
    if (!winner || !survives(*winner)) text.clear();
    if (text != item.text) changes[{item.begin, item.end}] = text;
  }
  for (const Item& item : other.items())
    if (!own.find(item.key) && !isUnchanged(item) && survives(item)) {
      added += item.text;
      takenFromTheirs.insert(item.key);
    }
  if (!added.empty()) changes[{own.endOfItems(), own.endOfItems()}] = added;
  List words = joinedWords(own, other, takenFromTheirs);
  for (const auto& [element, comments] :
       {std::pair(&own.deletions(), &deletions), {&own.adoptions(), &adoptions}, {&own.words(), &words}})
    if (element->place.second > 0 && *comments != element->comments)
      changes[element->place] += element->textWith(*comments);

  std::string merged;
  int64_t copied = 0;
  for (const auto& [place, text] : changes) {
    merged += own.textBetween(copied, place.first) + text;
    copied = place.second;
  }
  return merged + own.textBetween(copied, std::ssize(own.text()));
}
