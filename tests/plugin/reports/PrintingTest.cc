// Printing, on a real print server.
#include <filesystem>
#include <optional>

#include "host/api/viewer/Printing.h"
#include "host/core/Errors.h"
#include "host/core/IdleCalls.h"
#include "host/script/ScriptRunner.h"
#include "host/view/page/ShownDocuments.h"
#include "plugin/model/CHVPrefMgr.h"
#include "plugin/reports/printing/CPDFPrinter.h"
#include "tests/plugin/reports/Reviewed.h"
#include "tests/support/QueuedAnswers.h"
#include "tests/support/ShownComments.h"
#include "tests/support/TestServer.h"
#include "tests/support/WindowDriver.h"

namespace {

// With the one printer "TestPDF", whose jobs stay as files.
class PrintServer {
 public:
  PrintServer() {
    std::filesystem::create_directories(folder_ + "/spool/tmp");
    viewer::writeWholeFile(folder_ + "/cupsd.conf",
                           "Listen " + address_ +
                               "\nPreserveJobFiles Yes\nBrowsing No\nWebInterface No\n"
                               "<Location />\nOrder allow,deny\nAllow all\n</Location>\n"
                               "<Policy default>\n<Limit All>\nOrder deny,allow\n</Limit>\n</Policy>\n");
    std::string files = "FileDevice Yes\nRequestRoot " + folder_ + "/spool\nTempDir " + folder_ + "/spool/tmp\n";
    for (const char* key : {"ServerRoot", "CacheDir", "StateDir"}) files += key + (" " + folder_ + "\n");
    files += "Printcap " + folder_ + "/printcap\n";
    for (const char* key : {"AccessLog", "ErrorLog", "PageLog"}) files += key + (" " + folder_ + "/log\n");
    viewer::writeWholeFile(folder_ + "/cups-files.conf", files);
    server_.emplace(std::vector<std::string>{"/usr/sbin/cupsd", "-f", "-c", folder_ + "/cupsd.conf", "-s",
                                             folder_ + "/cups-files.conf"},
                    port_);
    setenv("CUPS_SERVER", address_.c_str(), 1);
    EXPECT_EQ(shell("/usr/sbin/lpadmin -p TestPDF -v file:///dev/null -E && /usr/sbin/lpadmin -d TestPDF"), "");
  }
  ~PrintServer() {
    server_.reset();
    std::filesystem::remove_all(folder_);
  }

  std::string job(int number) const { return folder_ + "/spool/d0000" + std::to_string(number) + "-001"; }
  bool has(int number) const { return std::filesystem::exists(job(number)); }

 private:
  const std::string folder_ = viewer::temporaryPlatformPath();
  const int port_ = TestServer::freePort();
  const std::string address_ = "127.0.0.1:" + std::to_string(port_);
  std::optional<TestServer> server_;
};

class PrintWindowTest : public WindowDriver {
 protected:
  void pressPrint() {
    GtkWidget* const button = gtk_dialog_get_widget_for_response(GTK_DIALOG(window("Print")), GTK_RESPONSE_OK);
    ASSERT_TRUE(waitFor([&] { return gtk_widget_is_sensitive(button); }));
    takePicture("print-dialog");
    click(button);
  }
  const PrintServer server;
};

TEST_F(PrintWindowTest, openNotesPrintInsideTheirPage) {
  const std::string note = "/Subtype /Text /Rect [100 700 120 720] /C [0.1] /M (D:20260301120000) ";
  const std::string popup = "/Subtype /Popup /Rect [560 700 860 820] ";
  open(pagesOfText({{{"onetext"},
                     {note + "/F 28 /T (Ann) /Contents (opentext) /Popup 5 0 R", popup + "/Parent 4 0 R /Open true",
                      note + "/F 28 /Contents (closedtext) /Popup 7 0 R", popup + "/F 28 /Parent 6 0 R",
                      note + "/F 24 /Contents (screentext) /Popup 9 0 R", popup + "/F 28 /Parent 8 0 R /Open true"}},
                    {{"twotext"},
                     {note + "/F 28 /Contents (turnedtext) /Popup 11 0 R", popup + "/F 28 /Parent 10 0 R /Open true"},
                     "/Rotate 90"},
                    {{"threetext"}}}));
  gCHVPrefMgr->setPref("printCommentPopups", true);
  choose({"File", "Print..."});
  click("Pages:");
  type("1-2");
  pressPrint();
  ASSERT_TRUE(waitFor([&] { return server.has(1) && countOf(textOfFile(server.job(1)), "\f") == 2; }));
  EXPECT_EQ(commentsIn(server.job(1)), "one open |two turned |");
  const std::string text = textOfFile(server.job(1));
  EXPECT_TRUE(countOf(text, "Ann") == 1 && countOf(text, "12:00") == 2) << text;
  EXPECT_FALSE(isModified());
  if (const char* folder = std::getenv("MARQEL_PICTURES"))
    shell("pdftoppm -r 60 -png " + server.job(1) + " " + folder + "/job");
}

TEST_F(PrintWindowTest, thePreviewIsADocumentThatGoesWhenItCloses) {
  open(pagesOfText({{{"onetext"}}, {{"twotext"}, {}, "/Rotate 90"}, {{"threetext"}}}));
  choose({"File", "Print..."});
  click("Pages:");
  type("2-3");
  click("Print Preview");
  ASSERT_TRUE(waitFor([&] { return HavrView::documentCount() == 2; }));
  takePicture("print-preview");
  const HVDoc preview = HavrView::activeDocument();
  const std::string file = viewer::shownOf(preview).path(), text = textOfFile(file);
  EXPECT_TRUE(text.starts_with("twotext") && countOf(text, "\f") == 2) << text;
  HavrView::closeDocument(preview, true);
  EXPECT_FALSE(std::filesystem::exists(file));
}

TEST_F(PrintWindowTest, aSummaryReachesThePrinter) {
  open(reviewedPaper());
  press("ctrl+t");
  click(item("nodc"));
  click("Print Comment Summary");
  pressPrint();
  ASSERT_TRUE(waitFor([&] { return server.has(1) && HavrView::documentCount() == 1; }));
  EXPECT_EQ(commentsIn(server.job(1)), "zoe reply deeper ann bob |");
}

class PrintingTest : public WithPlugin {
 protected:
  static std::string failureOf(const std::function<void()>& work) {
    return viewer::shielded(work) ? "" : viewer::textOfError(viewer::lastErrorCode());
  }
  std::string write(const PdfText& text) const {
    viewer::writeWholeFile(source, text.file(1));
    return source;
  }
  std::string printIntoFile(HVDoc document) const {
    const CHSPathName path = CHSPathName::fromPlatformPath(output);
    HVPrintParameters parameters{.path = path.get()};
    return failureOf([&] { HavrView::printWithParameters(document, &parameters); });
  }
  const std::string source = viewer::temporaryPlatformPath("pdf"), output = viewer::temporaryPlatformPath("pdf");
};

TEST_F(PrintingTest, withoutAPrintServerNobodyWaitsForEver) {
  setenv("CUPS_SERVER", "127.0.0.1:1", 1);
  EXPECT_EQ(viewer::runTrustedScript(viewer::TrustedEvent::kConsole, {}, "app.printerNames.length", "test").text, "0");
}

TEST_F(PrintingTest, withoutADisplayJobsGoWhereTheyAreSent) {
  const PrintServer server;
  const ShownComments document(write(pagesOfText({{{"onetext"}}, {{"twotext"}}})));
  EXPECT_EQ(viewer::runTrustedScript(
                viewer::TrustedEvent::kConsole, document,
                "this.addAnnot({type: 'FreeText', page: 1, rect: [100, 100, 300, 150], contents: 'unsavedtext'});"
                "app.printerNames.join()",
                "test")
                .text,
            "TestPDF");
  const HVPrinter unknown{.name = "Elsewhere"};
  HVPrintParameters parameters{.printer = &unknown};
  EXPECT_EQ(failureOf([&] { HavrView::printWithParameters(document.shown(), &parameters); }),
            "There is no printer \"Elsewhere\".");
  EXPECT_EQ(failureOf([&] { HavrView::printPages(document.shown(), 1, 1); }), "");
  EXPECT_EQ(commentsIn(server.job(1)), "two unsaved |");

  EXPECT_EQ(PDFPrinterPrint(document, CHSPathName::fromPlatformPath(output)), PDFPrinterResult::scheduled);
  EXPECT_EQ(PDFPrinterPrint(document), PDFPrinterResult::refused);
  viewer::runIdleWork();
  EXPECT_EQ(commentsIn(output), "one |two unsaved |");
  EXPECT_FALSE(server.has(2));
}

TEST_F(PrintingTest, thePermissionsHold) {
  const std::string locked = viewer::temporaryPlatformPath("pdf");
  write(pagesOfText({{{"secrettext"}}}));
  shell("qpdf --encrypt '' owner 256 --print=none -- " + source + " " + locked);
  EXPECT_EQ(printIntoFile(ShownComments(locked).shown()), "The document does not permit printing.");
  shell("qpdf --encrypt '' owner 256 --print=low -- " + source + " " + locked);
  EXPECT_EQ(printIntoFile(ShownComments(locked).shown()), "");
  EXPECT_EQ(commentsIn(output), "|");
  EXPECT_EQ(countOf(shell("pdfimages -list " + output), " 150 "), 2u) << "a picture of 150 dots an inch";
}

TEST_F(PrintingTest, aPageThatDrawsForEverIsGivenUp) {
  PdfText text;
  text.add("<< /Type /Catalog /Pages 2 0 R >>");
  text.add("<< /Type /Pages /Kids [3 0 R] /Count 1 >>");
  text.add(
      "<< /Type /Page /Parent 2 0 R /MediaBox [0 0 200 200] /Contents 4 0 R /Resources << /XObject << /F 5 0 R >> >> "
      ">>");
  for (int number = 4; number < 50; ++number)
    text.addStream(
        "/Subtype /Form /BBox [0 0 200 200] /Resources << /XObject << /F " + std::to_string(number + 1) + " 0 R >> >>",
        "/F Do /F Do");
  EXPECT_EQ(printIntoFile(ShownComments(write(text)).shown()), "Page 1 is too complicated to be printed.");
  EXPECT_FALSE(std::filesystem::exists(output));
}

}  // namespace
