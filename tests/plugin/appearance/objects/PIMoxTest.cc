#include <gtest/gtest.h>

#include "host/api/Core.h"
#include "host/api/Mox.h"
#include "plugin/appearance/objects/CKeepPDDocFlags.h"
#include "plugin/appearance/objects/PIMox.h"
#include "plugin/appearance/objects/PIMoxObjCopy.h"
#include "plugin/appearance/objects/PKStream.h"
#include "plugin/core/CLazyAtom.h"
#include "plugin/core/HostExceptions.h"
#include "plugin/core/HostStream.h"
#include "tests/fixtures/PdfText.h"
#include "tests/support/DrawnPage.h"
#include "tests/support/TextDocument.h"

namespace {

HSAtom atom(const char* text) { return Core::atomFromText(text); }

// Objects 2 and 3 name each other as /Parent; 4 is a field under 5; 6 draws itself.
class PIMox : public testing::Test {
 protected:
  static PdfText text() {
    PdfText text;
    text.add(
        "<< /Type /Catalog /Pages 7 0 R /A 2 0 R /Field 4 0 R /Form 6 0 R /AcroForm << /DA (form) >>"
        " /Short [10 20 30] /Long [0 0 612 792 5] /Large [100000 0 1 1] /Turned [30 40 10 20] /Word [/a 0 0 0] >>");
    text.add("<< /Parent 3 0 R /Type /A >>");
    text.add("<< /Parent 2 0 R >>");
    text.add("<< /Parent 5 0 R >>");
    text.add("<< /Rotate 450 /MediaBox [0 0 595 842] /CropBox null >>");
    text.addStream("/Type /XObject /Subtype /Form /Resources << /XObject << /Me 6 0 R >> >>", "/Me Do");
    text.add("<< /Type /Pages /Kids [] /Count 0 >>");
    return text;
  }
  MoxObj entry(const char* key) { return Mox::entryValue(catalog_, atom(key)); }

  TextDocument document_{text(), 1};
  MoxDoc store_ = PDModel::objectStore(document_);
  MoxObj catalog_ = Mox::documentCatalog(store_);
};

}  // namespace

TEST_F(PIMox, ReadsWhateverRectanglesThereAre) {
  const struct {
    const char* key;
    HSFixedRect rect;
  } cases[] = {
      {"Short", {}},
      {"Word", {}},
      {"Missing", {}},
      {"Long", box(0, 0, 612, 792)},
      {"Turned", box(30, 40, 10, 20)},
      {"Large", {.left = INT32_MAX, .top = kFixedOne, .right = kFixedOne, .bottom = 0}},
  };
  for (const auto& [key, rect] : cases) EXPECT_EQ(PIMoxGetRect(catalog_, atom(key)), rect) << key;
  EXPECT_EQ(PIMoxGetRect(entry("Word"), Rect_K), HSFixedRect()) << "an array has no entries";
}

TEST_F(PIMox, FindsWhatIsInherited) {
  const MoxObj field = entry("Field");
  EXPECT_EQ(HFMoxGetGetRotate(field), 450);
  EXPECT_EQ(HFMoxGetCropBox(field), box(0, 0, 595, 842));
  EXPECT_FALSE(PIMoxObjInheritedValue(field, atom("DA")));
  EXPECT_EQ(Mox::objectType(PIMoxObjInheritedValue(field, atom("DA"), true)), kMoxString);
  EXPECT_TRUE(PIMoxObjInheritedValue(entry("A"), Type_K));
  EXPECT_FALSE(guarded([&] { PIMoxObjInheritedValue(entry("A"), Rotate_K); }));
  EXPECT_EQ(Core::errorCode(), 4);
}

TEST_F(PIMox, EnsuresTheContainersThatItNeeds) {
  const MoxObj array = PIMoxArrayEnsure(catalog_, atom("Field"));
  EXPECT_EQ(Mox::objectType(array), kMoxArray);
  EXPECT_EQ(PIMoxArrayEnsure(catalog_, atom("Field"), true), array);
  EXPECT_TRUE(Mox::isIndirect(PIMoxDictEnsureEx(catalog_, atom("New"), true)));

  // Children that lead back to their parent are visited once.
  const MoxObj parent = entry("A");
  PIMoxArrayEnsure(parent, children_K);
  Mox::putElement(Mox::entryValue(parent, children_K), 0, entry("New"));
  Mox::putElement(PIMoxArrayEnsure(entry("New"), children_K), 0, parent);
  Mox::putEntry(entry("New"), Type_K, Mox::newName(store_, false, Type_K));
  HFRecursiveMoxDictRemove(parent, Type_K);
  EXPECT_FALSE(Mox::hasEntry(entry("New"), Type_K));
  EXPECT_TRUE(Mox::hasEntry(parent, Type_K));
}

TEST_F(PIMox, KeepsTheDocumentUnmodified) {
  const auto change = [this] {
    const CKeepPDDocFlags keepFlags(catalog_);
    PIMoxPutRect(catalog_, Rect_K, box(0, 0, 1, 1));
    raiseHostError(kErrorGeneric);
  };
  guarded(change);
  EXPECT_FALSE(PDModel::documentFlags(document_) & kDocNeedsSave);
  PIMoxPutRect(catalog_, Rect_K, box(0, 0, 1, 1));
  guarded(change);
  EXPECT_TRUE(PDModel::documentFlags(document_) & kDocNeedsSave);
}

TEST_F(PIMox, CopiesObjectsAndEntries) {
  const DrawnPage other;
  const MoxObj form = entry("Form");
  EXPECT_EQ(PIMoxObjCopy(store_, form, true), form);
  const MoxObj copy = PIMoxObjCopy(other.objects(), form, false);
  const MoxObj resources = Mox::entryValue(Mox::streamDictionary(copy), Resources_K);
  EXPECT_EQ(Mox::entryValue(Mox::entryValue(resources, XObject_K), atom("Me")), copy);

  const MoxObj target = Mox::newDictionary(other.objects(), true, 1);
  HFMoxObjCopyEntry(catalog_, atom("Short"), target, true, false);
  EXPECT_FALSE(Mox::hasEntry(catalog_, atom("Short")));
  EXPECT_EQ(Mox::arrayLength(Mox::entryValue(target, atom("Short"))), 3);
  HFMoxObjCopyEntry(entry("Field"), Rotate_K, target, false, true);
  EXPECT_EQ(HFMoxGetGetRotate(target), 450);
  HFMoxObjCopyEntry(entry("Field"), Rotate_K, target, false, false);
  EXPECT_FALSE(Mox::hasEntry(target, Rotate_K));

  const HostProcedure copyObject = gMoxHFT->entry(Mox::copyObject.selector);
  gMoxHFT->provide<Mox::copyObject, [](MoxObj, MoxDoc, bool) -> MoxObj { raiseHostError(kErrorNoMemory); }>();
  HFMoxObjCopyEntry(catalog_, atom("Long"), target, true, false);
  gMoxHFT->setEntry(Mox::copyObject.selector, copyObject);
  EXPECT_TRUE(Mox::hasEntry(catalog_, atom("Long"))) << "a value must not get lost on its way";
}

TEST_F(PIMox, MakesStreamsAndForms) {
  const auto contentOf = [](MoxObj stream) {
    return HostStream(Mox::openStream(stream, kMoxStreamDecoded)).readToEnd();
  };
  for (const std::size_t size : {300, 301}) {
    const MoxObj stream = PKCreateStreamFromString(store_, std::string(size, ' '));
    EXPECT_EQ(Mox::hasEntry(Mox::streamDictionary(stream), Filter_K), size > 300);
    EXPECT_EQ(contentOf(stream).size(), size);
  }
  const std::string_view lines[] = {"0 g", "0 0 9 9 re f", "", "1 g"};
  const MoxObj stream = PKCreateStreamFromStringArray(store_, lines);
  EXPECT_EQ(contentOf(stream), "0 g\n0 0 9 9 re f\n");

  // The new matrix comes after the one that the form has.
  const HSFixedMatrix doubled{.a = fixed(2), .d = fixed(2)}, moved{.h = fixed(3)};
  PKStreamToXObject(stream, doubled);
  const MoxObj form = PKStreamToXObject(stream, moved, box(0, 0, 9, 9), true);
  EXPECT_NE(form, stream);
  EXPECT_EQ(PIMoxGetMatrix(Mox::streamDictionary(stream), Matrix_K), doubled);
  EXPECT_EQ(PIMoxGetMatrix(Mox::streamDictionary(form), Matrix_K),
            (HSFixedMatrix{.a = fixed(2), .d = fixed(2), .h = fixed(3)}));
  EXPECT_EQ(contentOf(PKXObjectToStream(form)), "q 1 0 0 1 0 0 cm /FRM Do Q");
  Mox::putElement(Mox::entryValue(Mox::streamDictionary(form), Matrix_K), 0, Mox::newString(store_, false, "a", 1));
  EXPECT_EQ(PIMoxGetMatrix(Mox::streamDictionary(form), Matrix_K), HSFixedMatrix());

  const struct {
    std::size_t size, most;
    MoxType type;
  } cases[] = {{0, 10, kMoxNull}, {10, 10, kMoxString}, {10, 5, kMoxStream}, {70'000, 100'000, kMoxStream}};
  for (const auto& [size, most, type] : cases)
    EXPECT_EQ(Mox::objectType(PIMoxObjStringOrStream(store_, std::string(size, 'x'), most)), type) << size;
}
