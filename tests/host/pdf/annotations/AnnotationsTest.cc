/*
 * Checks how annotations are read, found and kept in order on their pages. One file full of
 * nonsense is read and must stay unchanged; questions with useless handles must be answered
 * without an error; names and lists must follow changes made through PDModel as well as straight
 * in the dictionaries. In the tests a page is declared after its document, so that it goes first
 * when both are destroyed.
 */
#include <gtest/gtest.h>

#include <algorithm>
#include <random>

#include "host/api/CoreTool.h"
#include "host/api/Mox.h"
#include "host/core/Errors.h"
#include "host/core/HostStart.h"
#include "host/pdf/documents/Documents.h"
#include "tests/support/TextDocument.h"

using viewer::atom;

namespace {

constexpr HSFixedRect kRect{0, kFixedOne, kFixedOne, 0};

// Owns a new document with two pages and closes it at the end. The handles from making the pages
// are released at once; tests open their own.
class NewDocument {
 public:
  NewDocument() : document_(PDModel::newDocument()) {
    constexpr HSFixedRect a5{0, 595 * kFixedOne, 420 * kFixedOne, 0};
    PDModel::releasePage(PDModel::newPage(document_, -1, &a5));
    PDModel::releasePage(PDModel::newPage(document_, 0, &a5));
  }
  ~NewDocument() { PDModel::closeDocument(document_); }
  operator PDDoc() const { return document_; }

 private:
  PDDoc document_;
};

std::string nameOf(PDAnnot annotation) {
  const MoxObj name = Mox::entryValue(PDModel::annotationObject(annotation), atom("NM"));
  int32_t length = 0;
  const char* bytes = name ? Mox::stringValue(name, &length) : "";
  return std::string(bytes, size_t(length));
}

PDAnnot named(PDPage page, const std::string& name) {
  return PDModel::annotationOfName(page, name.data(), int32_t(name.size()));
}

}  // namespace

TEST(Annotations, aFileOfNonsenseIsReadAsFarAsItMakesSenseAndStaysAsItWas) {
  PdfText text;
  text.add("<< /Type /Catalog /Pages 2 0 R >>");
  // The corners are the wrong way round and the rotation is negative; below they are read as 0 0
  // 100 700 and 270.
  text.add("<< /Type /Pages /Kids [3 0 R 4 0 R 5 0 R] /Count 3 /MediaBox [100 700 0 0] /Rotate -90 >>");
  text.add(
      "<< /Type /Page /Parent 2 0 R /Annots [null 42 99 0 R (text) [1] 6 0 R 7 0 R 6 0 R 8 0 R 9 0 R"
      " << /Subtype /Link >> << /NotAn /Annotation >> 10 0 R] >>");
  text.add("<< /Type /Page /Parent 2 0 R /Annots /Wrong /Rotate 45 /CropBox [10 10 10 10] >>");
  text.add("<< /Type /Page /Parent 2 0 R /Annots [11 0 R] /CropBox [50 50 500 500] >>");
  text.add("<< /Subtype /Text /NM (a) /IRT 7 0 R /P 5 0 R /Popup 6 0 R /Rect [1 2 3] >>");  // 6
  text.add("<< /Subtype /Text /NM (b) /IRT 8 0 R /Rect [30 40 10 20] /F /None >>");         // 7
  text.add("<< /Subtype /Text /NM (a) /IRT 6 0 R >>");                                      // 8
  text.add("<< /Subtype /Text /NM (self) /IRT 9 0 R /Popup 10 0 R >>");                     // 9
  text.add("<< /Subtype /Popup /Parent 10 0 R /Open (yes) >>");                             // 10
  text.add("<< /Subtype /Text /NM (c) /IRT 6 0 R /P 3 0 R >>");                             // 11
  const TextDocument document(text, 1);

  const TestPage first(document, 0), second(document, 1), third(document, 2);
  // The second "6 0 R" does not count, so object 8 has index 2 and object 9 index 3.
  EXPECT_EQ(PDModel::countAnnotations(first), 6);
  EXPECT_EQ(PDModel::countAnnotations(second), 0);
  const PDAnnot a = PDModel::annotationAt(first, 0), b = PDModel::annotationAt(first, 1);
  const PDAnnot otherA = PDModel::annotationAt(first, 2), self = PDModel::annotationAt(first, 3);
  EXPECT_EQ(nameOf(b), "b");
  // Objects 6 and 8 are both called "a"; the first in the list answers.
  EXPECT_EQ(named(first, "a"), a);
  for (int32_t index = 0; index < 6; ++index)
    EXPECT_TRUE(PDModel::isAnnotationValid(PDModel::annotationAt(first, index))) << index;
  // The list that holds an annotation decides, not its /P: this one names the third page there,
  // and the one on the third page names the first.
  EXPECT_EQ(PDModel::annotationPageNumber(a), 0);
  EXPECT_EQ(PDModel::annotationPageNumber(PDModel::annotationAt(third, 0)), 2);

  // The circle a - b - a is open at its first member; nothing answers itself or another page.
  EXPECT_EQ(CoreTool::repliedTo(first, a), PDAnnot());
  // Object 6 answers 7, 7 answers 8 and 8 answers 6. With the first link cut, a is the root, the
  // other "a" answers it and b answers that one.
  EXPECT_EQ(CoreTool::repliedTo(first, otherA), a);
  EXPECT_EQ(CoreTool::threadRoot(first, b), a);
  EXPECT_EQ(CoreTool::repliedTo(first, self), PDAnnot());
  EXPECT_EQ(CoreTool::repliedTo(third, PDModel::annotationAt(third, 0)), PDAnnot());
  int32_t index = 0, count = 0;
  EXPECT_TRUE(CoreTool::placeInThread(first, b, &index, &count));
  // The thread runs a, the other "a", b, which puts b at index 2 of 3.
  EXPECT_EQ(index, 2);
  EXPECT_EQ(count, 3);

  HSFixedRect rect;
  PDModel::annotationRect(a, &rect);
  // Three numbers make no rectangle, so it is all zeros.
  EXPECT_EQ(rect, HSFixedRect());
  PDModel::annotationRect(b, &rect);
  // The fields are left, top, right and bottom, and the corners of [30 40 10 20] are put in order.
  EXPECT_EQ(rect, (HSFixedRect{10 * kFixedOne, 40 * kFixedOne, 30 * kFixedOne, 20 * kFixedOne}));
  EXPECT_EQ(PDModel::annotationFlags(b), 0u);
  // Its popup has a string for /Open, which does not count as true.
  EXPECT_FALSE(PDModel::isPopupOpen(self));

  const HSFixedRect media{0, 700 * kFixedOne, 100 * kFixedOne, 0};
  PDModel::pageCropBox(second, &rect);
  // The crop box has no area, so the media box is used.
  EXPECT_EQ(rect, media);
  PDModel::pageCropBox(third, &rect);
  // The crop box is cut to the media box: 500 becomes 100 on the right, while the top stays at 500
  // because the page is 700 high.
  EXPECT_EQ(rect, (HSFixedRect{50 * kFixedOne, 500 * kFixedOne, 100 * kFixedOne, 50 * kFixedOne}));
  EXPECT_EQ(PDModel::pageRotation(first), 270);
  // 45 is no multiple of 90 and counts as no rotation.
  EXPECT_EQ(PDModel::pageRotation(second), 0);

  // Reading around the nonsense must not repair it, or a file that was only looked at would ask to
  // be saved.
  EXPECT_EQ(PDModel::documentFlags(document) & kDocNeedsSave, 0u);
  EXPECT_TRUE(viewer::documentOf(document).store().changedObjects().empty());
  EXPECT_FALSE(viewer::documentOf(document).store().everythingMayDiffer());
}

TEST(Annotations, noValueWhateverMakesAQuestionFail) {
  const NewDocument document;
  const TestPage page(document, 0);
  PDAnnot gone;
  {
    const NewDocument other;
    const TestPage otherPage(other, 0);
    // The handle is kept beyond this block, at whose end the document closes.
    gone = PDModel::addNewAnnotation(otherPage, PDModel::kAtEnd, atom("Text"), &kRect);
  }
  const PDAnnot notOne = PDModel::annotationFromObject(PDModel::pageObject(page));
  // Besides the empty handle and the one of the closed document there are the dictionary of a
  // page, an invented pair, and a number far out of range with a generation that did exist.
  for (PDAnnot value : {PDAnnot(), gone, notOne, PDAnnot{7, 7}, PDAnnot{0xFFFFFFFF, gone.generation}}) {
    HSFixedRect rect;
    EXPECT_FALSE(PDModel::isAnnotationValid(value));
    EXPECT_EQ(PDModel::annotationPageNumber(value), -1);
    EXPECT_EQ(PDModel::annotationIndex(page, value), -1);
    EXPECT_EQ(PDModel::annotationFlags(value), 0u);
    // Only has to return; what it writes is not compared.
    PDModel::annotationRect(value, &rect);
    EXPECT_FALSE(PDModel::isPopupOpen(value));
    EXPECT_EQ(CoreTool::replyCount(page, value), 0);
    EXPECT_EQ(CoreTool::threadRoot(page, value), value);
    EXPECT_FALSE(PDModel::isAnnotationValid(CoreTool::nextOfGroup(page, value)));
  }
}

TEST(Annotations, namesFollowHoweverTheyAreWritten) {
  const NewDocument document;
  const TestPage page(document, 0);
  const PDAnnot one = PDModel::addNewAnnotation(page, PDModel::kAtEnd, atom("Text"), &kRect);
  const PDAnnot two = PDModel::addNewAnnotation(page, 0, atom("Text"), &kRect);
  EXPECT_FALSE(named(page, "x"));

  PDModel::setAnnotationName(page, one, "x", 1);
  EXPECT_EQ(named(page, "x"), one);
  const MoxObj dictionary = PDModel::annotationObject(two);
  // Goes past setAnnotationName, so the search by name has to notice changes in the dictionary
  // itself.
  Mox::putEntry(dictionary, atom("NM"), Mox::newString(PDModel::objectStore(document), false, "x", 1));
  EXPECT_EQ(named(page, "x"), two) << "the first in the list answers";
  Mox::removeEntry(dictionary, atom("NM"));
  EXPECT_EQ(named(page, "x"), one);
  // Takes the annotation off the page but does not end it: the same handle is added to another
  // page below and keeps its name.
  PDModel::removeAnnotation(page, PDModel::annotationIndex(page, one));
  EXPECT_FALSE(named(page, "x"));

  const TestPage other(document, 1);
  PDModel::addAnnotation(other, PDModel::kAtEnd, one);
  EXPECT_EQ(named(other, "x"), one);
  EXPECT_EQ(PDModel::annotationPageNumber(one), 1);

  // Straight into the list of a page.
  Mox::insertElement(Mox::entryValue(PDModel::pageObject(page), atom("Annots")), 0, PDModel::annotationObject(one));
  // The annotation is now in the lists of two pages, and this page must find it by index and by
  // name as well.
  EXPECT_EQ(PDModel::annotationAt(page, 0), one);
  EXPECT_EQ(named(page, "x"), one);
}

// One that is changed in its place, and one that has holes meanwhile.
class AnnotationList : public testing::TestWithParam<int> {};
INSTANTIATE_TEST_SUITE_P(Lengths, AnnotationList, testing::Values(60, 3000));

TEST_P(AnnotationList, agreesWithItsFileThroughAnyOrderOfChanges) {
  const NewDocument document;
  const TestPage page(document, 0);
  std::vector<PDAnnot> expected;
  // A fixed seed gives the same changes on every run, so a failure can be repeated.
  std::mt19937 random(5);
  for (int i = 0; i < GetParam(); ++i)
    expected.push_back(PDModel::addNewAnnotation(page, PDModel::kAtEnd, atom("Text"), &kRect));
  // One step in fifty inserts, the others remove. From 60 this leaves 60 + 1 - 49 = 12, from 3000
  // it leaves 3000 + 50 - 2450 = 600, so the list never runs empty and the remainders below are
  // defined.
  for (int i = 0; i < GetParam() * 5 / 6; ++i) {
    const auto index = int32_t(random() % expected.size());
    if (i % 50 == 0) {
      expected.insert(expected.begin() + index, PDModel::addNewAnnotation(page, index, atom("Text"), &kRect));
    } else {
      PDModel::removeAnnotation(page, index);
      expected.erase(expected.begin() + index);
    }
    ASSERT_EQ(PDModel::countAnnotations(page), int32_t(expected.size()));
    const size_t probe = random() % expected.size();
    ASSERT_EQ(PDModel::annotationAt(page, int32_t(probe)), expected[probe]);
    ASSERT_EQ(PDModel::annotationIndex(page, expected[probe]), int32_t(probe));
  }
  for (int i = 0; i < 3000; ++i) {  // one before the other, each with its pop-up, as an undo brings them back
    const int32_t index = 5 + i % 2;
    expected.insert(expected.begin() + index, PDModel::addNewAnnotation(page, index, atom("Text"), &kRect));
    // The last annotation is moved by each insertion before it, so an index remembered from
    // earlier would be wrong here.
    ASSERT_EQ(PDModel::annotationIndex(page, expected.back()), int32_t(expected.size()) - 1);
  }
  // Tells the observers what a save would tell them. After that the array in the page's dictionary
  // has to agree with the list.
  for (viewer::DocumentObserver* observer : viewer::documentObservers())
    observer->documentWillBeSaved(viewer::documentOf(document), {});
  const MoxObj array = Mox::entryValue(PDModel::pageObject(page), atom("Annots"));
  // An equal length shows that no gaps are left in the array; the loop then compares each object
  // and its place.
  ASSERT_EQ(Mox::arrayLength(array), int32_t(expected.size()));
  for (size_t i = 0; i < expected.size(); ++i)
    ASSERT_EQ(Mox::elementValue(array, int32_t(i)), PDModel::annotationObject(expected[i]));
}
