/*
 * Tests how two changed copies of a review feed are joined with the help of their common base.
 * Many cases are written in a short notation: feed turns it into XML, merge puts the three texts
 * into files and calls mergeFeeds, and commentsIn brings the result back to the notation. Other
 * tests build their XML themselves where names, dates or attributes matter, or ask the histories
 * directly. Several results are merged once more, because a repeated merge must change nothing.
 */
#include <gtest/gtest.h>

#include <array>
#include <map>
#include <regex>
#include <sstream>

#include "synchronizer/program/reading/FeedMerge.h"
#include "synchronizer/shared/FeedNames.h"
#include "synchronizer/shared/LostTexts.h"
#include "synchronizer/shared/files/NewFile.h"

using namespace std::string_literals;

namespace {

// Feeds hold digests of former words, and this leads from a digest back to its digit, so that
// expected results stay readable.
const auto kWords = [] {  // by their digests
  std::map<std::string, char> words;
  for (const char word : "123456789"s) words[digestOfWords({&word, 1})] = word;
  return words;
}();

// "a12 -b13": a has the words 2, and has grown from 1, both since that day of a month; b has had the words 1, and was
// deleted on the third. Only a comment that was changed is listed with its words.
std::string feed(const std::string& comments) {
  std::string items, deletions, words;
  std::istringstream list(comments);
  for (std::string comment; list >> comment;) {
    const bool isDeleted = comment.starts_with('-');
    // The last digit gives the day, and in a comment that is not deleted also its present words:
    // "a12" is dated D:20260102120000+01'00'. The name is listed by its character code in hex, a
    // as 61 and b as 62. The sum is written in decimal, so it holds for a to i only.
    const std::string name(1, comment[isDeleted]), date = std::string("D:2026010") + comment.back() + "120000+01'00'",
                                                   hexName = " " + std::to_string(name[0] - 'a' + 61) + " ";
    if (isDeleted) deletions += "0 " + date + hexName;
    std::string digests;
    // In a deletion the last digit is only the day and is left out here: "a12" yields 1 and 2,
    // "-a13" yields 1, and "-b3" yields nothing.
    for (const char word : comment.substr(isDeleted + 1, comment.size() - 1 - 2 * isDeleted))
      digests += (digests.empty() ? "" : ",") + digestOfWords({&word, 1});
    if (digests.find(',') != digests.npos || (isDeleted && !digests.empty())) words += "0 " + digests + hexName;
    if (!isDeleted)
      items += "<item><guid>0-" + name + "</guid><description>" + comment.back() +
               "</description><m:text xmlns:m='" MARQEL_XFDF_NAMESPACE "' name='" + name + "' page='0' date=\"" + date +
               "\"/></item>\n";
  }
  // Leaves out an element that would be empty, as in a feed without deletions.
  const auto element = [](const std::string& name, const std::string& text) {
    return text.empty() ? "" : "<r:" + name + ">" + text + "</r:" + name + ">";
  };
  return "<?xml version=\"1.0\"?>\n<rss version='2.0'><channel><title>ü</title>\n<r:reviewInfo "
         "xmlns:r='" MARQEL_REVIEWS_NAMESPACE "'><r:reviewID>1</r:reviewID>" +
         element("deletions", deletions) + element("words", words) + "</r:reviewInfo>" + items + "</channel></rss>";
}

// "a2 a's3 -b3 {1,3,2}": a note keeps the words 3, which a has had. In braces are the words of a.
std::string commentsIn(const std::string& text) {
  // A hyphen after the name in a guid marks a note with kept words. The last pattern skips the
  // entries of b to i, so that the braces show the words of a alone.
  static const std::regex item(R"(<guid>0-(.)(-?)[^<]*</guid>[^]*?<description>(.))"),
      deletion(R"(0 D:2026010(.)\S+ 6(.))"), words(R"(words[^<]*>(?:0 \S+ 6[2-9] )*0 (\S+) 61)");
  std::string comments;
  const auto tellAll = [&](const std::regex& pattern, const auto& tell) {
    for (std::sregex_iterator found(text.begin(), text.end(), pattern), end; found != end; ++found)
      comments += (comments.empty() ? "" : " ") + tell(*found);
  };
  // Items come first, then deletions, then words, whatever their order in the feed. Expected
  // results must be written in that order.
  tellAll(item, [](const std::smatch& it) { return it.str(1) + (it.length(2) ? "'s" : "") + it.str(3); });
  tellAll(deletion,
          [](const std::smatch& it) { return "-" + std::string(1, char('a' + it.str(2)[0] - '1')) + it.str(1); });
  tellAll(words, [](const std::smatch& it) {
    std::string list = it.str(1);
    for (const auto& [digest, word] : kWords)
      for (std::size_t at; (at = list.find(digest)) != list.npos;) list.replace(at, digest.size(), 1, word);
    return "{" + list + "}";
  });
  return comments;
}

// mergeFeeds reads from descriptors, so each text gets a file of its own, which lasts until the
// result is there. The answer is empty when one of the two sides is no feed.
std::optional<std::string> merge(const std::string& base, const std::string& ours, const std::string& theirs) {
  const std::string start = std::filesystem::temp_directory_path() / "marqel-merge";
  const NewFile files[3] = {NewFile(start), NewFile(start), NewFile(start)};
  for (int i = 0; const std::string& text : {base, ours, theirs}) files[i++].descriptor().writeAll(text);
  return mergeFeeds(&files[0].descriptor(), files[1].descriptor(), files[2].descriptor());
}

TEST(FeedMergeTest, whatHasBeenSeenByTheOtherSideGivesWay) {
  struct Case {
    const char *base, *ours, *theirs, *merged;
  };
  // What a version has had decides before its date. With "a129" and "a1293" the second wins,
  // though its day is the 3rd and not the 9th, because it has had 9. With "a12" and "a13" neither
  // has had the other's last words: the later 3 stays, and 2 is kept in a note.
  for (const auto& [base, ours, theirs, merged] : {
           Case{"a1", "a1 b1", "a1 c1", "a1 b1 c1"},  // both have added one
           Case{"", "b1", "", "b1"},
           Case{"", "", "c1", "c1"},
           Case{"a1 b1", "b1", "a1", ""},                       // each has deleted one, and tells nobody
           Case{"a1 b1", "a12 b1", "a1 b13", "a2 b3 {1,2}"},    // each has changed one
           Case{"a1 b1", "b1 -a12", "a1 -b13", "-a2 -b3 {1}"},  // a third computer must hear of both
           Case{"", "a12", "a123", "a3 {1,2,3}"},               // no base is needed
           Case{"", "a129", "a12", "a9 {1,2,9}"},               // no clock counts
           Case{"", "a129", "a1293", "a3 {1,2,9,3}"},
           Case{"a12", "a1", "a123", "a3 {1,2,3}"},
           Case{"a1", "a12", "a13", "a3 a's2 {~2.1,2,1,3}"},  // neither has seen the other
           Case{"a1", "a13", "a12", "a3 a's2 {~2.1,2,1,3}"},
           Case{"", "a3", "a5", "a5 a's3"},
           Case{"a1", "", "a12", "a2 {1,2}"},      // changed on one side, deleted on the other
           Case{"a1", "a12", "-a13", "a2 {1,2}"},  // none deletes what it has not seen
           Case{"a1", "-a13", "a12", "a2 {1,2}"},
           Case{"a12", "-a13", "a12", "a2 {1,2}"},  // from a file that was older than the feed
           Case{"", "-a129", "a12", "-a9 {1,2}"},
           Case{"", "a129", "-a1293", "-a3 {1,2,9}"},
           Case{"", "c1 -a12", "a1", "c1 -a2 {1}"},
           Case{"-a13", "b4 -a13", "a1", "b4 a1 {1.2,1}"},  // it has come back
           Case{"", "-a2", "a1", "-a2"},                    // by an older version: its date tells
           Case{"", "a3", "-a2", "a3"},
           Case{"a1", "-a4", "a3", "a3"},         // what it has seen is in the common base
           Case{"a12 b1", "a12 b1", "b1", "b1"},  // no marks stay of what is gone: they would pass for a deletion's
       }) {
    const auto text = merge(feed(base), feed(ours), feed(theirs));
    ASSERT_TRUE(text);
    EXPECT_EQ(commentsIn(*text), merged) << base << " | " << ours << " | " << theirs;
    // With the same feed on both sides the very bytes must come back, even without a base.
    EXPECT_TRUE(merge("", *text, *text) == text) << "it is a feed";
    // Their feed is now the base as well, so only the merged side has changes, and they must all
    // survive.
    EXPECT_EQ(commentsIn(merge(feed(theirs), *text, feed(theirs)).value()), merged)
        << "the server had it refused at first";
  }
  // A base that cannot be read counts as none, so both comments pass for new ones and stay.
  EXPECT_EQ(commentsIn(merge("no feed", feed("a1"), feed("b1")).value()), "a1 b1");
}

// The later date of the other version must not help it here. The question is asked both ways
// because exactly one may win, or two computers would each keep a different version.
TEST(FeedMergeTest, whoHasReplacedWordsComesAfterWhoOnlyKeepsTheOthers) {
  const CommentVersion undone{.history = History("A.2,B,A"), .modified = 1},
      published{.history = History("~A.2,A,B"), .modified = 2};  // another computer has had A twice, too
  EXPECT_TRUE(undone.outlives(published));
  EXPECT_FALSE(published.outlives(undone));
}

TEST(FeedMergeTest, wordsThatHaveComeBackHadBeenReplacedBefore) {
  CommentVersion stays{.history = History("C")};
  EXPECT_TRUE(stays.replace({.history = History("A.2,B,A")}));
  // The 2 asks for the second time that A was there. Both the history that results from the
  // replacement and the one written out must know of the first time and deny the second.
  for (const History& history : {stays.history, History("~A.2,A,C")}) {
    EXPECT_TRUE(history.hasHad({"A"})) << history.list();
    EXPECT_FALSE(history.hasHad({"A", 2})) << history.list();
  }
}

// In a both sides have new words, so the later ones stay and the earlier ones become a reply. The
// names and the author hold an escaped "&", which must come out escaped exactly once.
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
  // The name follows from the comment's name and the lost words alone, so every computer that does
  // this merge arrives at the same one.
  const std::string name = nameForLostText("a&amp;", digestOfWords("ours"));
  // Which side is ours must not matter: the reply holds the words of the 2nd in both rounds, since
  // those of the 3rd are later.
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
    // In c the side that kept "old" has the later date, because it was moved on the 3rd. The
    // changed words must win all the same, without a reply for the others.
    EXPECT_EQ(merged.find("old"), merged.npos);
    // Their words are met a second time here, and no second reply may come of it.
    EXPECT_EQ(merge(base, merged, theirs), merged) << "the server had it refused at first";
  }
}

// Equal dates cannot tell which change is the later, so the merge moves the winner's date on by a
// second. The subject contains text that looks like a date attribute, and only the real one may be
// read and changed.
TEST(FeedMergeTest, ofTwoChangesInOneSecondOneBecomesTheLater) {
  const auto with = [](const std::string& words, const std::string& color, int second) {
    return "<rss><channel><item><guid>0-a</guid><description>&lt;b&gt;" + words +
           "&lt;/b&gt;</description><m:text xmlns:m='" MARQEL_XFDF_NAMESPACE "' subject=\" date='1'\" colour='" +
           color + "' name='a' page='0' date='D:2026010223595" + std::to_string(second) + "Z'/></item></channel></rss>";
  };
  const std::string base = with("old", "red", 1);
  const struct {
    std::string ours, theirs;
    // A reply is due only where words would be lost. That holds even if one text contains the
    // other, but not if just the colour differs, nor if the texts differ only in the "On behalf
    // of" lines before the same words.
    bool hasReply;
  } cases[] = {{with("ours", "red", 9), with("theirs", "red", 9), true},
               {with("old and new", "red", 9), with("old and", "red", 9), true},
               {with("old", "blue", 9), with("old", "green", 9), false},
               {with("On behalf of Ann&lt;br/&gt;&lt;br/&gt;On behalf of Bo&amp;#10;&amp;#10;new", "red", 9),
                with("new", "red", 9), false}};
  for (const auto& [ours, theirs, hasReply] : cases) {
    const std::string merged = merge(base, ours, theirs).value();
    EXPECT_EQ(merge(base, theirs, ours), merged) << "both computers end up alike";
    // Both changes are from 23:59:59 on the 2nd, so one second more carries over into the next
    // day.
    EXPECT_NE(merged.find("D:20260103000000Z"), merged.npos) << merged;
    EXPECT_EQ(merged.find("inreplyto") != merged.npos, hasReply) << merged;
    EXPECT_EQ(merge(base, merged, theirs), merged) << "the server had it refused at first";
    EXPECT_EQ(merge(theirs, merged, theirs), merged);
  }
  // The same change on both sides is no conflict, so the date stays and the text comes back as it
  // was.
  EXPECT_EQ(merge(base, cases[0].ours, cases[0].ours), cases[0].ours);
}

// Each entry holds a date and a comment's name in hex. Of two entries for 61 the earlier stays,
// whichever side has it, while entries for 61 and 62 are both kept, with a space between them.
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
    // The brackets around the expected text make it the element's whole contents, so an additional
    // entry would fail.
    EXPECT_NE(text.find(">" + merged + "</"), text.npos) << text;
  }
}

// Unlike the base, both sides must be complete feeds. An empty text, another root element or a
// feed that breaks off gives no result, whichever side it is on, instead of passing for a feed
// whose comments are all gone.
TEST(FeedMergeTest, onlyFeedsAreJoined) {
  for (const std::string other : {"", "<html/>", "<rss><channel><item>", "<feed><channel/></feed>"}) {
    EXPECT_FALSE(merge("", feed("a1"), other)) << other;
    EXPECT_FALSE(merge("", other, feed("a1"))) << other;
  }
}

}  // namespace
