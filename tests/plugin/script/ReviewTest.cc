// A review with every kind of comment on one page, looked at through two readers that know nothing of Marqel.
#include <cstdlib>
#include <filesystem>
#include <set>
#include <sstream>

#include "host/api/Mox.h"
#include "plugin/core/values/HFPDColorValue.h"
#include "samples/Places.h"
#include "tests/plugin/script/ScriptComments.h"

namespace {

class ReviewTest : public WithPlugin {};

// Does what scripts have no words for.
void addFile(PDDoc document) {
  const MoxDoc store = PDModel::objectStore(document);
  const MoxObj file = Mox::newDictionary(store, true, 2);
  Mox::putEntry(file, Type_K, Mox::newName(store, false, Filespec_K));
  // The length is given apart from the text: "counts.csv" has ten characters, and the closing null
  // is not counted.
  Mox::putEntry(file, F_K, Mox::newString(store, false, "counts.csv", 10));
  // The dictionary holds a type and a name but no contents, so the comment points to a file
  // without carrying one.
  gCPDAnnotFactory->newAnnot(document,
                             CAgg::HSAtomMap{{type_K, FileAttachment_K},
                                             {page_K, 0},
                                             {attachIcon_K, "Paperclip"},
                                             {strokeColor_K, HFPDColorValueFromRGB(30, 90, 190)},
                                             {point_K, CFPPoint{448, 316}.toFixedPoint()},
                                             {FSMoxObj_K, file}},
                             kUserEdit);
}

struct Picture {
  int width = 0, height = 0;
  std::string pixels;  // red, green, blue

  // The command must leave a binary PPM picture at the path in file. Its own output is thrown
  // away, so a failure shows the command line instead. The checks are EXPECT because ASSERT cannot
  // be used in a function that returns a value.
  static Picture drawnBy(const std::string& command, const std::string& file) {
    EXPECT_EQ(std::system((command + " > /dev/null 2>&1").c_str()), 0) << command;
    const std::string text = viewer::readWholeFile(file);
    Picture picture;
    int most = 0;
    std::string kind;
    // The header is short text, so the first 32 bytes are enough to read the kind, width, height
    // and highest value; pixel bytes caught behind them are ignored.
    std::istringstream(text.substr(0, 32)) >> kind >> picture.width >> picture.height >> most;
    EXPECT_EQ(kind, "P6");
    // Counting back from the end saves finding where the header stops. A page of 612 by 792 pixels
    // takes the last 1454112 bytes.
    picture.pixels = text.substr(text.size() - size_t(picture.width) * picture.height * 3);
    return picture;
  }
  // The mean colour of a square of some points, so that the edges of letters don't count.
  int patch(int column, int row, int color) const {
    constexpr int kSide = 12;
    int sum = 0;
    // Char may be signed, so the cast keeps bright values such as 255 from counting as -1. The sum
    // stays below 144 * 255 = 36720, or equals it, which fits an int.
    for (int y = row * kSide; y < (row + 1) * kSide; y++)
      for (int x = column * kSide; x < (column + 1) * kSide; x++)
        sum += uint8_t(pixels[(size_t(y) * width + x) * 3 + color]);
    return sum / (kSide * kSide);
  }
  // Division drops what is left at the right and bottom edges, so patch stays inside the picture:
  // 595 pixels give 49 columns, and the last 7 pixels are not compared.
  int columns() const { return width / 12; }
  int rows() const { return height / 12; }
};

// Two readers may round the page size differently, so the comparison covers the squares that both
// pictures have.
int patchesThatDiffer(const Picture& one, const Picture& other) {
  int count = 0;
  for (int row = 0; row < std::min(one.rows(), other.rows()); row++)
    for (int column = 0; column < std::min(one.columns(), other.columns()); column++) {
      // The largest of the three differences counts, so that a change in one colour is not thinned
      // out by the other two.
      int difference = 0;
      for (int color = 0; color < 3; color++)
        difference = std::max(difference, std::abs(one.patch(column, row, color) - other.patch(column, row, color)));
      count += difference > 24;
    }
  return count;
}

}  // namespace

TEST_F(ReviewTest, everyKindLooksTheSameInOtherReaders) {
  const std::string script = viewer::readWholeFile(MARQEL_SOURCE "/samples/review.js") +
                             viewer::readWholeFile(MARQEL_SOURCE "/samples/redaction.js");
  const ScriptComments document(MARQEL_SAMPLES "/welcome.pdf");
  document.run(script);
  addFile(document);
  std::set<std::string> kinds;
  for (const CPDAnnot* comment : gCPDAnnotFactory->getAnnotVector(document))
    kinds.insert(comment->getParam(type_K).toEStr().utf8());
  EXPECT_EQ(kinds.size(), 16u);

  // pdftoppm adds ".ppm" to the name it is given, while mutool needs it written out. The three
  // drawings can share one path because drawnBy has read the picture into memory before the next
  // command overwrites it.
  const std::string file = MARQEL_SAMPLES "/reviewed.pdf", drawn = viewer::temporaryPlatformPath("");
  PDSaveParameters parameters;
  parameters.flags = kSaveFull;
  PDModel::saveDocumentWithParameters(document, &parameters);
  viewer::writeWholeFile(file, viewer::readWholeFile(PDModel::documentFile(document)));
  // qpdf ends with zero when it has neither errors nor warnings to report.
  EXPECT_EQ(std::system(("qpdf --check " + file + " > /dev/null").c_str()), 0);

  const Picture plain =
      Picture::drawnBy("pdftoppm -r 72 -f 1 -singlefile " MARQEL_SAMPLES "/welcome.pdf " + drawn, drawn + ".ppm");
  const Picture one = Picture::drawnBy("pdftoppm -r 72 -f 1 -singlefile " + file + " " + drawn, drawn + ".ppm");
  const Picture other = Picture::drawnBy("mutool draw -r 72 -o " + drawn + ".ppm " + file + " 1", drawn + ".ppm");
  std::filesystem::remove(drawn + ".ppm");
  // This guards the next check: two readers that both left out the comments would agree perfectly,
  // but would not differ from the plain page.
  EXPECT_GT(patchesThatDiffer(plain, one), 100);
  EXPECT_LT(patchesThatDiffer(one, other), 5);
}
