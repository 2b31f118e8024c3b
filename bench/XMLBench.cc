// XML as feeds and services send it, to a tree and back.
#include <expat.h>

#include <memory>
#include <string>

#include "bench/Bench.h"
#include "bench/StartPlugin.h"
#include "host/api/HavrSupport.h"
#include "plugin/core/HostStream.h"
#include "plugin/xml/CAgg2XML.h"
#include "plugin/xml/CFilter.h"
#include "plugin/xml/CXML2CAgg.h"
#include "plugin/xml/CXMLElement.h"

namespace {

// Each item declares a prefix of its own.
std::string feed(std::size_t size = 10'000'000) {
  // Item 0 binds ns0, item 1 ns1 and so on, all to urn:comments, so a reader must resolve a new
  // prefix in each item. The loop stops with the first item that reaches the size.
  std::string text = "<feed xmlns='urn:feed'>";
  for (int i = 0; text.size() < size; ++i) {
    const std::string prefix = "ns" + std::to_string(i);
    text += "<item xmlns:" + prefix + "='urn:comments' " + prefix +
            ":page='7'><title>Zoë's comment &amp; answer</title><" + prefix +
            ":text>Please check this figure against the table on the next page.</" + prefix + ":text></item>\n";
  }
  return text + "</feed>";
}

CAgg treeOf(const std::string& text) {
  bench::startPlugin();
  CXML2CAgg reader;
  reader.parse(text, true);
  // A member is not moved by a plain return. Without std::move the whole tree would be copied, and
  // the copy timed.
  return std::move(reader.root);
}

// Uses the tree up. A caller that wants to keep its tree passes it without std::move and pays for
// a copy.
void drain(CAgg tree) {
  const HostStream stream(CAgg2XML::openStream(std::move(tree)));
  for (char block[1 << 16]; HavrSupport::readStream(block, 1, sizeof block, stream.get()) > 0;) bench::keep(block);
}

// The floor for the readings below: the parser has no handlers, so nothing is built from what it
// finds.
const bench::Measurement bare("XML, 10 MB: bare expat", [] {
  return [text = feed()] {
    const XML_Parser parser = XML_ParserCreateNS(nullptr, 0);
    // expat takes the length as an int, which ten million bytes fit easily.
    XML_Parse(parser, text.data(), int(text.size()), true);
    XML_ParserFree(parser);
  };
});
const bench::Measurement small("XML, 1 MB: to a tree",
                               [] { return [text = feed(1'000'000)] { bench::keep(treeOf(text)); }; });
const bench::Measurement reading("XML, 10 MB: to a tree",
                                 [] { return [text = feed()] { bench::keep(treeOf(text)); }; });
// The tree is made during preparation. Each run copies it for drain(), as the name says, since
// later runs need it again.
const bench::Measurement writing("XML, 10 MB: a copy of the tree to text",
                                 [] { return [tree = PrepareParsedXML(treeOf(feed()))] { drain(tree); }; });

const bench::Measurement references("XML, 10 MB: one text with a million references", [] {
  std::string text = "<a>";
  // "word &amp;" has ten characters, so a million of them make the 10 MB, all in one element.
  for (int i = 0; i < 1'000'000; ++i) text += "word &amp;";
  return [text = text + "</a>"] { bench::keep(treeOf(text)); };
});

const bench::Measurement bytes("XML: 100 MB through Base64 and the writer", [] {
  bench::startPlugin();
  return [] {
    // The stream can be read only once, so each run makes its own. It fills what is asked for
    // until `left` is 0 and then answers 0, the end.
    const HSStream source = NewReadStream([left = 100'000'000](char* buffer, int32_t size) mutable {
      size = std::min(size, left);
      left -= size;
      std::fill_n(buffer, size, 'x');
      return size;
    });
    CAgg tree;
    CXMLElement element(tree);
    element.setName("bytes");
    element.addText({EncodeHSStmRd(source, FilterEncoding::kBase64, true), true}, false);
    // The element writes into `tree`, so the tree is handed on only when the element is complete.
    drain(std::move(tree));
  };
});

}  // namespace
