/*
 * Exercises the object layer that hands out handles for PDF objects: identity and lifetime of
 * handles, sharing and copying of values, number limits, arrays, strings, streams, and saving to a
 * file. Most tests work in a Store, an object document of their own, and compare the written
 * syntax of an object with the expected text. Calls that must fail are wrapped in raises, which
 * turns an error into a result that can be tested.
 */
#include <gtest/gtest.h>

#include <cstring>
#include <functional>
#include <string>
#include <vector>

#include "host/api/HavrSupport.h"
#include "host/api/MoxNumbers.h"
#include "host/api/MoxWrites.h"
#include "host/api/PDModel.h"
#include "host/core/Errors.h"
#include "host/core/HostStart.h"
#include "host/core/files/Files.h"
#include "host/core/files/Streams.h"
#include "host/pdf/objects/ObjectStore.h"
#include "tests/support/TextDocument.h"

namespace {

using viewer::atom;

// An object document that closes by itself.
class Store {
 public:
  Store() : document_(Mox::newObjectDocument()) {}
  // Closing makes the document's handles invalid, so a handle must not be used beyond the block of
  // its Store. A copied Store would close the same document twice.
  ~Store() { Mox::closeObjectDocument(document_); }
  operator MoxDoc() const { return document_; }

 private:
  MoxDoc document_;
};

// shielded catches what the work raises and reports false, so a failing call does not end the
// test.
bool raises(const std::function<void()>& work) { return !viewer::shielded(work); }

MoxObj dictionary(MoxDoc document, bool indirect = false) { return Mox::newDictionary(document, indirect, 0); }
void put(MoxObj container, const char* key, MoxObj value) { Mox::putEntry(container, atom(key), value); }
MoxObj get(MoxObj container, const char* key) { return Mox::entryValue(container, atom(key)); }
MoxObj integer(MoxDoc document, int32_t value) { return Mox::newInteger(document, false, value); }
std::string syntax(MoxObj object) { return viewer::objectOf(object).unparseResolved(); }

// The mode chooses between the bytes as stored and the decoded data. The closer closes the stream
// after the whole of it has been read.
std::string dataOf(MoxObj stream, int32_t mode) {
  const HSStream data = Mox::openStream(stream, mode);
  const viewer::StreamCloser closer(data);
  return viewer::readToEnd(data);
}

// The source is closed on return, so the new stream must have taken over its content by then.
MoxObj streamOf(MoxDoc document, const std::string& data, MoxObj attributes = {}) {
  const HSStream source = HavrSupport::openMemoryReadStream(data.data(), int64_t(data.size()));
  const viewer::StreamCloser closer(source);
  return Mox::newStream(document, true, source, -1, true, attributes, {}, -1);
}

// Handles are compared directly, so two lookups of one value must give equal handles, while two
// values with equal content must not.
TEST(Objects, theSameObjectAlwaysHasTheSameHandle) {
  const Store store;
  const MoxObj owner = dictionary(store, true);
  put(owner, "Sub", dictionary(store));
  put(owner, "Self", owner);
  put(owner, "One", integer(store, 1));
  put(owner, "Twin", dictionary(store));

  EXPECT_EQ(get(owner, "Self"), owner);
  EXPECT_EQ(get(owner, "Sub"), get(owner, "Sub"));
  EXPECT_NE(get(owner, "Sub"), get(owner, "Twin"));  // equal, but not the same
  EXPECT_EQ(get(owner, "Missing"), MoxObj());

  viewer::ObjectStore& objects = viewer::ObjectStore::of(MoxDoc(store));
  const MoxObj last = dictionary(store);
  // Each round visits four entries. If every visit made a new handle, the index would grow by
  // thousands instead of the few allowed below.
  for (int i = 0; i < 1000; ++i)
    Mox::enumerateEntries(
        owner, [](MoxObj, MoxObj, void*) { return true; }, nullptr);
  EXPECT_LE(dictionary(store).index - last.index, 5u) << "reading must not make new handles";
  EXPECT_TRUE(objects.isModified());
}

// Replaced values are recycled late and not in all cases. An annotation's old Rect array stays
// readable for a while and is given up after many more replacements, while its old BS dictionary
// and the other dictionary's old ID array keep their content.
TEST(Objects, whatAnAnnotationHeldIsGivenBackUnlessSomebodyMayStillWantIt) {
  const Store store;
  const auto numbers = [&](int first) {
    const MoxObj array = Mox::newArray(store, false, 2);
    for (int i = 0; i < 2; ++i) Mox::putElement(array, i, integer(store, first + i));
    return array;
  };
  const MoxObj annotation = dictionary(store, true), other = dictionary(store, true);
  const MoxObj first = numbers(0), border = dictionary(store), identifiers = numbers(1);
  put(annotation, "Rect", first);
  put(annotation, "BS", border);
  put(other, "ID", identifiers);
  put(annotation, "BS", dictionary(store));
  put(other, "ID", numbers(7));
  put(annotation, "Rect", numbers(2));
  EXPECT_EQ(syntax(first), "[ 0 1 ]") << "who has just replaced it may look at it";

  // The last round writes 100 + 29999, which gives the 30099 and 30100 expected below.
  for (int i = 0; i < 30'000; ++i) put(annotation, "Rect", numbers(100 + i));
  // Using the recycled handle raises; it must not quietly show the numbers of a newer array.
  EXPECT_TRUE(raises([&] { syntax(first); }));
  EXPECT_EQ(syntax(border), "<< >>");
  EXPECT_EQ(syntax(get(other, "ID")), "[ 7 8 ]");
  EXPECT_EQ(Mox::integerValue(Mox::elementValue(identifiers, 0)), 1);
  EXPECT_EQ(syntax(get(annotation, "Rect")), "[ 30099 30100 ]");
}

TEST(Objects, numbersAreSharedButNeverMixedUp) {
  const PDDoc document = PDModel::newDocument();
  const MoxDoc store = PDModel::objectStore(document);
  const MoxObj annotation = dictionary(store, true), kept = dictionary(store, true);
  // Four different values in each array, so that swapped or mixed-up numbers show. The 1 is the
  // smallest fixed-point step, 1/65536, and must survive as well.
  const auto put = [](MoxObj container, HSFixed first) {
    const HSFixed numbers[] = {first, -first, 1, first / 3};
    Mox::putNumbers(container, atom("Rect"), numbers, 4);
  };
  const auto isThere = [](MoxObj container, HSFixed first) {
    HSFixed numbers[4] = {};
    return Mox::readNumbers(get(container, "Rect"), numbers, 4) == 4 && numbers[0] == first && numbers[1] == -first &&
           numbers[2] == 1 && numbers[3] == first / 3;
  };
  put(kept, 12345);
  // Steps of 4321 up to 90,000,000 give 20,829 different arrays, each read back right after it was
  // written.
  for (HSFixed first = 0; first < 90'000'000; first += 4321) {  // more than are remembered
    put(annotation, first);
    ASSERT_TRUE(isThere(annotation, first)) << first;
  }
  EXPECT_TRUE(isThere(kept, 12345)) << "what nobody asks for any more is still where it was put";
  PDModel::closeDocument(document);
}

// The same three numbers are written to four places, which may share their storage until somebody
// writes. A change through a handle must then reach its own entry and none of the other three.
TEST(Objects, whoeverWritesIntoAnArrayChangesOneEntryOnly) {
  const PDDoc document = PDModel::newDocument();
  const MoxDoc store = PDModel::objectStore(document);
  const MoxObj comment = dictionary(store, true), twin = dictionary(store, true);
  const HSFixed red[] = {kFixedOne, 0, 0};
  for (const MoxObj container : {comment, twin})
    for (const char* key : {"C", "IC"}) Mox::putNumbers(container, atom(key), red, 3);

  const MoxObj color = get(comment, "C");
  Mox::putElement(color, 1, integer(store, 1));
  std::vector<MoxObj> listed;
  // Handles found by enumerating must be as good for writing as looked-up ones. The comma lets the
  // lambda return true after push_back, which returns nothing.
  Mox::enumerateEntries(
      twin,
      [](MoxObj, MoxObj value, void* all) { return static_cast<std::vector<MoxObj>*>(all)->push_back(value), true; },
      &listed);
  ASSERT_EQ(listed.size(), 2u);
  // Entries come in the order C, IC, so this is IC, and its third number becomes 1.
  Mox::putElement(listed[1], 2, integer(store, 1));
  EXPECT_EQ(syntax(comment), "<< /C [ 1 1 0 ] /IC [ 1 0 0 ] >>");
  EXPECT_EQ(syntax(twin), "<< /C [ 1 0 0 ] /IC [ 1 0 1 ] >>");

  // The write did not swap the array for another object, so the handle taken before it is still
  // the one in the entry.
  EXPECT_EQ(get(comment, "C"), color);
  Mox::putNumbers(comment, atom("IC"), red, 3);
  EXPECT_EQ(syntax(comment), "<< /C [ 1 1 0 ] /IC [ 1 0 0 ] >>");
  PDModel::closeDocument(document);
}

TEST(Objects, handlesOfClosedDocumentsRaiseAndStayOrdered) {
  MoxObj stale, alsoStale;
  {
    const Store store;
    stale = dictionary(store, true);
    alsoStale = integer(store, 5);
  }
  // Opened after the first store was closed, so it might take over its place; the old handles must
  // not pass for objects of this one.
  const Store next;
  const MoxObj live = dictionary(next);
  EXPECT_TRUE(raises([&] { Mox::objectType(stale); }));
  EXPECT_TRUE(raises([&] { Mox::integerValue(alsoStale); }));
  // A stale handle is refused as a value too, not just as the object being read.
  EXPECT_TRUE(raises([&] { put(live, "Key", stale); }));
}

TEST(Objects, destroyedObjectsAreGone) {
  const Store store;
  const MoxObj owner = dictionary(store, true), indirect = dictionary(store, true), placed = dictionary(store);
  put(owner, "Indirect", indirect);
  put(owner, "Placed", placed);
  const MoxObj loose = dictionary(store);
  // Four outcomes: the indirect object turns into null, the placed one stays, the loose one
  // becomes invalid, and an empty handle is accepted without effect.
  for (const MoxObj object : {indirect, placed, loose, MoxObj()}) Mox::destroyObject(object);
  EXPECT_EQ(Mox::objectType(indirect), kMoxNull);
  // The entry still refers to the destroyed object, and a reference to null reads as a missing
  // entry.
  EXPECT_EQ(get(owner, "Indirect"), MoxObj());
  EXPECT_EQ(get(owner, "Placed"), placed);  // it is part of something
  EXPECT_TRUE(raises([&] { Mox::entryCount(loose); }));
}

TEST(Objects, directValuesHaveOnePlace) {
  const Store store;
  const MoxObj first = dictionary(store, true), second = dictionary(store, true), value = dictionary(store);

  put(first, "Value", value);
  put(value, "N", integer(store, 1));  // the value itself went into the dictionary
  put(second, "Value", value);         // it has a place: this one gets a copy
  put(value, "N", integer(store, 2));
  EXPECT_EQ(syntax(first), "<< /Value << /N 2 >> >>");
  EXPECT_EQ(syntax(second), "<< /Value << /N 1 >> >>");

  Mox::removeEntry(first, atom("Value"));  // taken out, it moves
  // The value has no place after its removal, so it goes in itself and replaces the earlier copy;
  // the handle is the same, which a copy's would not be.
  put(second, "Value", value);
  EXPECT_EQ(get(second, "Value"), value);

  // It already has a place, so a copy of its present state, with N as 2, goes inside. A loop of
  // direct values could never be written out.
  put(value, "Inner", value);  // no value holds itself
  EXPECT_EQ(syntax(second), "<< /Value << /Inner << /N 2 >> /N 2 >> >>");

  const Store other;
  // The value belongs to the first document and cannot be placed in another one.
  EXPECT_TRUE(raises([&] { put(dictionary(other), "Value", value); }));
}

TEST(Objects, numbersSaturateAndWrongTypesRaise) {
  const Store store;
  // The text is put into the dictionary below the handle layer, so numbers arrive as they would be
  // written in a file.
  const auto parsed = [&](const char* text) {
    const MoxObj holder = dictionary(store, true);
    viewer::objectOf(holder).replaceKey("/V", QPDFObjectHandle::parse(text));
    return get(holder, "V");
  };
  // Fixed numbers have 16 bits behind the point: 0.5 is 0x8000, and anything from 32768 up is cut
  // to INT32_MAX, as 100000 shows. What is too small to show becomes 0.
  const struct {
    const char* text;
    HSFixed fixed;
  } numbers[] = {{"1", 0x10000},
                 {"-0.5", -0x8000},
                 {"+.25", 0x4000},
                 {"100000", INT32_MAX},
                 {"-99999999999", INT32_MIN},
                 {"1234567890123", INT32_MAX},
                 {"0.00000000001", 0},
                 {"3.", 0x30000}};
  for (const auto& [text, fixed] : numbers) EXPECT_EQ(Mox::fixedValue(parsed(text)), fixed) << text;
  EXPECT_EQ(Mox::integerValue(parsed("99999999999")), INT32_MAX);
  // Each value must come back exactly, down to a single step of 1/65536 and out to both ends of
  // the range.
  for (const HSFixed value : {1, -1, 0x12345, 0x7FFFFFFF, INT32_MIN, 6554})
    EXPECT_EQ(Mox::fixedValue(Mox::newFixed(store, false, value)), value);
  // Compared for equality, so very small and very large reals must keep enough digits.
  for (const float value : {0.1f, 1e-20f, -3.25e30f})
    EXPECT_EQ(Mox::realValue(Mox::newReal(store, false, value)), value);

  for (const char* text : {"(text)", "/Name", "[1]", "<< >>", "true"}) {
    EXPECT_TRUE(raises([&] { Mox::integerValue(parsed(text)); })) << text;
    EXPECT_TRUE(raises([&] { Mox::fixedValue(parsed(text)); })) << text;
  }
  // A fraction is no integer: it raises and is not rounded.
  EXPECT_TRUE(raises([&] { Mox::integerValue(parsed("1.5")); }));
  EXPECT_TRUE(raises([&] { Mox::nameValue(parsed("(Name)")); }));
  EXPECT_TRUE(raises([&] { put(parsed("[1]"), "Key", {}); }));
  EXPECT_TRUE(raises([&] { Mox::arrayLength(parsed("<< >>")); }));
}

TEST(Objects, arraysGrowAndShrink) {
  const Store store;
  const MoxObj array = Mox::newArray(store, true, 0);
  // Writing past the end fills the gap with null, so the array is now null, null, 2. Index 0 is
  // set next, and the insertion of 7 moves the remaining null to index 2.
  Mox::putElement(array, 2, integer(store, 2));  // the last one first, as quadrilaterals are written
  Mox::putElement(array, 0, integer(store, 0));
  Mox::insertElement(array, 1, integer(store, 7));
  Mox::putElement(array, kMoxArrayEnd, integer(store, 9));
  EXPECT_EQ(syntax(array), "[ 0 7 null 2 9 ]");
  Mox::removeElement(array, 2);
  EXPECT_EQ(Mox::arrayLength(array), 4);
  // Four elements are left, so index 4 is the first one outside.
  EXPECT_TRUE(raises([&] { Mox::elementValue(array, 4); }));
  // Filling the gap up to this index would take some two billion nulls, so the call raises.
  EXPECT_TRUE(raises([&] { Mox::putElement(array, 0x7FFFFFFE, {}); }));
}

TEST(Objects, textsLastAsLongAsTheirObject) {
  const Store store;
  int32_t length = 0;
  const MoxObj object = Mox::newString(store, false, "a\0b", 3);
  const char* const text = Mox::stringValue(object, &length);
  // Many other strings are read in between, enough to expose a buffer that is shared or reused.
  // This also leaves 5 in length, so the 3 checked below comes from the last call.
  for (int i = 0; i < 5000; ++i) Mox::stringValue(Mox::newString(store, false, "other", 5), &length);
  // Four bytes are compared: the three of the string and the zero that follows it.
  EXPECT_EQ(std::memcmp(text, "a\0b", 4), 0);
  EXPECT_EQ(Mox::stringValue(object, &length), text);
  EXPECT_EQ(length, 3);
}

// Data is given plain and stored encoded by whatever Filter the attributes name, singly or as a
// list. Decoding must return the input for each of them.
TEST(Objects, streamsAreEncodedAsTheirAttributesSay) {
  const std::string data(1000, 'x');
  const Store store;
  for (const char* filter : {"/FlateDecode", "[/ASCIIHexDecode /FlateDecode]", "/RunLengthDecode", "null"}) {
    const MoxObj attributes = dictionary(store);
    put(attributes, "BBox", Mox::newArray(store, false, 4));
    viewer::objectOf(attributes).replaceKey("/Filter", QPDFObjectHandle::parse(filter));
    const MoxObj stream = streamOf(store, data, attributes);
    EXPECT_EQ(dataOf(stream, kMoxStreamDecoded), data) << filter;
    // strcmp gives 0 for equal texts, so the right side is true for null alone, the one case where
    // the stored bytes are the data itself.
    EXPECT_EQ(dataOf(stream, kMoxStreamStored) == data, !std::strcmp(filter, "null")) << filter;
    EXPECT_EQ(Mox::streamLength(stream), Mox::integerValue(get(Mox::streamDictionary(stream), "Length")));
    // A stream answers for the entries of its dictionary, and both ways lead to the same handle.
    EXPECT_EQ(get(stream, "BBox"), get(Mox::streamDictionary(stream), "BBox"));
  }
  const MoxObj unknown = dictionary(store);
  put(unknown, "Filter", Mox::newName(store, false, atom("JPXDecode")));
  // There is no encoding to this filter, so creating the stream raises and does not store data
  // that contradicts its dictionary.
  EXPECT_TRUE(raises([&] { streamOf(store, data, unknown); }));
}

TEST(Objects, copiesKeepTheShapeAndOutliveTheirSource) {
  const Store target;
  MoxObj copy;
  {
    const Store source;
    const MoxObj shared = streamOf(source, "shared data"), top = dictionary(source, true),
                 child = dictionary(source, true);
    put(top, "Child", child);
    put(child, "Parent", top);
    for (const char* key : {"A", "B"}) put(child, key, shared);
    // top and child refer to each other and the stream is used twice, so the copy has to remember
    // what it has already copied. The source closes right after this, and the stream's data must
    // not depend on it.
    copy = Mox::copyObject(top, target, true);
  }
  const MoxObj child = get(copy, "Child");
  EXPECT_EQ(Mox::documentOfObject(child), MoxDoc(target));
  EXPECT_EQ(get(child, "Parent"), copy);
  EXPECT_EQ(get(child, "A"), get(child, "B"));
  EXPECT_EQ(dataOf(get(child, "A"), kMoxStreamDecoded), "shared data");
}

// A chain of 100,000 links after the first object. Copying it with one nested call per link could
// exhaust the stack.
TEST(Objects, longChainsCanBeCopied) {
  const Store source, target;
  MoxObj last = dictionary(source, true);
  for (int i = 0; i < 100000; ++i) {
    const MoxObj next = dictionary(source, true);
    put(next, "IRT", last);
    last = next;
  }
  MoxObj copy = Mox::copyObject(last, target, true);
  int length = 0;
  // A missing IRT gives an empty handle, which ends the loop at the object the chain began with.
  for (; copy; copy = get(copy, "IRT")) ++length;
  EXPECT_EQ(length, 100001);
}

// The annotation leads through P to its page and from there to the whole page tree, so following
// every reference would copy far too much. Its popup belongs to it and comes along.
TEST(Objects, copyingAnAnnotationLeavesTheOtherPagesOut) {
  PdfText text;
  text.add("<< /Type /Catalog /Pages 2 0 R >>");
  text.add("<< /Type /Pages /Kids [3 0 R] /Count 1 >>");
  text.add("<< /Type /Page /Parent 2 0 R /MediaBox [0 0 9 9] /Annots [4 0 R] >>");
  text.add("<< /Type /Annot /Subtype /Text /Rect [0 0 9 9] /P 3 0 R /Popup 5 0 R >>");
  text.add("<< /Type /Annot /Subtype /Popup /Rect [0 0 9 9] /P 3 0 R /Parent 4 0 R >>");
  const TextDocument document(text, 1);
  const MoxDoc store = PDModel::objectStore(document);
  const MoxObj pages = get(Mox::documentCatalog(store), "Pages"), page = Mox::elementValue(get(pages, "Kids"), 0);
  const MoxObj annotation = Mox::elementValue(get(page, "Annots"), 0);

  const MoxObj here = Mox::copyObject(annotation, store, true);
  // Within one document the page is not copied, and the new annotation refers to the same page.
  EXPECT_EQ(get(here, "P"), page);
  // The popup was copied too and points back to the new annotation, not to the old one.
  EXPECT_EQ(get(get(here, "Popup"), "Parent"), here);
  const Store elsewhere;
  const MoxObj there = Mox::copyObject(annotation, elsewhere, true);
  // The other document does not have the page, so the entry is dropped.
  EXPECT_EQ(get(there, "P"), MoxObj());
  EXPECT_EQ(get(get(there, "Popup"), "Parent"), there);
}

// Saves an object document with its own header, reads it back and then tries damaged versions of
// the file. The store and the file are both closed before reading, so the content can come from
// the disk alone.
TEST(Objects, objectDocumentsGoThroughFiles) {
  const std::string name = viewer::temporaryPlatformPath("cso");
  const HSPath path = viewer::newLocalPath(name);
  MoxSaveRecord save;
  save.header = "%CSO-1.0";
  {
    const Store store;
    put(Mox::documentCatalog(store), "-", streamOf(store, "kept"));
    HSFile file = nullptr;
    ASSERT_EQ(viewer::openFile(nullptr, path, kFileWrite | kFileCreate, &file), 0);
    Mox::saveObjectDocument(store, file, 0x0B, &save);
    viewer::closeFile(file);
  }
  MoxOpenRecord open;
  open.path = path;
  // The start of the header is enough to open a file, whatever version follows it.
  open.header = "%CSO-";
  const MoxDoc document = Mox::openObjectDocument(&open);
  EXPECT_EQ(dataOf(get(Mox::documentCatalog(document), "-"), kMoxStreamDecoded), "kept");
  Mox::closeObjectDocument(document);

  const std::string bytes = viewer::readWholeFile(nullptr, path);
  EXPECT_TRUE(bytes.starts_with("%CSO-1.0\n"));
  // An empty file, a header without objects, a foreign header and a file cut in half. The foreign
  // header is also 8 characters long, so the offsets in that file stay right and the header alone
  // is what gets it refused.
  for (const std::string& wrong : {std::string(), std::string("%CSO-1.0\n%%EOF"), "%PDF-1.0" + bytes.substr(8),
                                   bytes.substr(0, bytes.size() / 2)}) {
    viewer::writeWholeFile(name, wrong);
    EXPECT_TRUE(raises([&] { Mox::openObjectDocument(&open); })) << wrong.size();
  }
  // The path is needed to remove the file, so it is released after that.
  HavrSupport::removeFile(nullptr, path);
  viewer::releasePath(nullptr, path);
}

}  // namespace
