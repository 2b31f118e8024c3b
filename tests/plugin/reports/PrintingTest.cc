// Printing, on a real print server.
#include <filesystem>
#include <optional>

#include "host/api/viewer/Printing.h"
#include "host/core/Errors.h"
#include "host/core/IdleCalls.h"
#include "host/print/Printers.h"
#include "host/script/ScriptRunner.h"
#include "host/view/page/PageFiles.h"
#include "host/view/page/ShownDocuments.h"
#include "plugin/model/CHVPrefMgr.h"
#include "plugin/reports/printing/CPDFPrinter.h"
#include "tests/plugin/reports/Reviewed.h"
#include "tests/support/QueuedAnswers.h"
#include "tests/support/ShownComments.h"
#include "tests/support/TestServer.h"
#include "tests/support/WindowDriver.h"

namespace {

// A print server with the one printer "TestPDF", whose jobs stay as files.
class PrintServer {
 public:
  // The settings must be on disk before cupsd starts, and CUPS_SERVER must be set before lpadmin
  // runs, so that lpadmin and the tested printing both reach this server. PreserveJobFiles keeps
  // printed jobs for the tests to read, and FileDevice permits a printer that writes to /dev/null.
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
    // The server stops first; while running it could still write into the folder that is being
    // removed.
    server_.reset();
    std::filesystem::remove_all(folder_);
  }

  void freeze() const { server_->freeze(); }
  // cupsd names a job's data by d, five digits for the job and three for the document: job 1 is
  // d00001-001. Four zeros are fixed here, so this holds for jobs 1 to 9.
  std::string job(int number) const { return folder_ + "/spool/d0000" + std::to_string(number) + "-001"; }
  bool has(int number) const { return std::filesystem::exists(job(number)); }

 private:
  const std::string folder_ = viewer::temporaryPlatformPath();
  // Members are made in the order of their declaration, and address_ needs port_. The server is
  // optional because it can start only after the constructor has written its settings.
  const int port_ = TestServer::freePort();
  const std::string address_ = "127.0.0.1:" + std::to_string(port_);
  std::optional<TestServer> server_;
};

class PrintWindowTest : public WindowDriver {
 protected:
  void pressPrint() {
    GtkWidget* const button = gtk_dialog_get_widget_for_response(GTK_DIALOG(window("Print")), GTK_RESPONSE_OK);
    // A greyed out button ignores clicks, so wait until the dialog has enabled it.
    ASSERT_TRUE(waitFor([&] { return gtk_widget_is_sensitive(button); }));
    takePicture("print-dialog");
    click(button);
  }
  const PrintServer server;
};

TEST_F(PrintWindowTest, openNotesPrintInsideTheirPage) {
  // Flag 4 in /F means print: 28 contains it, 24 does not, so screentext stays off the paper. The
  // popup of closedtext lacks /Open true and stays off as well. The popups reach to x 860, far
  // beyond the 612 of a Letter page, so they have to be moved inwards to be printed whole.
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
  // The job's file can exist before it is complete; two form feeds mean that both pages are there.
  ASSERT_TRUE(waitFor([&] { return server.has(1) && countOf(textOfFile(server.job(1)), "\f") == 2; }));
  EXPECT_EQ(commentsIn(server.job(1)), "one open |two turned |");
  const std::string text = textOfFile(server.job(1));
  // Only the first of the two printed notes has an author, but both have a time.
  EXPECT_TRUE(countOf(text, "Ann") == 1 && countOf(text, "12:00") == 2) << text;
  EXPECT_FALSE(isModified());
  if (const char* folder = std::getenv("MARQEL_PICTURES"))
    shell("pdftoppm -r 60 -png " + server.job(1) + " " + folder + "/job");
}

TEST_F(PrintWindowTest, nobodyHasToWaitForAPrinterThatTakesNoJob) {
  open(pagesOfText({{{"onetext"}}}));
  choose({"File", "Print..."});
  GtkWidget* const button = gtk_dialog_get_widget_for_response(GTK_DIALOG(window("Print")), GTK_RESPONSE_OK);
  ASSERT_TRUE(waitFor([&] { return gtk_widget_is_sensitive(button); }));
  // The dialog needs the server's answers until its button is enabled, so the server may freeze
  // only now, just before the job is sent.
  server.freeze();
  click(button);
  ASSERT_TRUE(waitFor([&] { return shows("Waiting for the printer..."); }));
  takePicture("print-waits");
  click("Cancel");
  // The job may already have reached the server when the user cancels, so the message promises
  // nothing.
  EXPECT_TRUE(waitFor([&] { return shows("The printer has not answered. It may still print the pages."); }));
  choose({"View", "Zoom In"});  // the window works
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
  // Path and text are read while the preview is open, since closing it deletes the file.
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
  // The count of 1 shows that no summary is left open as a second document once it has been sent.
  ASSERT_TRUE(waitFor([&] { return server.has(1) && HavrView::documentCount() == 1; }));
  EXPECT_EQ(commentsIn(server.job(1)), "zoe reply deeper ann bob |");
}

class PrintingTest : public WithPlugin {
 protected:
  // An empty string means success; otherwise it is the text of the error that made shielded return
  // false.
  static std::string failureOf(const std::function<void()>& work) {
    return viewer::shielded(work) ? "" : viewer::textOfError(viewer::lastErrorCode());
  }
  std::string write(const PdfText& text) const {
    viewer::writeWholeFile(source, text.file(1));
    return source;
  }
  // A path in the parameters sends the pages into a file instead of to a printer.
  std::string printIntoFile(HVDoc document) const {
    const CHSPathName path = CHSPathName::fromPlatformPath(output);
    HVPrintParameters parameters{.path = path.get()};
    return failureOf([&] { HavrView::printWithParameters(document, &parameters); });
  }
  const std::string source = viewer::temporaryPlatformPath("pdf"), output = viewer::temporaryPlatformPath("pdf");
};

TEST_F(PrintingTest, withoutAPrintServerNobodyWaitsForEver) {
  // With nothing listening on port 1 the connection is refused at once, and the list of printers
  // is empty.
  setenv("CUPS_SERVER", "127.0.0.1:1", 1);
  EXPECT_EQ(viewer::runTrustedScript(viewer::TrustedEvent::kConsole, {}, "app.printerNames.length", "test").text, "0");
}

TEST_F(PrintingTest, withoutADisplayJobsGoWhereTheyAreSent) {
  const PrintServer server;
  const ShownComments document(write(pagesOfText({{{"onetext"}}, {{"twotext"}}})));
  // The comment is added in memory and not saved, yet it must be printed. Its page 1 is the second
  // page, as is the 1 given to printPages below.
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

  // With a path the work is only put off until runIdleWork. The second call, without one, is
  // refused, and the last check shows that no job 2 was sent.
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
  // Printing in low quality is permitted, but only as a picture: the page has no words left, and
  // pdfimages names 150 once for each direction.
  shell("qpdf --encrypt '' owner 256 --print=low -- " + source + " " + locked);
  EXPECT_EQ(printIntoFile(ShownComments(locked).shown()), "");
  EXPECT_EQ(commentsIn(output), "|");
  EXPECT_EQ(countOf(shell("pdfimages -list " + output), " 150 "), 2u) << "a picture of 150 dots an inch";
}

// The place of the first block of pixels that differs plainly; empty when all are alike.
std::string firstDifference(const viewer::Surface& a, const viewer::Surface& b) {
  // Two ways of drawing the same shape give slightly different edges. So differences are summed
  // with their signs over blocks of 6 by 6 pixels, where small shifts tend to cancel out. A block
  // counts once its sum for one colour part exceeds 24 * 36 = 864, an average of 24 out of 255.
  constexpr int kSide = 6, kPlain = 24;
  // Size and stride are taken from the first surface for both, so the two must have the same size
  // and format.
  const int stride = cairo_image_surface_get_stride(a.get());
  const unsigned char *first = cairo_image_surface_get_data(a.get()), *second = cairo_image_surface_get_data(b.get());
  // A rest narrower than a block is not compared: of 400 columns the last 4, of 500 rows the last
  // 2.
  for (int top = 0; top + kSide <= cairo_image_surface_get_height(a.get()); top += kSide)
    for (int left = 0; left + kSide <= cairo_image_surface_get_width(a.get()); left += kSide)
      for (int part = 0; part < 3; ++part) {
        int difference = 0;
        for (int y = top; y < top + kSide; ++y)
          for (int x = left; x < left + kSide; ++x)
            difference += first[y * stride + x * 4 + part] - second[y * stride + x * 4 + part];
        if (std::abs(difference) > kPlain * kSide * kSide) return std::to_string(left) + ", " + std::to_string(top);
      }
  return "";
}

TEST_F(PrintingTest, pagesLookAsOnTheScreen) {
  constexpr int kWidth = 400, kHeight = 500;
  PdfText text;
  text.add(
      "<< /Type /Catalog /Pages 2 0 R /AcroForm << /NeedAppearances true /Fields [13 0 R 15 0 R] /DA (/Helv 20 Tf) >> "
      ">>");
  text.add("<< /Type /Pages /Kids [3 0 R 4 0 R] /Count 2 /MediaBox [0 0 400 500] >>");
  // Both pages share the contents in object 5, but /I is the red image on the first page and the
  // blue one on the second. Contents drawn with the other page's resources would show the wrong
  // colour.
  const std::string page =
      "<< /Type /Page /Parent 2 0 R /Contents 5 0 R /Resources << /Font << /F 6 0 R >> /XObject << /I ";
  // The order in /Annots is the order of drawing: square 14 covers part of field 13, and field 15
  // lies over the square.
  text.add(page + "7 0 R >> >> /Annots [13 0 R 9 0 R 10 0 R 14 0 R 15 0 R] >>");
  text.add(page + "8 0 R >> >> /Rotate 90 /Annots [9 0 R 10 0 R] >>");
  text.addStream("", "q 100 0 0 100 20 20 cm /I Do Q BT /F 40 Tf 20 420 Td (Marked) Tj 0 -60 Td (Marked too) Tj ET");
  text.add("<< /Type /Font /Subtype /Type1 /BaseFont /Helvetica-Bold >>");
  const std::string image =
      "/Type /XObject /Subtype /Image /Width 1 /Height 1 /BitsPerComponent 8 /ColorSpace /DeviceRGB";
  // The length is given because the bytes contain zeros, at which a plain C string would end.
  text.addStream(image, std::string("\xFF\0\0", 3));
  text.addStream(image, std::string("\0\0\xFF", 3));
  const std::string mark = "<< /Type /Annot /Subtype /Highlight /F 4 /C [1 1 0] /AP << /N 11 0 R >> /Rect ";
  text.add(mark + "[10 410 380 460] /QuadPoints [10 460 380 460 10 410 380 410] >>");
  text.add(mark + "[10 350 380 400] /QuadPoints [10 400 380 400 10 350 380 350] >>");
  text.addStream("/Type /XObject /Subtype /Form /BBox [0 0 370 50] /Resources << /ExtGState << /G 12 0 R >> >>",
                 "/G gs 1 1 0 rg 0 0 150 50 re f 160 0 210 50 re f");
  // Without this blend mode the yellow of the highlights would hide the words beneath.
  text.add("<< /BM /Multiply >>");
  // The fields have no /AP, so their look has to be made from their entries, which NeedAppearances
  // asks for.
  text.add("<< /Type /Annot /Subtype /Widget /F 4 /FT /Tx /T (name) /V (Filled in) /Rect [150 200 350 230] >>");
  text.add("<< /Type /Annot /Subtype /Square /F 4 /C [0 .5 0] /IC [0 .5 0] /Rect [200 150 230 300] >>");
  text.add(
      "<< /Type /Annot /Subtype /Widget /F 4 /FT /Tx /T (box) /MK << /BC [1 0 1] /BG [0 1 1] >> /Rect [190 260 260 "
      "290] >>");
  const ShownComments document(write(text));
  ASSERT_EQ(printIntoFile(document.shown()), "");

  const viewer::Owned<PopplerDocument, &g_object_unref> printed(
      poppler_document_new_from_file(("file://" + output).c_str(), nullptr, nullptr));
  ASSERT_TRUE(printed);
  const viewer::PaperAndOrder paper = viewer::PrintChoice().arrangement();
  for (const int number : {0, 1}) {
    // The second page is turned by 90 degrees, so its sides change places: 500 by 400.
    const int width = number ? kHeight : kWidth, height = number ? kWidth : kHeight;
    const viewer::Picture shown = viewer::drawPicture({.contents = viewer::contentsFile(document, number),
                                                       .annotations = viewer::annotationsFile(document, number),
                                                       .paper = {},
                                                       .region = {0, 0, width, height}});
    const viewer::Surface sheet(cairo_image_surface_create(CAIRO_FORMAT_RGB24, width, height));
    const viewer::Owned<cairo_t, &cairo_destroy> canvas(cairo_create(sheet.get()));
    // A PDF page brings no background of its own, so the sheet is painted white first.
    cairo_set_source_rgb(canvas.get(), 1, 1, 1);
    cairo_paint(canvas.get());
    // The printed page lies in the middle of its paper. On paper 612 wide the shift is (400 - 612)
    // / 2 = -106, which brings the page's left edge to 0.
    cairo_translate(canvas.get(), (width - paper.width) / 2, (height - paper.height) / 2);
    const viewer::Owned<PopplerPage, &g_object_unref> page(poppler_document_get_page(printed.get(), number));
    poppler_page_render(page.get(), canvas.get());
    EXPECT_EQ(firstDifference(shown.whole.surface(), sheet), "") << "page " << number + 1;
  }
  // The field's value is still text on paper, not a picture of it, and is there once.
  EXPECT_EQ(countOf(textOfFile(output), "Filled in"), 1u);
}

// On paper it is drawn as far as on the screen.
TEST_F(PrintingTest, aPageThatDrawsForEverBecomesAPicture) {
  PdfText text;
  text.add("<< /Type /Catalog /Pages 2 0 R >>");
  text.add("<< /Type /Pages /Kids [3 0 R] /Count 1 >>");
  text.add(
      "<< /Type /Page /Parent 2 0 R /MediaBox [0 0 200 200] /Contents 4 0 R /Resources << /XObject << /F 5 0 R >> >> "
      ">>");
  // Each form draws the next one twice, so the work doubles with each object: number 49 would be
  // drawn 2^45 times. No program finishes that, so the drawing has to be cut off and printed as a
  // picture.
  for (int number = 4; number < 50; ++number)
    text.addStream(
        "/Subtype /Form /BBox [0 0 200 200] /Resources << /XObject << /F " + std::to_string(number + 1) + " 0 R >> >>",
        "/F Do /F Do");
  EXPECT_EQ(printIntoFile(ShownComments(write(text)).shown()), "");
  EXPECT_EQ(countOf(shell("pdfimages -list " + output), " 300 "), 2u) << "a picture of 300 dots an inch";
}

}  // namespace
