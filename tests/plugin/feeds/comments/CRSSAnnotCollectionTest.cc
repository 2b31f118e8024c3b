/*
 * Checks how comments travel in a feed: records are collected and written as items, the text is
 * read back into records, and these are made into comments of a document. Small feeds written by
 * hand show how single attributes and faulty items are treated, and round trips show that names,
 * enclosures, 3D views and rich text arrive unchanged. At the end random damage and a flood of new
 * words test the limits. Most tests go through feedWith and recordsOfItem or through feedOfRecords
 * and recordsOf.
 */
#include <random>

#include "host/api/HavrSupport.h"
#include "host/api/Mox.h"
#include "plugin/core/HostExceptions.h"
#include "plugin/core/values/HFPDColorValue.h"
#include "plugin/feeds/FeedAtom.h"
#include "plugin/feeds/comments/ReceivedComments.h"
#include "plugin/interaction/drivers/AnnotDriverTable.h"
#include "synchronizer/shared/FeedNames.h"
#include "tests/plugin/feeds/comments/CommentFeeds.h"
#include "tests/plugin/script/ScriptComments.h"

namespace {

class CRSSAnnotCollectionTest : public WithPlugin {};

std::string feedWith(const std::string& items) {
  return "<rss version='2.0' xmlns:x='" MARQEL_XFDF_NAMESPACE "'><channel>" + items + "</channel></rss>";
}
CAgg::Vector recordsOfItem(const std::string& children) { return recordsOf(feedWith("<item>" + children + "</item>")); }

// Takes the properties by value, so the type can be added to them without touching the caller's
// map.
CAgg record(HSAtom type, CAgg::HSAtomMap properties = {}) {
  properties[type_K] = type;
  return properties;
}

// An item yields one record even if it holds two markup elements, as the text and line case shows.
// A malformed value does not cost the item here: it becomes empty, zero or the default.
TEST_F(CRSSAnnotCollectionTest, attributesAreRead) {
  // Some rules behind the rows: the author of the item beats the title of the element. A note
  // keeps only the left and top of its rect, so 10,20,30,40 gives the point 10,40. Flags are
  // separated by commas, trimmed and matched in lower case, and those of the popup do not count
  // for the comment. A vertex without a partner, like the lone 3, is dropped, while twelve coords
  // are no whole number of quads and give none. The element is spelled cirle in reading and in
  // writing, and x:circle is refused in the next test.
  const struct {
    const char *item, *key, *expected;
  } cases[] = {
      {"<x:cirle/>", "type", "Circle"},
      {"<x:text/><x:line start='1,2' end='3,4'/>", "type", "Line"},
      {"<author>Item</author><x:text title='Element'/>", "author", "Item"},
      {"<x:text rect=' 10, +20 ,30,40'/>", "point", "[10.000000, 40.000000]"},
      {"<x:square rect='1,2,3'/>", "rect", "[]"},
      {"<x:square flags=' print , hidden'/>", "hidden", "true"},
      {"<x:square flags='Print'/>", "print", "false"},
      {"<x:square><x:popup flags='hidden' page='7' open='YES'/></x:square>", "hidden", "false"},
      {"<x:square><x:popup open='YES'/><x:popup/></x:square>", "popupOpen", "true"},
      {"<x:square open='yes'/>", "popupOpen", "-"},
      {"<x:square dashes='0.5,2'/>", "dash", "[0.500000, 2.000000]"},
      {"<x:square width='wide'/>", "width", "0.000000"},
      {"<x:square color='#FF00gg'/>", "strokeColor", "[RGB, 1.000000, 0.000000, 0.000000]"},
      {"<x:square interior-color=''/>", "fillColor", "[T]"},
      {"<x:square/>", "fillColor", "-"},
      {"<x:square date='D:20260301093000-03&apos;30&apos;'/>", "modDate", "2026-03-01T09:30:00.000-03:30"},
      {"<x:freetext fringe='1,2,3,4'/>", "RD", "[1.000000, 2.000000, 3.000000, 4.000000]"},
      {"<x:highlight coords='1,2,3,4,5,6,7,8,9,10,11,12'/>", "quads", "[]"},
      {"<x:polyline><x:vertices>1,2;3;4,5</x:vertices></x:polyline>", "vertices",
       "[[1.000000, 2.000000], [4.000000, 5.000000]]"},
      {"<x:polygon><x:vertices><x:vertices/></x:vertices></x:polygon>", "vertices", "[]"},
      {"<x:ink><x:inklist>1,2</x:inklist></x:ink>", "gestures", "-"},
      {"<x:redact overlay-text-repeat='true'/>", "repeat", "false"},
      {"<x:redact/>", "repeat", "false"},
      {"<x:stamp rotation='abc'/>", "rotate", "0"},
      {"<x:sound rect='1,2,3,4' point='5,6' icon='Mic'/>", "rect", "-"},
      {"<x:sound point='5,6' icon='Mic'/>", "soundIcon", "Mic"},
      {"<description>&lt;body>&lt;p>cut</description><x:text/>", "richContents", "[{text=<body><p>cut}]"},
      {"<x:text><x:view3D>QUJD</x:view3D></x:text>", "exdata", "-"},
  };
  for (const auto& [item, key, expected] : cases) {
    const CAgg::Vector records = recordsOfItem(item);
    ASSERT_EQ(records.size(), 1u) << item;
    EXPECT_EQ(shownAt(records[0], key), expected) << item;
  }
}

// Each faulty item stands before a good one. It must leave neither a record nor an enclosure
// behind and must not stop the reading of its neighbour.
TEST_F(CRSSAnnotCollectionTest, aBadItemCostsThatItemOnly) {
  for (const std::string bad :
       {"", "<x:circle/>", "<text/>", "<x:text page='-1'/>", "<x:square rect='nan,0,1,1'/>", "<x:square width='inf'/>",
        "<x:square opacity='1e999'/>", "<x:stamp><x:popup rect='0,0,32768,1'/></x:stamp>", "<x:line start='1,2'/>",
        "<x:freetext callout='1,2,3,4,5'/>",
        "<x:ink><x:inklist><x:gesture>1,2;x;3,4</x:gesture></x:inklist></x:ink>"}) {
    CRSSAnnotCollection comments;
    readFeed(feedWith("<item>" + bad + "</item><item><x:text name='good' page='2'/></item>"), comments);
    ASSERT_EQ(comments.annotations.size(), 1u) << bad;
    EXPECT_EQ(shownAt(comments.annotations[0], "name"), "good");
    EXPECT_TRUE(comments.enclosures.empty());
    // Pages count from 0, so a comment on page 2 needs a document of at least three pages.
    EXPECT_TRUE(CanMakeComment(comments.annotations[0], 3));
    EXPECT_FALSE(CanMakeComment(comments.annotations[0], 2));
  }
}

// Pins the written text character by character, so any change of order, number format or spelling
// shows here.
TEST_F(CRSSAnnotCollectionTest, anItemHasItsFixedForm) {
  CRSSAnnotCollection comments;
  // The guid joins page and name to 3-abc. One raw unit of a fixed number is 1/65536 and prints as
  // 0.000015. Half of kFixedOne becomes 7f, because 127.5 is cut and not rounded. The flags come
  // out as hidden,print although print was given first, and the 250 after the seconds of the time
  // does not reach the date.
  comments.addAnnot(record(Circle_K, {{page_K, 3},
                                      {name_K, "abc"},
                                      {author_K, "Ann"},
                                      {opacity_K, 0.5},
                                      {print_K, true},
                                      {hidden_K, true},
                                      {noView_K, false},
                                      {popupOpen_K, false},
                                      {rect_K, HSFixedRect{.left = 1, .top = 500 * kFixedOne + 1}},
                                      {modDate_K, HSTimeRec{2026, 3, 1, 9, 30, 0, 250, 0, 0}},
                                      {strokeColor_K, HFPDColorValueSet(kColorRGB, kFixedOne, kFixedOne / 2)},
                                      {fillColor_K, HFPDColorValueSet(kColorGray, kFixedOne)}}));
  const std::string feed = feedOf(comments);
  EXPECT_EQ(feed.substr(feed.find("<item>")),
            "<item><title>Circle Annotation by Ann</title>\n<guid>3-abc</guid>\n<author>Ann</author>\n"
            "<m:cirle color=\"#ff7f00\" date=\"D:20260301093000Z\" flags=\"hidden,print\" interior-color=\"#ffffff\" "
            "name=\"abc\" opacity=\"0.500000\" page=\"3\" rect=\"0.000015,0.000000,0.000000,500.000015\" title=\"Ann\" "
            "xmlns:m=\"http://ns.marqel.invalid/xfdf/\"><m:popup/>\n</m:cirle>\n</item>\n</channel>\n</rss>");
}

TEST_F(CRSSAnnotCollectionTest, itemsAreOrderedAndOnlyNamesakesReplaceEachOther) {
  // The subjects number the expected order: by page as a number, so 2 comes before 10, then those
  // without a name in the order they were added, then by name.
  CRSSAnnotCollection comments;
  const auto add = [&](HSAtom type, int32_t page, CEStr name, const char* subject) {
    comments.addAnnot(record(type, {{page_K, page}, {name_K, name}, {subject_K, subject}}));
  };
  add(Text_K, 10, "a", "5");
  // Gives way to subject 4, which has the same page and name. The other name is stored as UTF-16,
  // so names are compared by their text and not by their bytes.
  add(Text_K, 2, "b", "replaced");
  add(Text_K, 2, "", "1");
  // A link is not taken up as a comment, and its subject is absent from the result.
  add(Link_K, 2, "c", "no comment");
  add(Text_K, 2, CEStr("b").setEncoding(EStrEncoding::utf16), "4");
  add(Text_K, 2, "", "2");
  add(Text_K, 2, "aΩ", "3");
  CAgg::Vector items;
  comments.convertToArticles(items);
  CRSSAnnotCollection received;  // the items have never been a text
  for (const CAgg& item : items) received.addArticle(item);
  std::string subjects;
  for (const CAgg& one : received.annotations) subjects += shownAt(one, "subject");
  EXPECT_EQ(subjects, "12345");
}

TEST_F(CRSSAnnotCollectionTest, enclosuresKeepTheirEntries) {
  CRSSAnnotCollection sent, received;
  for (HSAtom type : std::initializer_list<HSAtom>{Stamp_K, FileAttachment_K, Sound_K, Text_K}) {
    sent.addAnnot(record(type, {{page_K, 1}, {name_K, type}}));
    // The stamp is sent without an enclosure and still arrives with one whose fields are empty.
    // The text comment has one here that is not written, which leaves three at the other end.
    if (type != Stamp_K)
      sent.enclosures[{CAgg(type).toEStr(), 1}] =
          CAgg::HSAtomMap{{URL_K, "http://h/1-é.bin?a&b"}, {ContentType_K, "a/b"}, {ContentLength_K, 12}};
  }
  readFeed(feedOf(sent), received);
  EXPECT_EQ(received.enclosures.size(), 3u);
  EXPECT_EQ(shown(received.enclosures[{"Stamp", 1}]), "{ContentLength=0 ContentType= URL=}");
  for (const char* name : {"FileAttachment", "Sound"})
    EXPECT_TRUE(received.enclosures.at({name, 1}) == sent.enclosures.at({name, 1}));
}

TEST_F(CRSSAnnotCollectionTest, theViewOfA3DCommentTravelsThroughItsDriver) {
  // Stands in for the driver of 3D comments: one function writes the name of the view as bytes,
  // and the other builds the view again from such bytes.
  CommentAnnotDriver driver;
  driver.convertExDataToStm = [](HSStream stream, MoxObj data) {
    // A zero byte and FF come first, so the data survives only if the feed carries it as binary
    // and no step treats it as text that ends at a zero.
    const std::string bytes = std::string("\0\xFF", 2) + CAgg(Mox::entryValue(data, Name_K)).toEStr().utf8();
    HavrSupport::writeStream(bytes.data(), 1, int32_t(bytes.size()), stream);
  };
  driver.convertStmToExData = [](MoxDoc document, MoxObj* data, HSStream stream) {
    std::string bytes;
    ReadToEnd(stream, bytes);
    // Bytes that do not begin as written above raise an error instead of giving a view.
    if (!bytes.starts_with(std::string("\0\xFF", 2))) raiseHostError(kErrorBadParameter);
    *data = CAgg(CAgg::HSAtomMap{{Subtype_K, Markup3D_K}, {Name_K, bytes.substr(2)}}).toMoxObj(document);
    return true;
  };
  // The registry gets the address of a local object, and the call at the end of the test takes it
  // out again.
  CommentRegisterAnnotDriver(Markup3D_K, &driver);
  const CAgg view = CAgg::HSAtomMap{{Subtype_K, Markup3D_K}, {Name_K, "from above"}};
  const ShownComments document({ShownComments::Page()});
  const CAgg::Vector arrived = recordsOf(feedOfRecords(
      {record(Polygon_K, {{page_K, 0}, {exdata_K, view}, {vertices_K, CAgg::Vector{HSFixedPoint{0, kFixedOne}}}})}));
  const std::vector<CPDAnnot*> made = AddReceivedComments(document, arrived);
  ASSERT_EQ(made.size(), 1u);
  // The parameters of the comment just made go through a second feed, so the driver has to work
  // from the document's data as well as from the first record.
  CAgg again = recordsOf(feedOfRecords({made[0]->getParams()}))[0];
  EXPECT_EQ(again[exdata_K].toHSAtomMap()[Name_K].toEStr(), "from above");
  EXPECT_EQ(shownAt(again, "vertices"), "[[0.000000, 1.000000]]");
  // One of the two items is lost and the other still arrives.
  EXPECT_EQ(recordsOf(feedWith("<item><x:text><x:view3D>?!</x:view3D></x:text></item><item><x:ink/></item>")).size(),
            1u);
  CommentUnregisterAnnotDriver(Markup3D_K);
}

// Read marks hang on the hash of the markup.
TEST_F(CRSSAnnotCollectionTest, theTextOfACommentComesBackAsTheSameRuns) {
  std::mt19937 random(7);
  // Pieces that XML or HTML tends to alter: leading, trailing and repeated spaces, the three kinds
  // of line end, markup characters, a no-break space and the end mark of a CDATA section. Two are
  // joined for each run, so that they also meet each other.
  const char* const pieces[] = {"", " ", "  a", "b ", "\r", "\n", "\r\n", "\t", "<&>", "é😀", "\u00A0", "]]>"};
  const CAgg::Map styles = {{"underline", true},    {"textSize", 7.3},  {"fontWeight", 700},  {"alignment", "center"},
                            {"endParagraph", true}, {"paradir", "rtl"}, {"superscript", true}};
  const ShownComments document({ShownComments::Page()});
  CPDAnnot* const note = gCPDAnnotFactory->newAnnot(document, record(Text_K, {{page_K, 0}}), kNoTrace);
  for (int round = 0; round < 1000; ++round) {
    CAgg::Vector runs(1 + random() % 4);
    for (CAgg& run : runs) {
      run["text"] = std::string(pieces[random() % std::size(pieces)]) + pieces[random() % std::size(pieces)];
      for (const auto& [key, value] : styles)
        if (random() % 5 == 0) run[key] = value;
    }
    note->setParam(richContents_K, runs, kNoTrace);
    // Reads the runs back from the note, because setting them may change their form. This form,
    // and not the random input, is what the trip must preserve.
    const CAgg sent = note->getParam(richContents_K);
    // Empties the note, so that the comparison below cannot succeed with the old runs still in
    // place.
    note->setParam(richContents_K, CAgg::Vector(), kNoTrace);
    note->setParam(richContents_K,
                   recordsOf(feedOfRecords({record(Text_K, {{richContents_K, sent}})}))[0][richContents_K], kNoTrace);
    ASSERT_EQ(shown(note->getParam(richContents_K)), shown(sent)) << shown(runs);
  }
}

TEST_F(CRSSAnnotCollectionTest, mutatedCommentsAreMadeOrSkipped) {
  const ScriptComments sender(MARQEL_SAMPLES "/welcome.pdf");
  // Two sample scripts make the comments, which gives the feed a realistic mixture of kinds and
  // attributes.
  sender.run(viewer::readWholeFile(MARQEL_SOURCE "/samples/review.js") +
             viewer::readWholeFile(MARQEL_SOURCE "/samples/redaction.js"));
  CAgg::Vector records;
  for (const CPDAnnot* comment : gCPDAnnotFactory->getAnnotVector(sender)) records.push_back(comment->getParams());
  const std::string feed = feedOfRecords(records);

  std::mt19937 random(130);
  const char* const others[] = {"", "0", "-1", "32767", "-32768", "0.00001", "1,2", "1;2", "C", "D", "2147483648"};
  std::size_t made = 0;
  for (int round = 0; round < 12; ++round) {
    std::string text = feed;
    for (int change = 0; change < 40; ++change) {
      // Picks a value that begins behind a quote or comma, at least 200 characters from either
      // end, and stops at the next delimiter. In rect="10,20" this may replace the 10 alone, by
      // "1;2" for example.
      const std::size_t start = text.find_first_of("\",", random() % (text.size() - 400) + 200) + 1;
      const std::size_t end = text.find_first_of("\",;<> ", start);
      // Skips empty values and places where a tag ends, so the XML stays well formed and only the
      // values are wrong.
      if (end != text.npos && end > start && std::string_view("/>").find(text[start]) == text.npos)
        text.replace(start, end - start, others[random() % std::size(others)]);
    }
    const CAgg::Vector arrived = recordsOf(text);
    std::set<CAnnotRef, CAnnotRefLess> names;  // of two with one name the first is made
    // Predicts whether a record becomes a comment. The name is noted only after the record has
    // passed the check, so one that cannot be made does not block a later one with the same name.
    // Nameless records never collide.
    const auto isMade = [&](const CAgg& one) {
      const CAnnotRef ref = CAnnotRef::of(one);
      return CanMakeComment(one, 2) && (ref.name.isEmpty() || names.insert(ref).second);
    };
    const ScriptComments receiver(MARQEL_SAMPLES "/welcome.pdf");
    const std::vector<CPDAnnot*> comments = AddReceivedComments(receiver, arrived);
    // A record that passes the check has to be made, and one that fails it has to be skipped
    // without an exception.
    EXPECT_EQ(std::ssize(comments), std::ranges::count_if(arrived, isMade));
    made += comments.size();
  }
  EXPECT_GT(made, 100u);
}

// In a process of its own, since the ration is that of the whole run.
using FeedAtomDeathTest = CRSSAnnotCollectionTest;
TEST_F(FeedAtomDeathTest, aFeedCannotFillTheTableOfAtoms) {
  // Runs in the child process. Each of the 10,000 items brings new words as a font, a style, an
  // icon and an element name.
  const auto flood = [] {
    std::string items;
    for (int i = 0; i < 10000; ++i) {
      const std::string word = "w" + std::to_string(i);
      items += "<item><description>&lt;p style='font-family:f" + word + "'>a&lt;/p></description><x:text style='s" +
               word + "' icon='i" + word + "'><x:" + word + "/></x:text></item>";
    }
    // A word of 256 characters is refused for its length, before the ration has been used up.
    EXPECT_FALSE(FeedAtom(std::string(256, 'a')));
    // New atoms get rising numbers, so the distance between two fresh ones tells how many were
    // added in between.
    const HSAtom before = Core::atomFromText("before the flood");
    EXPECT_EQ(recordsOf(feedWith(items)).size(), 10000u);
    EXPECT_LT(Core::atomFromText("after the flood") - before, 2 * kFeedAtomRation + 200);  // words, and fonts

    // The ration is used up by now. Words that are known already still work, while the unheard
    // style is left void and shows as "-", without costing the rest of the comment.
    const CAgg note = recordsOfItem("<x:text icon='UpLeftArrow' style='unheard'><x:popup open='yes'/></x:text>").at(0);
    EXPECT_EQ(shownAt(note, "noteIcon") + shownAt(note, "style") + shownAt(note, "popupOpen"), "UpLeftArrow-true");
    const CAgg line = recordsOfItem("<x:line start='0,0' end='1,1' head='RClosedArrow' captionStyle='Top'/>").at(0);
    EXPECT_EQ(shownAt(line, "arrowBegin") + shownAt(line, "captionStyle"), "RClosedArrowTop");
    const CAgg known = recordsOfItem("<x:text state='Accepted' statemodel='Review'/>").at(0);
    const CAgg unheard = recordsOfItem("<x:text state='unheard' statemodel='unheard'/>").at(0);
    EXPECT_EQ(shownAt(known, "state") + shownAt(known, "stateModel"), "AcceptedReview");
    EXPECT_EQ(shownAt(unheard, "state") + shownAt(unheard, "stateModel"), "--");

    const ScriptComments receiver(MARQEL_SAMPLES "/welcome.pdf");
    // The intent is a word from the flood. The comment has to be made without an atom for the
    // joined text of kind and intent.
    EXPECT_EQ(AddReceivedComments(receiver, recordsOfItem("<x:square rect='0,0,9,9' intent='sw0'/>")).size(), 1u);
    HSAtom layer;
    EXPECT_FALSE(Core::existingAtom("Square:sw0", &layer)) << "every word would count once more for each kind";
    // Leaves at once, without the cleanup of a normal exit, and passes failures of the checks
    // above to the parent as the exit code, which would not see them otherwise.
    std::_Exit(testing::Test::HasFailure());
  };
  EXPECT_EXIT(flood(), testing::ExitedWithCode(0), "");
}

}  // namespace
