/*
 * Checks how the rich text of PDF comments is read from and written to their dictionary entries,
 * and how runs, markup and cabinets turn into one another. Each PDF is built in memory. Runs go in
 * as a cabinet made by cabinetOf and come back through runsOf, to be compared as short strings, by
 * length or with the raw entries. Cabinets and texts that calls return are held in owning
 * wrappers, and listeners have to be taken off before the log they write to goes away.
 */
#include <gtest/gtest.h>

#include "host/api/CoreTool.h"
#include "host/api/HavrTextServices.h"
#include "host/api/Notifications.h"
#include "host/api/PDModel.h"
#include "host/core/Encodings.h"
#include "host/core/Errors.h"
#include "host/core/HostStart.h"
#include "host/pdf/Notifications.h"
#include "host/pdf/objects/ObjectStore.h"
#include "host/text/RichText.h"
#include "tests/fixtures/PdfText.h"
#include "tests/support/TextDocument.h"

using viewer::OwnedCabinet;
using viewer::OwnedText;
using viewer::RichText;

namespace {

// Opens only the document and the body; whoever uses it appends the paragraphs and closes the
// body.
constexpr char kBody[] = "<?xml version=\"1.0\"?><body xmlns=\"http://www.w3.org/1999/xhtml\">";

// A page with one comment that has these entries.
class Comment {
 public:
  explicit Comment(const std::string& entries, const std::string& stream = "")
      : document_(text(entries, stream), 1), page_(document_, 0), annotation_(PDModel::annotationAt(page_, 0)) {}

  operator PDAnnot() const { return annotation_; }
  // Reads the dictionary itself, past the text services, so that a test sees what was really
  // stored. A missing entry and one that is no string, such as a stream, both give "none".
  std::string entry(const char* key) const {
    QPDFObjectHandle value = viewer::objectOf(PDModel::annotationObject(annotation_)).getKey(key);
    return value.isString() ? value.getUTF8Value() : "none";
  }
  // "none", or the runs: their texts between bars, the formatted ones with a star.
  std::string contents() const {
    const OwnedCabinet cabinet(HavrTextServices::annotationRichContents(annotation_));
    if (!cabinet) return "none";
    std::string described = "|";
    // Starting from one bar, each run adds its text and a closing bar: "a " and a bold "b" give
    // "|a |b*|". A cabinet without runs gives "|", which stays distinct from "none".
    for (const viewer::RichRun& run : viewer::runsOf(cabinet.get()))
      described += viewer::toUTF8(run.text) + (run.style.saysNothing() ? "|" : "*|");
    return described;
  }
  void set(const RichText& text) const {
    HavrTextServices::setAnnotationRichContents(annotation_, viewer::cabinetOf(text).get());
  }

 private:
  // The references rely on the order of the calls: catalog 1, page tree 2, page 3, comment 4,
  // stream 5. A new object belongs at the end, or the cases that name 5 0 R point elsewhere.
  static PdfText text(const std::string& entries, const std::string& stream) {
    PdfText text;
    text.add("<< /Type /Catalog /Pages 2 0 R >>");
    text.add("<< /Type /Pages /Kids [3 0 R] /Count 1 /MediaBox [0 0 100 100] >>");
    text.add("<< /Type /Page /Parent 2 0 R /Annots [4 0 R] >>");
    text.add("<< /Subtype /Text /Rect [0 0 20 20] " + entries + " >>");
    text.addStream("", stream);
    return text;
  }

  // Members are built in the order of declaration: the page needs the document and the annotation
  // needs the page, so this order must stay.
  TextDocument document_;
  TestPage page_;
  PDAnnot annotation_;
};

RichText bold(const char16_t* text) {
  viewer::RunStyle style;
  style.weight = 700;
  return {{text, style, false}};
}

}  // namespace

// The cases show the rule: /RC counts while its plain text agrees with /Contents, apart from how
// line ends and blanks are written. If they differ, or the markup is damaged, /Contents wins:
// "new" beside a bold "old" gives "|new|". A lone /RC is taken as it is, and /DS styles plain
// contents.
TEST(RichContents, comeFromWhicheverEntryIsRight) {
  const std::string body = kBody;
  const struct {
    std::string entries;
    const char* contents;
  } cases[] = {
      {"", "none"},
      {"/Contents (plain)", "|plain|"},
      {"/Contents (a b) /RC (" + body + "<p>a <b>b</b></p></body>)", "|a |b*|"},
      {"/RC (" + body + "<p><b>alone</b></p></body>)", "|alone*|"},
      // Line ends and blanks are written in many ways.
      {"/Contents (a\\nb) /RC (" + body + "<p>a</p><p>b</p></body>)", "|a\r|b|"},
      // Changed by a program that knows only the plain one.
      {"/Contents (new) /RC (" + body + "<p><b>old</b></p></body>)", "|new|"},
      {"/Contents (x) /RC (<body><p>damaged)", "|x|"},
      {"/Contents (in a stream) /RC 5 0 R", "|in a |stream*|"},
      {"/Contents (styled) /DS (font: 9pt Times)", "|styled*|"},
  };
  // Every case gets the same stream, but just the one with /RC 5 0 R refers to it.
  for (const auto& [entries, contents] : cases)
    EXPECT_EQ(Comment(entries, body + "<p>in a <i>stream</i></p></body>").contents(), contents) << entries;
}

TEST(RichContents, aStreamWithoutEndIsCut) {
  const std::string contents = Comment("/Contents 5 0 R", std::string(64 << 20, 'x')).contents();
  // The text has to be cut short, not dropped: its start is still there, while less than 4 MiB
  // remains of the 64 MiB.
  EXPECT_TRUE(contents.starts_with("|xxx")) << contents.substr(0, 9);
  EXPECT_LT(contents.size(), size_t(4) << 20);
}

// Comments that share one long text are read in part at last; nobody may write that back.
TEST(RichContents, whatIsReadInPartCannotBeChanged) {
  constexpr int kComments = 30, kLength = 1'500'000;
  PdfText text;
  text.add("<< /Type /Catalog /Pages 2 0 R >>");
  text.add("<< /Type /Pages /Kids [3 0 R] /Count 1 /MediaBox [0 0 100 100] >>");
  std::string annotations;
  // The shared stream is object 4, added right after the page, so the 30 comments are objects 5 to
  // 34.
  for (int i = 0; i < kComments; ++i) annotations += std::to_string(5 + i) + " 0 R ";
  text.add("<< /Type /Page /Parent 2 0 R /Annots [" + annotations + "] >>");
  text.addStream("", std::string(kLength, 'x'));
  for (int i = 0; i < kComments; ++i) text.add("<< /Subtype /Text /Rect [0 0 20 20] /Contents 4 0 R >>");
  const TextDocument document(text, 1);
  const TestPage page(document, 0);
  const auto lengthOf = [](PDAnnot annotation) {
    const OwnedCabinet runs(HavrTextServices::annotationRichContents(annotation));
    return viewer::plainText(viewer::runsOf(runs.get())).size();
  };
  const PDAnnot first = PDModel::annotationAt(page, 0);
  EXPECT_EQ(lengthOf(first), size_t(kLength));
  // The lengths are of no interest here, the reading is: 30 times 1,500,000 characters make 45
  // million. The loop includes the last comment, so the check below reads that one a second time.
  for (int i = 1; i < kComments; ++i) lengthOf(PDModel::annotationAt(page, i));
  const PDAnnot last = PDModel::annotationAt(page, kComments - 1);
  EXPECT_LT(lengthOf(last), size_t(20'000));

  const OwnedCabinet changed = viewer::cabinetOf({{u"new", {}, false}});
  EXPECT_FALSE(viewer::shielded([&] { HavrTextServices::setAnnotationRichContents(last, changed.get()); }));
  EXPECT_TRUE(viewer::objectOf(PDModel::annotationObject(last)).getKey("/Contents").isStream());
  // The first comment was read whole, so it may be changed. Its new text is its own and has 3
  // characters.
  EXPECT_TRUE(viewer::shielded([&] { HavrTextServices::setAnnotationRichContents(first, changed.get()); }));
  EXPECT_EQ(lengthOf(first), 3u);
}

TEST(RichContents, areWrittenAsSimplyAsTheyAreAndAnnouncedOneByOne) {
  // Both entries are there from the start, so that writing unstyled text has an /RC to remove.
  const Comment comment("/Contents (old) /RC (old)");
  std::string heard;
  const auto owner = reinterpret_cast<HSExtension>(&heard);
  // The two listeners write brackets around each change: one entry after the other gives
  // "<Contents><RC>", while nested announcements would give "<Contents<RC>>".
  Notifications::annotationWillChange.listen(
      owner,
      [](PDAnnot, HSAtom key, void* log) {
        *static_cast<std::string*>(log) += "<" + std::string(viewer::atomText(key));
      },
      &heard);
  Notifications::annotationDidChange.listen(
      owner, [](PDAnnot, HSAtom, int32_t, void* log) { *static_cast<std::string*>(log) += ">"; }, &heard);

  comment.set({{u"plain\rtext", {}, false}});
  EXPECT_EQ(comment.entry("/Contents"), "plain\rtext");
  EXPECT_EQ(comment.entry("/RC"), "none");
  EXPECT_EQ(comment.contents(), "|plain\rtext|");
  comment.set(bold(u"\u05D0 bold"));
  EXPECT_EQ(comment.entry("/Contents"), "\u05D0 bold");
  EXPECT_NE(comment.entry("/RC").find("font-weight:700"), std::string::npos);
  EXPECT_EQ(comment.contents(), "|\u05D0 bold*|");
  HavrTextServices::setAnnotationRichContents(comment, nullptr);
  EXPECT_EQ(comment.contents(), "none");
  // The listeners hold a pointer to the local log, so they must be gone before it is. Three
  // changes were made, each announcing both entries, even where an entry is removed.
  viewer::forgetListenersOf(owner);
  EXPECT_EQ(heard, "<Contents><RC><Contents><RC><Contents><RC>");
}

// Text boxes rely on this: the runs are compared with /Contents at every reading.
TEST(RichContents, travelThroughMarkupWithoutLoss) {
  const OwnedText style(viewer::newText("font:sans-serif 12pt"));
  const OwnedCabinet defaults(CoreTool::parseTextStyle(style.get()));
  for (const char16_t* contents :
       {u"one\rtwo  three\t\r", u"<b>not markup</b> & more", u"\u0627\u0644\u0633\u0644\u0627\u0645 \U0001F600"}) {
    const OwnedText plain(viewer::newText(std::u16string(contents)));
    const OwnedCabinet runs(CoreTool::textToRuns(plain.get(), defaults.get()));
    EXPECT_EQ(viewer::runsOf(runs.get()).size(), 1u);
    const OwnedText markup(CoreTool::runsToMarkup(runs.get(), defaults.get(), 1));
    const OwnedCabinet read(CoreTool::textToRuns(markup.get(), defaults.get()));
    EXPECT_TRUE(*read == *runs) << viewer::utf8Of(markup.get());
    const OwnedText again(CoreTool::runsToPlainText(read.get()));
    EXPECT_EQ(again->units(), contents);

    // The other way in: parseMarkup fills a cabinet of the caller and is given no defaults, yet
    // has to yield the same runs.
    const OwnedCabinet fed = viewer::newCabinet();
    CoreTool::parseMarkup(markup.get(), fed.get(), 0);
    EXPECT_TRUE(*fed == *runs);
  }
}

TEST(RichContents, editorsGetTheirOwnFormAndGiveItBack) {
  viewer::RunStyle right;
  right.alignment = "right";
  const OwnedCabinet runs = viewer::cabinetOf({{u"a", right, false}, {u"b", {}, false}});
  // Both conversions work in place, so a copy is needed to compare with at the end.
  const OwnedCabinet before = runs->copy();
  HavrTextServices::richTextToDisplayForm(runs.get());
  EXPECT_EQ(runs->cabinet("0")->get<viewer::AtomValue>("alignment")->atom, viewer::atom("cssRight"));
  HavrTextServices::richTextToStoredForm(runs.get());
  EXPECT_TRUE(*runs == *before);
}
