/*
 * Checks what the readers for RSS, RDF, Atom and OPML make of a document. Most tests are tables of
 * cases: a document is built by the small helpers or loaded from a sample, channelOf picks the
 * reader that accepts its root, and shownAt turns one place of the record into a short text for
 * comparison. The remaining tests cover dates, refused documents, very large feeds and randomly
 * damaged samples.
 */
#include <random>

#include "synchronizer/shared/FeedNames.h"
#include "tests/plugin/feeds/FeedText.h"

namespace {

class FeedReadersTest : public WithPlugin {};

// The path is one that shownAt understands, with numbers for places in a vector, and an empty path
// means the whole record. The expected text has the notation of shown, where - is a void value.
struct Case {
  std::string document;
  const char* path;
  const char* expected;
};

void check(std::initializer_list<Case> cases) {
  for (const auto& [document, path, expected] : cases)
    EXPECT_EQ(shownAt(channelOf(document), path), expected) << path << " of " << document;
}

// Binds the prefixes u, c and h for use in the channel text: u is a foreign namespace for
// extensions, c holds encoded content and h is XHTML.
std::string rss(const std::string& channel, const std::string& version = "2.0") {
  return "<rss version='" + version + "' xmlns:u='U' xmlns:c='" + kRSSContentNamespace + "' xmlns:h='" +
         kXHTMLNamespace + "'><channel>" + channel + "</channel></rss>";
}
std::string item(const std::string& children) { return rss("<item>" + children + "</item>"); }
// The default namespace is an arbitrary one, so unprefixed elements are in a namespace here,
// unlike those that rss makes.
std::string rdf(const std::string& children) {
  return std::string("<r:RDF xmlns:r='") + kRDFNamespace + "' xmlns='One' xmlns:u='U'>" + children + "</r:RDF>";
}
std::string atom(const std::string& children) {
  return std::string("<feed xmlns='") + kAtom10Namespace + "'>" + children + "</feed>";
}
std::string entry(const std::string& children) { return atom("<entry>" + children + "</entry>"); }

TEST_F(FeedReadersTest, theSamplesAreRead) {
  const auto of = sampleFeed;
  check({
      {of("rss091.xml"), "Image",
       "{Link=http://print.example.test/ Title=Print shop URL=http://print.example.test/logo.png}"},
      {of("rss091.xml"), "ModDate", "2026-03-02T08:15:00.000Z"},
      {of("rss091.xml"), "Items/0/Title", "Café menus & posters"},
      {of("rss091.xml"), "Items/0/Description", "The proofs are <b>ready</b>."},
      {of("rss091.xml"), "Items/0/Guid", "-"},
      {of("rss091.xml"), "Items/1/Link", "http://print.example.test/friday"},
      {of("rss10.xml"), "Title", "Νέα της βιβλιοθήκης"},
      {of("rss10.xml"), "Items/0/Description", "<p>Ανοίγει τη <em>Δευτέρα</em>.</p>"},
      {of("rss10.xml"), "Items/0/Extension", "-"},
      {of("rss20.xml"), "TTL", "90"},
      {of("rss20.xml"), "Items/0/Title", "年次報告書の草稿"},
      {of("rss20.xml"), "Items/0/Guid", "report-1"},
      {of("rss20.xml"), "Items/0/Author", "aiko@example.test"},
      {of("rss20.xml"), "Items/0/Comments", "http://team.example.test/report#comments"},
      {of("rss20.xml"), "Items/0/ModDate", "2026-03-03T09:30:00.000+09:00"},
      {of("rss20.xml"), "Items/0/Attachment",
       "{ContentLength=20480 ContentType=application/pdf URL=http://team.example.test/report.pdf?v=2&full=1}"},
      {of("rss20.xml"), "Items/0/Extension", "{http://purl.org/dc/elements/1.1/:creator=Aiko}"},
      {of("rss20.xml"), "Items/1/Description",
       "<x:p xmlns:x=\"http://www.w3.org/1999/xhtml\">Γράψτε &lt;b&gt; για έντονα</x:p>"},
      {of("atom03.xml"), "Description", "What grows, week by week"},
      {of("atom03.xml"), "Items/0/Author", "ivo@example.test"},
      {of("atom03.xml"), "Items/0/ModDate", "2026-03-04T12:00:00.000+05:30"},
      {of("atom03.xml"), "Items/0/Description", "<p>今年は早い</p>"},
      {of("atom10.xml"), "Link", "http://harbour.example.test/"},
      {of("atom10.xml"), "Items/0/Guid", "urn:example:harbour:1"},
      {of("atom10.xml"), "Items/0/Attachment", "{URL=http://harbour.example.test/chart.pdf}"},
      {of("atom10.xml"), "Items/0/Extension", "{http://www.w3.org/2005/Atom:updated=2026-03-05T10:00:00Z}"},
      {of("atom10.xml"), "Items/0/Description",
       "<div xmlns=\"http://www.w3.org/1999/xhtml\">Άνεμος &gt; 8, 港は閉鎖</div>"},
      {of("atom10.xml"), "Items/1/Description", "Highest at <b>noon</b>"},
      {of("atom10.xml"), "Items/1/Author", "pilot@example.test"},
      {of("opml.xml"), "Title", "Morning reading"},
      {of("opml.xml"), "Items/0/Type", "Group"},
      {of("opml.xml"), "Items/0/Items/1",
       "{Description= Title=Print shop Type=RSS URL=http://print.example.test/rss091.xml}"},
      {of("opml.xml"), "Items/1/Title", "庭"},
  });
}

// Each pair of cases differs in little, often only in the order of the elements, so a change in
// precedence shows up at once. The rules differ between formats, and even between a channel and an
// item: an empty encoded content replaces the description of a channel but not that of an item.
TEST_F(FeedReadersTest, whichOfSeveralElementsWins) {
  // In RSS the first description counts and encoded content beats it, while in RDF the later title
  // b replaces a. An Atom link marked related wins in either order, otherwise the first link does.
  // Content is appended to a summary before it, giving "sc", but replaces it when it has a mode,
  // and a summary after the content is ignored. The author of the feed beats that of the entry. In
  // OPML text beats title, and an outline of type rss without a URL is a Group.
  check({
      {rss("<item><guid>g</guid><u:e>1</u:e></item>", "2.01"), "Items", "[-]"},
      {rss("<description>a</description><description>b</description>"), "Description", "a"},
      {rss("<c:encoded>e</c:encoded><description>a</description>"), "Description", "e"},
      {rss("<description>a</description><c:encoded/>"), "Description", ""},
      {item("<description>a</description><c:encoded/><h:body/>"), "Items/0/Description", "a"},
      {rss("<ttl>abc</ttl><skipDays><day>Monday</day></skipDays>"), "", "{TTL=0}"},
      {item("<enclosure/><comments/>"), "Items/0", "{Attachment={ContentLength= ContentType= URL=}}"},
      {rdf("<channel><title>a</title><u:title>b</u:title><item/><image><url>u</url></image></channel>"), "",
       "{Image=- Title=b}"},
      {entry("<link rel='related' href='r'/><link href='a'/>"), "Items/0/Link", "r"},
      {entry("<link href='a'/><link rel='related' href='r'/>"), "Items/0/Link", "r"},
      {entry("<link href='a'/><link href='b'/>"), "Items/0/Link", "a"},
      {entry("<summary>s</summary><content>c</content>"), "Items/0/Description", "sc"},
      {entry("<summary>s</summary><content mode='escaped'>c</content>"), "Items/0/Description", "c"},
      {entry("<content>c</content><summary>s</summary>"), "Items/0/Description", "c"},
      {atom("<author><name>F</name></author><entry><author><name>E</name></author></entry>"), "Items/0/Author", "F"},
      {entry("<author><name>E</name></author>"), "Items/0/Author", "E"},
      {"<opml><body><outline title='o'/></body><head><title>t</title></head></opml>", "",
       "{Items=[{Description= Title=o Type=Group}] Title=t}"},
      {"<opml><body><outline type='rss'>words</outline></body></opml>", "Items/0",
       "{Description= Items=[] Title= Type=Group}"},
      {"<opml><body><outline type='link' url='http://h/page.html'/></body></opml>", "Items/0/Type", "Group"},
      {"<opml><body><outline type='atom' text='a' title='b' xmlurl='u'/></body></opml>", "Items/0",
       "{Description= Title=a Type=RSS URL=u}"},
  });
}

// The plain form keeps only contents, while the verbose form wraps them as attr and value where
// attributes exist or a child is repeated. A second extension of the same name replaces the first,
// and a child element called attr cannot displace the attributes.
TEST_F(FeedReadersTest, extensionsComeInTwoForms) {
  // Three equal children, of which only the second has an attribute. The plain form lists 1, 2, 3,
  // and the verbose form gives each of them an attr map, empty or not.
  const std::string texts = rss("<u:e a='1'><u:k>1</u:k><u:k b='2'>2</u:k><u:k>3</u:k></u:e>");
  // Repeated children that have children themselves. The plain form keeps just the first, and the
  // second is found only in the verbose form.
  const std::string trees = rss("<u:e><k><v>1</v></k><k><v>2</v></k></u:e>");
  check({
      {rss("<u:e a='1'>hi<u:k/></u:e><plain/>"), "",
       "{Extension={U:e=hi} VerboseExtension={U:e={attr={a=1} value=hi}}}"},
      {rss("<u:e a='1'/>"), "", "{Extension={U:e=-} VerboseExtension={U:e={attr={a=1}}}}"},
      {texts, "Extension/U:e", "{U:k=[1, 2, 3]}"},
      {texts, "VerboseExtension/U:e/U:k", "{value=[{attr={} value=1}, {attr={b=2} value=2}, {attr={} value=3}]}"},
      {trees, "Extension/U:e", "{k={v=1}}"},
      {trees, "VerboseExtension/U:e/k/value/1/v/value/value", "2"},
      {rss("<u:e>old</u:e><u:e><k>1</k></u:e>"), "Extension/U:e", "{k=1}"},
      {rss("<u:e a='1'><attr>x</attr></u:e>"), "VerboseExtension/U:e", "{attr={a=1}}"},
      {rss("<image><u:e>1</u:e></image>"), "Image/Extension", "{U:e=1}"},
  });
}

// The expected digests are those of: printf descriptionab | openssl md5 -binary | base64
TEST_F(FeedReadersTest, theHashChainsTheElementsWithoutWhiteSpace) {
  // The name of an element goes into the digest before its text, and white space is dropped, so "a
  // b" in a description counts as descriptionab. An item with nothing but a link and a guid gets
  // no hash.
  check({
      {item("<description>a b</description>"), "Items/0/Hash", "8YymLSQoQvb1jcrEPcINyQ=="},
      {item("<description>a\n\tb</description><link>l</link><title z='2' y='1'>é</title>"), "Items/0/Hash",
       "/uaEklz36BzOE/IhaU379g=="},
      {item("<title>桜 \u3000！</title>"), "Items/0/Hash", "c1Ow9MKsKJ8iBgyPyhk3Rg=="},
      {item("<link>l</link><guid>g</guid>"), "Items/0/Hash", "-"},
      {entry("<title>t</title><content><b xmlns=''>x</b></content>"), "Items/0/Hash", "qhewtk3Kl6Qa6oBAqXRLGg=="},
  });
}

TEST_F(FeedReadersTest, aDateThatCannotBeReadIsNow) {
  for (const char* date : {"", "soon", "99 Foo 2026"}) {
    // Taken before the reading and compared with "at least", so the test also holds when the year
    // changes in between.
    const int before = miTimeGetTime().year;
    const CAgg read = channelOf(item(std::string("<pubDate>") + date + "</pubDate>"))[Items_K][0][ModDate_K];
    // Stops here on another type, since the next line needs a time record.
    ASSERT_EQ(read.getType(), CAgg::kHSTimeRec);
    EXPECT_GE(read.toHSTimeRec().year, before);
  }
}

TEST_F(FeedReadersTest, otherDocumentsAreNoFeeds) {
  // The name of the root is not enough. The feed and RDF roots lack their namespace, one rss root
  // has a foreign one, and the last has no channel element. All of them give a void channel.
  for (const char* text : {"<html/>", "<feed><title>t</title></feed>", "<rss xmlns='U'><channel/></rss>", "<RDF/>",
                           "<rss version='2.0'>no channel</rss>"})
    EXPECT_EQ(shown(channelOf(text)), "-") << text;
  // A reader that has no record reports the error, and storing one clears it, even if the feed
  // holds nothing but an empty title.
  CRSSReader reader;
  EXPECT_TRUE(reader.getErrorString().contains("not a valid RSS, OPML or ATOM"));
  reader.record = reader.readMessage(treeOf(rss("<title/>")));
  EXPECT_TRUE(reader.getErrorString().isEmpty());
}

TEST_F(FeedReadersTest, aLongAuthorIsNotMultipliedByTheEntries) {
  // One author of 1,048,576 characters is inherited by 20,000 entries. Full copies would come to
  // about 21 billion characters, so the reader has to shorten the name.
  const CAgg channel =
      channelOf(atom("<author><name>" + repeated("a", 1 << 20) + "</name></author>" + repeated("<entry/>", 20000)));
  // Looks at the last entry, which also shows that none was dropped for the sake of the size.
  EXPECT_LE(channel[Items_K][19999][Author_K].toEStr().charLen(), 1000);
}

TEST_F(FeedReadersTest, mutatedSamplesAreReadOrRefused) {
  // The fixed seed gives the same damage in each run, so a failure can be repeated.
  std::mt19937 random(25);
  const std::string pieces[] = {"<item>",
                                "</item>",
                                "<x:y xmlns:x='U'><x:y/><value>1</value></x:y>",
                                "<entry/>",
                                "words",
                                "<title><title/></title>",
                                "<outline><outline/></outline>",
                                "&#13;"};
  int read = 0;
  for (const char* name : {"rss091.xml", "rss10.xml", "rss20.xml", "atom03.xml", "atom10.xml", "opml.xml"}) {
    for (int round = 0; round < 150; ++round) {
      std::string text = sampleFeed(name);
      // The search starts between offset 60 and 21 characters before the end, and the piece goes
      // in behind the next tag end. That spares the head of the document, keeps the tags whole and
      // needs samples longer than 80 characters.
      for (int change = 0; change < 3; ++change)
        text.insert(text.find('>', 60 + random() % (text.size() - 80)) + 1, pieces[random() % std::size(pieces)]);
      const CAgg channel = channelOf(text);
      // A refusal is a valid outcome. Only the channels that were read have to give a feed that
      // the RSS reader accepts again.
      if (channel.getType() == CAgg::kVoid) continue;
      ++read;
      EXPECT_TRUE(CRSSReader::CanHandle(treeOf(feedOf(channel)))) << text;
    }
  }
  // Guards against a test that passes because nearly everything was refused: of the 900 rounds
  // more than 200 must have been read.
  EXPECT_GT(read, 200);
}

}  // namespace
