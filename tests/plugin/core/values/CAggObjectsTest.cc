// Values that are PDF objects, or become some.
#include <gtest/gtest.h>

#include "host/api/Mox.h"
#include "host/api/PDModel.h"
#include "host/core/IdleCalls.h"
#include "plugin/core/CLazyAtom.h"
#include "plugin/core/HostExceptions.h"
#include "plugin/core/files/CHSPathName.h"
#include "plugin/core/values/CAgg.h"

namespace {

// Gives each test a new document with one page of 200 by 200. A test may close the document early
// to see what outlives it.
class CAggObjects : public testing::Test {
 protected:
  CAggObjects() {
    const HSFixedRect box{0, 200 * kFixedOne, 200 * kFixedOne, 0};
    // The released reference is just the one newPage returned; the page stays in the document, at
    // index 0.
    PDModel::releasePage(PDModel::newPage(document_, -1, &box));
  }
  ~CAggObjects() override { close(); }

  void close() {
    if (document_) PDModel::closeDocument(document_);
    // Clearing the handle keeps the destructor from closing the document a second time. objects_
    // is not cleared and must not be used afterwards.
    document_ = PDDoc();
  }

  PDDoc document_ = PDModel::newDocument();
  // Members are initialized in the order of declaration, so this has to stay below document_.
  MoxDoc objects_ = PDModel::objectStore(document_);
};

}  // namespace

TEST_F(CAggObjects, AreReadAsPlainValues) {
  // Reals from a PDF are rounded with halves going up, so 2.5 gives 3 and -2.5 gives -2. A PDF
  // string that spells "true" does not count as a boolean, and a null object reads as 0.
  const struct {
    int line;
    MoxObj object;
    CAgg expected;
  } cases[] = {
      {__LINE__, Mox::newReal(objects_, false, 2.5f), 3},
      {__LINE__, Mox::newReal(objects_, false, -2.5f), -2},
      {__LINE__, Mox::newReal(objects_, false, 2.5f), 2.5},
      {__LINE__, Mox::newInteger(objects_, false, 7), 7.0},
      {__LINE__, Mox::newInteger(objects_, false, 7), "7"},
      {__LINE__, Mox::newString(objects_, false, "true", 4), false},
      {__LINE__, Mox::newString(objects_, false, "\xFE\xFF\x04\x16", 4), "Ж"},
      {__LINE__, Mox::newName(objects_, false, Square_K), Square_K},
      {__LINE__, Mox::newName(objects_, false, Square_K), CAgg::Vector()},
      {__LINE__, Mox::newName(objects_, false, Core::atomFromText("Жук")), "Жук"},
      {__LINE__, Mox::newName(objects_, false, Core::atomFromText("Жук")), CHSText("Жук")},
      {__LINE__, MoxObj(), 0},
  };
  for (const auto& [line, object, expected] : cases) {
    CAgg value = object;
    value.convert(expected.getType());
    EXPECT_EQ(value, expected) << "in line " << line;
  }
}

TEST_F(CAggObjects, TakeAWholeTree) {
  const CAgg tree = CAgg::HSAtomMap{
      {Rect_K, HSFixedRect{.left = 0, .top = 50 * kFixedOne, .right = 100 * kFixedOne, .bottom = 0}},
      {Subtype_K, Square_K},
      {Contents_K, "Жук"},
      {Vertices_K, CAgg::Vector{1, CAgg::Map{{"Open", true}}, 0.5}},
  };
  const MoxObj object = tree.toMoxObj(objects_);
  // Dictionaries become indirect objects and the array stays direct, even though the dictionary
  // inside it is indirect again.
  EXPECT_TRUE(Mox::isIndirect(object));
  const MoxObj vertices = Mox::entryValue(object, Vertices_K);
  EXPECT_FALSE(Mox::isIndirect(vertices));
  EXPECT_TRUE(Mox::isIndirect(Mox::elementValue(vertices, 1)));

  CAgg read = object;
  // Both sides are converted to a rectangle, because the object read back is not of the kind that
  // was stored.
  EXPECT_EQ(read[Rect_K].toFixedRect(), tree[Rect_K].toFixedRect());
  EXPECT_EQ(read[Subtype_K].toHSAtom(), Square_K);
  EXPECT_EQ(read[Contents_K].toEStr(), "Жук");
  EXPECT_EQ(read[Vertices_K][1][Open_K].toHSBool(), true);
  EXPECT_EQ(read[Vertices_K].toVector().size(), 3u);

  EXPECT_EQ(CAgg(5).toMoxObj(), MoxObj());  // there is no document for it
}

TEST_F(CAggObjects, AnEntryThatFailsLeavesTheOthers) {
  const MoxDoc closed = Mox::newObjectDocument();
  const CAgg lost = Mox::newInteger(closed, true, 2);
  // From here on lost refers to an object whose document is gone, so storing it fails; entry b is
  // left out, and a and c remain.
  Mox::closeObjectDocument(closed);
  CAgg dictionary = CAgg(CAgg::Map{{"a", 1}, {"b", lost}, {"c", 3}}).toMoxObj(objects_);
  EXPECT_EQ(dictionary.toMap().size(), 2u);
  EXPECT_EQ(dictionary["c"].toHSInt32(), 3);
}

TEST_F(CAggObjects, WhatLiesTooDeepIsLeftOut) {
  CAgg tree;
  CAgg* leaf = &tree;
  // Indexing the empty leaf turns it into a vector with one element, and leaf moves on to that
  // element. So the tree gets one level deeper per round.
  for (int level = 0; level < 100'000; level++) leaf = &(*leaf)[0];
  int depth = 0;
  // Follows element 0 down until something is no array. Levels 0 to kDeepest are written, which
  // makes kDeepest + 1 arrays.
  for (MoxObj array = tree.toMoxObj(objects_); Mox::objectType(array) == kMoxArray; depth++) {
    array = Mox::elementValue(array, 0);
  }
  EXPECT_EQ(depth, CAgg::kDeepest + 1);
}

TEST_F(CAggObjects, AreCopiedOnlyIntoOtherDocuments) {
  const PDDoc otherDocument = PDModel::newDocument();
  const MoxDoc other = PDModel::objectStore(otherDocument);
  const CAgg value = Mox::newDictionary(objects_, true, 0);
  // Within its own document the object itself comes back, not a copy.
  EXPECT_EQ(value.toMoxObj(objects_), value.toMoxObj());
  EXPECT_EQ(Mox::documentOfObject(value.toMoxObj(other)), other);
  EXPECT_EQ(Mox::documentOfObject(value.toCMoxObjShadow(other).getMoxObj()), other);
  // The fixture closes just its own document, so this one has to be closed here.
  PDModel::closeDocument(otherDocument);
}

TEST_F(CAggObjects, AnAnnotationKnowsItsPageAndDocument) {
  CAgg page = PDPage(PDModel::acquirePage(document_, 0));
  PDModel::releasePage(page.toPDPage());  // the value has a reference of its own
  const HSFixedRect rect{0, 10 * kFixedOne, 10 * kFixedOne, 0};
  const CAgg annotation = PDModel::addNewAnnotation(page.toPDPage(), PDModel::kAtEnd, Square_K, &rect);

  CAgg pageOfAnnotation = annotation;
  // Called for its effect: the value itself becomes the page, so that the next line compares two
  // pages.
  pageOfAnnotation.toPDPage();
  EXPECT_EQ(pageOfAnnotation, page);
  // As a number a page is its index, counted from 0; no page gives -1.
  EXPECT_EQ(pageOfAnnotation.toHSInt32(), 0);
  EXPECT_EQ(annotation.toPDDoc(), document_);
  EXPECT_EQ(annotation.toMoxDoc(), objects_);

  CAgg nothing = PDAnnot();
  EXPECT_FALSE(nothing.toPDPage());
  EXPECT_EQ(nothing.toHSInt32(), -1);
}

TEST_F(CAggObjects, AreKeptBeyondTheirDocument) {
  const MoxObj dictionary = CAgg(CAgg::HSAtomMap{{Contents_K, CAgg::Vector{"a"}}}).toMoxObj(objects_);
  CAgg tree = CAgg::Map{{"deep", CAgg::Vector{dictionary, 1}}, {"number", 5}};
  // Replaces PDF objects at any depth of the tree with shadows, which can outlive the document,
  // and leaves plain values as they are.
  tree.makeIndependent();
  EXPECT_EQ(tree["deep"][0].getType(), CAgg::kCMoxObjShadow);
  EXPECT_EQ(tree["number"], 5);

  const CMoxObjShadow same = dictionary;
  // This shadow is for a part of the object the other one holds, so both have to survive the
  // closing.
  const CMoxObjShadow part = Mox::entryValue(dictionary, Contents_K);
  EXPECT_EQ(same.getMoxObj(), dictionary);

  CHSPathName file;
  ASSERT_TRUE(file.makeTemp());
  PDSaveParameters parameters{.flags = kSaveFull, .newPath = file.get(), .fileSystem = file.getFileSystem()};
  PDModel::saveDocumentWithParameters(document_, &parameters);
  // Saving in full to a new file must not detach the shadow from its object while the document is
  // open.
  EXPECT_EQ(same.getMoxObj(), dictionary);
  close();
  file.rmFile();
  // Idle work closes the temporary document when nobody needs it; the shadows' copies must survive
  // that.
  viewer::runIdleWork();
  // Two shadows made independently for one object must also agree on one copy after the closing.
  EXPECT_EQ(same.getMoxObj(), tree["deep"][0].toCMoxObjShadow().getMoxObj());
  EXPECT_EQ(tree["deep"][0][Contents_K][0].toEStr(), "a");
  EXPECT_EQ(CAgg(part)[0].toEStr(), "a");
}

TEST_F(CAggObjects, AShadowThatCannotBeCopiedEndsWithItsDocument) {
  const CMoxObjShadow shadow = Mox::newDictionary(objects_, true, 0);
  // The host's own copy procedure is kept, to be put back right after close. Otherwise later tests
  // would get the failing one too.
  const HostProcedure copyObject = gMoxHFT->entry(Mox::copyObject.selector);
  gMoxHFT->provide<Mox::copyObject, [](MoxObj, MoxDoc, bool) -> MoxObj { raiseHostError(kErrorNoMemory); }>();
  // Closing is when the shadow tries to save its object by copying it. The copy fails, so the
  // shadow must end up null rather than keep a dead object.
  close();
  gMoxHFT->setEntry(Mox::copyObject.selector, copyObject);
  EXPECT_EQ(shadow.getMoxObj(), MoxObj());
}

TEST_F(CAggObjects, TheTemporaryDocumentClosesWhenIdle) {
  const MoxDoc temporary = CMoxObjShadow::acquireTempMoxDoc();
  const MoxObj object = Mox::newDictionary(temporary, true, 0);
  // Giving the document back doesn't close it at once, so the object can still be used until the
  // next idle work.
  CMoxObjShadow::releaseTempMoxDoc();
  EXPECT_EQ(Mox::objectType(object), kMoxDictionary);
  viewer::runIdleWork();
  // guarded returns false when the call raises a host error, as it must for an object of a closed
  // document.
  EXPECT_FALSE(guarded([&] { Mox::objectType(object); }));
  EXPECT_EQ(CMoxObjShadow().getMoxObj(), MoxObj());
}
