// Summaries and "delete all" as the viewer makes them without a display.
#include <array>
#include <filesystem>
#include <random>

#include "samples/Places.h"
#include "tests/plugin/reports/Reviewed.h"

namespace {

// Each test gets a folder of its own with paper.pdf in it, and the viewer's commands run there
// through a shell.
class CommandsTest : public testing::Test {
 protected:
  CommandsTest() {
    std::filesystem::create_directory(folder_);
    write(reviewedPaper());
  }
  ~CommandsTest() override { std::filesystem::remove_all(folder_); }

  std::string path(const std::string& name) const { return folder_ + "/" + name; }
  std::string summary() const { return path("paper.summ.pdf"); }
  void write(const PdfText& text) const { viewer::writeWholeFile(path("paper.pdf"), text.file(1), false); }
  // A shell function named viewer passes its arguments on unchanged, so a test can use it anywhere
  // in a command line. An empty result means that the command succeeded silently: a failure ends
  // in "exit" and its number.
  std::string run(const std::string& command) const {
    return shell("cd " + folder_ + " && viewer() { " MARQEL_PROGRAMS "/marqel-viewer \"$@\"; } && " + command);
  }
  // "NoDoc=true SortBy=3" becomes "--set NoDoc=true --set SortBy=3". Blanks separate the settings,
  // so a value cannot hold one.
  std::string summarize(const std::string& settings, const std::string& more = "") const {
    std::string options;
    std::istringstream words(settings);
    for (std::string word; words >> word;) options += " --set " + word;
    return run("viewer --command Summarize" + options + " paper.pdf " + more);
  }

 private:
  const std::string folder_ = viewer::temporaryPlatformPath();
};

TEST_F(CommandsTest, eachCommentIsThereOnceInTheChosenLayoutAndOrder) {
  // Each bar ends a sheet. By default each of the three pages is followed by a sheet with its
  // comments, which makes six bars; TwoUp puts both on one sheet, and NoDoc leaves out the pages.
  // IncludeEmptyPages=false drops both sheets of the page without comments. Pages count from 0:
  // EndPage=0 keeps the first, StartPage=1 with EndPage=1 the second, which has Bob's comment.
  // Sorting by author moves ann before zoe, while replies stay behind the comment they answer.
  const std::pair<const char*, const char*> cases[] = {
      {"", "|zoe reply deeper ann ||bob |||"},
      {"NoDoc=true", "zoe reply deeper ann bob |"},
      {"NoDoc=true SortBy=3", "ann bob zoe reply deeper |"},
      {"SortBy=3 IncludeEmptyPages=false", "|ann zoe reply deeper ||bob |"},
      {"UseSeqNum=true TwoUp=true EndPage=0", "|zoe reply deeper ann |"},  // numbers win
      {"TwoUp=true", "zoe reply deeper ann |bob ||"},
      {"UseSeqNum=false StartPage=1 EndPage=1", "|bob |"},
  };
  const std::string source = viewer::readWholeFile(path("paper.pdf"));
  for (const auto& [settings, expected] : cases) {
    ASSERT_EQ(summarize(settings), "");
    EXPECT_EQ(commentsIn(summary()), expected) << settings;
  }
  EXPECT_EQ(run("qpdf --check paper.summ.pdf >/dev/null"), "");
  EXPECT_EQ(viewer::readWholeFile(path("paper.pdf")), source);
}

TEST_F(CommandsTest, anEntryTellsWhoWroteWhatAndWhen) {
  // Tokyo keeps the same offset all year, so the expected 21:00 depends neither on the season nor
  // on the machine's own zone.
  ASSERT_EQ(
      run("mkdir out && TZ=Asia/Tokyo viewer --command Summarize --set SaveInOriginalDir=false --set OutputPath=out "
          "--set PaperWidth=595 --set PaperHeight=842 paper.pdf"),
      "");
  const std::string text = textOfFile(path("out/paper.summ.pdf"));
  for (const char* part :
       {"paper.pdf", "Page 2", "1 Sticky Note", "Zoe", "21:00", "Subject: Wording", "Accepted by Bob", "3 Rectangle"})
    EXPECT_NE(text.find(part), text.npos) << part << " in " << text;
  EXPECT_NE(run("pdfinfo out/paper.summ.pdf").find("595 x 842"), text.npos);
}

TEST_F(CommandsTest, aLineRunsFromItsCommentOverTheSeamAlsoOnATurnedPage) {
  // Page 1 is the second page. The lines are made red, which find(0) looks for, while find(1)
  // looks for the comment's own colour.
  ASSERT_EQ(summarize("UseSeqNum=false StartPage=1 EndPage=1 AssocColor=1,0,0"), "");
  const Pixels left(summary(), 1), right(summary(), 2);
  // Only columns up to 3 beyond the comment are searched, so the box holds the line's beginning
  // and not its whole course.
  const Pixels::Box comment = left.find(1), start = left.find(0, 0, comment.right + 3);
  EXPECT_NEAR(start.left, comment.right, 3);
  EXPECT_NEAR(start.bottom, (comment.top + comment.bottom) / 2, 3);
  const Pixels::Box leaves = left.find(0, left.width - 1), arrives = right.find(0, 0, 1);
  // The line must reach the last column; otherwise two empty boxes could agree below.
  ASSERT_GE(leaves.bottom, 0);
  EXPECT_NEAR(leaves.top, arrives.top, 2);
  EXPECT_NEAR(right.find(0).right, right.find(1).left, 8) << "it ends at the icon, which has the comment's colour";
}

// Other programs leave the drawing to the viewer, and some a rectangle that has nothing to do with it.
TEST_F(CommandsTest, aLineBeginsWhereItsCommentIsDrawn) {
  // The comment is drawn from x 300 to 400, while its /Rect says 50. A line that took its start
  // from /Rect would begin near 50 and fail the check for 390.
  write(pagesOfText({{{"Words"}, {"/Subtype /Line /F 4 /C [0 1 0] /L [300 300 400 300] /Rect [50 700 50 700]"}}}));
  ASSERT_EQ(summarize("UseSeqNum=false PaperWidth=612 PaperHeight=792 AssocColor=1,0,0"), "");
  const Pixels page(summary(), 1);
  EXPECT_GT(page.find(0).left, 390);
}

TEST_F(CommandsTest, eachNumberCanBeReadWhereSeveralPeopleMarkTheSameWords) {
  for (const char* place : {"[300 700 400 712]", "[590 10 612 20]"}) {
    const std::string mark = std::string("/Subtype /Square /F 4 /Contents (note) /Rect ") + place;
    write(pagesOfText({{{"Words"}, {mark, mark, mark, mark}}}));
    ASSERT_EQ(summarize("UseSeqNum=true"), "");
    // pdftotext gives a box for each word on the first page; sed keeps the words that are a single
    // digit from 1 to 4.
    std::istringstream numbers(
        run("pdftotext -l 1 -bbox paper.summ.pdf - | sed -nE 's/.*xMin=\"(.*)\" yMin=\"(.*)\" xMax=\"(.*)\" "
            "yMax=\"(.*)\">[1-4]<.*/\\1 \\2 \\3 \\4/p'"));
    std::vector<std::array<double, 4>> boxes;
    for (std::array<double, 4> box; numbers >> box[0] >> box[1] >> box[2] >> box[3];) {
      // Two boxes are apart when one ends before the other begins, across or down. Each new box is
      // compared with the earlier ones, so four boxes make six pairs.
      for (const auto& other : boxes)
        EXPECT_TRUE(box[0] > other[2] || box[2] < other[0] || box[1] > other[3] || box[3] < other[1]) << place;
      boxes.push_back(box);
    }
    // Without the count, a page with no numbers at all would pass.
    EXPECT_EQ(boxes.size(), 4u) << place;
  }
}

TEST_F(CommandsTest, strangeCommentsAreThereOnce) {
  const std::string note = "/Subtype /Text /Rect [10 10 30 30] ";
  std::string pages;
  for (int i = 0; i < 4000; ++i) pages += "many words ";
  // The first comment is object 4 and the others follow. So 4 and 5 answer each other in a circle,
  // and the loop below hangs 1000 replies on object 9, each on the one before it, which makes a
  // thread of 1001. Walking up the parents without a check for circles would never end in the
  // first case.
  std::vector<std::string> comments = {note + "/IRT 5 0 R /Contents (onetext)",
                                       note + "/IRT 4 0 R /Contents (twotext)",
                                       note + "/M (no date) /Contents (" + pages + "longtext)",
                                       note + "/Contents (" + std::string(900, 'W') + " widetext)",
                                       note + "/Contents (" + std::string(5100, '\n') + "endtext)",
                                       note + "/Contents (deeptext)"};
  for (int i = 0; i < 1000; ++i)
    comments.push_back(note + "/IRT " + std::to_string(9 + i) + " 0 R /Contents (deeptext)");
  write(pagesOfText({{{"First"}, comments}, {{}, {note + "/Contents (nowheretext)"}, "/MediaBox [0 0 0 0]"}}));
  ASSERT_EQ(summarize("UseSeqNum=false TwoUp=true"),
            "marqel-viewer: The summary has only the beginning of 1 long text.\n");
  const std::string text = textOfFile(summary());
  for (const char* word : {"onetext", "twotext", "longtext", "widetext", "nowheretext"})
    EXPECT_EQ(countOf(text, word), 1u) << word;
  EXPECT_EQ(countOf(text, "deeptext"), 1001u);
  EXPECT_EQ(countOf(text, "endtext"), 0u) << "behind a hundred pages it is left out";
  EXPECT_EQ(countOf(text, "The summary leaves out the rest."), 1u);
  // pdftotext ends each page with a form feed. The one sheet subtracted belongs to the second
  // page, which has no "First".
  EXPECT_EQ(countOf(text, "First"), countOf(text, "\f") - 1) << "every sheet has its page beside the comments";

  // A status is stored as an annotation too; this one is hidden by flag 2, answers no comment and
  // must not count as one.
  const std::string statusOfADeletedOne = note + "/F 2 /StateModel (Review) /State (Accepted)";
  write(pagesOfText({{{"Nothing"}, {statusOfADeletedOne}}}));
  ASSERT_EQ(summarize(""), "");
  EXPECT_EQ(countOf(textOfFile(summary()), "This document has no comments."), 1u);
}

TEST_F(CommandsTest, whatPagesAndStampsShareIsCopiedOnce) {
  std::string noise(300 * 300, 0);
  // Noise hardly compresses, so the size of the summary tells how often the image was copied. The
  // generator starts from its fixed default seed, so the bytes are the same in each run.
  for (std::minstd_rand random; char& pixel : noise) pixel = char(random() >> 8);
  // Objects 5 to 14 are the pages and 15 to 24 their stamps. The /Count 10 below is written out
  // and has to change together with kPages.
  constexpr int kPages = 10;
  PdfText text;
  std::string kids;
  for (int i = 0; i < kPages; ++i) kids += std::to_string(5 + i) + " 0 R ";
  text.add("<< /Type /Catalog /Pages 2 0 R >>");
  text.add("<< /Type /Pages /MediaBox [0 0 612 792] /Count 10 /Kids [" + kids + "] >>");
  text.addStream("/Subtype /Image /Width 300 /Height 300 /ColorSpace /DeviceGray /BitsPerComponent 8", noise);
  text.addStream("/Subtype /Form /BBox [0 0 1 1] /Resources << /XObject << /I 3 0 R >> >>", "/I Do");
  for (int i = 0; i < kPages; ++i)
    text.add("<< /Type /Page /Parent 2 0 R /Contents 4 0 R /Resources << /XObject << /I 3 0 R >> >> /Annots [" +
             std::to_string(5 + kPages + i) + " 0 R] >>");
  for (int i = 0; i < kPages; ++i) text.add("<< /Subtype /Stamp /F 4 /Rect [100 100 200 200] /AP << /N 4 0 R >> >>");
  write(text);
  ASSERT_EQ(summarize("UseSeqNum=false TwoUp=true"), "");
  // pdfimages lists a row for each use: ten pages and ten stamps, since form 4 serves both.
  EXPECT_EQ(run("pdfimages -list paper.summ.pdf | grep -c ' 300 *300 '"), "20\n");
  // The limit is 135000 bytes: enough for one copy of the 90000, too little for two.
  EXPECT_LT(std::filesystem::file_size(summary()), noise.size() * 3 / 2);
}

TEST_F(CommandsTest, whatCannotBeDoneIsRefusedInOneLine) {
  // The folder takes the name of the summary, so the last case passes the checks of its options
  // and fails only when it saves.
  ASSERT_EQ(run("qpdf --encrypt '' owner 256 --print=low --annotate=n -- paper.pdf locked.pdf; mkdir paper.summ.pdf"),
            "");
  const std::pair<const char*, const char*> cases[] = {
      {"--command Summary paper.pdf", "these exist: Summarize, DeleteAll"},
      {"--command Summarize --set Order=3 paper.pdf", "these exist: SortBy, OutputPath"},
      {"--command Summarize --set SortBy=2 paper.pdf", "1 (Page), 3 (Author), 4 (Date), 5 (Type)"},
      {"--command Summarize --set NoDoc=yes paper.pdf", "true or false"},
      {"--command Summarize --set AssocColor=1,0 paper.pdf", "red, green and blue"},
      {"--command Summarize --set PaperWidth=nan paper.pdf", "from 200 to 14400"},
      {"--command Summarize --set SortBy=1 --set SortBy=3 paper.pdf", "set twice"},
      {"--command Summarize --set StartPage=7 paper.pdf", "None of the document's pages"},
      {"--command Summarize --set StartPage=2 --set EndPage=1 paper.pdf", "None of the document's pages"},
      {"--command Summarize locked.pdf", "does not permit"},
      {"--command DeleteAll locked.pdf --save clean.pdf", "does not permit"},
      {"--command Summarize paper.pdf", "no file"},  // the script fails
  };
  for (const auto& [options, expected] : cases) {
    const std::string output = run(std::string("viewer ") + options);
    // The one line break is that before "exit 1", so the message itself is a single line.
    EXPECT_TRUE(output.ends_with("\nexit 1") && countOf(output, "\n") == 1 && countOf(output, expected) == 1)
        << options << ": " << output;
  }
  EXPECT_FALSE(std::filesystem::exists(path("clean.pdf")));
}

TEST_F(CommandsTest, deleteAllLeavesNoTraceOfCommentsAndKeepsTheRest) {
  ASSERT_EQ(run("viewer --command DeleteAll paper.pdf --save paper.pdf"), "");
  // The raw bytes also show objects that nothing refers to any more, which qpdf drops; qpdf's copy
  // in turn shows what is compressed in the raw bytes.
  const std::string bytes =
      viewer::readWholeFile(path("paper.pdf")) + run("qpdf --qdf --object-streams=disable paper.pdf -");
  EXPECT_EQ(countOf(bytes, "text)"), 0u);
  EXPECT_GT(countOf(bytes, "example.org"), 0u);
  EXPECT_GT(countOf(bytes, "/Widget"), 0u);
}

TEST_F(CommandsTest, deleteAllAlsoClearsWhatAnEarlierDeletionAndALoosePopupKeep) {
  const std::string note = "/Subtype /Text /Rect [10 10 30 30] /Contents (secret)";
  // The popup names the note as its parent, but the note has no /Popup entry, so following the
  // notes alone would miss it.
  const std::string popup = "/Subtype /Popup /Rect [50 50 200 150] /Parent 4 0 R /Contents (secret)";
  const std::string clean = "viewer --command DeleteAll paper.pdf --save paper.pdf";
  const auto secrets = [&] { return countOf(viewer::readWholeFile(path("paper.pdf")), "secret"); };
  write(pagesOfText({{{"A page"}, {note, popup}}}));
  ASSERT_EQ(run(clean), "");
  EXPECT_EQ(secrets(), 0u);

  write(pagesOfText({{{"A page"}, {note}}}));
  ASSERT_EQ(run("echo 'this.getAnnots()[0].destroy()' > a.js && viewer --script a.js paper.pdf --save paper.pdf"), "");
  // An ordinary deletion and save leaves the words in the file. Without this check the last one
  // could pass with nothing to clear.
  ASSERT_GT(secrets(), 0u);
  ASSERT_EQ(run(clean), "");
  EXPECT_EQ(secrets(), 0u);
}

}  // namespace
