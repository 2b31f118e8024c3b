// Comments are handed on and taken in while a person works on the document.
#include "host/api/viewer/LongWork.h"
#include "host/api/viewer/Panels.h"
#include "host/pdf/documents/UndoHistory.h"
#include "host/view/page/ShownDocuments.h"
#include "host/view/window/LongWork.h"
#include "host/view/window/Windows.h"
#include "plugin/core/CLazyAtom.h"
#include "plugin/core/CPDDoc.h"
#include "plugin/model/CPDAnnotFactory.h"
#include "plugin/review/migration/Migration.h"
#include "tests/plugin/reports/Reviewed.h"
#include "tests/support/QueuedAnswers.h"
#include "tests/support/TextDocument.h"
#include "tests/support/WindowDriver.h"

namespace {

// Works through menus, keys and clicks where it can, so that the state of the window, such as
// unfinished typing or running work, takes part in the exchange.
class ExchangeInWindowTest : public WindowDriver {
 protected:
  void import(const std::string& file) {
    viewer::answerNextFileDialog({file});
    choose({"Comments", "Import Comments..."});
  }
  // Wraps the entries as a single text note on the first page. The caller supplies the place,
  // name, date and words, on which the merging depends.
  void importNote(const std::string& entries) {
    const std::string file = viewer::temporaryPlatformPath("fdf");
    viewer::writeWholeFile(file, "%FDF-1.2\n1 0 obj\n<< /FDF << /Annots [<< /Page 0 /Subtype /Text /F 4 " + entries +
                                     " >>] >> >>\nendobj\ntrailer\n<< /Root 1 0 R >>\n%%EOF\n");
    import(file);
  }
  // Follows the first reply to the comment it answers and gives that comment's words. So it shows
  // whether the reply still hangs on the right comment after an import has replaced it.
  std::string textOfAnswered() {
    for (QPDFObjectHandle& note : saved(0, "/Text"))
      if (QPDFObjectHandle answered = note.getKey("/IRT"); answered.isDictionary())
        return answered.getKey("/Contents").getUTF8Value();
    return "no reply";
  }
};

TEST_F(ExchangeInWindowTest, whatIsBeingTypedGoesAlong) {
  open({{"/Subtype /FreeText /F 4 /Rect [100 580 300 620] /DA (/Helv 14 Tf) /Contents (box)",
         "/Subtype /Square /F 4 /Rect [400 600 500 700] /IC [1 1 0] /Contents (note)"}});
  // Each open() below makes another document the current one, so the handles and the path of the
  // first are kept for returning to it.
  const HVDoc source = document;
  const PDDoc sourceModel = model;
  const std::string sourcePath = path;
  // Leaves the text field open on purpose: nothing here ends the typing, so the command that
  // follows has to take up the unfinished words itself.
  const auto typeInto = [&](double x, double y, const char* text) {
    doubleClick(at(x, y));
    press("ctrl+End");
    type(text);
  };
  const auto exported = [&] {
    const std::string file = viewer::temporaryPlatformPath("fdf");
    viewer::answerNextFileDialog({file});
    choose({"Comments", "Export Comments to Data File..."});
    return viewer::readWholeFile(file);
  };
  typeInto(200, 600, "text");
  // "box" was in the document and "text" has just been typed at its end, hence "boxtext".
  EXPECT_NE(exported().find("(boxtext)"), std::string::npos);
  click(at(450, 650));  // which takes the line away that tells of the export
  typeInto(450, 650, "text");
  takePicture("typed-note");
  EXPECT_NE(exported().find("(notetext)"), std::string::npos);

  // The same for words typed into the list of comments instead of onto the page.
  HavrViewUserInterface::showPanel(document, AnnotManager_K);
  click("boxtext");
  press("F2");
  press("ctrl+End");
  type(" listtext");
  EXPECT_NE(exported().find("(boxtext listtext)"), std::string::npos);
  HavrViewUserInterface::hidePanel(document, AnnotManager_K);

  typeInto(200, 600, " summarytext");
  choose({"Comments", "Summarize Comments..."});
  click("Create PDF Comment Summary");
  ASSERT_TRUE(waitFor([&] { return HavrView::activeDocument() != source; }));
  const HVDoc summary = HavrView::activeDocument();
  const std::string file = viewer::temporaryPlatformPath("pdf");
  CPDDoc(HavrView::modelDocumentOf(summary)).save(CHSPathName::fromPlatformPath(file), kSaveFull | kSaveCopy);
  EXPECT_NE(commentsIn(file).find("summary"), std::string::npos);
  viewer::closeShown(summary);
  settle();

  // These words were never saved to sourcePath. The import can only find them if it asks the open
  // document and not the file.
  typeInto(200, 600, " importtext");
  open({{}});
  import(sourcePath);
  EXPECT_TRUE(saved(0, "/FreeText").at(0).getKey("/Contents").getUTF8Value().ends_with(" importtext"));

  open({{}});
  // Swaps the driver back to the source and keeps the new document as target. The next lines set
  // the other fields to match, or the typing would go to the wrong page view.
  const PDDoc target = std::exchange(model, sourceModel);
  document = source;
  view = HavrView::pageViewOf(source);
  viewer::bringToFront(source);
  typeInto(200, 600, " migratedtext");
  // Called directly, without a menu command that might have ended the typing first. Two copies are
  // expected, of the text box and of the square.
  const auto copies = Migration::migrate(sourceModel, target, false);
  ASSERT_TRUE(copies && copies->size() == 2u);
  EXPECT_TRUE(copies->at(0)->getParamAsText(contents_K).utf8().ends_with(" migratedtext"));
}

TEST_F(ExchangeInWindowTest, stoppedWorkLeavesDocumentAndFileAsTheyWere) {
  viewer::gUnnoticedWork = {};
  const std::string square = "/Subtype /Square /F 4 /Rect [100 600 200 700] /IC [1 0 0]";
  constexpr int kPage = 3;  // out of sight
  // 3000 comments keep the export busy long enough for Escape to arrive while it runs.
  open({{}, {}, {}, std::vector<std::string>(3000, square)});
  const std::string file = viewer::temporaryPlatformPath("fdf");
  viewer::writeWholeFile(file, "earlier");
  const auto isAtWork = [] { return HavrViewUserInterface::isAtWork({}); };
  viewer::answerNextFileDialog({file});
  choose({"Comments", "Export Comments to Data File..."});
  EXPECT_TRUE(isAtWork());
  press("Escape");
  EXPECT_FALSE(isAtWork());
  // The stopped export must not even have emptied the earlier file.
  EXPECT_EQ(viewer::readWholeFile(file), "earlier");
  // This time the export runs to its end, as the import case below reads the file it writes.
  viewer::answerNextFileDialog({file});
  choose({"Comments", "Export Comments to Data File..."});
  ASSERT_TRUE(waitFor([&] { return !isAtWork(); }));

  open({{}, {}, {}, std::vector<std::string>(300, square)});
  const PDDoc source = model;
  const struct {
    const char* what;
    std::function<void()> start;
  } cases[] = {{"import", [&] { import(file); }},
               {"migration", [&] { run([&] { Migration::migrate(source, model, false); }); }}};
  for (const auto& [what, start] : cases) {
    SCOPED_TRACE(what);
    open({{}, {}, {}, {"/Subtype /Circle /F 4 /Rect [300 600 400 700] /IC [0 0 1]"}});
    const auto countComments = [&] { return PDModel::countAnnotations(TestPage(model, kPage)); };
    bool isStopped = false;
    // Stops the work once more than 100 comments have arrived, so there is something to take back.
    // The flag keeps its value, so nothing is stopped a second time.
    std::function<bool()> stopHalfway = [&] {
      return isStopped = isStopped || (countComments() > 100 && viewer::stopLongWorkFirst(document, {}));
    };
    // GLib takes a plain function, so the closure travels as the data pointer. Returning false
    // once the work is stopped removes the timer.
    const auto listen = [](gpointer stop) -> gboolean { return !(*static_cast<std::function<bool()>*>(stop))(); };
    const guint listening = g_timeout_add(10, listen, &stopHalfway);
    start();
    ASSERT_TRUE(waitFor([&] { return !isAtWork(); }));
    // A timer that has stopped the work is already gone, and only one that never did so must be
    // removed here, before the closure it points to goes out of scope.
    if (!isStopped) g_source_remove(listening);
    EXPECT_TRUE(isStopped);
    // Only the circle that was there before is left: the hundred or more arrivals are gone, with
    // no undo step and no mark of change.
    EXPECT_EQ(countComments(), 1);
    EXPECT_FALSE(isModified());
    EXPECT_FALSE(viewer::UndoHistory::of(document).canUndo());

    start();
    ASSERT_TRUE(waitFor([&] { return !isAtWork(); }));
    // The same work, left alone, brings everything: the migration gives 300 squares and the
    // circle, 301, and the import far more. One undo leads back to the circle.
    EXPECT_GT(countComments(), 300);
    choose({"Edit", "Undo*"});
    EXPECT_EQ(countComments(), 1);
    EXPECT_FALSE(isModified()) << "what others did meanwhile is no change of its own";
  }
  EXPECT_TRUE(viewer::takeAlertLog().empty());
}

TEST_F(ExchangeInWindowTest, anImportTellsWhichWordsWentAndUndoBringsThemBack) {
  open({{"/Subtype /Text /F 4 /Rect [100 600 120 620] /NM (n) /M (D:20250601) /Contents (With Ana's reasons)",
         "/Subtype /Text /F 4 /Rect [100 600 120 620] /NM (reply) /IRT A1 /Contents (Which?)"}});
  // Same name "n", but dated May against the June of the document, so the incoming version is
  // dropped and the document counts as unchanged.
  importNote("/Rect [300 600 320 620] /NM (n) /M (D:20250501) /Contents (Without)");
  takePicture("import-older");
  EXPECT_TRUE(shows("One comment was left out: the document has a later version of it."));
  click("OK");
  EXPECT_FALSE(isModified());

  // Now the date is July, later than June, so the incoming words win. The reply has to move over
  // to the new version, also through undo and redo.
  importNote("/Rect [300 600 320 620] /NM (n) /M (D:20250701) /Contents (Without)");
  takePicture("import-later");
  EXPECT_TRUE(shows("One comment was replaced by a later version with other words. Undo brings it back."));
  click("OK");
  EXPECT_EQ(textOfAnswered(), "Without");
  choose({"Edit", "Undo Import"});
  EXPECT_EQ(textOfAnswered(), "With Ana's reasons");
  choose({"Edit", "Redo Import"});
  EXPECT_EQ(textOfAnswered(), "Without");
  choose({"Edit", "Undo Import"});

  importNote("/Rect [300 600 320 620] /NM (n) /M (D:20250701) /Contents (With Ana's reasons)");
  // Two alerts are those of the imports before. A later version with the same words replaces the
  // comment without a message.
  EXPECT_EQ(viewer::takeAlertLog().size(), 2u) << "only its place has changed";
  // The replaced comment now stands behind its reply, at index 1, with the left edge of the
  // imported version.
  EXPECT_EQ(saved(0, "/Text").at(1).getKey("/Rect").getArrayAsRectangle().llx, 300);
}

TEST_F(ExchangeInWindowTest, whoImportsFromALongerDocumentLearnsWhatHasNoPage) {
  const std::string note = "/Subtype /Text /F 4 /Rect [100 600 120 620]";
  open({{note}, {note}});
  const std::string longer = path;
  open({{}});
  // The longer document has one note on each of its two pages. Cancel takes neither, and the
  // second answer takes the one on the first page, so one is there in the end.
  for (const char* answer : {"Cancel", "Import the Others"}) {
    import(longer);
    EXPECT_TRUE(shows("One comment lies on a page that this document does not have."));
    click(answer);
  }
  EXPECT_EQ(saved(0, "/Text").size(), 1u);
}

TEST_F(ExchangeInWindowTest, whoBringsAnXFDFFileLearnsWhatToAskFor) {
  open({{}});
  const std::string file = viewer::temporaryPlatformPath("xfdf");
  // An empty root element is enough: the hint does not depend on any comment in the file.
  viewer::writeWholeFile(file, "<xfdf/>");
  import(file);
  EXPECT_TRUE(shows("Comments come from FDF and PDF files. Whoever made this XFDF file can export FDF, too."));
  click("OK");
}

}  // namespace
