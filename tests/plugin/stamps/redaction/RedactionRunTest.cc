// "Apply Redactions", from the marks to the saved file. What the viewer can remove is tested with the viewer.
#include <gdk/gdkkeysyms.h>

#include <qpdf/QPDFEmbeddedFileDocumentHelper.hh>
#include <qpdf/QPDFWriter.hh>

#include "host/api/HavrSupport.h"
#include "host/api/Notifications.h"
#include "host/api/viewer/Redaction.h"
#include "host/view/window/Find.h"
#include "plugin/core/PluginIdentity.h"
#include "plugin/stamps/redaction/CHVRedactTool.h"
#include "tests/plugin/stamps/redaction/RedactionDriver.h"
#include "tests/support/driver/InputDevices.h"

namespace {

using Files = std::vector<std::pair<std::string, std::string>>;  // names and contents

// Stands in for the viewer's removal for as long as it lives.
class OtherRemoval {
 public:
  using Removal = std::function<bool(PDDoc, const PDRedactions&)>;
  // The removal is stored before the replacement takes effect, since call() reads it from there.
  explicit OtherRemoval(Removal removal) {
    removal_ = std::move(removal);
    HavrSupport::replace<PDModel::applyRedactions>(gPDModelHFT, &call, gExtensionID);
  }
  ~OtherRemoval() { HavrSupport::withdraw<PDModel::applyRedactions>(gPDModelHFT, &call); }

 private:
  // The function table takes a plain function pointer, which cannot carry an object. The removal
  // is therefore static, and two of these objects must not live at the same time.
  static bool call(PDDoc document, const PDRedactions* redactions) { return removal_(document, *redactions); }
  static inline Removal removal_;
};

// Drives "Apply Redactions" as a person would, or calls CommentApplyRedactions directly. Its
// helpers build letters with a mark over the name and packages of such letters, and take files out
// of a saved package again.
class RedactionRunTest : public RedactionDriver {
 protected:
  // Confirms, gives that answer to the closing message, and tells what it said.
  std::string apply(int closingAnswer = kNo) {
    showToolbar();
    // Both answers are queued before the click, because the run and its questions happen within
    // it. A run that asks more or less than two questions fails the count below.
    viewer::answerNextAlert(kOK);
    viewer::answerNextAlert(closingAnswer);
    click("Apply Redactions");
    const Texts alerts = viewer::takeAlertLog();
    EXPECT_EQ(alerts.size(), 2u);
    EXPECT_TRUE(says(alerts.at(0), "You are about to permanently redact"));
    return alerts.back();
  }

  // Presses Escape as if the viewer were busy.
  void queueEscape() const {
    GdkEvent* const event = gdk_event_new(GDK_KEY_PRESS);
    // gdk_event_free gives up a reference to the window, so the event needs one of its own.
    // gdk_event_put queues a copy, which lets the original be freed right away.
    event->key.window = GDK_WINDOW(g_object_ref(gtk_widget_get_window(documentWindow())));
    event->key.keyval = GDK_KEY_Escape;
    gdk_event_put(event);
    gdk_event_free(event);
  }

  // "Dear " takes letters 0 to 4, so the mark starts at letter 5 and is as long as the name. The
  // added contents let a test break the page.
  static std::string letter(const std::string& name, const std::string& moreContents = "") {
    return pagesOfText({{{"Dear " + name + " hello"}, {markOver(5, int(name.size()))}, "", moreContents}}).file(1);
  }
  static std::string withPassword(const std::string& bytes) {
    QPDF file;
    file.processMemoryFile("plain", bytes.data(), bytes.size());
    QPDFWriter writer(file);
    writer.setOutputMemory();
    // The password "key" is set for both the user and the owner, so the file cannot be opened
    // without it.
    writer.setR6EncryptionParameters("key", "key", true, true, true, true, true, true, qpdf_r3p_full, true);
    writer.write();
    return textOfBuffer(writer.getBufferSharedPointer());
  }
  // A PDF with one blank page and the given files embedded. The default entry /Collection makes it
  // a package; without it the files are mere attachments. Names have to come in ascending order,
  // as a PDF name tree requires.
  static std::string package(const Files& files, const std::string& catalogEntries = "/Collection << >>") {
    std::string names;
    // Catalog, page tree and page are objects 1 to 3, so the first file is object 4 and the second
    // object 5. The streams have to be added in this same order below.
    for (size_t index = 0; index < files.size(); ++index)
      names += "(" + files[index].first + ") << /F (" + files[index].first + ") /EF << /F " +
               std::to_string(4 + index) + " 0 R >> >> ";
    PdfText text;
    text.add("<< /Type /Catalog /Pages 2 0 R " + catalogEntries + " /Names << /EmbeddedFiles << /Names [" + names +
             "] >> >> >>");
    text.add("<< /Type /Pages /Count 1 /Kids [3 0 R] >>");
    text.add("<< /Type /Page /Parent 2 0 R /MediaBox [0 0 612 792] >>");
    for (const auto& [name, contents] : files) text.addStream("/Type /EmbeddedFile", contents);
    return text.file(1);
  }
  // Answers the path of a copy.
  static std::string fileIn(const std::string& package, const std::string& name) {
    // Writing the embedded file to a path of its own lets the answer be passed in again, to reach
    // a file in a package within a package.
    QPDF file;
    file.processFile(package.c_str());
    const std::string copy = viewer::temporaryPlatformPath("pdf");
    viewer::writeWholeFile(
        copy, textOfBuffer(
                  QPDFEmbeddedFileDocumentHelper(file).getEmbeddedFile(name)->getEmbeddedFileStream().getStreamData()));
    return copy;
  }
  static std::string textOfBuffer(const std::shared_ptr<Buffer>& buffer) {
    // The length is passed along because PDF bytes may contain zeros, at which a plain C string
    // would end.
    return {reinterpret_cast<const char*>(buffer->getBuffer()), buffer->getSize()};
  }
};

TEST_F(RedactionRunTest, aWordAnAreaAndAPictureAreMarkedAppliedAndSaved) {
  PdfText text;
  text.add("<< /Type /Catalog /Pages 2 0 R >>");
  text.add("<< /Type /Pages /Count 1 /Kids [3 0 R] >>");
  text.add(
      "<< /Type /Page /Parent 2 0 R /MediaBox [0 0 612 792] /Contents 4 0 R /Resources << /XObject << /Photo 5 0 R "
      "/Seal 6 0 R >> /Font << /F << /Type /Font /Subtype /Type1 /BaseFont /Courier >> >> >> >>");
  // The photo covers x 100 to 220, the blue triangle 240 to 360, and the seal 420 to 500. The gaps
  // between them let one drag take half of the first two and miss the seal.
  text.addStream("",
                 "BT /F 20 Tf 100 700 Td (Dear Margaret, hello) Tj ET q 120 0 0 120 100 520 cm /Photo Do Q "
                 "0 0 1 rg 240 520 m 360 520 l 300 640 l f q 80 0 0 80 420 540 cm /Seal Do Q");
  const std::string image = "/Subtype /Image /ColorSpace /DeviceGray /BitsPerComponent 8 /Width 8 ";
  // Eight pixels a row and two rows: the left half of the picture spells "left" and the right half
  // "FACE". So the bytes of the saved file tell which pixels were removed.
  text.addStream(image + "/Height 2", "leftFACEleftFACE");
  text.addStream(image + "/Height 1", "OUR-SEAL");
  open(text);
  const std::string original = viewer::readWholeFile(path);
  // Reads the text afresh at each call, so it can be compared before and after the run. Positions
  // are 16.16 fixed point, hence the division by 65536.
  const auto placeOfHello = [&] {
    const auto words = viewer::PageText::of(viewer::documentOf(model), 0);
    return words->quad(int32_t(words->characters().find(U"hello"))).bottomLeft.h / 65536.0;
  };
  const double before = placeOfHello();

  chooseMarkingTool();
  // Letters 5 to 12 are "Margaret"; the drag starts one point inside the first letter and ends
  // where the last one does.
  drag(at(xOfLetter(5) + 1, 705), at(xOfLetter(13), 705));
  // From x 162 to 300 lie the right half of the photo, whose fifth pixel column starts at 160, and
  // the left half of the triangle.
  drag(at(162, 650), at(300, 510));
  // The middle of the seal; a double click marks the whole picture.
  doubleClick(at(460, 580));
  ASSERT_EQ(marks().size(), 3u);
  // This spot lies between photo and triangle but inside the area mark, so the menu is that of the
  // mark.
  rightClick(at(230, 600));
  choose({"Properties*"});
  click("Use Overlay Text");
  click("Redaction Code:");
  click("Close");
  takePicture("redaction-marked");

  // Saving with marks not yet applied asks first, and Cancel has to leave the file as it was.
  viewer::answerNextAlert(kCancel);
  choose({"File", "Save"});
  EXPECT_EQ(viewer::takeAlertLog().size(), 1u);
  EXPECT_EQ(viewer::readWholeFile(path), original);

  EXPECT_TRUE(says(apply(), "successfully applied"));
  takePicture("redaction-applied");
  // An undo would bring the removed contents back.
  EXPECT_FALSE(viewer::pressMenuItem("Undo"));
  EXPECT_FALSE(viewer::findNext(document, u"Margaret", viewer::FindDirection::kForwards));
  EXPECT_TRUE(waitFor([] { return !CHVRedact::doApplyRedactionsEnabled(); }));
  // The word behind the removed name must not move up into the gap.
  EXPECT_NEAR(placeOfHello(), before, 0.01);
  EXPECT_EQ(colorAt(200, 705), kBlack);
  // At height 540 the triangle reaches from x 250 to 350. The mark ends at 300, so 280 has turned
  // black and 320 is still blue.
  EXPECT_EQ(colorAt(280, 540), kBlack);
  EXPECT_EQ(colorAt(320, 540), kBlue);

  const std::string file = saveUnderNewName(), bytes = bytesOfFile(file);
  for (const char* secret : {"Margaret", "FACE", "OUR-SEAL", "/Redact"})
    EXPECT_EQ(countOf(secret, bytes), 0u) << secret;
  // The unmarked half of the photo keeps its pixels.
  EXPECT_TRUE(says(bytes, "left"));
  EXPECT_TRUE(says(textOfFile(file), "Personal data"));
  EXPECT_EQ(viewer::readWholeFile(path), original);
}

TEST_F(RedactionRunTest, aNameIsFoundOnThirtyPagesAndOnlyTheUntickedPlaceStays) {
  PdfText text;
  std::string kids;
  // Objects 1 to 4 are catalog, page tree, document information and scan. Then come a page and its
  // contents in turn, so page index 4 is object 13 and its contents are object 14.
  for (int page = 0; page < 30; ++page) kids += std::to_string(5 + 2 * page) + " 0 R ";
  text.add("<< /Type /Catalog /Pages 2 0 R >>");
  text.add(
      "<< /Type /Pages /Count 30 /MediaBox [0 0 612 792] /Kids [" + kids +
      "] /Resources << /XObject << /Scan 4 0 R >> /Font << /F << /Type /Font /Subtype /Type1 /BaseFont /Times-Roman "
      ">> >> >> >>");
  text.add("<< /Author (Ann Miller) /Title (Minutes) >>");
  // The left half white, the right half black.
  text.addStream(
      "/Subtype /Image /Width 64 /Height 61 /ImageMask true /Filter /CCITTFaxDecode /DecodeParms << /K -1 /Columns 64 "
      ">>",
      "\x23\x60\xD5" + std::string(14, '\xFF') + std::string("\xFE\x00\x20\x02", 4));
  for (int page = 0; page < 30; ++page) {
    std::string contents = "BT /F 12 Tf 14 TL 100 700 Td (Present were Ann Miller and Joann Millers.) Tj ET";
    // The next three lines break the name over two lines in capitals, break it with a hyphen, and
    // lay it as invisible text over a scan.
    if (page == 1) contents = "BT /F 12 Tf 14 TL 100 700 Td (The chair thanked ANN) Tj (MILLER warmly.) ' ET";
    if (page == 2) contents = "BT /F 12 Tf 14 TL 100 700 Td (Nobody but Ann Mil-) Tj (ler spoke.) ' ET";
    if (page == 4) contents = "q 612 0 0 792 0 0 cm /Scan Do Q 3 Tr " + contents;
    if (page == 6 || page == 7) contents = "0 0 99 99 re f";
    text.add("<< /Type /Page /Parent 2 0 R /Contents " + std::to_string(6 + 2 * page) + " 0 R" +
             (page == 3 ? " /Rotate 90" : "") + " >>");
    text.addStream("", contents);
  }
  openBytes(text.file(1, "/Info 3 0 R"));
  showToolbar();
  click("Search and Redact");
  type("ann miller\n");
  // 26 pages have the usual sentence, where "Joann Millers" matches too: 52 places. The two pages
  // with a broken name add one each, which makes 54. As whole words there are 26 and 2, so 28.
  widget("54 places on 28 pages.");
  click("Whole words");
  widget("28 places on 28 pages.");
  widget("No text to search on pages 7-8. Scans and pictures have to be marked by hand.");
  click("Present were Ann Miller and Joann Millers.");
  // Unticks the place on the first page, which leaves 27 and makes the first mark lie on page
  // index 1.
  press("space");
  takePicture("search-and-redact");
  click(at("Mark for Redaction", window("Search and Redact")));
  ASSERT_EQ(marks().size(), 27u);
  EXPECT_EQ(marks()[0]->getPage(), 1);
  EXPECT_TRUE(shows("Marked 27 places. Nothing is removed until you choose Apply Redactions."));
  // The message about the marks has to go together with them, and one undo has to cover all 27.
  choose({"Edit", "Undo*"});
  EXPECT_FALSE(shows("Marked 27 places. Nothing is removed until you choose Apply Redactions."));
  choose({"Edit", "Redo*"});
  ASSERT_EQ(marks().size(), 27u);

  click("Search and Redact");
  type("Ann Miller");
  // The place of Cancel is looked up before the search starts, so that nothing but the raw key and
  // pointer events stands between Return and the click.
  const Spot cancel = at("Cancel", window("Search and Redact"));
  for (const bool down : {true, false}) driver::setKeys("Return", down);
  driver::movePointer(cancel.x, cancel.y);
  driver::clickButton(1);  // while the search goes on
  settle();
  EXPECT_TRUE(waitFor([this] {
    // The page at which the search stops depends on the speed of the machine, so only the
    // beginning of the sentence is compared.
    return std::ranges::any_of(
        texts(), [](const std::string& text) { return text.starts_with("The search was stopped before page "); });
  }));
  click("Search");
  // The name was searched without "Whole words" this time, hence 54 again, of which the 27 marked
  // before are told apart.
  widget("54 places on 28 pages, 27 already marked.");
  press("Escape");

  // Yes to the closing question leads on to the window "Examine Document".
  EXPECT_TRUE(says(apply(kYes), "Page 5 is a scan"));
  takePicture("examine-document");
  click(at("Remove", window("Examine Document")));
  const std::string file = saveUnderNewName(), words = textOfFile(file);
  // The one left is the unticked place. The author entry held the same name and must be gone from
  // the file as well.
  EXPECT_EQ(countOf("Ann Miller", bytesOfFile(file)), 1u);
  EXPECT_EQ(countOf("Ann", words), 1u);
  // The longer name was no whole word match, so it has to survive on all 26 pages, also where its
  // neighbour was removed.
  EXPECT_EQ(countOf("Joann Millers.", words), 26u);
  for (const char* secret : {"ANN", "MILLER", "Mil-", "ler spoke"}) EXPECT_EQ(countOf(secret, words), 0u) << secret;
}

TEST_F(RedactionRunTest, theSearchAlsoFindsWhatALayerOrTheCropBoxHides) {
  PdfText text;
  text.add("<< /Type /Catalog /Pages 2 0 R /OCProperties << /OCGs [5 0 R] /D << /OFF [5 0 R] >> >> >>");
  text.add("<< /Type /Pages /Count 1 /Kids [3 0 R] /MediaBox [0 0 612 792] /CropBox [50 400 612 792] >>");
  text.add(
      "<< /Type /Page /Parent 2 0 R /Contents 4 0 R /Resources << /Properties << /L 5 0 R >> /Font << /F << /Type "
      "/Font /Subtype /Type1 /BaseFont /Courier >> >> >> >>");
  // The second text belongs to a layer that is switched off. The third ends up at height 700 - 99
  // - 500 = 101, below the crop box, which starts at 400.
  text.addStream("",
                 "BT /F 12 Tf 100 700 Td (shown Alice) Tj /OC /L BDC 0 -99 Td (layer Alice) Tj EMC 0 -500 Td (cropped "
                 "Alice) Tj ET");
  text.add("<< /Type /OCG /Name (L) >>");
  open(text);
  showToolbar();
  click("Search and Redact");
  type("alice\n");
  widget("3 places on 1 page.");
  takePicture("search-hidden-text");
  click(at("Mark for Redaction", window("Search and Redact")));
  EXPECT_TRUE(says(apply(), "successfully applied"));
  const std::string bytes = bytesOfFile(saveUnderNewName());
  EXPECT_EQ(countOf("Alice", bytes), 0u);
  // The words beside the name stay, so the run has removed letters and not whole lines.
  for (const char* word : {"shown", "layer", "cropped"}) EXPECT_TRUE(says(bytes, word));
}

TEST_F(RedactionRunTest, theSearchSaysThatItMayMissUrduWords) {
  PdfText text;
  text.add("<< /Type /Catalog /Pages 2 0 R >>");
  text.add("<< /Type /Pages /Count 1 /Kids [3 0 R] /MediaBox [0 0 612 792] >>");
  // The font maps the code of "a" to U+06C1, a letter of the Arabic script, so the page has text
  // in the script of the words searched for.
  text.add(
      "<< /Type /Page /Parent 2 0 R /Contents 4 0 R /Resources << /Font << /F << /Type /Font /Subtype /Type1 /BaseFont "
      "/Courier /Encoding << /Differences [97 /uni06C1] >> >> >> >> >>");
  text.addStream("", "BT /F 12 Tf 100 700 Td (a) Tj ET");
  open(text);
  showToolbar();
  click("Search and Redact");
  type("قریشی\n");
  widget("Words in this script may be missed. Please look for others.");
}

TEST_F(RedactionRunTest, aMarkThatTwoPagesListIsAppliedToBoth) {
  std::string file =
      pagesOfText({{{"Dear Alice"}, {markOver(5, 5) + " /Contents (Alice)"}}, {{"Love Alice"}, {"/Subtype /Text"}}})
          .file(1);
  // Makes the second page list the mark of the first instead of its own note. Old and new text are
  // both 11 characters long, so the byte offsets in the file still hold.
  openBytes(file.replace(file.find("/Annots [ 5"), 11, "/Annots [ 4"));
  EXPECT_TRUE(says(apply(), "successfully applied"));
  // The name stood on both pages and in the contents of the mark itself.
  EXPECT_EQ(countOf("Alice", bytesOfFile(saveUnderNewName())), 0u);
}

TEST_F(RedactionRunTest, aPackageIsRedactedInsideAndWhatWasPassedOverIsNamed) {
  // A plain letter, one that needs a password, a package inside the package, and a file that is no
  // PDF. The inner package is named .bin, so it has to be recognised by what it holds.
  openBytes(package({{"a.pdf", letter("Alice")},
                     {"b.pdf", withPassword(letter("Berta"))},
                     {"c.bin", package({{"deep.pdf", letter("Carla")}})},
                     {"d.txt", "no PDF"}}));
  // Marks inside the embedded files make a save ask too, and Cancel makes it fail.
  viewer::answerNextAlert(kCancel);
  EXPECT_FALSE(HavrView::saveDocument(document));
  viewer::takeAlertLog();

  // An empty answer does not open b.pdf, so the run passes over it and has to name it. The text
  // file needs no mention.
  viewer::answerNextPassword("");
  const std::string message = apply();
  EXPECT_TRUE(says(message, "Nothing was removed from them: b.pdf."));
  EXPECT_FALSE(says(message, "successfully"));
  // Saving may ask for the password again, so another empty answer is ready.
  viewer::answerNextPassword("");
  const std::string file = saveUnderNewName();
  EXPECT_EQ(viewer::takeAlertLog(), Texts{});
  for (const std::string& inner : {fileIn(file, "a.pdf"), fileIn(fileIn(file, "c.bin"), "deep.pdf")}) {
    EXPECT_TRUE(says(textOfFile(inner), "hello"));
    for (const char* secret : {"Alice", "Carla", "/Redact"}) EXPECT_EQ(countOf(secret, bytesOfFile(inner)), 0u);
  }
  EXPECT_EQ(countOf("Alice", bytesOfFile(file)), 0u);

  // With the right password the remaining letter is redacted too, and the message has no exception
  // left to name.
  viewer::answerNextPassword("key");
  EXPECT_TRUE(says(apply(), "successfully applied"));
}

TEST_F(RedactionRunTest, aFieldGoesOnlyWhenThePersonAgreesAndIsNamedAfterwards) {
  // The rectangle of the field encloses the mark, so the field cannot stay when the place is
  // redacted.
  open(pagesOfText({{{"Dear Alice hello"},
                     {markOver(5, 5), "/Subtype /Widget /FT /Tx /T (memo) /V (all of it) /Rect [9 9 600 780]"}}}));
  showToolbar();
  const auto applyWith = [&](std::initializer_list<int> answers) {
    for (const int answer : answers) viewer::answerNextAlert(answer);
    click("Apply Redactions");
    return viewer::takeAlertLog();
  };
  // Cancel at the second question, after the run was confirmed, has to leave mark and document
  // untouched.
  EXPECT_TRUE(says(applyWith({kOK, kCancel}).back(), "(1) will be removed as a whole"));
  EXPECT_EQ(marks().size(), 1u);
  EXPECT_FALSE(isModified());

  // The three answers are for the confirmation, the question about the field and the closing
  // message.
  const Texts alerts = applyWith({kOK, kOK, kNo});
  ASSERT_EQ(alerts.size(), 3u);
  EXPECT_TRUE(says(alerts.back(), "removed as a whole: form fields (1)."));
  EXPECT_TRUE(marks().empty());
}

TEST_F(RedactionRunTest, aRefusalChangesNothingAndReachesTheCaller) {
  // The string in the added contents never ends, so the page cannot be read to its end. The run
  // has to refuse instead of removing a part.
  openBytes(letter("Alice", "/Missing Do (unclosed"));
  const std::string message = apply(kOK);
  EXPECT_TRUE(says(message, "Page 1: "));
  EXPECT_TRUE(says(message, "Nothing was removed from this document"));
  EXPECT_EQ(marks().size(), 1u);
  EXPECT_FALSE(isModified());

  // Called directly, the same refusal comes as an error, which guarded turns into false. The code
  // tells the caller the reason, and no alert is shown.
  EXPECT_FALSE(guarded([&] { CommentApplyRedactions(document, false); }));
  EXPECT_EQ(Core::errorCode(), kErrorRedactionRefused);
  EXPECT_EQ(viewer::takeAlertLog(), Texts{});

  // A removal that answers false without raising an error has to count as a refusal as well.
  const OtherRemoval saysNo([](PDDoc, const PDRedactions&) { return false; });
  EXPECT_TRUE(says(apply(kOK), "Nothing was removed from this document"));
  EXPECT_FALSE(guarded([&] { CommentApplyRedactions(document, false); }));
}

TEST_F(RedactionRunTest, aFailureInALaterFileLeavesNothingOfTheEarlierOne) {
  // The run takes the files in turn and stops at the broken b.pdf, when a.pdf is done and c.pdf
  // not yet begun. The message has to tell these three states apart.
  openBytes(package({{"a.pdf", letter("Alice")}, {"b.pdf", letter("Berta", "(unclosed")}, {"c.pdf", letter("Carla")}}));
  const std::string message = apply(kOK);
  for (const char* words : {"b.pdf: Page 1: ", "have been applied: a.pdf.", "have not been applied: c.pdf."})
    EXPECT_TRUE(says(message, words));
  PDSaveParameters usual;
  PDModel::saveDocumentWithParameters(model, &usual);
  // The raw bytes are searched along with the decoded ones, so that an earlier state of a.pdf left
  // in the file would be found too.
  EXPECT_EQ(countOf("Alice", viewer::readWholeFile(path) + bytesOfFile(path)), 0u);
  EXPECT_EQ(countOf("Carla", bytesOfFile(path)), 1u);
}

TEST_F(RedactionRunTest, eachWindowAppliesItsOwnMarksAndARememberedAnswerIsNotAskedFor) {
  openBytes(letter("Alice"));
  showToolbar();
  // Opening the second letter makes model and documentWindow() refer to that one, so those of the
  // first are kept here.
  const PDDoc first = model;
  GtkWidget* const firstWindow = documentWindow();
  openBytes(letter("Berta"));
  showToolbar();
  viewer::answerNextAlert(kOK);
  // The second argument has the answer remembered, so the later run in the first window asks for
  // the confirmation alone.
  viewer::answerNextAlert(kNo, true);
  rightClick(at(xOfLetter(7), yOfLine(0)));
  choose({"Apply Redactions"});
  EXPECT_TRUE(marks().empty());
  // Applying in the second window must not touch the mark of the first.
  EXPECT_EQ(CHVRedact::instance()->getMarks(first).size(), 1u);
  viewer::closeShown(document);

  viewer::takeAlertLog();
  viewer::answerNextAlert(kOK);
  click(at("Apply Redactions", firstWindow));
  EXPECT_TRUE(CHVRedact::instance()->getMarks(first).empty());
  EXPECT_EQ(viewer::takeAlertLog().size(), 1u);
  // The remembered answer is put back, because apply() in the other tests counts on being asked.
  HavrView::storeAlertAnswer("Redact:RemoveHidden", 0);
}

TEST_F(RedactionRunTest, escapeStopsThisRunAndNotTheNext) {
  openBytes(letter("Alice"));
  // The key press is waiting before the run starts and is used up by it, so the second call below
  // goes through.
  queueEscape();
  EXPECT_FALSE(guarded([&] { CommentApplyRedactions(document, false); }));
  EXPECT_EQ(marks().size(), 1u);
  EXPECT_FALSE(isModified());
  CommentApplyRedactions(document, false);
  EXPECT_TRUE(marks().empty());
}

TEST_F(RedactionRunTest, otherWindowsLiveWhileManyMarksGo) {
  // Replaces the hour set by the driver with no time at all, so the run lets other windows have
  // their turn from the start.
  viewer::gUnnoticedWork = {};
  open(pagesOfText({{{"Dear Ann hello"}, std::vector<std::string>(50, markOver(5, 3))}}));
  struct Seen {
    int turnsOfOthers = 0;
    std::vector<int> atRemovals = {};
  } seen;
  // The count is never zero after the increment, and GLib keeps a timer going as long as its
  // function answers nonzero.
  const auto countTurn = [](gpointer data) -> gboolean { return ++static_cast<Seen*>(data)->turnsOfOthers; };
  // Notes at each removal how many turns the timer has had. The pause of 2 ms is longer than the
  // timer's 1 ms, so a turn is due by the next removal.
  const auto noteRemoval = +[](PDPage, int32_t, void* data) {
    static_cast<Seen*>(data)->atRemovals.push_back(static_cast<Seen*>(data)->turnsOfOthers);
    g_usleep(2000);
  };
  const guint timer = g_timeout_add(1, countTurn, &seen);
  Notifications::annotationWillBeRemoved.listen(nullptr, noteRemoval, &seen);
  CommentApplyRedactions(document, false);
  // The listener and the timer both point to a local variable, so they have to be gone before the
  // test returns.
  Notifications::annotationWillBeRemoved.stopListening(nullptr, noteRemoval, &seen);
  g_source_remove(timer);
  // This has to stop the test on failure, as the next line reads the first and last entries.
  ASSERT_GE(seen.atRemovals.size(), 50u);
  // More turns at the last removal than at the first mean that the main loop ran in between.
  EXPECT_GT(seen.atRemovals.back(), seen.atRemovals.front());
}

TEST_F(RedactionRunTest, anEscapeWhileMarksGoStopsBeforeTheNextFile) {
  openBytes(package({{"a.pdf", letter("Alice")}, {"b.pdf", letter("Bob")}}));
  viewer::gUnnoticedWork = {};
  // Presses Escape while a mark is being removed and then waits 20 ms, so the key is there when
  // the run next looks for it. The run has to end with an error before b.pdf.
  std::function<void()> pressEscape = [this] {
    queueEscape();
    g_usleep(20'000);
  };
  // The listener is a plain function, so the std::function travels through its data pointer. It
  // must not be const and has to outlive the listening.
  const auto noteRemoval = +[](PDPage, int32_t, void* press) { (*static_cast<std::function<void()>*>(press))(); };
  Notifications::annotationWillBeRemoved.listen(nullptr, noteRemoval, &pressEscape);
  EXPECT_FALSE(guarded([&] { CommentApplyRedactions(document, false); }));
  Notifications::annotationWillBeRemoved.stopListening(nullptr, noteRemoval, &pressEscape);
}

TEST_F(RedactionRunTest, marksGoWithAllThatQuotesThemAlsoAfterACancel) {
  // Object 4 is the mark, 5 its popup and 6 a note in reply to it. The annotation on the second
  // page replies to that note, so the chain has to be followed across pages.
  open(pagesOfText({{{"Dear Alice"},
                     {markOver(5, 5) + " /F 194 /Contents (Alice) /Popup 5 0 R",
                      "/Subtype /Popup /Rect [400 400 500 500] /Parent 4 0 R",
                      "/Subtype /Text /Rect [10 10 30 30] /F 128 /IRT 4 0 R /Contents (Who is Alice?)",
                      "/Subtype /Text /Rect [50 10 70 30] /Contents (Unrelated)"}},
                    {{}, {"/Subtype /Unknown /Rect [10 10 30 30] /IRT 6 0 R /Contents (Alice is)"}}}));
  viewer::gUnnoticedWork = {};  // hears of Escape at once
  // Removes nothing, but presses Escape and passes on what the cancel function says. As that is
  // now true, the removal counts as done although the person has cancelled, and the marks have to
  // go nevertheless.
  const OtherRemoval cancelledLate([&](PDDoc, const PDRedactions& redactions) {
    queueEscape();
    return redactions.progress->cancel(redactions.progress->cancelData);
  });
  CommentApplyRedactions(document, false);
  EXPECT_FALSE(viewer::pressMenuItem("Undo"));
  const std::string bytes = bytesOfFile(saveUnderNewName());
  // The contents of the mark and both replies held the name as well, and those are gone.
  EXPECT_EQ(countOf("Alice", bytes), 1u) << "that of the page, which this removal has left";
  EXPECT_EQ(countOf("/Popup", bytes), 0u);
  EXPECT_TRUE(says(bytes, "Unrelated"));
}

TEST_F(RedactionRunTest, theViewerGetsEachMarkOnceOnThePageWhereItLiesNow) {
  const std::string quad = " 10 20 30 20 10 10 30 10";
  open(
      {{},
       {"/Subtype /Redact /Rect [10 10 30 20] /IC [1 0 0] /OverlayText (Code) /QuadPoints [" + quad + quad + quad + "]",
        "/Subtype /Redact /Rect [50 60 70 80] /OverlayText (Other)"},
       {}});
  ASSERT_EQ(marks().size(), 2u);
  // Moves the mark from the second page to the third. Once the first page is deleted below, it
  // lies on index 1 and the other mark on index 0.
  marks()[0]->setParam(page_K, 2, kNoTrace);
  for (CPDAnnot* mark : marks()) {
    mark->generateAppearance(true);
    // A stream with a /BBox but without /Subtype /Form is no form to draw. The regions of these
    // two marks are therefore expected without one.
    QPDFObjectHandle noForm = viewer::documentOf(model).pdf().newStream("");
    noForm.getDict().replaceKey("/BBox", QPDFObjectHandle::parse("[0 0 9 9]"));
    viewer::objectOf(PDModel::annotationObject(mark->getAnnot())).replaceKey("/RO", noForm);
  }
  PDModel::deletePages(model, 0, 0, nullptr, nullptr);
  // Page 1 is counted after the deletion, so this mark joins the one that was moved.
  CHVRedactTool::createRedactionFromRegion(document, CFPRect{100, 100, 200, 200}.toFixedRect(), 1);

  Texts regions;
  const OtherRemoval recording([&](PDDoc, const PDRedactions& redactions) {
    // Writes each region as a short text. The shift by 16 bits cuts the fixed point number down to
    // whole points.
    for (const PDRedactionRegion& region : std::span(redactions.regions, size_t(redactions.regionCount)))
      regions.push_back("page " + std::to_string(region.page) + " x " + std::to_string(region.quad.topLeft.h >> 16) +
                        (region.fillOpacity > 0 ? " filled" : "") + (region.overlayAppearance ? " form" : "") +
                        (region.overlayText ? " " + CHSText(region.overlayText).utf8() : ""));
    // Region 0 is the whole mark on page index 0. Regions 1 and 2 are two of the three quads of
    // the next mark, whose third did cover something, so that mark must not be reported as empty.
    redactions.outcome->emptyRegions = {0, 1, 2};
    redactions.outcome->pagesShowingOriginals = {1};
    return true;
  });
  const std::string message = apply();
  // Regions come in page order, and the overlay text goes with the first quad of a mark, so it is
  // not written three times.
  EXPECT_EQ(regions, (Texts{"page 0 x 50 Other", "page 1 x 10 filled Code", "page 1 x 10 filled", "page 1 x 10 filled",
                            "page 1 x 100 form"}));
  // Messages count pages from 1, so index 0 is page 1 here and index 1 is page 2 below.
  EXPECT_TRUE(says(message, "A mark on page 1 covered nothing."));
  EXPECT_TRUE(says(message, "Page 2 still shows"));
  EXPECT_FALSE(says(message, "page 2 covered") || says(message, "successfully"));
}

TEST_F(RedactionRunTest, aSignedDocumentIsChangedOnlyWithConsent) {
  std::string bytes =
      package({{"a.pdf", letter("Alice")}},
              "/Collection << >> /AcroForm << /Fields [<< /FT /Sig /V << /Type /Sig /ByteRange [0 1 2 3] "
              "/Contents <00> >> >>] >>");
  openBytes(bytes);
  constexpr int kKeepSignature = 1, kContinue = 2;
  // The second alert is the question about the signature here, not the closing message, and
  // keeping the signature ends the run unchanged.
  EXPECT_TRUE(says(apply(kKeepSignature), "will lose its signatures"));
  EXPECT_FALSE(isModified());
  viewer::answerNextAlert(kContinue);
  CommentApplyRedactions(document, false);
  viewer::takeAlertLog();
  // The signature's byte range must be gone from the new file, since it would no longer fit.
  EXPECT_EQ(countOf("/ByteRange", bytesOfFile(saveUnderNewName())), 0u);
  EXPECT_EQ(viewer::takeAlertLog(), Texts{}) << "the consent holds for the save";
}

TEST_F(RedactionRunTest, filesAttachedToAnOrdinaryDocumentAreNotEntered) {
  // Without /Collection the file is an ordinary document with an attachment. The mark inside the
  // attached letter is not looked for, so the run reports that there is nothing to apply.
  openBytes(package({{"a.pdf", letter("Alice")}}, ""));
  viewer::answerNextAlert(kOK);
  CommentApplyRedactions(document, false);
  EXPECT_EQ(viewer::takeAlertLog(), Texts{"No unapplied redaction marks were found in this document."});
}

}  // namespace
