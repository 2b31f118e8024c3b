// A review with every kind of comment goes through a feed to somebody whose settings are all different.
#include <set>

#include "host/api/Mox.h"
#include "plugin/core/values/HFPDColorValue.h"
#include "plugin/feeds/comments/ReceivedComments.h"
#include "plugin/sync/CResourceManager.h"
#include "synchronizer/shared/FeedNames.h"
#include "tests/host/text/TextPage.h"
#include "tests/plugin/feeds/comments/CommentFeeds.h"
#include "tests/support/DAVServer.h"
#include "tests/support/OtherLocale.h"
#include "tests/support/Review.h"
#include "tests/support/TimeZone.h"
#include "tests/support/sync/SynchronizerHome.h"

namespace {

const char* const kAuthor = "Zoë \"Z\" <R&D> 😀";

// --- Another value for any property ------------------------------------------------------------------------

CAgg moved(CAgg value, double by) {
  // Numbers are shifted and lists are walked to any depth, so a shape moves without being
  // distorted: {{100, 200}, {300, 400}} by 3.1 becomes {{103.1, 203.1}, {303.1, 403.1}}.
  if (value.getType() == CAgg::kDouble) return value.todouble() + by;
  for (CAgg& part : value.toVector()) part = moved(part, by);
  return value;
}

// Each run carries something that gets lost easily in XML or HTML: blanks at either end, the ]]>
// that closes a CDATA section, tabs, carriage returns, an empty paragraph, and a last run without
// a paragraph end.
CAgg styledText() {
  const CAgg red = CAgg::Vector{"RGB", 0.8, 0.0, 0.2};
  return CAgg::Vector{
      CAgg::Map{{"text", "  Two blanks, <b> & ]]>"}, {"underline", true}, {"textSize", 9.5}, {"textColor", red}},
      CAgg::Map{{"text", " plain\r"}, {"endParagraph", true}},
      CAgg::Map{{"text", "\tΔεύτερη\r"}, {"fontWeight", 700}, {"alignment", "right"}, {"endParagraph", true}},
      CAgg::Map{{"text", "\r"}, {"endParagraph", true}},
      CAgg::Map{{"text", "last "}, {"fontFamily", CAgg::Vector{"Times New Roman", "serif"}}, {"fontStyle", "italic"}}};
}

// Void for those that say which comment it is, or that follow from others.
CAgg otherValue(const std::string& key, const CAgg& value, int variant) {
  static const std::set<std::string> kFixed = {"type",     "page", "name",      "seqNum",  "delay",
                                               "contents", "lock", "inReplyTo", "refType", "APMoxObj",
                                               "FSMoxObj", "AP",   "exdata"};
  // Built anew at each call because the values depend on variant. The sender's comments get
  // variant 1 and the receiver's defaults variant 2, so opacity is 0.7 against 0.35 and rotate 90
  // against 180. A default that slips in for a lost property therefore shows up.
  const CAgg::Map special = {
      {"author", kAuthor},
      {"richContents", styledText()},
      {"richDefaults", CAgg::Map{{"fontFamily", CAgg::Vector{"Courier"}}, {"textSize", 7.0 + variant}}},
      {"dash", CAgg::Vector{0.5, 2.25 + variant}},
      {"TOVR_OverlayCode", CAgg::Vector{3, 70000 + variant}},
      {"rotate", 90 * variant},
      {"opacity", 0.7 / variant},
      {"linespacing", 13.5 + variant},
      {"style", "D"},
      {"borderEffectStyle", "C"},
      {"arrowBegin", variant == 1 ? "Diamond" : "Slash"},
      {"arrowEnd", variant == 1 ? "Circle" : "Butt"},
      {"lineEnding", variant == 1 ? "Square" : "Diamond"},
      {"captionStyle", "Top"},
      {"caretSymbol", "P"},
      {"noteIcon", variant == 1 ? "Key" : "Star"},
      {"attachIcon", variant == 1 ? "Tag" : "Graph"},
      {"textFont", variant == 1 ? "Times-Bold" : "Courier"},
  };
  if (kFixed.contains(key)) return {};
  // This has to come before the switch: the general rule for numbers would add 1.25 to an opacity
  // and push it out of its range of 0 to 1.
  if (special.contains(key)) return special.at(key);
  switch (value.getType()) {
    case CAgg::kHSBool:
      return !value.toHSBool();
    case CAgg::kHSInt32:
      return value.toHSInt32() + variant;
    case CAgg::kDouble:
      return value.todouble() + 1.25 * variant;
    case CAgg::kEStr:
      // The key is part of the text, so two properties that swap their values are noticed as well.
      return "  " + key + " \"<&>\"\tü\r\n" + std::to_string(variant);
    case CAgg::kHSAtom:
      // Any other atom without an entry in the table gives Void and so keeps its value.
      return key == "intent" && variant == 1 ? CAgg("Other") : CAgg();
    case CAgg::kPDColorValueRec:
      // Red comes from the length of the key, so that colours of one comment tend to differ: 9
      // letters give 153, 11 give 187. From 16 letters on the cast wraps round. Green is 111 for
      // variant 1 and 21 for variant 2.
      return HFPDColorValueFromRGB(uint8_t(key.size() * 17), uint8_t(201 - 90 * variant), 77);
    case CAgg::kHSTimeRec:
      // A quarter to midnight, so that a mistake with the time zone can change the day too. The
      // day is the length of the key, which must therefore not exceed 31.
      return HSTimeRec{2026, 7, int16_t(key.size()), 23, 45, 10, 0, 0, int16_t(variant == 1 ? 2 : -7)};
    default:
      return moved(value, 3.1 * variant);
  }
}

CAgg allChanged(CAgg properties, int variant) {
  CAgg changes = CAgg::HSAtomMap();
  // Keys for which otherValue gives Void stay out of the result, so applying it cannot turn one
  // comment into another kind or give it another name or page.
  for (const auto& [key, value] : properties.toMap())
    if (CAgg other = otherValue(key.utf8(), value, variant); other.getType() != CAgg::kVoid) changes[key] = other;
  return changes;
}

// --- The two people ----------------------------------------------------------------------------------------

// Lives in Newfoundland, writes 0,5 and has made other defaults of everything.
class Receiver {
 public:
  explicit Receiver(const CAgg::Vector& records) {
    // The defaults are global to the process, so they are pushed here and popped in the
    // destructor. The members are constructed before this body runs, so the new defaults are
    // already made in the receiver's zone and number format.
    gCPDAnnotFactory->pushDefaults();
    for (const CAgg& record : records) {
      CAgg defaults = allChanged(record, 2);
      // Where a comment lies and what its text says belong to that one comment, so they are not
      // made defaults of its kind.
      for (const CLazyAtom* own : {&rect_K, &point_K, &popupRect_K, &richContents_K}) defaults.remove(*own);
      gCPDAnnotFactory->setDefaults(record[type_K].toHSAtom(), record[intent_K].toHSAtom(), defaults);
    }
  }
  ~Receiver() { gCPDAnnotFactory->popDefaults(); }

 private:
  // In POSIX notation the offset counts westwards: NST3:30 is three and a half hours behind UTC,
  // while the sender's CET-1 is one hour ahead. The half hour also catches code that reckons in
  // whole hours.
  const TimeZone zone_{"NST3:30"};
  const GermanNumbers numbers_;
};

const CAgg& recordNamed(const CAgg::Vector& records, const CAgg& like) {
  // A miss returns this lasting empty value, so callers can index the result without a check and
  // the comparison fails instead of the program. A hit refers into records and is valid only as
  // long as they are.
  static const CAgg none;
  const auto found = std::ranges::find_if(records, [&](const CAgg& one) { return one[name_K] == like[name_K]; });
  return found == records.end() ? none : *found;
}

// Reads the entries of the PDF object instead of the properties. Rounding to hundredths forgives
// tiny differences: 100.004 and 99.996 both become 10000.
std::string entriesOf(const CPDAnnot* comment) {
  std::string text;
  for (HSAtom key : {HSAtom(Rect_K), HSAtom(RD_K)}) {
    CAgg sides = Mox::entryValue(PDModel::annotationObject(comment->getAnnot()), key);
    for (const CAgg& side : sides.toVector()) text += std::to_string(std::lround(side.todouble() * 100)) + " ";
  }
  return text;
}

bool isSameColor(const PDColorValue& a, const PDColorValue& b) {
  // No colour equals only no colour, so a missing fill that arrives as black counts as a
  // difference.
  if (a.space == kColorNone || b.space == kColorNone) return a.space == b.space;
  const HFColorBytes x = HFPDColorValueGetRGB(a), y = HFPDColorValueGetRGB(b);
  // One step per channel may go in rounding: 128 and 129 pass as the same, 128 and 130 do not.
  return std::max({std::abs(x.red - y.red), std::abs(x.green - y.green), std::abs(x.blue - y.blue)}) <= 1;
}

void expectSame(const CAgg& sent, CAgg arrived) {
  CAgg all = sent;
  // Because the sizes are equal, looking up the sender's keys is enough to notice a property that
  // was added on the way. A failure leaves only this function, so the caller goes on with the next
  // comment.
  ASSERT_EQ(all.toMap().size(), arrived.toMap().size()) << shown(sent[type_K]);
  for (const auto& [key, value] : all.toMap()) {
    // These are counted in the sizes above but may differ, as each document has its own.
    if (key == "seqNum" || key.utf8().ends_with("MoxObj")) continue;
    const bool isSame = value.getType() == CAgg::kPDColorValueRec
                            ? isSameColor(value.toPDColorValueRec(), arrived[key].toPDColorValueRec())
                            : value == arrived[key];
    EXPECT_TRUE(isSame) << shown(sent[type_K]) << " " << key.utf8() << ":\n  " << shown(value) << "\n  "
                        << shown(arrived[key]);
  }
}

class RoundTripTest : public WithPlugin {
 protected:
  void SetUp() override { sender_.write(); }

  void changeAll(const CAgg::HSAtomMap& except = {}) {
    for (CPDAnnot* comment : sender_.comments()) {
      CAgg changes = allChanged(comment->getParams(), 1);
      changes.combine(except, false);
      comment->setParams(changes, kNoTrace);
    }
  }

  void expectToArriveUnchanged(const std::function<CAgg::Vector()>& receive = {}) {
    const CAgg::Vector sent = sender_.records();
    const std::string feed = feedOfRecords(sent), file = viewer::temporaryPlatformPath("xml");
    viewer::writeWholeFile(file, feed);
    // With --noout, xmllint prints only complaints, so no output means well-formed XML. The
    // semicolon lets rm run whatever the check has found.
    EXPECT_EQ(printedBy("(xmllint --noout " + file + "; rm " + file + ")"), "");

    // This must come after the feed is written and before it is read: writing happens under the
    // sender's zone, numbers and defaults, and what follows under the receiver's.
    const Receiver receiver(sent);
    const Review copy;
    AddReceivedComments(copy, withEnclosures(receive ? receive() : recordsOf(feed), sent));
    const std::vector<CPDAnnot*> theirs = copy.comments(), ours = sender_.comments();
    ASSERT_EQ(theirs.size(), ours.size());
    for (std::size_t i = 0; i < ours.size(); ++i) {
      expectSame(sent[i], theirs[i]->getParams());
      EXPECT_EQ(entriesOf(ours[i]), entriesOf(theirs[i])) << shown(sent[i][type_K]);
    }
    // The second feed is written under the receiver's settings, so equal bytes show that neither
    // zone nor decimal comma gets into the text. Comparing inside EXPECT_TRUE keeps two whole
    // feeds out of the failure message.
    EXPECT_TRUE(feedOfRecords(copy.records()) == feed) << "the second trip has other bytes";

    const std::string before = sender_.pixels(), after = copy.pixels();
    ASSERT_EQ(before.size(), after.size());
    int different = 0;
    // The casts are needed where char is signed: 0x7F and 0x80 are one step apart but would count
    // as 255. Differences of up to 3 are let through.
    for (std::size_t i = 0; i < before.size(); ++i) different += std::abs(uint8_t(before[i]) - uint8_t(after[i])) > 3;
    EXPECT_EQ(different, 0);
  }

  // Files and the pictures of custom stamps travel apart. The order is the sender's, so that the same comments lie on
  // top.
  static CAgg::Vector withEnclosures(const CAgg::Vector& arrived, const CAgg::Vector& sent) {
    CAgg::Vector records;
    for (const CAgg& original : sent) {
      // One record is added for each sent one, an empty one if nothing arrived under that name, so
      // the indexes of both sides keep matching.
      CAgg& record = records.emplace_back(recordNamed(arrived, original));
      // A stamp whose appearance is SBApproved gets nothing from the sender, so the receiver has
      // to find its picture by the name alone.
      for (HSAtom key : {HSAtom(APMoxObj_K), HSAtom(FSMoxObj_K)})
        if (original.has(key) && original[AP_K].toEStr() != "SBApproved") record[key] = original[key];
    }
    return records;
  }

  // Declared before sender_ so that the zone is already in force when the review is constructed.
  const TimeZone zone_{"CET-1"};
  const Review sender_;
};

TEST_F(RoundTripTest, asTheToolsMakeThem) {
  std::set<HSAtom> kinds;
  for (const CPDAnnot* comment : sender_.comments()) kinds.insert(comment->getSubtype());
  EXPECT_EQ(kinds.size(), 16u);
  expectToArriveUnchanged();
}

TEST_F(RoundTripTest, withEveryPropertyChanged) {
  changeAll();
  // otherValue leaves the lock alone, so the flag is set on the annotation itself, and only after
  // the changes, which a locked comment might refuse.
  for (const CPDAnnot* comment : sender_.comments())
    PDModel::setAnnotationFlags(comment->getAnnot(), PDModel::annotationFlags(comment->getAnnot()) | kAnnotLocked);
  expectToArriveUnchanged();
}

TEST_F(RoundTripTest, withEveryPropertyChangedButStillToBeSeen) {
  // otherValue turns booleans round, which would hide comments that were visible and leave little
  // for the comparison of pixels. These two exceptions keep them on the page.
  changeAll({{hidden_K, false}, {noView_K, false}});
  expectToArriveUnchanged();
}

// The receiver knows the file under another address, so it has to come from the server.
TEST_F(RoundTripTest, throughTheSynchronizerAndAServer) {
  changeAll({{hidden_K, false}, {noView_K, false}});
  const DAVServer server;
  CResourceManager& resources = *CResourceManager::sm_instance;
  resources.startup();
  const ResourceID root = resources.getRootResourceID(kCollaborationRootURN);

  CRSSAnnotCollection sent;
  sent.annotations = sender_.records();
  CAgg channel;
  sent.convertToArticles(channel[Items_K].toVector());
  const ResourceID own = resources.addResource(root, server.url("zoe.xml"), CResource::kSuspend, 0);
  resources.addReference(own);
  ASSERT_TRUE(resources.setResource(own, channel));
  // The upload runs in the background. Waiting for the closing tag makes sure that the whole file
  // has arrived, not just its beginning.
  ASSERT_TRUE(eventually([&] { return server.get("zoe.xml").ends_with("</rss>"); }));

  // The function is called once the Receiver exists, so fetching and reading both happen under the
  // other person's settings.
  expectToArriveUnchanged([&] {
    const ResourceID theirs = resources.addResource(root, server.secureURL("zoe.xml"), CResource::kRequest, 0);
    resources.addReference(theirs);
    // The comma operator does the pending idle work at each poll, before the articles are counted.
    EXPECT_TRUE(eventually([&] { return resources.processUpdatesOnIdle(), resources.countArticles(theirs) > 0; }));
    CRSSAnnotCollection received;
    for (int32_t i = 0; i < resources.countArticles(theirs); ++i) received.addArticle(resources.getContents(theirs, i));
    return received.annotations;
  });
}

TEST_F(RoundTripTest, aReplyMayComeBeforeWhatItAnswers) {
  const Review copy;
  const CAgg::Vector sent = sender_.records();
  // Here the records go in as the feed lists them, without withEnclosures putting them in the
  // sender's order.
  AddReceivedComments(copy, recordsOf(feedOfRecords(sent)));
  const CAgg::Vector arrived = copy.records();
  int replies = 0;
  for (const CAgg& record : sent) {
    replies += !record[inReplyTo_K].toEStr().isEmpty();
    for (HSAtom key : {HSAtom(inReplyTo_K), HSAtom(refType_K), HSAtom(modDate_K)})
      EXPECT_EQ(shown(recordNamed(arrived, record)[key]), shown(record[key]));
  }
  // Makes sure that the comparisons above had real replies to look at, not just empty values on
  // both sides.
  EXPECT_EQ(replies, 3);
}

TEST_F(RoundTripTest, noColorLosesAStepInASavedFile) {
  CAgg::Vector records;
  for (int step = 0; step < 256; ++step) {
    const PDColorValue color = HFPDColorValueFromRGB(uint8_t(step), uint8_t(255 - step), 0);
    // The steps are named 1000 to 1255, all with four digits, so that they sort alike as text and
    // as numbers. The comparison at the end takes the index for the step.
    records.push_back(CAgg::HSAtomMap{
        {type_K, Redact_K}, {page_K, 0}, {name_K, CEStr(1000 + step)}, {strokeColor_K, color}, {textColor_K, color}});
  }
  const ShownComments document({ShownComments::Page()});
  AddReceivedComments(document, recordsOf(feedOfRecords(records)));
  const ShownComments saved(&document);
  gCPDAnnotFactory->internPage(saved, 0);
  CAgg::Vector again;
  for (const CPDAnnot* comment : gCPDAnnotFactory->getAnnotVectorForPage(saved, 0))
    again.push_back(comment->getParams());
  // The colours take a second trip through a feed after the saved file, so errors of the two
  // roundings could add up.
  again = recordsOf(feedOfRecords(again));
  ASSERT_EQ(again.size(), 256u);
  for (std::size_t step = 0; step < 256; ++step)
    for (HSAtom key : {HSAtom(strokeColor_K), HSAtom(textColor_K)})
      EXPECT_EQ(HFPDColorValueGetRGB(again[step][key].toPDColorValueRec()).red, step);
}

}  // namespace
