/*
 * Checks how comments travel between documents, through an exported FDF or directly from one
 * document to another. documentWith writes small PDF files, the handler for Text annotations notes
 * what it is asked and refuses some by name, and structureOf puts the resulting page into one
 * line. The later tests decide when an incoming comment is new, replaces one or is passed over;
 * imports in one test build on each other, so their order matters.
 */
#include <gtest/gtest.h>

#include <string>
#include <vector>

#include "host/api/CoreTool.h"
#include "host/api/Mox.h"
#include "host/api/Notifications.h"
#include "host/api/PDModel.h"
#include "host/core/Errors.h"
#include "host/core/HostStart.h"
#include "host/pdf/Notifications.h"
#include "host/pdf/objects/ObjectDocuments.h"
#include "tests/support/TextDocument.h"

using viewer::atom;

namespace {

// The calls that the handler of Text annotations got; it refuses those called "refused".
std::string asked;

MoxObj entryOf(PDAnnot annotation, const char* key) {
  return Mox::entryValue(PDModel::annotationObject(annotation), atom(key));
}
// No object gives an empty string, so a missing entry and an empty one look the same here.
std::string textOf(MoxObj string) {
  int32_t length = 0;
  const char* bytes = string ? Mox::stringValue(string, &length) : "";
  return {bytes, size_t(length)};
}
std::string nameOf(PDAnnot annotation) { return textOf(entryOf(annotation, "NM")); }

// There is one static handler because it is registered by pointer and has to outlive each test.
PDAnnotHandler& textHandler() {
  static PDAnnotHandler handler = [] {
    PDAnnotHandler made;
    made.getType = [](PDAnnotHandler*) { return atom("Text"); };
    made.willExport = [](PDAnnotHandler*, PDAnnot source, PDAnnot copy) {
      EXPECT_NE(source, copy);
      // Noted before the decision, so refused ones appear in the list too. "refused in" passes
      // here and is stopped only by the import.
      asked += "out:" + nameOf(copy) + " ";
      return nameOf(source) != "refused";
    };
    made.willImport = [](PDAnnotHandler*, PDDoc, PDPage page, PDAnnot annotation) {
      const std::string name = nameOf(annotation);
      // The incoming annotation is not in the page's list yet. A name that is found there thus
      // belongs to an older comment, which is noted as "(known)".
      EXPECT_EQ(PDModel::annotationIndex(page, annotation), -1);
      asked += "in:" + name + (PDModel::annotationOfName(page, name.data(), int32_t(name.size())) ? "(known) " : " ");
      return name != "refused in";
    };
    return made;
  }();
  return handler;
}

// One page with the given annotations, the first as object 4.
TextDocument documentWith(const std::vector<std::string>& annotations) {
  PdfText text;
  text.add("<< /Type /Catalog /Pages 2 0 R >>");
  text.add("<< /Type /Pages /Kids [3 0 R] /Count 1 /MediaBox [0 0 100 100] >>");
  std::string list;
  // Objects 1 to 3 are the catalog, the page tree and the page. The texts in the tests count on
  // this: "/Popup 5 0 R" in the first annotation means the second one.
  for (size_t i = 0; i < annotations.size(); ++i) list += std::to_string(i + 4) + " 0 R ";
  text.add("<< /Type /Page /Parent 2 0 R /Annots [" + list + "] >>");
  for (const std::string& annotation : annotations) text.add("<< /Type /Annot /P 3 0 R " + annotation + " >>");
  return TextDocument(text, 1);
}

// Writes each annotation in list order, a reply with the name it answers and a popup with the name
// of its parent, as in "one, popup of one, answer to one, ".
std::string structureOf(PDPage page) {
  std::string all;
  for (int32_t i = 0; i < PDModel::countAnnotations(page); ++i) {
    const PDAnnot annotation = PDModel::annotationAt(page, i);
    const PDAnnot parent = CoreTool::repliedTo(page, annotation);
    const MoxObj ofPopup = entryOf(annotation, "Parent");
    all += ofPopup ? "popup of " + textOf(Mox::entryValue(ofPopup, atom("NM"))) : nameOf(annotation);
    all += parent ? " to " + nameOf(parent) + ", " : ", ";
  }
  return all;
}

class AnnotationExchange : public testing::Test {
 protected:
  AnnotationExchange() { PDModel::registerAnnotationHandler(&textHandler()); }
  ~AnnotationExchange() override {
    // Static, as its pointer stays registered after the fixture has gone. It has no functions for
    // export and import, so it writes nothing to the list of calls.
    static PDAnnotHandler silent{.getType = textHandler().getType};
    PDModel::registerAnnotationHandler(&silent);
    asked.clear();
  }
};

}  // namespace

TEST_F(AnnotationExchange, commentsTakeTheirThreadsAndPopupsAlongAndReplaceOlderOnes) {
  const TextDocument source = documentWith({
      "/Subtype /Text /NM (one) /Popup 5 0 R /Contents (new)",
      "/Subtype /Popup /Parent 4 0 R /Open true /Rect [1 2 3 4]",
      "/Subtype /Text /NM (answer) /IRT 4 0 R",
      "/Subtype /Text /NM (refused)",
      "/Subtype /Widget /NM (field)",
      "/Subtype /Text /NM (refused in)",
  });
  const TextDocument target = documentWith({
      "/Subtype /Text /NM (one) /Popup 5 0 R /Contents (old)",
      "/Subtype /Popup /Parent 4 0 R",
      "/Subtype /Text /NM (earlier) /IRT 4 0 R",
  });
  const TestPage from(source, 0), to(target, 0);
  std::vector<PDAnnot> all;
  for (int32_t i = 0; i < PDModel::countAnnotations(from); ++i) all.push_back(PDModel::annotationAt(from, i));
  const PDAnnotList pages[] = {{int32_t(all.size()), all.data()}};
  int32_t count = 0;
  const MoxDoc fdf = PDModel::exportAnnotations(source, pages, nullptr, nullptr, nullptr, nullptr, &count);
  EXPECT_EQ(count, 4);
  // Only the four Text annotations reach this handler, in the order of the page; the popup and the
  // widget are of other types.
  EXPECT_EQ(asked, "out:one out:answer out:refused out:refused in ");
  asked.clear();

  // Counts "one" and "answer". The popup comes along uncounted, and the handler stops "refused
  // in".
  EXPECT_EQ(PDModel::importAnnotationsFromFDF(target, fdf, nullptr, nullptr, nullptr, nullptr, nullptr), 2);
  EXPECT_EQ(asked, "in:one(known) in:answer in:refused in ");
  // The old "one" and its popup have gone. "earlier", which answered the old one, now answers the
  // new one.
  EXPECT_EQ(structureOf(to), "earlier to one, one, popup of one, answer to one, ");
  EXPECT_EQ(textOf(entryOf(PDModel::annotationAt(to, 1), "Contents")), "new");
  // The open popup of the source has come along; the one in the target was not open.
  EXPECT_TRUE(PDModel::isPopupOpen(PDModel::annotationAt(to, 1)));
  Mox::closeObjectDocument(fdf);

  const TextDocument other = documentWith({});
  const TestPage otherPage(other, 0);
  // The list ends with kNoAtom. Popups are not named in it, yet the one of "one" follows its
  // comment.
  const HSAtom subtypes[] = {atom("Stamp"), atom("Text"), kNoAtom};
  EXPECT_EQ(PDModel::importAnnotationsFromDocument(other, target, subtypes, nullptr, nullptr, nullptr, nullptr), 3);
  EXPECT_EQ(structureOf(otherPage), "earlier to one, one, popup of one, answer to one, ");
}

TEST_F(AnnotationExchange, theFileHasWhatIsSharedOnceNothingOfWhatWasLeftOutAndEachLaterChange) {
  const TextDocument source = documentWith({
      "/Subtype /Text /IRT 5 0 R /Look 7 0 R /NM (answer)",
      "/Subtype /Text /Look 7 0 R /Contents (no name)",
      "/Subtype /Text /NM (refused) /Contents (secret)",
      "/Subtype /Widget /Contents (shared)",
  });
  const TestPage from(source, 0);
  std::vector<PDAnnot> chosen;
  // Leaves out the widget, object 7. It gets into the file only because two chosen comments refer
  // to it by /Look.
  for (int32_t i = 0; i < 3; ++i) chosen.push_back(PDModel::annotationAt(from, i));
  const PDAnnotList pages[] = {{int32_t(chosen.size()), chosen.data()}};
  const MoxDoc fdf = PDModel::exportAnnotations(source, pages, nullptr, nullptr, nullptr, nullptr, nullptr);
  const auto fileOf = [](MoxDoc document) {
    std::string text;
    viewer::writeObjects(viewer::ObjectStore::of(document), "%FDF-1.2", [&](std::string_view piece) { text += piece; });
    return text;
  };
  const std::string first = fileOf(fdf);
  EXPECT_EQ(first.find("(secret)"), first.npos);
  EXPECT_NE(first.find("(shared)"), first.npos);
  // The first place found is also the last, so the object is written once although two comments
  // share it.
  EXPECT_EQ(first.find("(shared)"), first.rfind("(shared)"));

  const MoxObj list = Mox::entryValue(Mox::entryValue(Mox::documentCatalog(fdf), atom("FDF")), atom("Annots"));
  // Changes the exported document after the first writing. The text in first must stay without the
  // change, and a second writing must have it.
  Mox::putEntry(Mox::elementValue(list, 0), atom("Contents"), Mox::newString(fdf, false, "later", 5));
  for (const std::string& text : {first, fileOf(fdf)}) {
    const TextDocument target = documentWith({});
    const TestPage to(target, 0);
    const MoxDoc read = viewer::objectDocumentFrom(text, "%FDF-1");
    EXPECT_EQ(PDModel::importAnnotationsFromFDF(target, read, nullptr, nullptr, nullptr, nullptr, nullptr), 2);
    // The comment that is answered has no name, so the reply has to be found by the reference
    // alone.
    EXPECT_EQ(CoreTool::repliedTo(to, PDModel::annotationAt(to, 0)), PDModel::annotationAt(to, 1));
    EXPECT_EQ(textOf(entryOf(PDModel::annotationAt(to, 0), "Contents")), text == first ? "" : "later");
    Mox::closeObjectDocument(read);
  }
  Mox::closeObjectDocument(fdf);

  const MoxDoc lessOne = PDModel::exportAnnotations(source, pages, nullptr, nullptr, nullptr, nullptr, nullptr);
  // Nothing else refers to the reply, so once it is out of the list its object must not be written
  // either.
  Mox::removeElement(Mox::entryValue(Mox::entryValue(Mox::documentCatalog(lessOne), atom("FDF")), atom("Annots")), 0);
  EXPECT_EQ(fileOf(lessOne).find("(answer)"), std::string::npos);
  Mox::closeObjectDocument(lessOne);
}

// Files of others may have two comments of one name.
TEST_F(AnnotationExchange, incomingCommentsDoNotReplaceEachOther) {
  const TextDocument source =
      documentWith({"/Subtype /Text /NM (twin) /Contents (1)", "/Subtype /Text /NM (twin) /Contents (2)"});
  const TextDocument target = documentWith({"/Subtype /Text /NM (twin)", "/Subtype /Text /NM (other)"});
  EXPECT_EQ(PDModel::importAnnotationsFromDocument(target, source, nullptr, nullptr, nullptr, nullptr, nullptr), 2);
  // The first twin takes the place of the target's own. The second must not replace the first,
  // though their names are equal, so both are there after "other".
  EXPECT_EQ(structureOf(TestPage(target, 0)), "other, twin, twin, ");
}

TEST_F(AnnotationExchange, whatIsEqualInEveryEntryIsPassedOver) {
  // The five texts become objects 4 to 8. The look is object 8, which "two" reaches through its
  // /AP, so a change there lies outside the comment's own dictionary.
  const auto thread = [](const std::string& words, const std::string& look, const std::string& answered) {
    return documentWith({"/Subtype /Text /NM (one) /Popup 5 0 R /Contents (" + words + ")",
                         "/Subtype /Popup /Parent 4 0 R /Open true", "/Subtype /Text /NM (two) /AP << /N 8 0 R >>",
                         "/Subtype /Text /NM (answer) /IRT " + answered + " 0 R", "/Look [" + look + "]"});
  };
  const TextDocument target = thread("same", "1", "4");
  const auto import = [&](const TextDocument& from) {
    return PDModel::importAnnotationsFromDocument(target, from, nullptr, nullptr, nullptr, nullptr, nullptr);
  };
  // 1 and 1.0 are the same number, so nothing counts as different.
  EXPECT_EQ(import(thread("same", "1.0", "4")), 0);
  // From here each call changes one thing more than the last: the words of "one", the look behind
  // "two", then the comment that "answer" replies to. As the target has taken over the earlier
  // changes, each call brings in one comment.
  EXPECT_EQ(import(thread("changed", "1", "4")), 1);
  EXPECT_EQ(import(thread("changed", "2", "4")), 1);
  EXPECT_EQ(import(thread("changed", "2", "6")), 1);
}

// Other programs write neither pictures nor flags.
TEST_F(AnnotationExchange, whatACommentHasGotSinceItCameIsNoDifference) {
  const std::string note = "/Subtype /Text /NM (one) /M (D:20261201100000Z) /Contents ";
  const TextDocument target = documentWith({note + "(same) /F 28 /AP << /N 5 0 R >> /C [1 1 0]"});
  // The equal words have to come first, since the changed ones replace the comment in the target.
  for (const auto& [words, count] : {std::pair("(same)", 0), {"(changed)", 1}})
    EXPECT_EQ(PDModel::importAnnotationsFromDocument(target, documentWith({note + words}), nullptr, nullptr, nullptr,
                                                     nullptr, nullptr),
              count);
}

// Browsers write comments without names, and the same ones each time.
TEST_F(AnnotationExchange, whatLooksTheSameComesInOnce) {
  const std::string note = "/Subtype /Text /T (Ann) /Rect [10 10 30 30] /Contents ";
  // These become objects 4 to 7, so the last one answers "(once)", object 6.
  const std::vector<std::string> comments = {note + "(twice)", note + "(twice)", note + "(once)",
                                             "/Subtype /Text /IRT 6 0 R /Rect [10 10 30 30] /Contents (answer)"};
  const TextDocument source = documentWith(comments), target = documentWith({comments[0], comments[2]});
  const TestPage to(target, 0);
  const auto import = [&](const TextDocument& from) {
    return PDModel::importAnnotationsFromDocument(target, from, nullptr, nullptr, nullptr, nullptr, nullptr);
  };
  // An existing comment matches only one incoming comment. The target has one "(twice)" and one
  // "(once)", so of the four the second "(twice)" and the answer are left.
  EXPECT_EQ(import(source), 2) << "the second of two equal ones, and the answer";
  EXPECT_EQ(import(source), 0);
  EXPECT_EQ(PDModel::countAnnotations(to), 4);
  // The reply now hangs on the target's own "(once)", at index 1, which was not brought in again.
  EXPECT_EQ(CoreTool::repliedTo(to, PDModel::annotationAt(to, 3)), PDModel::annotationAt(to, 1));

  // The same comment, to which somebody has given a name since; and others, each with one difference.
  EXPECT_EQ(import(documentWith({note + "(once) /NM (one)"})), 1);
  // The 1 above is a replacement: the comment with a name took the place of the one without, and
  // the page still has four.
  EXPECT_EQ(PDModel::countAnnotations(to), 4);
  // They differ from "(once)" in the author, the rectangle and the kind, in this order.
  EXPECT_EQ(import(documentWith({"/Subtype /Text /T (Bob) /Rect [10 10 30 30] /Contents (once)",
                                 "/Subtype /Text /T (Ann) /Rect [10 15 30 35] /Contents (once)",
                                 "/Subtype /Square /T (Ann) /Rect [10 10 30 30] /Contents (once)"})),
            3);
}

// Comments without an appearance are drawn when they come in, which gives them another rectangle.
TEST_F(AnnotationExchange, whatWasDrawnAnewSinceIsStillTheSame) {
  const auto comments = [](bool isDrawn) {
    const auto one = [&](const std::string& kind, const std::string& rect, const std::string& rectOfDrawing) {
      return "/Subtype " + kind + " /Rect " + (isDrawn ? rectOfDrawing : rect);
    };
    // What must agree differs by kind. The square's /RD takes the growth back: 7 + 3 = 10 and 33 -
    // 3 = 30. The note keeps its upper left corner, 10 and 30, while its size changes. The stamp
    // keeps its width of 40 and its centre at 30, 30. For line and ink the points are equal and
    // only the rectangles differ.
    return documentWith({one("/Square", "[10 10 30 30]", "[7 7 33 33] /RD [3 3 3 3]"),
                         one("/Text", "[10 10 28 30]", "[10 8 30 30]"), one("/Stamp", "[10 10 50 50]", "[10 20 50 40]"),
                         one("/Line /L [10 10 50 50]", "[0 0 90 90]", "[9 9 51 51]"),
                         one("/Ink /InkList [[10 10 50 50]]", "[0 0 90 90]", "[9 9 51 51]")});
  };
  const TextDocument target = comments(true);
  const auto import = [&](const TextDocument& from) {
    return PDModel::importAnnotationsFromDocument(target, from, nullptr, nullptr, nullptr, nullptr, nullptr);
  };
  EXPECT_EQ(import(comments(false)), 0);
  // The rectangle is that of the drawn ink, but the stroke runs along the other diagonal, so it is
  // another comment.
  EXPECT_EQ(import(documentWith({"/Subtype /Ink /InkList [[10 50 50 10]] /Rect [9 9 51 51]"})), 1);
}

TEST_F(AnnotationExchange, anImportThatFailsOrIsForbiddenEndsProperly) {
  const TextDocument source = documentWith({"/Subtype /Text"}), target = documentWith({});
  static std::string events;
  // The string is static because the listeners capture nothing, and so it keeps its text between
  // runs.
  events.clear();
  void (*will)(PDDoc, void*) = [](PDDoc, void*) { events += "will "; };
  void (*did)(PDDoc, void*) = [](PDDoc, void*) { events += "did "; };
  Notifications::commentsWillBeImported.listen(nullptr, will, nullptr);
  Notifications::commentsWereImported.listen(nullptr, did, nullptr);
  const auto import = [&](PDModel::ImportFilter* filter) {
    return viewer::shielded(
        [&] { PDModel::importAnnotationsFromDocument(target, source, nullptr, nullptr, nullptr, filter, nullptr); });
  };
  EXPECT_FALSE(import([](MoxObj, void*) -> bool { viewer::raise(kErrorBadState); }));
  EXPECT_EQ(viewer::lastErrorCode(), kErrorBadState);
  // An import that has begun must tell its end even when the filter raises an error.
  EXPECT_EQ(events, "will did ");

  PDModel::setPermissionFilter(target, [](PDDoc, int32_t, int32_t) { return kPermDenied; });
  EXPECT_FALSE(import(nullptr));
  EXPECT_EQ(viewer::lastErrorCode(), PDModel::kErrorImportForbidden);
  // Nothing was added: a forbidden import is refused before it tells that it begins.
  EXPECT_EQ(events, "will did ");
  Notifications::commentsWillBeImported.stopListening(nullptr, will, nullptr);
  Notifications::commentsWereImported.stopListening(nullptr, did, nullptr);
}
