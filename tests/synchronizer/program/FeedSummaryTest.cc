/*
 * Runs feed texts through readFeedSummary and through the plugin's parser and readers, and
 * compares the guids and hashes that both find, item by item and in order. An item is known by
 * that pair, so one character read differently would make it look like two items. Other tests give
 * texts that must yield no summary, and check how long a timetable waits, given the feed's own
 * elements, the status and the number of failures.
 */
#include <gtest/gtest.h>
#include <sys/mman.h>

#include "plugin/feeds/CATOMReader.h"
#include "plugin/feeds/CRSSReader.h"
#include "plugin/xml/CXML2CAgg.h"
#include "samples/Places.h"
#include "synchronizer/program/reading/FeedSummary.h"
#include "synchronizer/shared/FeedNames.h"
#include "tests/support/WithPlugin.h"
#include "tests/support/sync/ScriptedServer.h"
#include "tests/support/sync/SynchronizerHome.h"

namespace {

using namespace std::chrono;
using FeedSummaryTest = WithPlugin;

std::optional<FeedSummary> summaryOf(const std::string& text) {
  const FileDescriptor file(memfd_create("feed", MFD_CLOEXEC));
  file.writeAll(text);
  return readFeedSummary(file);
}

// The Atom reader runs on the same channel whether or not the RSS reader has filled it, so the
// items are what both leave there together.
std::vector<FeedItem> itemsForViewer(const std::string& text) {
  CXML2CAgg parser;
  EXPECT_TRUE(parser.parse(text, true));
  CAgg channel;
  if (CRSSReader::CanHandle(parser.root)) channel = CRSSReader().readMessage(parser.root);
  CATOMReader().read(parser.root, channel);
  std::vector<FeedItem> items;
  for (CAgg& item : channel[Items_K].toVector())
    items.push_back({item[Guid_K].toEStr().utf8(), item[Hash_K].toEStr().utf8()});
  return items;
}

TEST_F(FeedSummaryTest, programAndViewerKnowEveryItemByTheSameGuidAndHash) {
  // Text broken up by elements, CDATA, comments and character references, a title in a foreign
  // namespace, attributes out of order, two guids in one item, and a description of 70,000
  // letters: places where two readers could easily differ over which text counts.
  const std::string oddItems = std::string("<item/><item xmlns:c='") + kRSSContentNamespace + "' xmlns:x='" +
                               kXHTMLNamespace + R"('>
      <guid> g <b/> <![CDATA[&]]>&#13;</guid><c:encoded> </c:encoded><x:title>not core</x:title><author>Zoë&#160;😀</author>
      <x:body z='1' x:b='2' α='3' é='4' a='5 6' xml:lang='el'>α <x:p>b<!-- c --> d</x:p> e</x:body><c:encoded>t</c:encoded></item>
      <item><guid>1</guid><guid>2</guid><description>)" +
                               std::string(70'000, 'x') + "</description></item>";
  std::vector<std::string> feeds = {std::string("<feed xmlns='") + kAtom10Namespace +
                                        "'><entry><id>a</id><summary/><content type='x'>b<p/></content></entry>"
                                        "<entry xmlns=''><title>t</title></entry></feed>",
                                    "<?xml version='1.0' encoding='ISO-8859-1'?><rss "
                                    "version='2.0'><channel><item><title>\xE9</title></item></channel></rss>",
                                    "<?xml version='1.0' encoding='gb2312'?><rss "
                                    "version='2.0'><channel><item><title>\xB6\xAB</title></item></channel></rss>"};
  // Each version gets the odd items twice, inside the first channel and directly below rss, with a
  // second channel in between.
  for (const std::string version : {"0.91", "1.0", "2.0", "2.01"})
    feeds.push_back("<rss version='" + version + "'><channel>" + oddItems + "</channel><channel><item/></channel>" +
                    oddItems + "</rss>");
  for (const auto& sample : std::filesystem::directory_iterator(MARQEL_SOURCE "/tests/fixtures/feeds"))
    if (sample.path().extension() == ".xml") feeds.push_back(contentsOfFile(sample));

  std::size_t compared = 0;
  for (const std::string& feed : feeds) {
    const std::optional<FeedSummary> summary = summaryOf(feed);
    ASSERT_TRUE(summary) << feed.substr(0, 200);
    EXPECT_TRUE(summary->items == itemsForViewer(feed)) << feed.substr(0, 200);
    compared += summary->items.size();
  }
  // Without this, two readers that both found nothing would agree and pass.
  EXPECT_GT(compared, 20u);
}

TEST_F(FeedSummaryTest, whatIsNoFeedOrSwellsIsRefused) {
  // Each entity names the one before it twice, so e39 would grow to 2 * 2^39 letters, about a
  // terabyte, from a text of a few kilobytes.
  std::string deep, laughs = "<!DOCTYPE rss [<!ENTITY e0 'ha'>";
  for (int level = 0; level < 100'000; level++) deep += "<a>";
  for (int level = 1; level < 40; level++)
    laughs += "<!ENTITY e" + std::to_string(level) + " '&e" + std::to_string(level - 1) + ";&e" +
              std::to_string(level - 1) + ";'>";
  for (const std::string& text :
       {std::string(), std::string("<html/>"), std::string("<rss><channel>"), std::string("<feed/>"),
        "<rss><channel><item>" + deep, laughs + "]><rss><channel><item>&e39;</item></channel></rss>"})
    EXPECT_FALSE(summaryOf(text)) << text.substr(0, 40);
}

TEST_F(FeedSummaryTest, aFeedSaysWhenItIsFetchedAgain) {
  // A Friday, 21:30. The usual 120 minutes lead to 23:30; with hours 23 and 24 skipped the next
  // free moment is 01:00, 3 h 30 min away. With a ttl of 180 it would be Saturday 00:30, and both
  // skipped days move that to Monday 00:00, after 50 h 30 min.
  const Timetable::Time friday = sys_days(2027y / January / 1) + 21h + 30min;
  const std::tuple<const char*, int, minutes> cases[] = {
      {"", 200, 120min},
      {"<ttl>15</ttl>", 304, 15min},
      {"<ttl>-1</ttl>", 404, 120min},
      {"", 1500, 5min},
      {"<skipHours><hour>23</hour><hour>24</hour></skipHours>", 200, 3h + 30min},
      {"<ttl>180</ttl><skipDays><day>Saturday</day><day> Sunday </day></skipDays>", 200, 50h + 30min},
  };
  for (const auto& [elements, status, pause] : cases)
    EXPECT_EQ((summaryOf(feedWithItems({}, elements))->timetable.nextFetch(friday, status, 0) - friday) / 1min,
              pause / 1min)
        << elements;
  // All seven days are skipped, which would leave no time at all, so the skips do not count and
  // the usual pause holds.
  EXPECT_EQ((Timetable{.skipDays = 0x7F}.nextFetch(friday, 200, 0) - friday) / 1min, 120);
  EXPECT_EQ(Timetable().nextFetch(friday, 503, 2) - friday, 10s);
  // The pause starts at 5 and doubles: the sixth is 5 * 2^5 = 160, and the seventh would be 320
  // but stops at 300. A count of 1000 must not overflow on the way there.
  for (const auto& [failures, pause] : {std::pair{1, 5}, {2, 10}, {6, 160}, {7, 300}, {1000, 300}})
    EXPECT_EQ(Timetable::pauseAfter(failures).count(), pause);
}

}  // namespace
