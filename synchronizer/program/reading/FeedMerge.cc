#include "synchronizer/program/reading/FeedMerge.h"

#include <cstdio>
#include <ctime>
#include <unordered_map>

#include "synchronizer/program/reading/XmlFile.h"
#include "synchronizer/shared/FeedNames.h"

namespace {

struct Item {
  std::string key = {}, text = {};
  int64_t modified = 0;  // 0 when it does not say
  int64_t begin = 0, end = 0;

  bool isSameVersionAs(const Item& other) const {
    return modified || other.modified ? modified == other.modified : text == other.text;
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

class Feed {
 public:
  explicit Feed(const FileDescriptor& file) : text_(file.readAll().value_or("")) {
    isRSS_ = readXmlFile(file,
                         [this](const XmlNode& element, const std::vector<XmlNode>& open) {
                           if (open.size() == 2 && element.is("", "item")) take(element);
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
      if (child.space == MARQEL_XFDF_NAMESPACE) item.modified = secondsOf(child.attribute("date"));
    }
    byKey_.emplace(item.key, items_.size());
    items_.push_back(std::move(item));
  }

  const std::string text_;
  std::vector<Item> items_;
  std::unordered_map<std::string, std::size_t> byKey_;
  int64_t endOfItems_ = 0;
  bool isRSS_ = false;
};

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

  std::string merged;
  int64_t copied = 0;
  for (const Item& item : own.items()) {
    const Item* const twin = other.find(item.key);
    const bool yields = isUnchanged(item) || (twin && twin->modified > item.modified);
    if (!yields || (twin && twin->isSameVersionAs(item))) continue;
    merged += own.textBetween(copied, item.begin) + (twin ? twin->text : "");
    copied = item.end;
  }
  merged += own.textBetween(copied, own.endOfItems());
  for (const Item& item : other.items())
    if (!own.find(item.key) && !isUnchanged(item)) merged += item.text;
  return merged + own.textBetween(own.endOfItems(), std::ssize(own.text()));
}
