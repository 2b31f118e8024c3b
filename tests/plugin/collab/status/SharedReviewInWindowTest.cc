// People in a shared review, at the bar above the page, with Apache and their own Synchronizers.
#include <qpdf/QPDF.hh>
#include <regex>

#include "host/api/viewer/Panels.h"
#include "plugin/collab/status/SharedReviewCommands.h"
#include "plugin/collab/status/StatusMessages.h"
#include "plugin/core/miTime.h"
#include "plugin/model/CHVActionHandler.h"
#include "plugin/model/CommentWords.h"
#include "synchronizer/shared/FeedNames.h"
#include "tests/host/text/TextPage.h"
#include "tests/plugin/collab/shared/CarriedObjects.h"
#include "tests/support/DAVServer.h"
#include "tests/support/QueuedAnswers.h"
#include "tests/support/WindowDriver.h"

namespace {

using Strings = std::vector<std::string>;

constexpr const char *kCheck = "Check for New Comments", *kPublish = "Publish Comments";
constexpr const char* kServerButton = "Server status (click button for more options)";

// One server and two reviewers. The clicks, the typing and the saved file are those of whoever had
// the last turn, so a test calls takeTurn before it acts for the other person.
class SharedReviewInWindowTest : public WindowDriver {
 protected:
  SharedReviewInWindowTest() {
    // Puts a first file into the folder of the review, so filesOnServer lists readme.txt even
    // before anybody has published.
    server.put("review/readme.txt", "");
    for (Reviewer* person : {&ann, &bo}) person->wait = [this](const auto& condition) { return waitFor(condition); };
  }

  void takeTurn(Reviewer& person) {
    person.sitDown();
    turnTo(person);
  }
  // Enough by itself for a test that opens and joins step by step because it expects a question
  // while joining.
  void turnTo(const Reviewer& person) {
    document = person.shown();
    view = HavrView::pageViewOf(document);
    model = person.document();
    path = person.file();
    settle();
  }
  // Settles first, so that the button is judged after pending work has reached it.
  bool canPublish() { return settle(), gtk_widget_is_sensitive(widget(kPublish)); }
  // Holds from an enabled button to a disabled one: after the result appears, nothing may be left
  // to publish. A failed ASSERT leaves only this function, and the test goes on.
  void publish(const std::string& result) {
    ASSERT_TRUE(canPublish());
    click(kPublish);
    at(result);
    EXPECT_FALSE(canPublish());
  }
  Strings filesOnServer() const {
    Strings names;
    for (const auto& entry : std::filesystem::recursive_directory_iterator(server.file("review")))
      if (entry.is_regular_file()) names.push_back(entry.path().lexically_relative(server.file("review")));
    // A directory is iterated in no particular order, so the names are sorted before they are
    // compared with a fixed list.
    std::ranges::sort(names);
    return names;
  }

  // Answers what other programs read in the saved file, and how they draw it.
  Strings savedComments() {
    Strings all;
    for (QPDFObjectHandle comment : saved(0)) {
      // Pop-ups are left out: they are the windows of comments, not comments with words of their
      // own.
      if (comment.getKey("/Subtype").isNameAndEquals("/Popup")) continue;
      std::string text;
      // A key that a comment lacks is written as null, so a lost or an additional entry also makes
      // two results differ.
      for (const char* key : {"/NM", "/Subtype", "/T", "/Contents", "/Rect", "/Vertices", "/InkList", "/CL"})
        text += comment.getKey(key).unparseResolved() + " ";
      if (comment.hasKey("/FS")) {
        const auto bytes = comment.getKey("/FS").getKey("/EF").getKey("/F").getStreamData();
        // Appended with its size, since the attached bytes contain a zero that would end a C
        // string.
        text.append(reinterpret_cast<const char*>(bytes->getBuffer()), bytes->getSize());
      }
      all.push_back(text);
    }
    // Sorted, so that two files are alike even if they have the same comments in another order.
    std::ranges::sort(all);
    return all;
  }
  // The file is saved first, for pdftoppm reads it from the disk. Only the first page is drawn.
  std::string savedPixels() { return savedFile(), printedBy("pdftoppm -q -r 60 -l 1 " + path); }

  // One note through the window, three comments through a script and two that carry data of their
  // own. Other methods rely on the names given here, such as "note" and "ink".
  void writeSixComments() {
    click("Sticky Note");
    click(at(80, 700));
    type("Grüße");
    press("Escape", 2);
    // The script ends with the author, so the comparison also shows that it ran to its last line.
    // It names the note itself, because a click leaves the test without a known name.
    EXPECT_EQ(ann.run(R"js(
      var note = this.getAnnots()[0], author = note.author;
      note.name = "note";
      note.popupOpen = false;
      this.addAnnot({type: "Polygon", page: 0, name: "polygon", vertices: [[80, 560], [200, 560], [140, 650]],
                     contents: "Too pointed, 世界", popupOpen: true, popupRect: [220, 570, 380, 650], author: author});
      this.addAnnot({type: "Ink", page: 0, name: "ink", gestures: [[[80, 480], [120.5, 520.25], [200, 470]]],
                     author: author});
      this.addAnnot({type: "FreeText", intent: "FreeTextCallout", page: 0, name: "callout", rect: [300, 470, 420, 510],
                     callout: [240, 440, 280, 490, 300, 490], contents: "Look here", author: author});
      author)js"),
              ann.author());
    // The length is given because the text has a zero byte in its middle; without the 7, the
    // string would end after "1;2".
    attachFile(ann, "file", std::string("1;2\0\xff;3", 7));
    stampOwnPicture(ann, "stamp");
  }
  // The fixed time falls into May 2020, so the date in the feed starts with D:2020 and
  // changeNoteElsewhere can find it and make it later.
  void publishNoteOf2020() {
    takeTurn(ann);
    constexpr time_t kIn2020 = 1'590'000'000;
    ann.addNote("note", "first")->setParam(modDate_K, miTimeGetTime(kIn2020), kNoTrace);
    publish("1 new comment was published to the server");
  }
  // Plays a second copy of Ann's document by rewriting her feed on the server. It needs the feed
  // of publishNoteOf2020: the text "first" and a date in 2020 are what it replaces.
  void changeNoteElsewhere() {
    // The digests stand in the order in which the note had the texts, "first" and then "second",
    // so that the new text counts as a successor of the old one.
    const std::string marks = "<w:words xmlns:w='" MARQEL_REVIEWS_NAMESPACE "'>0 " + DigestOfWords("first") + "," +
                              DigestOfWords("second") + " 6e6f7465</w:words>";
    std::string text = std::regex_replace(server.get(kFeed), std::regex("first"), "second");
    text = std::regex_replace(text, std::regex("(</[^<]*reviewInfo>)"), marks + "$1");
    // The year moves from 2020 to 2021, which makes the change later than what the copies already
    // have.
    server.put(kFeed, std::regex_replace(text, std::regex("D:2020"), "D:2021"));
  }
  // Needs the comments of writeSixComments. One update and one deletion are what the messages
  // count afterwards.
  void changeOneAndDeleteOne() {
    ann.comment("note")->setParam(contents_K, "Second thoughts", kUserEdit);
    ann.comment("ink")->destroy(true);
  }
  // The offer counts what has changed, and the message after the click repeats the same numbers:
  // nothing is new, one is updated, one deleted.
  void acceptOneChangeAndOneDeletion() {
    click("Other reviewers have changed their comments (1 updated, 1 deleted)\n\nClick here to see the changes");
    at("No new comments were added (1 updated, 1 deleted)");
  }

  static constexpr const char* kFeed = "review/ann.at.example.org.xml";
  // Declared before the reviewers, whose initializers ask it for its address; it is therefore also
  // destroyed after them.
  DAVServer server;
  Reviewer ann{"Ann", server.url("review/")}, bo{"Bo", server.url("review/")};
};

// Follows six comments from Ann to Bo and compares both saved files, by what other programs read
// in them and by how they are drawn. Then a change and a deletion go the same way.
TEST_F(SharedReviewInWindowTest, whatOnePublishesTheOtherGetsAndCannotChange) {
  takeTurn(ann);
  EXPECT_FALSE(canPublish());
  writeSixComments();
  publish("6 new comments were published to the server");
  takePicture("shared-review-published");
  EXPECT_EQ(filesOnServer(),
            (Strings{"ann.at.example.org.xml", "attachments/0-file.bin", "attachments/0-stamp.bin", "readme.txt"}));
  const Strings written = savedComments();
  const std::string look = savedPixels();

  // With Ann's feed out of the folder, Bo first meets a review that has no comments but a page
  // that is no feed.
  std::filesystem::rename(server.file("review/ann.at.example.org.xml"), server.file("aside"));
  takeTurn(bo);
  server.put("review/page.xml", "<html><body>Back soon</body></html>");
  click(kCheck);
  at("You may not see all comments. In the folder of this review there is something that cannot be read: page.xml");
  takePicture("shared-review-file-not-read");
  // Once the page is gone, the next check has to drop the warning too.
  std::filesystem::remove(server.file("review/page.xml"));
  click(kCheck);
  at("No new comments are available");
  std::filesystem::rename(server.file("aside"), server.file("review/ann.at.example.org.xml"));
  click(kCheck);
  const Spot offer = at("6 new comments have been added by other reviewers\n\nClick here to add them");
  takePicture("shared-review-offer");
  // An offer alone adds nothing to the document; that takes the click.
  EXPECT_EQ(bo.comments(), Strings());
  click(offer);
  at("6 new comments were added");
  takePicture("shared-review-received");
  EXPECT_TRUE(waitFor([&] { return !shows("6 new comments were added"); }));
  // Bo tries to move and delete one of Ann's comments and to type into another. The file must
  // still equal hers, and he must have nothing to publish.
  drag(at(460, 590), at(460, 400));
  press("Delete");
  doubleClick(at(90, 690));
  type("Mine now");
  press("Escape", 2);
  EXPECT_EQ(savedComments(), written);
  const auto areAlike = [](uint8_t a, uint8_t b) { return std::abs(a - b) <= 2; };  // colours travel in 255 steps
  EXPECT_TRUE(std::ranges::equal(savedPixels(), look, areAlike));
  EXPECT_FALSE(canPublish());

  takeTurn(ann);
  changeOneAndDeleteOne();
  publish("No new comments were published to the server (1 updated, 1 deleted)");
  const Strings changed = savedComments();
  takeTurn(bo);
  acceptOneChangeAndOneDeletion();
  EXPECT_EQ(savedComments(), changed);
}

// Three delays in a row: the server is away while Ann publishes, Ann is gone when it returns, and
// it is away again when Bo wants what she has sent.
TEST_F(SharedReviewInWindowTest, aServerThatIsAwayAndAClosedDocumentOnlyDelayComments) {
  takeTurn(ann);
  writeSixComments();
  server.stop();
  // The method publish would not do here, since it expects a disabled button at the end, and this
  // attempt has to leave the button enabled.
  click(kPublish);
  at("Could not connect to 127.0.0.1. Marqel Viewer will keep trying.");
  takePicture("shared-review-error");
  EXPECT_TRUE(canPublish());
  // Nobody clicks again: the return of the server is enough for the comments to arrive.
  server.start();
  at("6 new comments were published to the server");
  EXPECT_FALSE(canPublish());
  const Strings written = savedComments();

  takeTurn(bo);
  click("6 new comments have been added by other reviewers\n\nClick here to add them");
  EXPECT_EQ(savedComments(), written);

  // Ann leaves before the server is back: her Synchronizer delivers.
  takeTurn(ann);
  changeOneAndDeleteOne();
  server.stop();
  click(kPublish);
  at("Click here to work offline");
  const Strings changed = savedComments();
  // Empties the log, so that what it has after the closing can only come from the closing.
  viewer::takeAlertLog();
  press("ctrl+w");
  EXPECT_TRUE(waitFor([&] { return HavrView::documentIsDead(document); }));
  EXPECT_EQ(viewer::takeAlertLog(), Strings()) << "she has published it";
  // She leaves before the server starts, so only her Synchronizer can make the delivery awaited
  // below.
  ann.leave();
  server.start();
  ASSERT_TRUE(waitFor([&] { return server.get("review/ann.at.example.org.xml").find("Second") != std::string::npos; }));

  // Bo's Synchronizer fetches that, but he closes without accepting, and the server is away when he comes back.
  takeTurn(bo);
  bo.leave();
  server.stop();
  // Has to be queued before the turn, because the question comes up during it.
  viewer::answerNextAlert(1);  // keep trying
  takeTurn(bo);
  // The server is still away, so the changes can only come from what Bo's Synchronizer fetched
  // before.
  acceptOneChangeAndOneDeletion();
  EXPECT_EQ(savedComments(), changed);
}

// Cancelling the log-in must not be final: the same document offers it again, and then receives
// and publishes as usual.
TEST_F(SharedReviewInWindowTest, whoHasCancelledTheLogInCanLogInAgain) {
  server.put("basic/readme.txt", "");
  Reviewer cy("Cy", server.url("basic/"));
  cy.open();
  // The turn comes before the joining, so that the fixture already has Cy's window when the log-in
  // appears.
  turnTo(cy);
  cy.join();
  at("For the shared review of Plan.pdf", window("Log In"));
  click(at("Cancel", window("Log In")));
  click("Log In Again");
  window("Log In");
  // The tab goes from the user to the password, and the line break confirms the dialog.
  type(std::string(DAVServer::kUser) + "\t" + DAVServer::kPassword + "\n");
  at("No new comments are available");
  cy.addNote("a");
  publish("1 new comment was published to the server");
}

TEST_F(SharedReviewInWindowTest, noLogInIsOfferedWhereTheCertificateIsRefused) {
  Reviewer cy("Cy", server.secureURL("review/").replace(8, 9, "localhost"));  // the certificate names another one
  cy.open();
  turnTo(cy);
  cy.join();
  at("Work Offline");
  takePicture("review-untrusted");
  // Logging in cannot help against a certificate that is refused, so working offline has to be
  // offered without it.
  EXPECT_FALSE(shows("Log In Again"));
  click("Work Offline");
}

// The question belongs to the document and has to go with it, or its buttons would refer to a
// document that is closed.
TEST_F(SharedReviewInWindowTest, aDocumentThatClosesTakesTheQuestionAboutItsServerAlong) {
  server.stop();
  takeTurn(ann);
  at("Work Offline");
  run([&] { viewer::closeShown(document); });
  EXPECT_TRUE(waitFor([&] { return !shows("Work Offline"); }));
  // Opening and leaving a menu shows that the window still answers after the question has gone.
  choose({"Comments"});
  press("Escape");
}

// Everything is published, yet Ann's file on the disk lacks her own note and the one she received.
// Closing therefore asks about saving, not about publishing.
TEST_F(SharedReviewInWindowTest, closingAsksToSavePublishedCommentsForWhoeverGetsTheFile) {
  takeTurn(bo);
  bo.addNote("b");
  ASSERT_TRUE(bo.publish());
  takeTurn(ann);
  click(at("1 new comment has been added by another reviewer\n\nClick here to add it"));
  ann.addNote("a");
  publish("1 new comment was published to the server");
  closeFromFrame(documentWindow());
  at("Save the changes to \"Plan.pdf\" before closing?");
  takePicture("shared-review-save");
  click("Save");
  EXPECT_TRUE(waitFor([&] { return HavrView::documentIsDead(document); }));
  const std::string file = viewer::readWholeFile(ann.file());
  // The names are looked for in the bytes of the file, so this shows that both notes were written
  // to the disk, not just to the open document.
  for (const char* note : {"/NM (a)", "/NM (b)"}) EXPECT_NE(file.find(note), std::string::npos) << note;
  // The second closing is the counterpart: nothing has changed since the saving, so there must be
  // no question.
  takeTurn(ann);
  viewer::takeAlertLog();
  press("ctrl+w");
  EXPECT_TRUE(waitFor([&] { return HavrView::documentIsDead(document); }));
  EXPECT_EQ(viewer::takeAlertLog(), Strings());
}

// Removing the review takes away the bar and the collaboration, but not the comments; on closing,
// the usual question about saving comes back.
TEST_F(SharedReviewInWindowTest, onceItsReviewIsRemovedADocumentIsAnOrdinaryOne) {
  takeTurn(ann);
  ann.addNote("a");
  // Waits until the button is there. Otherwise its absence after the removal would prove nothing.
  at(kPublish);
  CWorkflowMgr::get().removeInfo(ann.store().getWorkflowInfo());
  EXPECT_TRUE(waitFor([&] { return !shows(kPublish); }));
  EXPECT_FALSE(gCHVCollabMgr->isOpenForCollab(document));
  EXPECT_EQ(ann.comments(), Strings{"a: text"});
  viewer::takeAlertLog();
  viewer::answerNextAlert(1);
  press("ctrl+w");
  EXPECT_TRUE(waitFor([&] { return HavrView::documentIsDead(document); }));
  const Strings questions = viewer::takeAlertLog();
  ASSERT_EQ(questions.size(), 1u);
  // The first letter is left out, so the words are found with a capital or a small one.
  EXPECT_NE(questions[0].find("ave the changes"), std::string::npos) << questions[0];
}

// The state of the server is kept for each document: a second, ordinary one gets no bar, and Ann's
// bar keeps its button meanwhile.
TEST_F(SharedReviewInWindowTest, workingOfflineChangesTheBarOfThatDocumentOnly) {
  takeTurn(ann);
  // Kept because open makes another document the current one, and Ann's button is still to be
  // looked up in her own window.
  GtkWidget* const annsWindow = documentWindow();
  ann.addNote("a");
  open({{}});
  EXPECT_FALSE(shows(kCheck, documentWindow()));
  EXPECT_TRUE(gtk_widget_is_sensitive(widget(kPublish, annsWindow)));
  viewer::closeShown(document);
  // The fixture still refers to the document just closed, so it is set back to Ann's by hand.
  document = ann.shown();

  server.stop();
  click(kCheck);
  click("Click here to work offline");
  at("Send Comments");
  EXPECT_FALSE(shows(kPublish) || shows("Click here to work offline"));
  click(kServerButton);
  takePicture("shared-review-offline");
  EXPECT_EQ(menuItems(), (Strings{"Review Tracker...", "Save as Archive Copy...", "Work Online"}));
  press("Escape");
  takeTurn(ann);
  EXPECT_FALSE(shows(kPublish)) << "she works offline until she says otherwise";
  server.start();
  click("Reconnect to Server");
  at("No new comments are available");
  // The note from the beginning has waited through the time offline and is the one comment counted
  // here.
  publish("1 new comment was published to the server");
}

// Publishing has to end the typing of the reply first, or only the note would go out. On Bo's
// side, his own publishing must not use up the offer that he has not accepted.
TEST_F(SharedReviewInWindowTest, aPublishTakesTheReplyThatIsBeingTypedAndLeavesTheOfferOfTheOthers) {
  takeTurn(ann);
  ann.addNote("note");
  rightClick(at(110, 690));
  choose({"Reply"});
  type("So it is");
  // Two, because the reply counts although nobody has finished it with Escape.
  publish("2 new comments were published to the server");
  EXPECT_TRUE(
      waitFor([&] { return server.get("review/ann.at.example.org.xml").find("So it is") != std::string::npos; }));

  takeTurn(bo);
  const char* const offer = "2 new comments have been added by other reviewers\n\nClick here to add them";
  at(offer);
  bo.addNote("mine");
  publish("1 new comment was published to the server");
  at(offer);
}

// Saving an archive copy takes in Ann's note although Bo has not clicked the offer, so an offer
// that stayed would promise a comment he already has.
TEST_F(SharedReviewInWindowTest, whatAnArchiveCopyHasTakenInIsNoLongerOffered) {
  publishNoteOf2020();
  takeTurn(bo);
  click(kCheck);
  constexpr const char* kOffer = "1 new comment has been added by another reviewer\n\nClick here to add it";
  at(kOffer);
  // Both answers are queued beforehand, since the dialogs appear while the command is running.
  viewer::answerNextFileDialog({bo.home().path() / "archive.pdf"});
  viewer::answerNextAlert(1);
  run([&] { gSaveAnArchiveCopy(document); });
  EXPECT_EQ(bo.comments(), Strings{"note: first"});
  EXPECT_FALSE(shows(kOffer));
}

// Goes through the answers to the question on closing: one keeps the document open, one keeps the
// comment as a draft, one publishes it.
TEST_F(SharedReviewInWindowTest, closingAsksAboutUnpublishedComments) {
  const auto isOpen = [&] { return viewer::findShown(ann.shown()) != nullptr; };
  const auto close = [&](const char* answer) {
    closeFromFrame(documentWindow());
    click(answer);
  };
  takeTurn(ann);
  ann.addNote("a");
  close("Cancel");
  ASSERT_TRUE(isOpen());
  // Fetched while the document is open; the draft count is read from it after the closing.
  const CWorkflowInfo* const record = ann.store().getWorkflowInfo();
  close("Publish Later");
  ASSERT_FALSE(isOpen());
  // The draft is remembered in the record of the review, while the server still has nothing but
  // the first file.
  EXPECT_EQ(record->getDraftCommentCount(), 1);
  EXPECT_EQ(filesOnServer(), Strings{"readme.txt"});

  takeTurn(ann);
  EXPECT_EQ(ann.comments(), Strings{"a: text"});
  close("Publish");
  ASSERT_FALSE(isOpen());
  EXPECT_EQ(record->getDraftCommentCount(), 0);
  // Waited for, because the document may close before the feed has arrived. The two files are
  // readme.txt and Ann's feed.
  EXPECT_TRUE(waitFor([&] { return filesOnServer().size() == 2; }));

  // Comments that cannot be handed over keep the document open.
  server.stop();
  viewer::takeAlertLog();
  viewer::answerNextAlert(1);  // keep trying
  takeTurn(bo);
  // The queued answer has to be used by the question about the server before the document is
  // closed, or it could answer the next question instead.
  ASSERT_TRUE(waitFor([&] { return !viewer::takeAlertLog().empty(); }));
  bo.addNote("b");
  close("Publish");
  at("Click here to work offline");
  EXPECT_TRUE(viewer::findShown(bo.shown()));
}

// Opening a note is no change, typing into it is: the button follows the first word, and closing
// asks although the typing has not ended.
TEST_F(SharedReviewInWindowTest, aNoteThatIsBeingTypedCanBePublishedAndIsAskedAbout) {
  takeTurn(ann);
  ann.addNote("note");
  publish("1 new comment was published to the server");
  doubleClick(at(110, 690));
  EXPECT_FALSE(canPublish());
  type("More");
  EXPECT_TRUE(canPublish());
  closeFromFrame(documentWindow());
  click("Publish");
  EXPECT_TRUE(waitFor([&] { return server.get("review/ann.at.example.org.xml").find("More") != std::string::npos; }));
}

// Bo only has the note open and has typed nothing, so the new text may replace what he sees.
TEST_F(SharedReviewInWindowTest, anOpenNoteShowsTheNewTextOfItsAuthor) {
  publishNoteOf2020();
  takeTurn(bo);
  click("1 new comment has been added by another reviewer\n\nClick here to add it");
  doubleClick(at(110, 690));
  at("first");
  changeNoteElsewhere();
  click(kCheck);
  click("Other reviewers have changed their comments (1 updated)\n\nClick here to see the changes");
  at("second");
  takePicture("shared-review-open-note");
}

// Two changes meet: Ann types while another copy of hers replaces the same text. What she types
// stays in the note, and the other text is kept in the feed as well.
TEST_F(SharedReviewInWindowTest, wordsThatAreBeingTypedOutliveAChangeInAnotherCopy) {
  publishNoteOf2020();
  doubleClick(at(110, 690));
  type("More");
  changeNoteElsewhere();
  click(kCheck);
  click("You have changed your comments in another copy of this document (1 updated)\n\nClick here to see the changes");
  // "More" was typed behind "first", so "firstMore" shows that "second" has not replaced the words
  // in the open note.
  at("firstMore");
  EXPECT_EQ(ann.comments(), Strings{"note: firstMore"});
  publish("No new comments were published to the server (1 updated)");
  // The replaced text must not vanish: the feed keeps "second" with a remark that it comes from
  // another copy.
  EXPECT_TRUE(waitFor([&] { return server.get(kFeed).find("Written in another copy") != std::string::npos; }));
  EXPECT_NE(server.get(kFeed).find("second"), std::string::npos);
}

// Words typed into a box on the page and into the list have to enable the button while the typing
// goes on, just like those in a note. Starting to type is not enough.
TEST_F(SharedReviewInWindowTest, whatIsTypedIntoTheListOrOnThePageCanBePublished) {
  takeTurn(ann);
  ann.addNote("note");
  ann.add(FreeText_K, "box", CAgg::HSAtomMap{{rect_K, CAgg::Vector{100, 500, 250, 560}}, {contents_K, "Here"}});
  publish("2 new comments were published to the server");
  // The point lies inside the box, which reaches from 100 to 250 and from 500 to 560.
  doubleClick(at(130, 545));
  EXPECT_FALSE(canPublish());
  type("So ");
  publish("No new comments were published to the server (1 updated)");

  run([&] { HavrViewUserInterface::showPanel(document, AnnotManager_K); });
  doubleClick(at("text"));
  EXPECT_FALSE(canPublish());
  type("More");
  publish("No new comments were published to the server (1 updated)");
}

// Cy's comment is in the file but in no feed. Ann can take it over, and it then goes out under her
// name with Cy's named in the text.
TEST_F(SharedReviewInWindowTest, theFirstPublishOffersToTakeOverWhatOthersLeftInTheFile) {
  viewer::writeWholeFile(
      ann.file(), Reviewer::emptyPages(1, "<< /Subtype /Text /Rect [90 690 110 710] /T (Cy) /Contents (Old) >>"));
  server.put("review/ida.at.example.org.xml", "<rss version='2.0'><channel><title>Ida's</title></channel></rss>");
  takeTurn(ann);
  click(kPublish);
  at("Yes");
  takePicture("shared-review-take-over");
  // The focus is on "No", so that taking over the words of somebody else needs a deliberate
  // choice.
  EXPECT_EQ(textOf(focused()), "No");
  click("Yes");
  at("1 new comment was published to the server");

  takeTurn(bo);
  at("1 new comment has been added by another reviewer\n\nClick here to add it");
  // F6 carries the focus from one part of the window to the next. Six tries bound the search, so a
  // missing offer fails the test instead of hanging it.
  for (int tries = 0; tries < 6 && !GTK_IS_EVENT_BOX(focused()); tries++) press("F6");
  takePicture("shared-review-keyboard");
  press("Return");
  // Runs of white space become one blank, so the comparison does not depend on how the remark
  // about Cy is set off from the text.
  EXPECT_EQ(bo.run("var a = this.getAnnots()[0]; a.author + '|' + a.contents.replace(/\\s+/g, ' ')"),
            ann.author() + "|On behalf of Cy Old");
}

// Two people adopt the same old comment. The earlier adoption wins, and what the other has typed
// in the meantime must survive as a comment of its own.
TEST_F(SharedReviewInWindowTest, whatIsTypedIntoACommentThatSomebodyElseHasAdoptedBeforeBecomesAnAnswer) {
  // The comment has the name x, so that both adoptions mean the same one.
  viewer::writeWholeFile(
      bo.file(),
      Reviewer::emptyPages(1, "<< /Subtype /Text /Rect [90 690 110 710] /NM (x) /T (Cy) /Contents (Old) >>"));
  server.put("review/ida.at.example.org.xml", "<rss version='2.0'><channel><title>Ida's</title></channel></rss>");
  takeTurn(bo);
  click(kPublish);
  click("Yes");
  at("1 new comment was published to the server");
  const std::string feed = server.get("review/bo.at.example.org.xml");
  doubleClick(at(100, 700));
  type("More");
  // Ann's feed is Bo's with the names exchanged and the year of the adoption set to 2001, which
  // makes hers the earlier one. In "$012001" the group is $01, and 2001 follows it; "$12001" could
  // be read as group 12.
  server.put("review/ann.at.example.org.xml", std::regex_replace(std::regex_replace(feed, std::regex("Bo"), "Ann"),
                                                                 std::regex("(adoptions[^0-9]*0 D:)20.."), "$012001"));
  click(kCheck);
  click(kPublish);
  click(
      "There are new comments by other reviewers, and your own from another copy of this document (1 updated)\n\n"
      "Click here to add them");
  // One comment has become two: x, now under Ann's name, and another with what Bo has typed.
  EXPECT_TRUE(waitFor([&] { return bo.comments().size() == 2; }));
  EXPECT_EQ(bo.comment("x")->getParam(author_K).toEStr().utf8(), ann.author());
  EXPECT_NE(bo.comments().front().find("More"), std::string::npos) << bo.comments().front();
}

// Needs no window: it asks for the message to each status directly and looks for a telling part of
// it.
TEST_F(WithPlugin, everyFailureOfASharedReviewHasItsWords) {
  // The words also depend on the two flags: status 1500 suggests working offline before a first
  // connection, and promises to keep trying after one.
  const struct {
    int32_t status;
    bool whilePublishing, hasConnected;
    const char* words;
  } cases[] = {{403, true, true, "on host could not be written to"},
               {401, true, true, "host has not accepted your log-in"},
               {410, false, true, "has been removed"},
               {405, true, true, "host has not taken your comments"},
               {502, false, true, "host has answered with an error"},
               {408, false, true, "you may need to work offline"},
               {409, true, true, "The folder for the comments on host is missing"},
               {413, true, true, "the file attached to it is too large"},
               {CAsyncAnnotStore::kStatusTooLarge, true, true, "larger than 1 GB"},
               {1501, false, true, "The certificate of host is not trusted"},
               {1500, false, false, "you may need to work offline"},
               {1500, false, true, "will keep trying."}};
  for (const auto& one : cases)
    EXPECT_GE(MessageOfFailure(one.status, one.whilePublishing, "host", one.hasConnected).find(one.words), 0)
        << one.status;
}

}  // namespace
