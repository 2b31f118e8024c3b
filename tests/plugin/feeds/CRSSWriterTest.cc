/*
 * Checks the text that the feed writer makes from a channel record. Some records are read from a
 * sample or a literal feed first, so reader and writer are held to the same form, and others are
 * built by hand. Where only the part behind the generator matters, restOf cuts it out.
 */
#include "synchronizer/shared/FeedNames.h"
#include "tests/plugin/feeds/FeedText.h"

namespace {

class CRSSWriterTest : public WithPlugin {};

// Answers the rest of the channel behind the generator, without the line ends that the XML writer adds.
std::string restOf(CAgg channel) {
  std::string text = feedOf(std::move(channel));
  std::erase(text, '\n');
  // The 12 is the length of the closing generator tag, so the text starts right behind it.
  const std::size_t start = text.find("</generator>") + 12;
  return text.substr(start, text.rfind("</channel>") - start);
}

TEST_F(CRSSWriterTest, aChannelIsWrittenInItsOrder) {
  EXPECT_EQ(feedOf(CAgg()),
            "<rss version=\"2.0\"><channel><generator>Havrela SOAP 8.0</generator>\n</channel>\n</rss>");
  const CAgg read = channelOf(sampleFeed("rss20.xml"));
  const CAgg tree = treeOf(feedOf(read));
  std::string names;
  for (const CAgg& child : XMLChildElements(XMLChild(tree, "channel"))) names += XMLName(child).utf8() + " ";
  EXPECT_EQ(names, "title link ttl description lastBuildDate generator opening item item ");

  // The written feed is read once more, and the two records are compared place by place, which
  // leaves differences of spelling in the XML out of account.
  const CAgg again = channelOf(feedOf(read));
  for (const char* path : {"Title", "Link", "TTL", "ModDate", "Items/0/Title", "Items/0/Guid", "Items/0/Author",
                           "Items/0/ModDate", "Items/0/Attachment", "Items/0/Extension", "Items/1/Description"})
    EXPECT_EQ(shownAt(again, path), shownAt(read, path));
}

// Only "true" hides an item. Item 0 disappears, item 1 stays as an empty element because its
// enclosure has no URL, and item 2 shows the escaping of the address.
TEST_F(CRSSWriterTest, hiddenItemsAndEmptyEnclosuresAreLeftOut) {
  CAgg channel;
  channel[Items_K][0][Extension_K][MARQEL_INBOX_NAMESPACE ":hidden"] = "true";
  channel[Items_K][1][Extension_K][MARQEL_INBOX_NAMESPACE ":hidden"] = "false";
  channel[Items_K][1][Attachment_K][URL_K] = "";
  channel[Items_K][2][Attachment_K][URL_K] = "http://h/ü?a&b";
  EXPECT_EQ(restOf(channel), R"(<item/><item><enclosure length="" type="" url="http://h/&#252;?a&amp;b"/></item>)");
}

TEST_F(CRSSWriterTest, extensionsAreWrittenByTheirKind) {
  const CAgg read = channelOf(R"(<rss version="2.0" xmlns:u="U"><channel>
      <u:e u:a="1" xml:lang="el" b="&quot;&amp;&#10;"><k>1</k><k n="2">2</k></u:e></channel></rss>)");
  const std::string start = R"(<a0:e a0:a="1" b="&quot;&amp;&#10;" xml:lang="el" xmlns:a0="U")";
  CAgg withTextKeys = read[VerboseExtension_K];
  // Turns the entry into a map with text keys in place. The expected texts below differ by this
  // alone: without it only the attributes are written, with it the children k follow too.
  withTextKeys["U:e"].toMap();
  // A vector gives one element for each of its entries. The key "value" gives the content of the
  // element itself, so a map under it adds its entries as further children, and other keys become
  // child elements.
  const std::pair<CAgg, std::string> cases[] = {
      {read[VerboseExtension_K], start + "/>"},
      {withTextKeys, start + R"(><k>1</k><k n="2">2</k></a0:e>)"},
      {CAgg::Map{{"e", CAgg::Vector{"<", 2, CAgg::Map{{"value", "&"}}}}}, "<e>&lt;</e><e>2</e><e>&amp;</e>"},
      {CAgg::Map{{"e", CAgg::Map{{"own", "1"}, {"value", CAgg::Map{{"inner", "2"}}}}}},
       "<e><own>1</own><inner>2</inner></e>"},
  };
  for (const auto& [extensions, expected] : cases)
    EXPECT_EQ(restOf(CAgg::HSAtomMap{{VerboseExtension_K, extensions}}), expected);
}

}  // namespace
