/*
 * Tests reading XML into a CAgg tree, the parser class with its handlers, and writing a tree as
 * text again. Names are resolved to their namespaces on the way in, and prefixes are chosen on the
 * way out. In between are the limits that stop harmful or endless input early, on depth, on growth
 * and on the number of items kept. A refused text comes back from treeOf as an empty CAgg, which
 * is what the tests compare with.
 */
#include <filesystem>

#include "host/core/files/Files.h"
#include "tests/plugin/xml/XMLText.h"

namespace {

class XMLTreeTest : public WithPlugin {};

// Packs together what is easily lost: an entity, CDATA beside a comment, control characters
// written as references, a default namespace that is taken back and set again, and an ampersand
// within a namespace name.
constexpr std::string_view kDocument = R"(<?xml version="1.0"?>
<!DOCTYPE feed [<!ENTITY me "Zoë">]>
<feed xmlns="http://purl.org/rss/1.0/" xmlns:content="http://purl.org/rss/1.0/modules/content/" xmlns:q="urn:q?a&amp;b"
      xml:lang="de" q:mark="a&#9;b&#10;&quot;&lt;&amp;&#13;">
  <content:encoded q:kind="x"> &amp; <![CDATA[<b>]]><!-- gone --> &me; Ελένη 日本 😀 •&#13;</content:encoded>
  <plain xmlns=""><back xmlns="http://purl.org/rss/1.0/"/></plain>
  <after>  </after>
</feed>)";

TEST_F(XMLTreeTest, namesAndTextsAreWhatTheDocumentMeans) {
  const CAgg feed = treeOf(kDocument);
  // A parser turns tabs and line breaks that stand in an attribute as such into spaces; only those
  // written as references, as here, survive.
  EXPECT_EQ(XMLAttribute(feed, "urn:q?a&b", "mark"), "a\tb\n\"<&\r");
  ASSERT_EQ(XMLChildren(feed).size(), 3u);
  const CAgg& encoded = XMLChild(feed, "encoded");
  EXPECT_EQ(XMLNameSpace(encoded), "http://purl.org/rss/1.0/modules/content/");
  // Text, CDATA and the entity on both sides of the comment join into one value.
  EXPECT_EQ(XMLValue(encoded), " & <b> Zoë Ελένη 日本 😀 •\r");
  // The two prefixes that the element and its attribute use are kept, but the default namespace,
  // which neither needs, is not.
  EXPECT_EQ(encoded[nsDict_K], CAgg(CAgg::Map{{"content", XMLNameSpace(encoded)}, {"q", "urn:q?a&b"}}));
  EXPECT_EQ(XMLNameSpace(XMLChild(feed, "plain")), "");
  EXPECT_EQ(XMLNameSpace(XMLChild(feed, "after")), "http://purl.org/rss/1.0/");
  EXPECT_TRUE(XMLChildren(XMLChild(feed, "after")).empty());
}

TEST_F(XMLTreeTest, aDocumentIsTheSameInPiecesAndWrittenAgain) {
  const CAgg whole = treeOf(kDocument);
  CXML2CAgg reader;
  // Single bytes split the multi-byte letters and marks such as ]]> between calls. The empty call
  // with true then tells the parser that the text is complete.
  for (const char& byte : kDocument) ASSERT_TRUE(reader.parse({&byte, 1}, false));
  ASSERT_TRUE(reader.parse({}, true));
  EXPECT_EQ(reader.root, whole);
  EXPECT_EQ(treeOf(textOf(PrepareParsedXML(whole))), whole);
}

TEST_F(XMLTreeTest, ofAnEndlessFeedTheFirstItemsAreKept) {
  const auto readerOf = [](std::string_view text) {
    auto reader = std::make_unique<CXML2CAgg>();
    reader->setMostItems(2);
    EXPECT_TRUE(reader->parse(text, true));
    return reader;
  };
  const std::string items = "<item><item>inner</item></item>";
  // Two items and the title make three children, whether the title comes first or last. The item
  // inside an item does not count towards the limit and stays with its parent.
  for (const std::string& channel : {repeated(items, 3) + "<title/>", "<title/>" + repeated(items, 200'000)}) {
    const auto rss = readerOf("<rss><channel>" + channel + "</channel></rss>");
    EXPECT_EQ(XMLChildren(XMLChild(rss->root, "channel")).size(), 3u);
    EXPECT_EQ(XMLValue(XMLChild(XMLChild(XMLChild(rss->root, "channel"), "item"), "item")), "inner");
  }
  // All five entries are counted, though only two are kept.
  EXPECT_EQ(readerOf("<feed>" + repeated("<entry/>", 5) + "</feed>")->countItems(), 5u);
}

TEST_F(XMLTreeTest, whatStrangersSendEndsSoon) {
  const std::string secret = viewer::temporaryPlatformPath();
  viewer::writeWholeFile(secret, "secret", false);
  // The entity points to a real file, but its content must not get into the tree, so only the
  // brackets remain.
  EXPECT_EQ(XMLValue(treeOf("<!DOCTYPE a [<!ENTITY e SYSTEM 'file://" + secret + "'>]><a>(&e;)</a>")), "()");
  std::filesystem::remove(secret);

  // Each entity repeats the one before it ten times, so e9 stands for a thousand million copies of
  // the first: two thousand million bytes for "ha".
  const auto laughs = [](const std::string& first) {
    std::string text = "<!DOCTYPE a [<!ENTITY e0 '" + first + "'>";
    for (int i = 1; i < 10; ++i)
      text += "<!ENTITY e" + std::to_string(i) + " '" + repeated("&e" + std::to_string(i - 1) + ";", 10) + "'>";
    return text + "]><a>&e9;</a>";
  };
  // 121 levels are one more than is allowed. In the last text each of 5000 elements inherits a
  // namespace name of 500,000 letters, which would add up to 2.5 thousand million bytes if each
  // kept its own copy.
  const std::string refused[] = {"",
                                 "no XML",
                                 "<a>\xFF</a>",
                                 "<a><b></a>",
                                 laughs("ha"),
                                 laughs("<b/>"),
                                 repeated("<a>", 121) + repeated("</a>", 121),
                                 repeated("<a>", 100'000),
                                 "<a xmlns='" + std::string(500'000, 'u') + "'>" + repeated("<b/>", 5000) + "</a>"};
  for (const std::string& text : refused) {
    CXML2CAgg reader;
    EXPECT_FALSE(reader.parse(HostStream(StreamFromData(text)).get())) << text.substr(0, 60);
    EXPECT_FALSE(reader.getErrorString().isEmpty());
  }
  // Every shorter piece lacks at least the final bracket, so none may pass as a document.
  for (size_t length = 0; length < kDocument.size(); ++length) EXPECT_EQ(treeOf(kDocument.substr(0, length)), CAgg());
  EXPECT_NE(treeOf(repeated("<a>", 120) + repeated("</a>", 120)), CAgg());
  // Only depth is limited so tightly; 100,000 elements side by side are accepted.
  EXPECT_EQ(XMLChildren(treeOf("<a>" + repeated("<b/>", 100'000) + "</a>")).size(), 100'000u);

  CXML2CAgg reader;
  EXPECT_FALSE(reader.parse("<?xml version='1.0' encoding='Klingon'?><a/>", true));
  EXPECT_TRUE(reader.getErrorString().contains("Klingon"));
  EXPECT_EQ(reader.getErrorCode(), XML_ERROR_UNKNOWN_ENCODING);
}

TEST_F(XMLTreeTest, theEncodingsOfFeeds) {
  // The bytes cover the awkward cases: 81 has no character in windows-1252 and becomes U+FFFD, 5C
  // is a backslash in ASCII but here the second half of a letter in Shift_JIS and Big5, and 8F
  // starts a letter of three bytes in EUC-JP.
  const std::tuple<const char*, const char*, const char*> cases[] = {
      {"windows-1252", "\x93\xE9\x94 \x81", "“é” \uFFFD"},
      {"Windows-1251", "\xCC\xE8\xF0", "Мир"},
      {"ISO-8859-2", "\xB3\xF3\x64\xBC", "łódź"},
      {"koi8-r", "\xED\xC9\xD2", "Мир"},
      {"Shift_JIS", "\x93\x8C\x95\x5C\xB1", "東表ｱ"},
      {"EUC-JP", "\xC5\xEC\x8F\xB0\xA1", "東丂"},
      {"gb2312", "\xB6\xAB\xBE\xA9", "东京"},
      {"Big5", "\xAA\x46\xB3\x5C", "東許"},
      {"euc-kr", "\xBC\xAD\xBF\xEF", "서울"},
  };
  for (const auto& [encoding, bytes, text] : cases)
    EXPECT_EQ(XMLValue(treeOf("<?xml version='1.0' encoding='" + std::string(encoding) + "'?><a>" + bytes + "</a>")),
              CEStr(text))
        << encoding;
}

TEST_F(XMLTreeTest, aHandlerSeesTheNamespacesInForceAndMayThrow) {
  struct Reader : CXMLParser {
    Reader() : CXMLParser(nullptr, 0) {}
    void startElementHandler(const char* name, const char**) override {
      if (makeQName(name).local == "stop") throw std::runtime_error("stop");
      seen += normalizeQName(name) + "(" + std::string(getNS("")) + ") ";
    }
    std::string seen;
  } reader;
  // The exception has to pass through parse to the caller, and d must not reach the handler after
  // it.
  EXPECT_THROW(reader.parse("<a xmlns='urn:x'><b xmlns=''/><q:c xmlns:q='urn:xy'/><stop/><d/></a>", true),
               std::runtime_error);
  // The empty xmlns on b takes the default away, so its name stands alone; the declaration on q:c
  // adds a prefix and leaves the default as it was.
  EXPECT_EQ(reader.seen, "urn:x:a(urn:x) b() urn:xy:c(urn:x) ");
}

TEST_F(XMLTreeTest, anExternalEntityIsReadByAParserThatKnowsTheNamespacesRoundIt) {
  struct Reader : CXMLParser {
    using CXMLParser::CXMLParser;
    void startElementHandler(const char* name, const char**) override {
      seen += std::to_string(getCurrentLineNumber()) + std::string(unqualify(normalizeQName(name), "q")) + " ";
    }
    int externalEntityRefHandler(const char* context, const char*, const char*, const char*) override {
      constexpr std::string_view kEntity = "<q:b/>\n<c/>";
      // Made from the outer parser and the context, so the default namespace and q, both declared
      // on the element outside, hold within the entity too.
      Reader inner(*this, context, nullptr);
      // The text is written straight into the parser's own buffer, which must be asked for before
      // parseBuffer is told how much of it is filled.
      std::ranges::copy(kEntity, static_cast<char*>(inner.getBuffer(int(kEntity.size()))));
      const bool isRead = inner.parseBuffer(int(kEntity.size()), true);
      seen += inner.seen + qualify("d") + " " + qualify("q:d") + " ";
      return isRead;
    }
    std::string seen;
  } reader(nullptr, 0);
  EXPECT_TRUE(reader.parse("<!DOCTYPE a [<!ENTITY e SYSTEM 'e'>]><a xmlns='urn:x' xmlns:q='urn:y'>&e;</a>", true));
  EXPECT_EQ(reader.seen, "1urn:x:a 1b 2urn:x:c urn:x:d urn:y:d ");
}

TEST_F(XMLTreeTest, theWriterChoosesPrefixesAndEscapesWhatIsMarked) {
  CAgg tree;
  CXMLElement root(tree);
  root.setName("urn:a:List");
  root.setAttribute("by", "Zoë •");
  // With true the text is escaped, and letters beyond ASCII become numbers. The form feed, FFFF
  // and the half surrogate D800 cannot stand in XML and are left out.
  root.addElement("urn:a:Item").addText(CEStr(u"<é•😀\r\n\f\xFFFF\xD800>"), true);
  root.addElement("urn:b:Item").addText("<b>é</b>", false);
  CXMLElement offered = root.addElement("Item");
  offered.node()[nameSpace_K] = "urn:c";
  offered.node()[nsDict_K] = CAgg::Map{{"", "urn:c"}};
  root.addElement("m:Bytes").addText({StreamFromData("é&"), true}, true);
  // Where the tree offers no prefix the writer takes m, and binds it anew for urn:b within the
  // element that uses it for urn:a. The element with its own dictionary gets the empty prefix
  // offered there.
  EXPECT_EQ(
      textOf(tree),
      "<m:List by=\"Zoë •\" xmlns:m=\"urn:a\"><m:Item>&lt;&#233;&#8226;&#128512;&#13;\n&gt;</m:Item>\n"
      "<m:Item xmlns:m=\"urn:b\"><b>é</b></m:Item>\n<Item xmlns=\"urn:c\"/>\n<m:Bytes>é&amp;</m:Bytes>\n</m:List>");

  // The source fails with -1 in the middle of the writing, which must reach the reader of the text
  // as a failure and not look like its end.
  root.addText({NewReadStream([](char*, int32_t) { return -1; }), true}, false);
  std::string text;
  EXPECT_FALSE(ReadToEnd(HostStream(CAgg2XML::openStream(tree)).get(), text)) << "a part is missing";
}

}  // namespace
