#include <gtest/gtest.h>

#include <array>

#include "synchronizer/program/reading/FeedMerge.h"
#include "synchronizer/shared/FeedNames.h"
#include "synchronizer/shared/LostTexts.h"
#include "synchronizer/shared/files/NewFile.h"

using namespace std::string_literals;

namespace {

// "a1 b2 -c3": items a and b, changed on the first and second day of a month; c was deleted on the third.
std::string feed(const std::string& items) {
  std::string text, deletions;
  std::istringstream list(items);
  for (std::string item; list >> item;) {
    const std::string date = std::string("D:2026010") + item.back() + "120000+01'00'";
    if (item.starts_with('-')) {
      deletions += "0 " + date + " " + std::to_string(item[1] - 'a' + 61) + " ";
    } else {
      text += "<item><guid>0-" + item.substr(0, 1) + "</guid><m:text xmlns:m='" MARQEL_XFDF_NAMESPACE "' date=\"" +
              date + "\">" + item + "</m:text></item>\n";
    }
  }
  return "<?xml version=\"1.0\"?>\n<rss version='2.0'><channel><title>ü</title>\n<r:reviewInfo "
         "xmlns:r='" MARQEL_REVIEWS_NAMESPACE "'><r:reviewID>1</r:reviewID>" +
         (deletions.empty() ? "" : "<r:deletions>" + deletions + "</r:deletions>") + "</r:reviewInfo>" + text +
         "</channel></rss>";
}

std::string itemsOf(const std::string& text) {
  std::string items;
  for (std::size_t at = 0; (at = text.find("</m:text>", at)) != text.npos; at++)
    items += (items.empty() ? "" : " ") + text.substr(at - 2, 2);
  for (std::size_t at = 0; (at = text.find("0 D:", at)) != text.npos; at++)
    items +=
        std::string(items.empty() ? "-" : " -") + char('a' + std::stoi(text.substr(at + 26, 2)) - 61) + text[at + 11];
  return items;
}

std::optional<std::string> merge(const std::string& base, const std::string& ours, const std::string& theirs) {
  const std::string start = std::filesystem::temp_directory_path() / "marqel-merge";
  const NewFile files[3] = {NewFile(start), NewFile(start), NewFile(start)};
  for (int i = 0; const std::string& text : {base, ours, theirs}) files[i++].descriptor().writeAll(text);
  return mergeFeeds(&files[0].descriptor(), files[1].descriptor(), files[2].descriptor());
}

TEST(FeedMergeTest, whatEitherSideHasDoneSinceTheirCommonBaseStays) {
  struct Case {
    const char *base, *ours, *theirs, *merged;
  };
  for (const auto& [base, ours, theirs, merged] : {
           Case{"a1", "a1 b1", "a1 c1", "a1 b1 c1"},  // both have added one
           Case{"", "b1", "", "b1"},
           Case{"", "", "c1", "c1"},
           Case{"a1 b1", "b1", "a1", ""},             // each has deleted one
           Case{"a1 b1", "a2 b1", "a1 b3", "a2 b3"},  // each has changed one
           Case{"a1", "a2", "a3", "a3"},              // both have changed the same
           Case{"a1", "a3", "a2", "a3"},
           Case{"a1", "", "a2", "a2"},  // changed on one side, deleted on the other
           Case{"a1", "a2", "", "a2"},
           Case{"a1 b1", "b1 -a2", "a1 -b3", "-a2 -b3"},  // a third computer must hear of both
           Case{"", "-a2", "-a3 -b1", "-a3 -b1"},
           Case{"", "c1 -a2", "a1", "c1 -a2"},  // the later version counts, also without a base
           Case{"a1", "-a2", "a3", "a3"},
           Case{"a1", "-a3", "a2", "a2"},  // but none deletes what it has not seen
           Case{"a1", "a2", "-a3", "a2"},
           Case{"-a3", "b4 -a3", "a2", "b4 a2"},
           Case{"-a2", "-a4", "a3", "a3"},
           Case{"", "a3", "-a2", "a3"},
       }) {
    const auto text = merge(feed(base), feed(ours), feed(theirs));
    ASSERT_TRUE(text);
    EXPECT_EQ(itemsOf(*text), merged) << base << " | " << ours << " | " << theirs;
    EXPECT_TRUE(merge("", *text, *text) == text) << "it is a feed";
  }
  EXPECT_EQ(itemsOf(merge("no feed", feed("a1"), feed("b1")).value()), "a1 b1");
}

TEST(FeedMergeTest, aReplyKeepsTheWordsThatAnotherVersionReplaces) {
  const auto note = [](const std::string& name, const std::string& words, int day) {
    return "<item><guid>0-" + name + "</guid><author>A &amp; B</author><description>" + words +
           "</description><m:text xmlns:m='" MARQEL_XFDF_NAMESPACE "' name='" + name + "' page='0' rect='1,2,3,4' " +
           "date='D:2026010" + std::to_string(day) + "120000Z'/></item>";
  };
  const auto with = [](const std::string& items) { return "<rss><channel>" + items + "</channel></rss>"; };
  // b and c were only moved on one side.
  const std::string base = with(note("a&amp;", "old", 1) + note("b", "old", 1) + note("c", "old", 1)),
                    ours = with(note("a&amp;", "ours", 2) + note("b", "old", 2) + note("c", "new", 2)),
                    theirs = with(note("a&amp;", "theirs", 3) + note("b", "new", 3) + note("c", "old", 3));
  const std::string name = nameForLostText("a&amp;", "ours");
  for (const bool isSwapped : {false, true}) {
    const std::string merged = merge(base, isSwapped ? theirs : ours, isSwapped ? ours : theirs).value();
    EXPECT_TRUE(merged.ends_with(
        "<item><title>Written in another copy</title>\n<guid>0-" + name +
        "</guid>\n<author>A &amp; "
        "B</author>\n<description>ours</description>\n<m:text xmlns:m=\"" MARQEL_XFDF_NAMESPACE "\" name=\"" +
        name +
        "\" page=\"0\" rect=\"1,2,3,4\" date=\"D:20260102120000Z\" "
        "creationdate=\"D:20260102120000Z\" inreplyto=\"a&amp;\" reftype=\"R\" flags=\"print\" subject=\"Written in "
        "another copy\"/></item>\n</channel></rss>"))
        << merged;
    EXPECT_NE(merged.find("theirs"), merged.npos);
    EXPECT_EQ(merged.find("old"), merged.npos);
    EXPECT_EQ(merge(base, merged, theirs), merged) << "the server had it refused at first";
  }
}

TEST(FeedMergeTest, ofTwoChangesInOneSecondOneBecomesTheLater) {
  const auto with = [](const std::string& words, const std::string& color, int second) {
    return "<rss><channel><item><guid>0-a</guid><description>&lt;b&gt;" + words +
           "&lt;/b&gt;</description><m:text xmlns:m='" MARQEL_XFDF_NAMESPACE "' subject=\" date='1'\" colour='" +
           color + "' name='a' page='0' date='D:2026010223595" + std::to_string(second) + "Z'/></item></channel></rss>";
  };
  const std::string base = with("old", "red", 1);
  const struct {
    std::string ours, theirs;
    bool hasReply;
  } cases[] = {{with("ours", "red", 9), with("theirs", "red", 9), true},
               {with("old and new", "red", 9), with("old and", "red", 9), true},
               {with("old", "blue", 9), with("old", "green", 9), false}};
  for (const auto& [ours, theirs, hasReply] : cases) {
    const std::string merged = merge(base, ours, theirs).value();
    std::string later = ours;
    later.replace(later.find("D:20260102235959Z"), 17, "D:20260103000000Z");
    const std::string untilReply = later.substr(0, later.find("</channel>"));
    EXPECT_TRUE(merged.starts_with(untilReply)) << merged;
    EXPECT_EQ(merged.find("inreplyto") != merged.npos, hasReply) << merged;
    EXPECT_EQ(merge(base, merged, theirs), merged) << "the server had it refused at first";
    EXPECT_EQ(merge(theirs, merged, theirs), merged);
  }
  EXPECT_EQ(merge(base, cases[0].ours, cases[0].ours), cases[0].ours);
}

// A clock may be wrong, and a Synchronizer may have lost the common base.
TEST(FeedMergeTest, whatHasGrownFromTheOtherWordsIsLaterWhateverTheDatesSay) {
  // "w,x 3": a note whose words were w before, and are x since the third. "-w 3": it was deleted, and had the words w.
  const auto listed = [](const std::string& words) {
    std::string digests;
    for (const char word : words) digests += word == ',' ? "," : digestOfWords({&word, 1});
    return ">0 " + digests + " 61<";
  };
  const auto with = [&](const std::string& note) {
    const bool isDeleted = note.starts_with('-');
    const std::string words = note.substr(isDeleted, note.size() - 2 - isDeleted),
                      date = std::string("D:2026010") + note.back() + "120000Z";
    std::string text = "<rss><channel><r:reviewInfo xmlns:r='" MARQEL_REVIEWS_NAMESPACE "'>";
    if (isDeleted) text += "<r:deletions>0 " + date + " 61</r:deletions>";
    text += "<r:words" + listed(words) + "/r:words></r:reviewInfo>";
    if (!isDeleted)
      text += "<item><guid>0-a</guid><description>" + words.substr(words.size() - 1) +
              "</description><m:text xmlns:m='" MARQEL_XFDF_NAMESPACE "' name='a' page='0' date='" + date +
              "'/></item>";
    return text + "</channel></rss>";
  };
  const auto textsOf = [](const std::string& feed) {
    const std::string mark = "<description>";
    std::string texts;
    for (std::size_t at = 0; (at = feed.find(mark, at)) != feed.npos; at++) texts += feed[at + mark.size()];
    return texts;
  };
  const struct {
    const char *ours, *theirs, *texts, *words;
  } cases[] = {
      {"w,x,y 3", "w,x 9", "y", "w,x,y"},
      {"w,x 9", "w,x,y 3", "y", "w,x,y"},
      {"w,x 3", "w,y 9", "yx", "x,w,y"},  // neither knows the other: a reply keeps one
      {"w,x 9", "w,y 3", "xy", "y,w,x"},
      {"w,y,x 3", "w,x,y 9", "y", "w,x,y"},  // x was put back on one side, so the later change stays
      {"v,w 3", "x,y 9", "y", "v,w,x,y"},    // between w and x a program has written that keeps no history
      {"w,x 3", "-w,x 9", "", "w,x"},
      {"w,x 3", "-w,y 9", "x", "y,w,x"},  // nobody deletes what they have not seen
      {"-w,y 9", "w,x 3", "x", "y,w,x"},
  };
  for (const auto& [ours, theirs, texts, words] : cases) {
    const std::string merged = merge("", with(ours), with(theirs)).value();
    EXPECT_EQ(textsOf(merged), texts) << ours << " | " << theirs;
    EXPECT_NE(merged.find(listed(words)), merged.npos) << merged;
  }
}

TEST(FeedMergeTest, anAdoptionKeepsItsEarlierDate) {
  const auto with = [](const std::string& adoptions) {
    std::string text = feed("a1");
    if (!adoptions.empty()) text.insert(text.find("</r:reviewInfo>"), "<r:adoptions>" + adoptions + "</r:adoptions>");
    return text;
  };
  const std::string first = "0 D:20260101120000Z 61", second = "0 D:20260102120000Z 61",
                    other = "0 D:20260103120000Z 62";
  for (const auto& [ours, theirs, merged] : {std::array{first, second, first},
                                             {second, first, first},
                                             {""s, first, first},
                                             {second, other, second + " " + other},
                                             {first, ""s, first}}) {
    const std::string text = merge(feed("a1"), with(ours), with(theirs)).value();
    EXPECT_NE(text.find(">" + merged + "</"), text.npos) << text;
  }
}

TEST(FeedMergeTest, onlyFeedsAreJoined) {
  for (const std::string other : {"", "<html/>", "<rss><channel><item>", "<feed><channel/></feed>"}) {
    EXPECT_FALSE(merge("", feed("a1"), other)) << other;
    EXPECT_FALSE(merge("", other, feed("a1"))) << other;
  }
}

}  // namespace
