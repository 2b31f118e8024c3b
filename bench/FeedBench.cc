// Comments to the text of a feed, and from that text to their records.
#include "bench/Bench.h"
#include "bench/StartPlugin.h"
#include "plugin/core/CPDDoc.h"
#include "plugin/core/HostStream.h"
#include "plugin/feeds/CRSSReader.h"
#include "plugin/feeds/CRSSWriter.h"
#include "plugin/feeds/comments/CRSSAnnotCollection.h"
#include "plugin/model/CPDAnnotFactory.h"
#include "plugin/xml/CAgg2XML.h"
#include "plugin/xml/CXML2CAgg.h"

namespace {

// All the properties that a new comment of that kind has.
CAgg recordOf(HSAtom type) {
  // Starts the plug-in first, since the atoms, the document and the factory below are used right
  // after it. The record is taken before the document closes, so it outlives the page it was made
  // on.
  bench::startPlugin();
  const CAgg params = CAgg::HSAtomMap{{type_K, type},
                                      {page_K, 0},
                                      {author_K, "Zoë"},
                                      {rect_K, CAgg::Vector{10.0, 20.0, 110.0, 60.0}},
                                      {quads_K, CAgg::Vector{HSFixedQuad{}}},
                                      {contents_K, "Please check this figure against the table on the next page."}};
  CPDDoc document;
  document.create();
  // The new comment names page 0, so the document needs a page before newAnnot runs. This one is
  // 612 by 792 points.
  PDModel::releasePage(
      document.createPage(-1, {.left = 0, .top = 792 * kFixedOne, .right = 612 * kFixedOne, .bottom = 0}));
  CAgg record = gCPDAnnotFactory->newAnnot(document, params, kStampModDate)->getParams();
  document.close();
  return record;
}

// Makes records for count comments without a document for each. The four kinds are built once and
// copied in turn, so comments 0, 4 and 8 are all Text. The new name keeps copies of one kind
// apart: record 5 is a Highlight called "comment 5".
CAgg::Vector comments(int count) {
  bench::startPlugin();
  const CAgg kinds[] = {recordOf(Text_K), recordOf(Highlight_K), recordOf(Square_K), recordOf(FreeText_K)};
  CAgg::Vector records;
  for (int i = 0; i < count; ++i) records.emplace_back(kinds[i % 4])[name_K] = "comment " + std::to_string(i);
  return records;
}

// Gives one Ink record with a single gesture, however many points are asked for, so the stroke
// rows grow in points and not in comments.
CAgg::Vector stroke(int points) {
  bench::startPlugin();
  CAgg record = recordOf(Ink_K);
  // The height jumps about so that neighbouring points differ: point 1 gets 7919 % 500 = 419,
  // point 2 gets 338, and all stay from 0 to 499. For 100,000 points the product stays below 800
  // million and fits an int.
  for (int i = 0; i < points; ++i) record[gestures_K][0][i] = HSFixedPoint{i * 300, i * 7919 % 500 * kFixedOne};
  return {record};
}

// The items are written straight into the channel, so this has to be done before the channel is
// moved into the writer.
std::string textOf(const CRSSAnnotCollection& collection) {
  CAgg channel;
  collection.convertToArticles(channel[Items_K].toVector());
  return HostStream(CAgg2XML::openStream(CRSSWriter(std::move(channel)).writeMessage())).readToEnd();
}

std::shared_ptr<CRSSAnnotCollection> collect(CAgg::Vector records) {
  auto collection = std::make_shared<CRSSAnnotCollection>();
  collection->annotations = std::move(records);
  return collection;
}

// Maker and count are template arguments, so that writing<comments, 1'000> is a plain function
// without parameters, as the table needs. The collection is built in the capture, which leaves
// only the conversion in the returned work.
template <CAgg::Vector (*make)(int), int Count>
bench::Measurement::Work writing() {
  return [collection = collect(make(Count))] { bench::keep(textOf(*collection)); };
}

template <CAgg::Vector (*make)(int), int Count>
bench::Measurement::Work reading() {
  // The text is written once, in the capture. Each run then parses it with a new parser and fills
  // a new collection, so nothing carries over from the run before.
  return [text = textOf(*collect(make(Count)))] {
    CXML2CAgg parser;
    parser.parse(text, true);
    CAgg channel = CRSSReader().readMessage(parser.root);
    CRSSAnnotCollection collection;
    for (const CAgg& item : channel[Items_K].toVector()) collection.addArticle(item);
    // Equal sizes show that every item became one record. The second test is needed because a feed
    // that lost all its items would give 0 and 0 and pass the first.
    if (collection.annotations.size() != channel[Items_K].toVector().size() || collection.annotations.empty())
      std::abort();
  };
}

const bench::Measurement measurements[] = {
    {"feed: 1,000 comments to text", writing<comments, 1'000>},
    {"feed: 10,000 comments to text", writing<comments, 10'000>},
    {"feed: 50,000 comments to text", writing<comments, 50'000>},
    {"feed: 1,000 comments from text", reading<comments, 1'000>},
    {"feed: 10,000 comments from text", reading<comments, 10'000>},
    {"feed: 50,000 comments from text", reading<comments, 50'000>},
    {"feed: a stroke of 10,000 points to text", writing<stroke, 10'000>},
    {"feed: a stroke of 100,000 points to text", writing<stroke, 100'000>},
    {"feed: a stroke of 10,000 points from text", reading<stroke, 10'000>},
    {"feed: a stroke of 100,000 points from text", reading<stroke, 100'000>},
};

}  // namespace
