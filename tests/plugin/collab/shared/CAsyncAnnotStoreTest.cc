// No comment of a shared review gets lost, whatever servers, disks and other people's files do. The Synchronizers are
// real.
#include <sys/resource.h>

#include <fstream>
#include <regex>
#include <thread>

#include "host/api/HavrSupport.h"
#include "host/pdf/documents/UndoHistory.h"
#include "host/view/notes/NoteContents.h"
#include "plugin/collab/manager/ReviewRemoval.h"
#include "plugin/collab/shared/ReviewerIdentity.h"
#include "plugin/core/CPDDoc.h"
#include "plugin/core/miTime.h"
#include "plugin/core/values/HSCabEntries.h"
#include "plugin/model/CHVActionHandler.h"
#include "plugin/model/CommentWords.h"
#include "plugin/review/exchange/CommentExchange.h"
#include "resources/strings/buttons.h"
#include "resources/strings/shared-review.h"
#include "synchronizer/shared/LostTexts.h"
#include "synchronizer/shared/db/ResourceLock.h"
#include "synchronizer/shared/files/ApplicationPaths.h"
#include "synchronizer/shared/files/FileDescriptor.h"
#include "tests/plugin/collab/shared/AnotherProgram.h"
#include "tests/plugin/collab/shared/CarriedObjects.h"
#include "tests/support/CannedServer.h"
#include "tests/support/DAVServer.h"
#include "tests/support/QueuedAnswers.h"
#include "tests/support/Review.h"
#include "tests/support/WithPlugin.h"

namespace {

using namespace std::string_literals;
namespace fs = std::filesystem;
using Strings = std::vector<std::string>;
using Changes = CAsyncAnnotStore::Changes;

// On a computer whose clock is that many seconds ahead.
void change(const Reviewer& person, const char* text, int seconds, const CEStr& comment = "a") {
  // The date decides which of two texts is the later one, so a test can set the order without
  // waiting. Negative seconds make the change an earlier one. Text and date are set in one step
  // and so belong together.
  const CAgg date(miTimeGetTime(std::time(nullptr) + seconds));
  person.comment(comment)->setParams(CAgg::HSAtomMap{{contents_K, text}, {modDate_K, date}}, kUserEdit);
}

class SharedStoreTest : public WithPlugin {
 protected:
  // Members are constructed before this body runs, so ann and bo exist before the folder does. It
  // has to be there before anybody sits down.
  SharedStoreTest() { fs::create_directories(folder); }

  void write(const std::string& name, const std::string& bytes) const {
    // The unnamed stream is closed at the end of this statement, before the rename. The rename
    // puts the whole file in place at once, so the Synchronizer cannot read a feed that is half
    // written.
    std::ofstream(folder / "new", std::ios::binary) << bytes;
    fs::rename(folder / "new", folder / name);
  }
  // Names are the lower-case part before the @, so "ann" reads ann.at.example.org.xml. Tests wait
  // with this for a feed to appear: as long as there is none, the result is empty.
  std::string feedOf(const std::string& name) const { return contentsOfFile(folder / (name + ".at.example.org.xml")); }

  // Imports a file with these annotations.
  void import(const Reviewer& person, const std::string& notes) const {
    const std::string mailed = place.path() / "mailed.pdf";
    viewer::writeWholeFile(mailed, Reviewer::emptyPages(2, notes));
    importFile(person, mailed);
  }
  static void importFile(const Reviewer& person, const std::string& file) {
    // The file is opened as a bare document and not shown, so it does not join the review itself.
    // It is closed without being saved.
    CPDDoc copy;
    copy.open(CHSPathName::fromPlatformPath(file), false);
    PDModel::importAnnotationsFromDocument(person.document(), copy, nullptr, nullptr, nullptr, nullptr, nullptr);
    copy.close();
  }

  void takeUp(const std::string& file) {
    // The open document has to be left before the path changes. Then the new file is opened, and
    // the last step takes in what is published.
    ann.leave();
    ann.useFile(file);
    ann.sitDown();
    ann.receive();
  }

  // Makes a copy of the file in which Ann has changed what is published, and not published that yet.
  void changeInCopy(const std::string& copy) {
    ann.sitDown();
    ann.addNote("a", "published");
    ASSERT_TRUE(ann.publish());
    ann.leave();
    // The copy is made after leave(), so it holds the published text together with what the plugin
    // has saved about it. The draft "there" is made afterwards and so exists in the copy alone,
    // while the first file still has "published".
    fs::copy_file(ann.file(), copy);
    takeUp(copy);
    change(ann, "there", 10);
  }

  // Each of these members is built from the one before it, so their order must stay.
  const SynchronizerHome place{"shared"};
  const fs::path folder = place.path() / "review";
  const std::string source = "file://" + folder.string() + "/";
  Reviewer ann{"Ann", source}, bo{"Bo", source};
};

// Dan takes no part in the review.
void writeAsDan(const std::string& file, const std::string& comment, const std::string& text, const char* date = "") {
  AnotherProgram(file).write(comment, text, date).save();
}

std::string replaced(const std::string& text, const std::string& pattern, const std::string& replacement) {
  // The pattern is a regular expression and every match is replaced, so characters with a special
  // meaning need a backslash.
  return std::regex_replace(text, std::regex(pattern), replacement);
}

// Names the notes that keep words of "a" just "a's".
Strings withoutDates(Strings comments) {
  // A note that keeps words is named after its comment, with a hyphen, eight characters and
  // perhaps a dot and a digit. So "a-1b2c3d4e: old" becomes "a's: old". The sorting comes after
  // the renaming, so the order does not depend on the changing part, and "a's" stands before "a:".
  for (std::string& comment : comments) comment = replaced(comment, "-[-\\w]{8}(\\.\\d)?:", "'s:");
  std::ranges::sort(comments);
  return comments;
}

TEST_F(SharedStoreTest, aSecondComputerKeepsWhatWasPublishedFromTheFirst) {
  DAVServer server;
  server.put("review/readme.txt", "");
  Reviewer atWork("Ann", server.url("review/")), atHome("Ann", server.url("review/")),
      other("Bo", server.url("review/"));
  atWork.sitDown();
  attachFile(atWork, "from work", "1;2;3");
  ASSERT_TRUE(atWork.publish());

  // With the server stopped, the second computer starts without any knowledge of the feed that the
  // first has published.
  server.stop();
  atHome.sitDown();
  atHome.addNote("from home");
  EXPECT_FALSE(atHome.publish());
  // A publish that fails is not forgotten. After the server is back, check() is enough to have it
  // sent.
  EXPECT_TRUE(atHome.store().hasSomethingToPublish());
  server.start();
  atHome.check();
  ASSERT_TRUE(atHome.wait([&] { return atHome.store().getPublishState() == TransferState::kStateDone; }));
  // Changes counts new, changed and deleted comments in this order. One comment went out, and one
  // is waiting: the one from work, which was found in the feed while publishing and was not
  // overwritten.
  EXPECT_EQ(atHome.store().getPublishedChanges(), (Changes{1, 0, 0}));
  EXPECT_EQ(atHome.store().getWaitingChanges(), (Changes{1, 0, 0}));

  other.sitDown();
  other.receive();
  EXPECT_EQ(other.comments(), (Strings{"from home: text", "from work: "}));
  EXPECT_EQ(fileOf(other.comment("from work")), "1;2;3");
}

TEST_F(SharedStoreTest, anAdministratorDeletesNothingThatTheyHaveNotReceived) {
  Reviewer ida("ida", source);
  ann.sitDown();
  ann.addNote("a");
  ASSERT_TRUE(ann.publish());
  ida.sitDown();
  // Administrator rights belong to one sitting, so they are set again after each sitDown().
  gCHVCollabMgr->setHaveAdminPrivs(ida.shown(), true);
  ida.addNote("b");
  ASSERT_TRUE(ida.publish());
  // Ann's comment is published but not yet received here. Just one new comment goes out and no
  // deletion, so its absence from this document is not taken for a wish to delete it.
  EXPECT_EQ(ida.store().getPublishedChanges(), (Changes{1, 0, 0}));
  EXPECT_TRUE(ida.store().sync(true, true));
  EXPECT_EQ(ida.comments(), (Strings{"a: text", "b: text"}));

  ann.sitDown();
  ann.comment("a")->destroy(true);
  ASSERT_TRUE(ann.publish());
  // Here it is the other way round: Ida's document still has "a", which Ann has deleted meanwhile.
  // Her publish must count "c" alone and must not send "a" again.
  ida.sitDown();
  gCHVCollabMgr->setHaveAdminPrivs(ida.shown(), true);
  ida.addNote("c");
  ASSERT_TRUE(ida.publish());
  EXPECT_EQ(ida.store().getPublishedChanges(), (Changes{1, 0, 0})) << "what Ann has deleted must not come back to all";
  EXPECT_FALSE(ida.store().hasSomethingToPublish());
}

TEST_F(SharedStoreTest, whatAnAdministratorChangesReachesEverybody) {
  Reviewer ida("ida", source);
  ann.sitDown();
  for (const char* name : {"changed", "deleted"}) ann.addNote(name, "first");
  ASSERT_TRUE(ann.publish());
  bo.sitDown();
  bo.receive();
  // The flag alone does not make Bo the owner of Ann's comments.
  gCHVCollabMgr->setHaveAdminPrivs(bo.shown(), true);
  EXPECT_FALSE(gCHVCollabMgr->ownAnnot(bo.shown(), bo.comment("changed"))) << "he has not begun the review";

  ida.sitDown();
  ida.receive();
  gCHVCollabMgr->setHaveAdminPrivs(ida.shown(), true);
  ida.comment("changed")->setParam(contents_K, "by Ida", kUserEdit);
  ida.comment("deleted")->destroy(true);
  ASSERT_TRUE(ida.publish());
  // One changed and one deleted comment, both of them Ann's, go out with Ida's feed.
  EXPECT_EQ(ida.store().getPublishedChanges(), (Changes{0, 1, 1}));
  // Ann is among them: the changes have to reach the author's own document too, and leave nobody
  // with something to send.
  for (Reviewer* person : {&bo, &ann, &ida}) {
    person->sitDown();
    person->receive();
    EXPECT_EQ(person->comments(), Strings{"changed: by Ida"});
    EXPECT_FALSE(person->store().hasSomethingToPublish());
  }
  ann.sitDown();
  // Ann has received Ida's words before she writes, so hers simply replace them and no note is
  // needed.
  ann.comment("changed")->setParam(contents_K, "by Ann", kUserEdit);
  ASSERT_TRUE(ann.publish());
  for (Reviewer* person : {&bo, &ida}) {
    person->sitDown();
    person->receive();
    EXPECT_EQ(person->comments(), Strings{"changed: by Ann"});
  }
}

// Both may change the author's comment, and neither has seen what the other writes. The comment stays its author's.
TEST_F(SharedStoreTest, wordsOfAuthorAndAdministratorOutliveEachOther) {
  Reviewer ida("ida", source);
  // Looks for a note named after the comment that holds Ida's words. Its name ends in characters
  // that cannot be foretold, so just its beginning is compared.
  const auto hasWordsOfIda = [](const Reviewer& person, const std::string& name) {
    return std::ranges::any_of(person.comments(), [&](const std::string& comment) {
      return comment.starts_with(name + "-") && comment.ends_with(": by Ida");
    });
  };
  // In one round Ann's text is dated after Ida's (30 against 20 seconds), in the other before it
  // (10 against 20). The result must be the same, since the comment is Ann's.
  for (const bool isAuthorLater : {false, true}) {
    const std::string name = isAuthorLater ? "a" : "b";
    ann.sitDown();
    ann.receive();
    ann.addNote(name, "first");
    ASSERT_TRUE(ann.publish());
    // Ann writes before Ida publishes and does not receive again before her own publish, so
    // neither has seen the other's text.
    change(ann, "by Ann", isAuthorLater ? 30 : 10, name);
    ida.sitDown();
    ida.receive();
    gCHVCollabMgr->setHaveAdminPrivs(ida.shown(), true);
    change(ida, "by Ida", 20, name);
    ASSERT_TRUE(ida.publish());
    ann.sitDown();
    ASSERT_TRUE(ann.publish());
    for (Reviewer* person : {&bo, &ann, &ida}) {
      person->sitDown();
      person->receive();
      EXPECT_EQ(person->comment(name)->getParam(contents_K).toEStr().utf8(), "by Ann");
      EXPECT_TRUE(hasWordsOfIda(*person, name));
      EXPECT_FALSE(person->store().hasSomethingToPublish());
    }
    ann.sitDown();
    // With the comment gone, the note with Ida's words must stay a note and not become the
    // comment.
    ann.comment(name)->destroy(true);
    ASSERT_TRUE(ann.publish());
    for (Reviewer* person : {&bo, &ida, &ann}) {
      person->sitDown();
      person->receive();
      EXPECT_EQ(person->comment(name), nullptr) << "Ida's words do not take the place of hers";
      EXPECT_TRUE(hasWordsOfIda(*person, name));
    }
  }
}

// An administrator has replaced their published words, and the author is quicker than their next publish.
TEST_F(SharedStoreTest, noNoteKeepsWhatItsWriterHasReplaced) {
  Reviewer ida("ida", source);
  ann.sitDown();
  ann.addNote("a", "first");
  ASSERT_TRUE(ann.publish());
  ida.sitDown();
  ida.receive();
  gCHVCollabMgr->setHaveAdminPrivs(ida.shown(), true);
  // This text is published and then replaced by a later draft that is saved but not sent. Ann
  // answers the published one.
  change(ida, "regretted", 10);
  ASSERT_TRUE(ida.publish());
  change(ida, "Ida's", 20);
  ida.leave();
  ann.sitDown();
  change(ann, "Ann's", 30);
  ASSERT_TRUE(ann.publish());
  // Opening and joining are separate here so that the rights are set before the first exchange of
  // this sitting.
  ida.open();
  gCHVCollabMgr->setHaveAdminPrivs(ida.shown(), true);
  ida.join();
  ida.receive();
  ASSERT_TRUE(ida.publish());
  for (Reviewer* person : {&ann, &bo, &ida}) {
    person->sitDown();
    person->receive();
    // "regretted" must appear nowhere, not even in a note: Ida has replaced it herself, and just
    // her last text is kept beside Ann's.
    EXPECT_EQ(withoutDates(person->comments()), (Strings{"a's: Ida's", "a: Ann's"}));
    EXPECT_FALSE(person->store().hasSomethingToPublish());
  }
}

// Feeds are fetched now and then: an author may publish without knowing what the administrator has published just
// before.
TEST_F(SharedStoreTest, anAdministratorsWordsStayWhenTheirAuthorHasPublishedOthersWithoutKnowing) {
  Reviewer ida("ida", source);
  ann.sitDown();
  ann.addNote("a", "first");
  ASSERT_TRUE(ann.publish());
  // The two states of Ann's feed are kept, so that Ida can be shown the older one while the newer
  // one exists already.
  const std::string before = feedOf("ann");
  change(ann, "by Ann", 20);
  ASSERT_TRUE(ann.publish());
  ann.leave();
  const std::string after = feedOf("ann");
  // Ida now sees "first" and writes on top of it, dated 10 seconds ahead. Ann's text of 20 seconds
  // ahead comes in only after Ida's publish.
  write("ann.at.example.org.xml", before);
  ida.sitDown();
  ida.receive();
  gCHVCollabMgr->setHaveAdminPrivs(ida.shown(), true);
  change(ida, "by Ida", 10);
  ASSERT_TRUE(ida.publish());
  write("ann.at.example.org.xml", after);
  // The second round shows that the same conflict does not make a second note.
  for (int time = 0; time < 2; time++) {
    ida.receive();
    ASSERT_EQ(ida.comments().size(), 2u);
    EXPECT_EQ(replaced(ida.comments()[0], "-[-\\w]{8}", "'s reply"), "a's reply: by Ida");
    EXPECT_EQ(ida.comments()[1], "a: by Ann");
    ASSERT_TRUE(ida.publish());
  }
  // Ann must see exactly the same comments, including the same name of the note, and have nothing
  // left to send.
  const Strings all = ida.comments();
  ann.sitDown();
  ann.receive();
  EXPECT_EQ(ann.comments(), all);
  EXPECT_EQ(ann.store().countPendingToPublishComments(), 0);
}

// She has published them, replaced them, and undone that, when Ann's version comes in.
TEST_F(SharedStoreTest, oneNoteKeepsAnAdministratorsWordsThatHaveComeBack) {
  Reviewer ida("ida", source);
  ann.sitDown();
  ann.addNote("a", "first");
  ASSERT_TRUE(ann.publish());
  ida.sitDown();
  ida.receive();
  gCHVCollabMgr->setHaveAdminPrivs(ida.shown(), true);
  ida.comment("a")->setParam(contents_K, "by Ida", kUserEdit);
  ASSERT_TRUE(ida.publish());
  // Saved after each step, so the file has seen the words change to "others" and back to the ones
  // that were published.
  for (const char* words : {"others", "by Ida"}) {
    ida.comment("a")->setParam(contents_K, words, kUserEdit);
    ASSERT_TRUE(viewer::saveShown(ida.shown()));
  }
  ann.sitDown();
  ann.comment("a")->setParam(contents_K, "by Ann", kUserEdit);
  ASSERT_TRUE(ann.publish());
  ida.sitDown();
  ida.receive();
  gCHVCollabMgr->setHaveAdminPrivs(ida.shown(), true);
  ASSERT_TRUE(ida.publish());
  for (Reviewer* person : {&ann, &ida}) {
    person->sitDown();
    person->receive();
    // Two comments mean one note. The words were published once and written once more, but that is
    // one text to keep.
    ASSERT_EQ(person->comments().size(), 2u);
    EXPECT_TRUE(person->comments().front().ends_with(": by Ida"));
    EXPECT_EQ(person->comments().back(), "a: by Ann");
  }
}

// They need not save: what they have published is with the others.
TEST_F(SharedStoreTest, anAdministratorsWordsGoOutWhateverHasBecomeOfTheComment) {
  Reviewer ida("ida", source);
  const auto writeAsIda = [&](const char* comment) {
    ida.sitDown();
    gCHVCollabMgr->setHaveAdminPrivs(ida.shown(), true);
    change(ida, "by Ida", 20, comment);
    ASSERT_TRUE(ida.publish());
    // Left without saving, so at the next sitting the file still has Ida's state from before and
    // must get her own words from the feed.
    ida.leave(false);
    bo.sitDown();
    bo.receive();
  };
  ann.sitDown();
  for (const char* name : {"a", "b"}) ann.addNote(name, "first");
  ASSERT_TRUE(ann.publish());
  ida.sitDown();
  ida.receive();
  ann.sitDown();
  // Ann's new text is out before Ida writes, but Ida's file still has "first".
  change(ann, "by Ann", 10);
  ASSERT_TRUE(ann.publish());
  writeAsIda("a");
  // Ann's words stay in the comment although Ida's are dated later, and Ida's become a note.
  EXPECT_EQ(withoutDates(bo.comments()), (Strings{"a's: by Ida", "a: by Ann", "b: first"}));
  // With Ann's feed gone, Ida's feed is the one that has something to say about the comment. Her
  // words take its place, and Bo keeps Ann's in a note. The second comment simply gets Ida's text.
  fs::remove(folder / "ann.at.example.org.xml");
  writeAsIda("b");
  EXPECT_EQ(withoutDates(bo.comments()), (Strings{"a's: by Ann", "a: by Ida", "b: by Ida"}));
}

TEST_F(SharedStoreTest, whoCorrectsTheirNameStaysTheAuthor) {
  ann.sitDown();
  ann.addNote("a", "first");
  ASSERT_TRUE(ann.publish());
  ann.open();
  HavrView::setIdentityText(kName, CHSText("Anna Lee").get());
  // The address differs from the earlier one just in capitals and the name is another. Both
  // together must still be the same person, so the comment stays hers and nothing needs
  // publishing.
  HavrView::setIdentityText(kEmail, CHSText("ann@Example.org").get());
  ann.join();
  ASSERT_TRUE(ann.check());
  EXPECT_FALSE(ann.store().hasSomethingToPublish());
  EXPECT_TRUE(gCHVCollabMgr->ownAnnot(ann.shown(), ann.comment("a")));
  ann.comment("a")->setParam(contents_K, "second", kUserEdit);
  ASSERT_TRUE(ann.publish());
  bo.sitDown();
  bo.receive();
  EXPECT_EQ(bo.comments(), Strings{"a: second"});
}

TEST_F(SharedStoreTest, aCommentThatTheFileLacksIsAChangeToSaveWhoeverWroteIt) {
  Reviewer cy("Cy", source, Reviewer::emptyPages(1, "<< /Subtype /Text /Rect [9 9 29 29] /T (Cy) /Contents (old) >>"));
  const auto needsSave = [](const Reviewer& person) {
    return bool(PDModel::documentFlags(person.document()) & kDocNeedsSave);
  };
  // The initiator's feed exists but has no comments, so there is nothing that could come in for
  // Cy's file.
  write("ida.at.example.org.xml", "<rss version='2.0'><channel><title>Ida's</title></channel></rss>");
  cy.sitDown();
  // The file says "Cy" and the document shows the full name with address. This is filled in on
  // opening and must not count as a change.
  ASSERT_EQ(gCPDAnnotFactory->getAnnotVector(cy.document())[0]->getParam(author_K), CAgg(CEStr(cy.author())));
  EXPECT_FALSE(needsSave(cy)) << "a name that the program fills in";
  ann.sitDown();
  ann.addNote("a");
  ASSERT_TRUE(ann.publish());
  EXPECT_TRUE(needsSave(ann)) << "it is only in the feed";
  ann.leave();
  bo.sitDown();
  bo.receive();
  // Bo has written nothing, but his file lacks the comment that came in. After saving, the next
  // sitting has nothing to save.
  EXPECT_TRUE(needsSave(bo));
  viewer::saveShown(bo.shown());
  bo.sitDown();
  EXPECT_EQ(bo.comments(), Strings{"a: text"});
  EXPECT_FALSE(needsSave(bo));
}

TEST_F(SharedStoreTest, aFeedThatHasVanishedDeletesNothing) {
  Reviewer ida("ida", source), bosLaptop("Bo", source);
  for (Reviewer* person : {&ida, &ann, &bo}) {
    person->sitDown();
    // The first three characters of the author make the names: "Ann1" and "ida1", but "Bo 1", as
    // Bo has just two letters before the space.
    for (const char* name : {"1", "2"}) person->addNote(person->author().substr(0, 3) + name);
    ASSERT_TRUE(person->publish());
  }
  const Strings all{"Ann1: text", "Ann2: text", "Bo 1: text", "Bo 2: text", "ida1: text", "ida2: text"};
  for (Reviewer* person : {&ida, &ann, &bo}) {
    person->sitDown();
    person->receive();
    ASSERT_EQ(person->comments(), all);
  }
  // Everybody has everything when all three feeds disappear at once.
  for (const char* name : {"ida", "ann", "bo"}) fs::remove(folder / (name + ".at.example.org.xml"s));
  for (Reviewer* person : {&ann, &ida}) {
    person->sitDown();
    person->receive();
    EXPECT_EQ(person->comments(), all);
    EXPECT_TRUE(person->store().commentsToAdopt().empty());
    EXPECT_LE(person->store().countPendingToPublishComments(), 2) << "their own";
    ASSERT_TRUE(person->publish());
    // Ida publishes her own comments again but not Bo's, although she has them in her document.
    EXPECT_EQ(feedOf("ida").find("Bo "), std::string::npos) << "whoever has removed it may have had a reason";
  }

  // A new feed need not have what the other had.
  bosLaptop.sitDown();
  // A new feed of Bo comes from a computer that knows nothing of his first two comments. Missing
  // from it does not mean deleted, so Ann now has the six from before and one more.
  bosLaptop.addNote("Bo 3");
  ASSERT_TRUE(bosLaptop.publish());
  ann.sitDown();
  ann.receive();
  EXPECT_EQ(ann.comments().size(), all.size() + 1);
  bo.sitDown();
  bo.receive();
  // Bo's first computer finds that two of his comments are no longer in his feed and offers them
  // again.
  EXPECT_EQ(bo.store().countPendingToPublishComments(), 2);
  ASSERT_TRUE(bo.publish());
  // A deletion that is meant as one does travel, to the other computer of Bo as well.
  bo.comment("Bo 1")->destroy(true);
  ASSERT_TRUE(bo.publish());
  for (Reviewer* person : {&bosLaptop, &ida, &ann}) {
    person->sitDown();
    person->receive();
    EXPECT_EQ(person->comments(),
              (Strings{"Ann1: text", "Ann2: text", "Bo 2: text", "Bo 3: text", "ida1: text", "ida2: text"}));
    EXPECT_FALSE(person->store().hasSomethingToPublish());
  }
}

TEST_F(SharedStoreTest, aDeletionOutlivesTheFeedThatListsIt) {
  const std::string draft = Reviewer::emptyPages(1, "<< /Subtype /Text /Rect [9 9 29 29] /T (Cy) /NM (a) >>");
  Reviewer ida("ida", source, draft), cy("Cy", source, draft);
  ida.sitDown();
  // The comment was in the file before the review began, so it goes out with Ida's feed and not
  // with Cy's.
  ASSERT_TRUE(ida.wait([&] { return !feedOf("ida").empty(); }));
  cy.sitDown();
  cy.comment("a")->destroy(true);
  ASSERT_TRUE(cy.publish());
  // Cy's feed was the place that listed his deletion. The next one, written for "b", has to list
  // it again, or the comment would come back from Ida's feed.
  fs::remove(folder / "cy.at.example.org.xml");
  cy.receive();
  cy.addNote("b");
  ASSERT_TRUE(cy.publish());
  for (const Reviewer* person : {&cy, &ida}) {
    if (person == &ida) ida.sitDown();
    person->receive();
    EXPECT_EQ(person->comments(), Strings{"b: text"}) << "though Ida's feed has the other";
  }
}

TEST_F(SharedStoreTest, aDeletionDoesNotGoOutWithWhatIsPublishedUnasked) {
  const std::string draft =
      Reviewer::emptyPages(1,
                           "<< /Subtype /Text /Rect [9 9 29 29] /T (ida) /NM (a) /Contents (text) >>"
                           "<< /Subtype /Text /Rect [9 9 29 29] /T (ida) /NM (b) /Contents (text) >>");
  Reviewer ida("ida", source, draft), cy("Cy", source, draft);
  ida.sitDown();
  ASSERT_TRUE(ida.wait([&] { return !feedOf("ida").empty(); }));
  fs::remove(folder / "ida.at.example.org.xml");
  // Deleted here but not published. The feed that is then written unasked must still have both
  // comments, as nobody has told the program to publish the deletion.
  ida.comment("a")->destroy(true);
  ida.check();
  ASSERT_TRUE(ida.wait([&] { return !feedOf("ida").empty(); })) << "the others need what was there before the review";
  cy.sitDown();
  cy.receive();
  EXPECT_EQ(cy.comments(), (Strings{"a: text", "b: text"}));
}

TEST_F(SharedStoreTest, aDraftFromASlowClockOutlivesTheFeedThatHadItsBase) {
  Reviewer slow("Ann", source);
  ann.sitDown();
  ann.addNote("a", "first");
  ASSERT_TRUE(ann.publish());
  slow.sitDown();
  slow.receive();
  ann.sitDown();
  // Ann's second text is dated 40 seconds ahead, so that what the slow computer writes later gets
  // an earlier date.
  change(ann, "second", 40);
  ASSERT_TRUE(ann.publish());
  slow.sitDown();
  slow.receive();
  fs::remove(folder / "ann.at.example.org.xml");
  slow.check();
  // Written on top of "second" but dated now, before it. With the feed gone, the dates alone would
  // make the draft look like the older text.
  change(slow, "third", 0);
  ann.sitDown();
  ASSERT_TRUE(ann.publish());
  slow.sitDown();
  slow.receive();
  // The draft stays in the comment without a note beside it, because it has grown from the text
  // that Ann publishes again, and it still waits to be published.
  EXPECT_EQ(slow.comments(), Strings{"a: third"});
  EXPECT_EQ(slow.store().countPendingToPublishComments(), 1);
}

TEST_F(SharedStoreTest, undoLeavesAVersionFromAnotherComputerAlone) {
  const auto fromTheLaptop = [&](const std::string& text) {
    // Imitates a publish from another computer by changing text and date in the feed itself. The
    // text may stand there plain or escaped, so both forms are matched. The year comes from the
    // length of the text: "much longer" has 11 characters, 100 + 11 = 111, so the date begins with
    // D:2111 and is later than what is there.
    write("ann.at.example.org.xml",
          replaced(replaced(feedOf("ann"), "(>|&gt;)(first|second)(<|&lt;)", "$1" + text + "$3"), " date=\"D:20..",
                   " date=\"D:2" + std::to_string(100 + text.size())));
    ann.receive();
  };
  ann.sitDown();
  viewer::UndoHistory& history = viewer::UndoHistory::of(ann.shown());
  ann.addNote("a", "first");
  ASSERT_TRUE(ann.publish());
  viewer::writeContents(ann.shown(), ann.comment("a")->getAnnot(),
                        {{.text = u"second", .style = {}}});  // as a note does
  ASSERT_TRUE(ann.publish());
  // Undo and redo together leave the published text, but as something that has been edited again.
  history.undo();
  history.redo();  // which makes a draft of what is published
  fromTheLaptop("much longer");
  ASSERT_EQ(ann.comments(), Strings{"a: much longer"});
  // The date is kept to show that none of the steps below touches it. Undoing everything and
  // redoing everything must leave the version from the laptop as it came in.
  const CAgg date = ann.comment("a")->getParam(modDate_K);
  while (history.undo()) EXPECT_EQ(ann.comments(), Strings{"a: much longer"});
  while (history.redo()) EXPECT_EQ(ann.comments(), Strings{"a: much longer"});
  EXPECT_EQ(ann.comment("a")->getParam(modDate_K), date);
  EXPECT_FALSE(ann.store().hasSomethingToPublish());

  // New edits on top of that version can be undone as usual and lead back to it.
  ann.comment("a")->setParam(contents_K, "here", kUserEdit);
  history.undo();
  EXPECT_EQ(ann.comments(), Strings{"a: much longer"}) << "what is done from now on can be undone";
}

TEST_F(SharedStoreTest, whatUndoBringsBackAsItWasPublishedIsNotPublishedAgain) {
  fs::copy_file(MARQEL_SAMPLES "/welcome.pdf", ann.file(), fs::copy_options::overwrite_existing);
  ann.sitDown();
  ann.run(viewer::readWholeFile(MARQEL_SOURCE "/samples/review.js") + kMoreKinds);
  // All dates are moved ten minutes back before publishing, so each edit gets a date that differs
  // from the published one, and undo has to bring back the date too.
  const CAgg earlier(miTimeGetTime(std::time(nullptr) - 600));
  std::vector<CAgg> all;
  for (CPDAnnot* comment : gCPDAnnotFactory->getAnnotVector(ann.document())) {
    comment->setParam(modDate_K, earlier, kNoTrace);
    // Name, page and type are kept instead of the pointer, because deleting a comment and undoing
    // that may leave another object in its place.
    all.push_back(comment->getParams({name_K, page_K, type_K}));
  }
  ASSERT_GT(all.size(), 20u);
  ASSERT_TRUE(ann.publish());
  // Four kinds of change: typed text, deletion, text set by a call, and a property that is no
  // text.
  const std::function<void(CPDAnnot&)> changes[] = {
      [&](CPDAnnot& comment) {  // as a note does
        viewer::writeContents(ann.shown(), comment.getAnnot(), {{.text = u"typed", .style = {}}});
      },
      [](CPDAnnot& comment) { comment.destroy(true); },
      [](CPDAnnot& comment) { comment.setParam(contents_K, "changed", kUserEdit); },
      [](CPDAnnot& comment) { comment.setParam(opacity_K, 0.5, kUserEdit); },
  };
  for (const CAgg& each : all)
    for (const auto& change : changes) {
      // Each comment is looked up anew for each change. It must count as changed right after the
      // edit and as unchanged after one undo.
      change(*ann.comment(each[name_K].toEStr(), each[page_K].toHSInt32()));
      EXPECT_TRUE(ann.store().hasSomethingToPublish());
      viewer::UndoHistory::of(ann.shown()).undo();
      ASSERT_FALSE(ann.store().hasSomethingToPublish()) << Core::atomText(each[type_K].toHSAtom());
    }
}

TEST_F(SharedStoreTest, twoFilesOfOneReviewEachKeepWhatIsNotPublishedAlsoWhenMoved) {
  const std::string first = ann.file(), second = (place.path() / "Copy.pdf").string();
  ann.sitDown();
  for (const char* name : {"changed", "deleted"}) ann.addNote(name, "old");
  ASSERT_TRUE(ann.publish());
  ann.leave();
  fs::copy_file(first, second);
  takeUp(first);
  // The first file gets a changed and a deleted comment, neither of them published.
  ann.comment("changed")->setParam(contents_K, "in the first file", kUserEdit);
  ann.comment("deleted")->destroy(true);
  takeUp(second);
  std::this_thread::sleep_for(std::chrono::milliseconds(2100));  // dates have seconds
  // The second file shows nothing of that: drafts belong to the file in which they were made, not
  // to the person or the review.
  EXPECT_EQ(ann.comments(), (Strings{"changed: old", "deleted: old"}));
  EXPECT_FALSE(ann.store().hasSomethingToPublish());
  ann.comment("changed")->setParam(contents_K, "in the second", kUserEdit);
  ASSERT_TRUE(ann.publish());
  ann.leave();
  const std::string moved = (place.path() / "Moved.pdf").string();
  // The file is renamed between the sittings. Its two unpublished changes must be found under the
  // new path as well.
  fs::rename(first, moved);
  takeUp(moved);
  // The comment "deleted" is still gone, and together with the changed text that makes two changes
  // to publish.
  EXPECT_EQ(ann.comments(), Strings{"changed: in the first file"});
  EXPECT_EQ(ann.store().countPendingToPublishComments(), 2);
  ASSERT_TRUE(ann.publish());
  for (const std::string& file : {moved, second}) {
    takeUp(file);
    ASSERT_EQ(ann.comments().size(), 2u);
    // Both files end up alike. The text of the second file was written later and stays, and the
    // text of the first is kept in a reply.
    EXPECT_EQ(replaced(ann.comments()[0], "-[-\\w]{8}", "'s reply"), "changed's reply: in the first file");
    EXPECT_EQ(ann.comments()[1], "changed: in the second") << "the later text stays, whichever is published last";
    EXPECT_FALSE(ann.store().hasSomethingToPublish());
  }
}

TEST_F(SharedStoreTest, whatACopyHasPublishedIsNoDraftInItsOriginal) {
  const std::string original = ann.file(), copy = (place.path() / "Copy.pdf").string();
  ann.sitDown();
  for (const char* name : {"a", "b", "c"}) ann.addNote(name, "first");
  ASSERT_TRUE(ann.publish());
  // Two drafts are in the file when it is copied, so both files begin with the same unpublished
  // texts.
  for (const char* name : {"a", "b"}) change(ann, "in the original", 10, name);
  ann.leave();
  fs::copy_file(original, copy);
  ann.useFile(copy);
  ann.sitDown();
  change(ann, "in the copy", 20, "b");
  // Publishes both drafts from the copy: "a" unchanged and "b" with newer words.
  ASSERT_TRUE(ann.publish());
  ann.leave();
  ann.useFile(original);
  ann.sitDown();
  EXPECT_EQ(ann.comments(), (Strings{"a: in the original", "b: in the copy", "c: first"}));
  // Opened again, the file that was copied finds its draft of "a" published and its draft of "b"
  // replaced, so it has nothing to send.
  EXPECT_EQ(ann.store().countPendingToPublishComments(), 0);
}

// The computer may know nothing of the copy: it was made elsewhere, or before its original was saved again.
TEST_F(SharedStoreTest, aFileTellsWhatItsWordsHaveGrownFrom) {
  const std::string original = ann.file(), copy = (place.path() / "Copy.pdf").string();
  ann.sitDown();
  ann.addNote("a", "first");
  ASSERT_TRUE(ann.publish());
  change(ann, "draft", 10);
  ann.leave();
  fs::copy_file(original, copy);
  takeUp(original);
  // The first file goes on from the draft while the copy keeps the draft itself.
  change(ann, "grown from the draft", 20);
  ann.leave();

  takeUp(copy);
  EXPECT_EQ(ann.comments(), Strings{"a: draft"});
  Reviewer atHome("Ann", source);
  atHome.sitDown();
  atHome.receive();
  // A third text from another computer, dated later than both and written without knowing them.
  change(atHome, "at home", 30);
  ASSERT_TRUE(atHome.publish());
  atHome.leave();
  takeUp(copy);
  EXPECT_EQ(ann.comments(), Strings{"a: draft"}) << "nobody has seen it yet";
  // The copy publishes the draft, which becomes a reply below "at home". Then the first file
  // publishes what has grown from it, and this replaces the draft in the reply instead of adding
  // another.
  ASSERT_TRUE(ann.publish());
  takeUp(original);
  ASSERT_TRUE(ann.publish());
  bo.sitDown();
  bo.receive();
  std::string seen;
  for (const std::string& comment : bo.comments()) seen += replaced(comment, "a-[-\\w]{8}", "reply") + "; ";
  EXPECT_EQ(seen, "reply: grown from the draft; a: at home; ") << "she has replaced the draft herself";
}

TEST_F(SharedStoreTest, whatLeavesUnsavedTellsWhatItHasReplaced) {
  ann.sitDown();
  ann.addNote("a", "first");
  ASSERT_TRUE(ann.publish());
  change(ann, "second", 10);
  // Writes out the notes in the middle, between two unsaved changes, and the history must still
  // have both steps afterwards.
  MarqelExportNotes(ann.document());
  change(ann, "third", 20);
  CPDDoc other;
  other.open(CHSPathName::fromPlatformPath(bo.file()), false);
  PDModel::importAnnotationsFromDocument(other, ann.document(), nullptr, nullptr, nullptr, nullptr, nullptr);
  const History marks = MarksOf(CPDAnnotMgr::fromName(other, 0, "a"));
  // The marks that travel with the annotation name the digest of its present words, and they know
  // the two earlier texts, so whoever gets it can tell that "third" has grown from them.
  EXPECT_EQ(marks.present().digest, DigestOfWords("third"));
  for (const char* words : {"first", "second"}) EXPECT_TRUE(marks.hasHad({DigestOfWords(words)})) << words;
  other.close();
}

// Its feeds tell no history. So nobody knows whether it has seen the words here: a note keeps them.
TEST_F(SharedStoreTest, anOlderProgramOnAnotherComputerCostsNoWords) {
  ann.sitDown();
  ann.addNote("a", "first");
  ASSERT_TRUE(ann.publish());
  change(ann, "second", 10);
  ASSERT_TRUE(ann.publish());
  ann.leave();
  // Makes a feed as the older program would write it: without the elements that list earlier
  // words, and with another text in the place of "second".
  const std::string byOlderProgram =
      replaced(replaced(feedOf("ann"), "<[^<]*:words>[^<]*</[^<]*:words>", ""), "second", "third");
  // Makes sure that the replacement has taken place, or the rest would test nothing.
  ASSERT_NE(byOlderProgram.find("third"), byOlderProgram.npos);
  write("ann.at.example.org.xml", byOlderProgram);
  Reviewer atHome("Ann", source);
  atHome.sitDown();
  atHome.receive();
  change(atHome, "fourth", 20);
  ASSERT_TRUE(atHome.publish());
  ann.sitDown();
  ASSERT_TRUE(ann.publish());
  ann.receive();
  // "fourth" is built on "third", and nothing tells whether that writer ever saw "second". So
  // "second" is kept in a note instead of being dropped.
  EXPECT_EQ(withoutDates(ann.comments()), (Strings{"a's: second", "a: fourth"}));
  EXPECT_EQ(ann.store().countPendingToPublishComments(), 0);
}

TEST_F(SharedStoreTest, aNoteThatWasPublishedEmptyKeepsWhatTwoComputersWriteIntoIt) {
  const std::string copy = (place.path() / "Copy.pdf").string();
  Reviewer atHome("Ann", source);
  ann.sitDown();
  // The published text is empty. An empty beginning must still count as the common ground from
  // which both computers have gone on.
  ann.addNote("a", "");
  ASSERT_TRUE(ann.publish());
  atHome.sitDown();
  atHome.receive();
  ann.sitDown();
  change(ann, "here", 10);
  ann.leave();
  fs::copy_file(ann.file(), copy);
  ann.sitDown();
  change(ann, "here since", 15);  // saved again, so that nothing tells any more that the copy has a draft
  atHome.sitDown();
  change(atHome, "at home", 20);
  ASSERT_TRUE(atHome.publish());
  ann.useFile(copy);
  ann.sitDown();
  // The copy publishes its draft "here", dated 10, after "at home", dated 20. The later one stays
  // in the comment and the other is kept as a reply.
  ASSERT_TRUE(ann.publish());
  ann.receive();
  ASSERT_EQ(ann.comments().size(), 2u);
  EXPECT_EQ(replaced(ann.comments()[0], "-[-\\w]{8}", "'s reply"), "a's reply: here");
  EXPECT_EQ(ann.comments()[1], "a: at home");
}

TEST_F(SharedStoreTest, anOlderCopyOfTheFileBringsADeletedCommentBackAndNothingToSave) {
  const std::string copy = (place.path() / "Copy.pdf").string();
  ann.sitDown();
  ann.addNote("a", "first");
  ASSERT_TRUE(ann.publish());
  ann.leave();
  fs::copy_file(ann.file(), copy);
  ann.sitDown();
  ann.comment("a")->destroy(true);
  ann.leave();
  // The saved file without the comment is replaced by the older copy that still has it. The
  // deletion was never published, so the file is believed.
  fs::copy_file(copy, ann.file(), fs::copy_options::overwrite_existing);
  ann.sitDown();
  EXPECT_EQ(ann.comments(), Strings{"a: first"});
  EXPECT_EQ(ann.store().countPendingToPublishComments(), 0);
  EXPECT_FALSE(PDModel::documentFlags(ann.document()) & kDocNeedsSave);
}

TEST_F(SharedStoreTest, eachOfThreeTextsOfOneSecondIsKept) {
  const Strings files{ann.file(), place.path() / "Second.pdf", place.path() / "Third.pdf"};
  ann.sitDown();
  ann.addNote("a", "old");
  ASSERT_TRUE(ann.publish());
  ann.leave();
  for (const std::string& copy : {files[1], files[2]}) fs::copy_file(files[0], copy);
  // One date for all three texts, so that it cannot decide between them.
  const CAgg soon(miTimeGetTime(std::time(nullptr) + 30));
  // First each file gets its text, and afterwards each one publishes, so no file has seen the
  // words of another when it writes its own.
  for (const bool publishes : {false, true})
    for (const std::string& file : files) {
      ann.leave();
      ann.useFile(file);
      ann.sitDown();
      const std::string text = "in " + fs::path(file).stem().string();
      if (publishes) {
        ASSERT_TRUE(ann.publish());
      } else {
        ann.comment("a")->setParams(CAgg::HSAtomMap{{contents_K, text}, {modDate_K, soon}}, kUserEdit);
      }
    }
  bo.sitDown();
  bo.receive();
  Strings texts;
  // Which of the three stands in the comment and which in notes is left open, so the names are cut
  // off and just the texts are compared.
  for (const std::string& comment : bo.comments()) texts.push_back(comment.substr(comment.find(": ") + 2));
  std::ranges::sort(texts);
  EXPECT_EQ(texts, (Strings{"in Plan", "in Second", "in Third"}));
}

TEST_F(SharedStoreTest, aCommentThatRedoBringsBackStillKnowsWhatWasPublished) {
  Reviewer atHome("Ann", source);
  ann.sitDown();
  ann.addNote("a", "first");
  // Dated in the past, so that the two later changes at -50 and +10 seconds come after it in a
  // known order.
  change(ann, "second", -100);
  ASSERT_TRUE(ann.publish());
  viewer::UndoHistory& history = viewer::UndoHistory::of(ann.shown());
  // The first undo takes the text change back and the second one the note itself. Redo makes the
  // comment anew, and it must know again that "second" is published.
  for (int step = 0; step < 2; step++) history.undo();
  EXPECT_EQ(ann.comments(), Strings());
  for (int step = 0; step < 2; step++) history.redo();
  EXPECT_EQ(ann.comments(), Strings{"a: second"});
  atHome.sitDown();
  atHome.receive();
  change(atHome, "at home", -50);
  ann.sitDown();
  change(ann, "at work", 10);
  atHome.sitDown();
  ASSERT_TRUE(atHome.publish());
  ann.sitDown();
  ASSERT_TRUE(ann.publish());
  bo.sitDown();
  bo.receive();
  ASSERT_EQ(bo.comments().size(), 2u);
  // Had the comment forgotten what was published, "at home" could not be told from an older text.
  // Ann's words are the later ones and stay, and those from home become a reply.
  EXPECT_EQ(replaced(bo.comments()[0], "-[-\\w]{8}", "'s reply"), "a's reply: at home");
  EXPECT_EQ(bo.comments()[1], "a: at work");
}

TEST_F(SharedStoreTest, aDeletionThatRedoRepeatsTakesNoWordsFromElsewhereAlong) {
  Reviewer atHome("Ann", source);
  const fs::path away = place.path() / "away";
  // One round tries to publish the deletion before it is undone and redone, the other does not.
  for (const bool publishes : {false, true}) {
    const char* const name = publishes ? "a" : "b";
    ann.sitDown();
    ann.addNote(name);
    change(ann, "first", -100, name);
    ASSERT_TRUE(ann.publish());
    atHome.sitDown();
    atHome.receive();
    change(atHome, "at home", -50, name);
    ASSERT_TRUE(atHome.publish());
    atHome.leave();

    // With the folder away, Ann cannot learn of the words "at home" that are published already.
    fs::rename(folder, away);
    ann.sitDown();
    change(ann, "at work", -20, name);
    ann.comment(name)->destroy(true);
    if (publishes) {
      EXPECT_FALSE(ann.publish());
    }
    viewer::UndoHistory& history = viewer::UndoHistory::of(ann.shown());
    // Undo brings the comment back and redo deletes it again. The repeated deletion must know just
    // the words that Ann had seen here.
    history.undo();
    history.redo();
    EXPECT_FALSE(ann.comment(name));
    ann.leave();
    fs::rename(away, folder);
    for (Reviewer* person : {&ann, &atHome, &bo}) {
      person->sitDown();
      person->receive();
      if (person->store().hasSomethingToPublish()) {
        EXPECT_TRUE(person->publish());
      }
      ASSERT_TRUE(person->comment(name));
      // The words from home were not seen when the comment was deleted, so the comment survives
      // with them on every computer.
      EXPECT_EQ(person->comment(name)->getParam(contents_K).toEStr().utf8(), "at home");
    }
  }
}

TEST_F(SharedStoreTest, theOthersSeeANewcomerButNothingPrivate) {
  bo.sitDown();
  bo.addNote("private");
  bo.check();
  // Ask for a feed that tells of Bo alone. It appears in the folder, but his comment is not in it
  // and still counts as unpublished.
  bo.store().announceReviewer();
  ASSERT_TRUE(bo.wait([&] { return !feedOf("bo").empty(); }));
  EXPECT_EQ(feedOf("bo").find("private"), std::string::npos);
  EXPECT_EQ(bo.store().countPendingToPublishComments(), 1);
  ASSERT_TRUE(bo.publish());
  EXPECT_NE(feedOf("bo").find("private"), std::string::npos);
}

TEST_F(SharedStoreTest, aCorrectedNameCountsAtOnce) {
  ann.sitDown();
  ann.addNote("a");
  HavrView::setIdentityText(kName, CHSText("Anna Lee").get());
  // The new name is used at once, while the address stays the one with which Ann has joined, and
  // the comment written under the old name is still hers.
  EXPECT_EQ(gCHVCollabMgr->getUserName(ann.shown()).utf8(), "Anna Lee (Ann@example.org)");
  EXPECT_TRUE(gCHVCollabMgr->ownAnnot(ann.shown(), ann.comment("a")));
  ASSERT_TRUE(ann.publish());
  EXPECT_NE(feedOf("ann").find("Anna Lee"), std::string::npos);

  HavrView::setIdentityText(kEmail, CHSText("lee@example.org").get());
  EXPECT_EQ(gCHVCollabMgr->getUserName(ann.shown()).utf8(), "Anna Lee (Ann@example.org)") << "whose feed it is";
}

TEST_F(SharedStoreTest, computersThatPublishAtTheSameTimeKeepEachOthersChanges) {
  Reviewer atHome("Ann", source), onTheRoad("Ann", source);
  ann.sitDown();
  for (const char* name : {"here", "home", "kept"}) ann.addNote(name);
  ASSERT_TRUE(ann.publish());
  for (Reviewer* computer : {&atHome, &onTheRoad}) {
    computer->sitDown();
    computer->receive();
  }
  const fs::path away = place.path() / "away";
  fs::rename(folder, away);
  atHome.sitDown();
  atHome.comment("home")->destroy(true);
  atHome.comment("kept")->setParam(contents_K, "while the folder was away", kUserEdit);
  // The publish fails but is remembered with its two changes.
  EXPECT_FALSE(atHome.publish());
  // Ends the Synchronizer while the folder is away. Otherwise it could send the waiting changes as
  // soon as the folder is back, before Ann has published hers.
  endSynchronizer();
  atHome.leave();
  fs::rename(away, folder);
  ann.sitDown();
  ann.comment("here")->destroy(true);
  ann.comment("kept")->setParam(contents_K, "later", kUserEdit);
  // Moves the date ahead so that "later" is the later text for certain, although both edits may
  // fall into the same moment.
  ann.comment("kept")->setParam(modDate_K, CAgg(DateAfter(DateAfter(DateAfter(miTimeGetTime())))), kUserEdit);
  ASSERT_TRUE(ann.publish());

  atHome.sitDown();
  // Nobody asks for a publish here: what was left waiting goes out by itself once the folder can
  // be reached.
  ASSERT_TRUE(atHome.wait([&] { return !atHome.store().hasSomethingToPublish(); }));
  for (Reviewer* computer : {&onTheRoad, &atHome, &ann}) {
    computer->sitDown();
    computer->receive();
    // Both deletions have gone through, "home" from one computer and "here" from the other. What
    // remains is "kept" and the reply with its other text.
    ASSERT_EQ(computer->comments().size(), 2u);
    EXPECT_EQ(replaced(computer->comments()[0], "-[-\\w]{8}", "'s reply"), "kept's reply: while the folder was away");
    EXPECT_EQ(computer->comments()[1], "kept: later");
    EXPECT_FALSE(computer->store().hasSomethingToPublish());
  }
}

TEST_F(SharedStoreTest, twoComputersThatChangeANoteInTheSameSecondEndUpAlike) {
  Reviewer atHome("Ann", source);
  ann.sitDown();
  ann.addNote("a", "first");
  ASSERT_TRUE(ann.publish());
  atHome.sitDown();
  atHome.receive();
  // Both texts get the very same date, so another rule has to choose between them, and it has to
  // choose alike on every computer.
  const CAgg soon(miTimeGetTime(std::time(nullptr) + 60));
  const auto change = [&](const Reviewer& computer, const char* text) {
    computer.comment("a")->setParams(CAgg::HSAtomMap{{contents_K, text}, {modDate_K, soon}}, kUserEdit);
  };
  const fs::path away = place.path() / "away";
  fs::rename(folder, away);
  change(atHome, "at home");
  EXPECT_FALSE(atHome.publish());
  // As long as the Synchronizer runs it could publish "at home" when the folder returns. It is
  // ended so that Ann's text goes out first.
  endSynchronizer();
  atHome.leave();
  fs::rename(away, folder);
  ann.sitDown();
  change(ann, "at work");
  ASSERT_TRUE(ann.publish());

  atHome.sitDown();
  ASSERT_TRUE(atHome.wait([&] { return !atHome.store().hasSomethingToPublish(); }));
  for (Reviewer* computer : {&ann, &atHome, &bo}) {
    computer->sitDown();
    computer->receive();
    ASSERT_EQ(computer->comments().size(), 2u);
    // Neither the order of publishing nor the place decides: Ann published first, and everybody
    // ends up with "at home" in the comment and "at work" in the reply.
    EXPECT_EQ(replaced(computer->comments()[0], "-[-\\w]{8}", "'s reply"), "a's reply: at work");
    EXPECT_EQ(computer->comments()[1], "a: at home");
    EXPECT_FALSE(computer->store().hasSomethingToPublish());
  }
}

TEST_F(SharedStoreTest, noWordIsLostWhenTwoComputersChangeTheSameNote) {
  Reviewer atHome("Ann", source);
  const auto seenBy = [](const Reviewer& computer) {
    std::string all;
    for (const std::string& comment : computer.comments()) all += replaced(comment, "a-[-\\w]{8}", "reply") + "; ";
    return all;
  };
  ann.sitDown();
  ann.addNote("a", "first");
  ASSERT_TRUE(ann.publish());
  atHome.sitDown();
  atHome.receive();
  ann.sitDown();
  ann.comment("a")->setParam(contents_K, "from work", kUserEdit);
  ASSERT_TRUE(ann.publish());

  atHome.sitDown();
  atHome.comment("a")->setParam(contents_K, "draft", kUserEdit);  // not earlier, however slow the machine is
  atHome.receive();
  // The draft stays in front after receiving, and "from work" does not show yet. The draft still
  // counts as one change to publish.
  EXPECT_EQ(seenBy(atHome), "a: draft; ");
  EXPECT_EQ(atHome.store().countPendingToPublishComments(), 1);
  ASSERT_TRUE(atHome.publish());
  // Publishing has brought in a text of the same person from the other computer, which counts as
  // their own news.
  EXPECT_TRUE(atHome.store().hasOwnNews());
  // Left without saving, so what is seen next comes from the feed and not from the file.
  atHome.leave(false);
  for (Reviewer* computer : {&atHome, &ann, &bo}) {
    computer->sitDown();
    computer->receive();
    // The earlier text hangs as a reply on the comment, and nobody has anything left to publish.
    EXPECT_EQ(seenBy(*computer), "reply: from work; a: draft; ");
    for (const CPDAnnot* comment : gCPDAnnotFactory->getAnnotVector(computer->document()))
      EXPECT_EQ(comment->getInReplyTo(), comment == computer->comment("a") ? nullptr : computer->comment("a"));
    EXPECT_FALSE(computer->store().hasSomethingToPublish());
  }

  ann.sitDown();
  // Puts another text with a date of the next century into Ann's feed, as if it came from a device
  // whose clock is far ahead.
  write("ann.at.example.org.xml", replaced(replaced(feedOf("ann"), "draft", "by phone"), "date=\"D:20", "date=\"D:21"));
  ann.check();
  ann.comment("a")->setParam(contents_K, "typed meanwhile", kUserEdit);
  ASSERT_TRUE(ann.publish());
  ann.receive();
  // The text typed here loses against that date but is kept as a second reply beside the first.
  EXPECT_EQ(seenBy(ann), "reply: from work; reply: typed meanwhile; a: by phone; ")
      << "by its date it is the later one";
  ann.comment("a")->setParam(contents_K, "typed later", kUserEdit);
  ASSERT_TRUE(ann.publish());
  // After "by phone" has been received, writing over it is an ordinary change and brings no news.
  EXPECT_FALSE(ann.store().hasOwnNews()) << "that was known here";
}

TEST_F(SharedStoreTest, aDeletionTakesNoWordsAlongThatThePersonHasNotSeenThere) {
  Reviewer atHome("Ann", source);
  ann.sitDown();
  for (const char* name : {"a", "b"}) ann.addNote(name, "first");
  ASSERT_TRUE(ann.publish());
  atHome.sitDown();
  atHome.receive();
  const fs::path away = place.path() / "away";
  // In the first round the new text is already published when the other computer deletes the
  // comment. In the second it waits on a computer that cannot reach the folder, and goes out after
  // the deletion.
  for (const bool isAway : {false, true}) {
    const CEStr name(isAway ? "b" : "a");
    ann.sitDown();
    ann.receive();
    if (isAway) fs::rename(folder, away);
    ann.comment(name)->setParam(contents_K, "second", kUserEdit);
    EXPECT_EQ(ann.publish(), !isAway);
    if (isAway) {
      // Keeps the waiting change from being sent before the deletion is published.
      endSynchronizer();
      ann.leave();
      fs::rename(away, folder);
    }
    atHome.sitDown();
    // This computer has not received "second", so the person deletes "first" and nothing more.
    atHome.comment(name)->destroy(true);
    ASSERT_TRUE(atHome.publish());
    for (Reviewer* computer : {&ann, &atHome, &bo}) {
      computer->sitDown();
      ASSERT_TRUE(computer->wait([&] { return !computer->store().hasSomethingToPublish(); }));
      computer->receive();
      ASSERT_TRUE(computer->comment(name)) << isAway;
      EXPECT_EQ(computer->comment(name)->getParam(contents_K), CAgg("second"));
    }
  }
  // By now the loop has shown "second" on this computer. Deleting the comment after that really
  // removes it.
  atHome.sitDown();
  atHome.comment("a")->destroy(true);
  ASSERT_TRUE(atHome.publish());
  ann.sitDown();
  ann.receive();
  EXPECT_EQ(ann.comments(), Strings{"b: second"}) << "this one was seen";
}

TEST_F(SharedStoreTest, twoViewersThatPublishAtOnceKeepEachOthersComments) {
  ann.sitDown();
  ann.addNote("first");
  ASSERT_TRUE(ann.publish());
  ann.addNote("second");
  // The other viewer has the same Synchronizer, which has not told of its comment yet.
  std::string feed = feedOf("ann");
  // Takes the first item, with 7 for the length of "</item>", and puts a copy of it under another
  // name right behind it, so the feed looks as if another viewer had published one more comment.
  const std::size_t begin = feed.find("<item>"), end = feed.find("</item>") + 7;
  feed.insert(end, replaced(feed.substr(begin, end - begin), "first", "elsewhere"));
  const ResourceID id = CResourceManager::sm_instance->isResourceKnown(source + "ann.at.example.org.xml", true);
  {
    // Writes the new feed under the lock of the resource, and records size and version before the
    // content is replaced, so that the Synchronizer takes this for a local update and not for
    // damage.
    ResourceLock lock(id);
    lock.setWritten(kUpdate, int64_t(feed.size()), FileDescriptor(lock.path(), O_RDONLY).version());
    viewer::writeWholeFile(lock.path(), feed);
    lock.release();
  }
  // Ann's viewer has not heard of the added comment. Its publish has to build on the feed as it is
  // now and not on what it knew.
  ASSERT_TRUE(ann.publish());
  bo.sitDown();
  bo.receive();
  EXPECT_EQ(bo.comments(), (Strings{"elsewhere: text", "first: text", "second: text"}));
}

TEST_F(SharedStoreTest, ownCommentsFollowWhatWasPublishedWithoutSaving) {
  Reviewer atHome("Ann", source);
  ann.sitDown();
  for (const char* name : {"changed", "deleted", "kept"}) ann.addNote(name, "first");
  ASSERT_TRUE(ann.publish());
  atHome.sitDown();
  atHome.receive();
  ann.sitDown();
  ann.comment("changed")->setParam(contents_K, "second", kUserEdit);
  ann.comment("deleted")->destroy(true);
  ASSERT_TRUE(ann.publish());
  // The file keeps the state from before the change and the deletion. Both have to come from the
  // feed at the next sitting.
  ann.leave(false);
  const Strings published{"changed: second", "kept: first"};
  ann.sitDown();
  EXPECT_EQ(ann.comments(), published);
  EXPECT_FALSE(ann.store().hasSomethingToPublish());
  atHome.sitDown();
  atHome.receive();
  EXPECT_EQ(atHome.comments(), published);

  // One exchange in both directions, and a deletion that is published later.
  atHome.comment("kept")->destroy(true);
  // This time the deletion is saved with the file but not published, and the next sitting must
  // still know it as one change.
  atHome.leave();
  atHome.sitDown();
  EXPECT_EQ(atHome.comments(), Strings{"changed: second"});
  EXPECT_EQ(atHome.store().countPendingToPublishComments(), 1);
  bo.sitDown();
  bo.addNote("bo's");
  ASSERT_TRUE(bo.publish());
  atHome.sitDown();
  // Brings in Bo's comment while the deletion waits. The incoming feed must not bring the deleted
  // comment back.
  EXPECT_TRUE(atHome.store().sync(true, true));
  EXPECT_EQ(atHome.comments(), (Strings{"bo's: text", "changed: second"}));
  ASSERT_TRUE(atHome.publish());
  // "kept" was the last comment with the text "first", so the word must be gone from the whole
  // feed.
  EXPECT_EQ(feedOf("ann").find("first"), std::string::npos);
}

TEST_F(SharedStoreTest, whatIsPublishedIsNewerThanTheDraftInTheFile) {
  ann.sitDown();
  CPDAnnot* const note = ann.addNote("a", "draft");
  note->setParam(modDate_K, CAgg(DateAfter(DateAfter(miTimeGetTime()))), kUserEdit);  // a clock ahead
  ann.leave();
  ann.sitDown();
  // The new text is written now, though the draft in the file is dated ahead of the clock. It must
  // still count as newer, or reopening the unsaved file would bring the draft back.
  ann.comment("a")->setParam(contents_K, "published", kUserEdit);
  ASSERT_TRUE(ann.publish());
  ann.leave(false);
  ann.sitDown();
  EXPECT_EQ(ann.comments(), Strings{"a: published"});
  EXPECT_FALSE(ann.store().hasSomethingToPublish());
}

TEST_F(SharedStoreTest, newsAreAnnouncedAsWhoseTheyAre) {
  Reviewer atHome("Ann", source);
  // Gives two answers after sitting down anew: whether there is news of the person themselves, and
  // whether there is news of others.
  const auto news = [&] {
    atHome.sitDown();
    return std::pair(atHome.store().hasOwnNews(), atHome.store().hasNewsOfOthers());
  };
  EXPECT_EQ(news(), std::pair(false, false));
  for (Reviewer* person : {&ann, &bo}) {
    person->sitDown();
    person->addNote(person->author());
    ASSERT_TRUE(person->publish());
  }
  // Ann's note comes from another computer of the same person and Bo's from somebody else, so both
  // answers are yes. Later each kind is tested alone.
  EXPECT_EQ(news(), std::pair(true, true));
  atHome.receive();
  bo.sitDown();
  bo.comment(bo.author())->setParam(contents_K, "second", kUserEdit);
  ASSERT_TRUE(bo.publish());
  EXPECT_EQ(news(), std::pair(false, true));
  atHome.receive();
  ann.sitDown();
  ann.addNote("more");
  ASSERT_TRUE(ann.publish());
  EXPECT_EQ(news(), std::pair(true, false));
}

// A colleague has commented on the draft, before its author starts the review.
TEST_F(SharedStoreTest, commentsFromBeforeTheReviewComeWithItsInitiator) {
  // Two comments without names, by Cy and by Di, are in the file that everybody has received.
  const std::string draft = Reviewer::emptyPages(
      1,
      "<< /Subtype /Text /Rect [9 9 29 29] /T (Cy) /Contents (old) >> << /Subtype /Text /Rect [9 9 29 29] /T (Di) >>");
  Reviewer ida("ida", source, draft), cy("Cy", source, draft), di("Di", source, draft);
  cy.sitDown();
  EXPECT_TRUE(cy.store().commentsToAdopt().empty()) << "Di's come with Ida's feed, his own need no question";
  cy.leave(false);

  // The review begins while its folder cannot be reached, so the comments from before cannot be
  // published at once.
  fs::rename(folder, place.path() / "away");
  ida.open();
  ida.join();
  ASSERT_FALSE(ida.check());
  ida.addNote("draft");
  fs::rename(place.path() / "away", folder);
  ida.check();
  ASSERT_TRUE(ida.wait([&] { return !feedOf("ida").empty(); })) << "what comes too late must not be forgotten";
  // They go out later, unasked. The note that Ida has added meanwhile is a draft and has to wait
  // for her.
  EXPECT_EQ(ida.store().countPendingToPublishComments(), 1) << "the draft";
  di.sitDown();
  EXPECT_TRUE(di.store().commentsToAdopt().empty());
  // Di's comment is already in Ida's feed under the same identity, so Di neither has to publish it
  // nor is offered it as new, and her file keeps two comments and not four.
  EXPECT_EQ(di.store().countPendingToPublishComments(), 0);
  EXPECT_EQ(di.store().getWaitingChanges(), Changes());
  EXPECT_EQ(di.comments().size(), 2u);
}

// Their log-in names differ, and so does what the person has entered as their name.
TEST_F(SharedStoreTest, whatOneComputerKnowsAsOwnIsOwnOnAllAndNoNewsToOthers) {
  const std::string draft = Reviewer::emptyPages(1, "<< /Subtype /Text /Rect [9 9 29 29] /T (Cy) /NM (a) >>");
  Reviewer ida("ida", source, draft), atWork("Cy", source, draft), atHome("Cy", source, draft), di("Di", source, draft);
  for (Reviewer* person : {&ida, &atWork}) {
    // Ida publishes what was there before, and Cy's first computer claims the comment as his in
    // his own feed.
    person->sitDown();
    ASSERT_TRUE(person->wait([&] { return !feedOf(person == &ida ? "ida" : "cy").empty(); }));
  }
  di.sitDown();
  EXPECT_EQ(di.store().getWaitingChanges(), Changes());
  // Di's file says just "Cy". The full name with the address comes from Cy's feed.
  EXPECT_EQ(di.comment("a")->getParam(author_K).toEStr().utf8(), atWork.author());

  atHome.open();
  // The entered name no longer fits the "Cy" in the file, so ownership has to come from the
  // address in the feed.
  HavrView::setIdentityText(kName, CHSText("Cyril").get());
  atHome.join();
  ASSERT_TRUE(atHome.check());
  EXPECT_TRUE(gCHVCollabMgr->ownAnnot(atHome.shown(), atHome.comment("a")));
  EXPECT_FALSE(atHome.store().hasSomethingToPublish());
  // For Ida both the change and the deletion must be news of others and not her own, although her
  // feed has carried the comment from the beginning.
  const auto isNewsOfOthersToIda = [&] {
    ida.sitDown();
    return ida.store().hasNewsOfOthers() && !ida.store().hasOwnNews();
  };
  atHome.comment("a")->setParam(contents_K, "changed", kUserEdit);
  ASSERT_TRUE(atHome.publish());
  EXPECT_TRUE(isNewsOfOthersToIda());
  atHome.sitDown();
  atHome.comment("a")->destroy(true);
  ASSERT_TRUE(atHome.publish());
  EXPECT_TRUE(isNewsOfOthersToIda()) << "though it was in her feed";
  for (Reviewer* person : {&di, &atWork, &ida}) {
    person->sitDown();
    person->receive();
    EXPECT_EQ(person->comments(), Strings());
    EXPECT_FALSE(person->store().hasSomethingToPublish());
  }
}

// Both had no other name than this before the review.
TEST_F(SharedStoreTest, whatANamesakeHasClaimedIsNotOwn) {
  const std::string draft =
      Reviewer::emptyPages(1, "<< /Subtype /Text /Rect [9 9 29 29] /M (D:20200101) /T (Cy) /NM (a) /Contents (old) >>");
  Reviewer cy("Cy", source, draft), namesake("Di", source, draft);
  namesake.open();
  // Another person, with another address, enters the same name that stands in the file, and
  // changes the comment first.
  HavrView::setIdentityText(kName, CHSText("Cy").get());
  namesake.join();
  ASSERT_TRUE(namesake.check());
  namesake.comment("a")->setParam(contents_K, "new", kUserEdit);
  ASSERT_TRUE(namesake.publish());
  cy.sitDown();
  ASSERT_EQ(cy.comments(), Strings{"a: old"}) << "the change waits";
  // The comment has been claimed in the feed of the other address. The equal name is not enough to
  // make it Cy's own.
  EXPECT_FALSE(gCHVCollabMgr->ownAnnot(cy.shown(), cy.comment("a")));
}

TEST_F(SharedStoreTest, checkMarksArePrivate) {
  ann.sitDown();
  ann.addNote("a");
  ASSERT_TRUE(ann.publish());
  gCHVActionHandlers.at(Marked_K).setState(ann.comment("a"), Marked_K);
  // A check mark is a state like the ones of a review, but it does not count as something to
  // publish, while "Accepted" does.
  EXPECT_FALSE(ann.store().hasSomethingToPublish());
  gCHVActionHandlers.at(Review_K).setState(ann.comment("a"), Accepted_K);
  EXPECT_EQ(ann.store().countPendingToPublishComments(), 1);
  ASSERT_TRUE(ann.publish());
  // Turns the published status into a check mark, as a feed from elsewhere might have it. Bo must
  // not see it even then.
  write("ann.at.example.org.xml", replaced(feedOf("ann"), "\"Review\"", "\"Marked\""));
  bo.sitDown();
  bo.receive();
  EXPECT_EQ(bo.comments(), Strings{"a: text"});
  EXPECT_EQ(bo.store().getWaitingChanges(), Changes());
}

TEST_F(SharedStoreTest, aStatusBehindACheckMarkReachesTheOthers) {
  Reviewer cy("Cy", source);
  const CHVActionHandler& review = gCHVActionHandlers.at(Review_K);
  ann.sitDown();
  ann.addNote("a");
  // The mark is set before the status. Since marks stay private, the status must not depend on
  // one, or it would arrive without the comment that it answers.
  gCHVActionHandlers.at(Marked_K).setState(ann.comment("a"), Marked_K);
  review.setState(ann.comment("a"), Accepted_K);
  ASSERT_TRUE(ann.publish());
  bo.sitDown();
  bo.receive();
  EXPECT_EQ(review.getCurrentState(bo.comment("a"), ann.author()), Accepted_K);

  // In files of earlier versions it answers the mark.
  ann.sitDown();
  const std::vector<CPDAnnot*> notes = CHVActionHandler::getStates(ann.comment("a"));
  ASSERT_EQ(notes.size(), 2u);
  // Builds the older arrangement, in which the status is a reply to the mark and not to the
  // comment itself.
  notes[1]->setParam(inReplyTo_K, notes[0]->getParam(name_K), kUserEdit);
  ASSERT_EQ(notes[1]->getInReplyTo(), notes[0]);
  ASSERT_TRUE(ann.publish());
  cy.sitDown();
  cy.receive();
  EXPECT_EQ(review.getCurrentState(cy.comment("a"), ann.author()), Accepted_K);
}

TEST_F(SharedStoreTest, aSavedCopyIsNoSavedDocument) {
  ann.sitDown();
  for (const char* name : {"deleted", "marked"}) ann.addNote(name);
  ASSERT_TRUE(ann.publish());
  viewer::saveShown(ann.shown());
  gCHVActionHandlers.at(Marked_K).setState(ann.comment("marked"), Marked_K);
  ann.comment("deleted")->destroy(true);
  // The copy is written from the open document after the mark was set and the comment deleted,
  // while the document's own file still has the older state.
  CPDDoc(ann.document())
      .save(CHSPathName::fromPlatformPath((place.path() / "copy.pdf").string()), kSaveFull | kSaveCopy);
  // Unsent deletions are recorded for the file of the document. Saving a copy must not enter one
  // there, because that file was not written.
  EXPECT_EQ(ann.store().getWorkflowInfo()->getUnsent(ann.document()).deletions, "")
      << "its file still has that comment";
  ASSERT_TRUE(ann.publish());
  EXPECT_TRUE(PDModel::documentFlags(ann.document()) & kDocNeedsSave) << "only the copy has the check mark";
}

TEST_F(SharedStoreTest, theDocumentOfARemovedReviewGetsWhatItsFileLacks) {
  bo.sitDown();
  bo.addNote("b");
  ASSERT_TRUE(bo.publish());
  ann.sitDown();
  ann.receive();
  ann.addNote("a");
  ASSERT_TRUE(ann.publish());
  CWorkflowInfo* const review = ann.store().getWorkflowInfo();
  // As long as the document is shown, its removal needs no opening. Closed without saving, its
  // file lacks both comments, so it has to be opened to receive them.
  EXPECT_FALSE(OpensForRemoval(*review));
  viewer::closeShown(ann.shown());
  ASSERT_TRUE(OpensForRemoval(*review));

  RemoveReview(review);
  const HVDoc opened = viewer::shownDocuments().back();
  const PDDoc document = HavrView::modelDocumentOf(opened);
  // The opened document has both comments, Bo's and Ann's, needs to be saved, and no longer
  // belongs to a review.
  EXPECT_EQ(gCPDAnnotFactory->getAnnotVector(document).size(), 2u);
  EXPECT_TRUE(PDModel::documentFlags(document) & kDocNeedsSave);
  EXPECT_FALSE(gCHVCollabMgr->isSharedReview(opened));
  viewer::closeShown(opened);

  ann.sitDown();
  ann.receive();
  viewer::saveShown(ann.shown());
  CWorkflowInfo* const again = ann.store().getWorkflowInfo();
  viewer::closeShown(ann.shown());
  // Now everything was saved before closing, so the removal has nothing to bring and opens
  // nothing.
  EXPECT_FALSE(OpensForRemoval(*again)) << "the file has all of it";
}

TEST_F(SharedStoreTest, aReviewStaysUntilItsDocumentOnAServerHasTheComments) {
  DAVServer server;
  server.put("Plan.pdf", contentsOfFile(ann.file()));
  ann.sitDown();
  ann.addNote("a");
  ASSERT_TRUE(ann.publish());
  CWorkflowInfo* const review = ann.store().getWorkflowInfo();
  const std::string id = review->getDocID();
  viewer::closeShown(ann.shown());
  // Tells the record that the document itself lies on the server. The copy that was put there has
  // no comments yet.
  HSCabPutString(review->getCab(), "remoteURL", server.url("Plan.pdf"));
  server.stop();
  // With the server stopped the document cannot be fetched. The removal has to fail and leave the
  // record in place, since the record is what still leads to the comments.
  EXPECT_FALSE(guarded([&] { RemoveReview(review); }));
  ASSERT_EQ(CWorkflowMgr::get().findInfoForDocID(id), review);

  server.start();
  RemoveReview(review);
  const HVDoc opened = viewer::shownDocuments().back();
  EXPECT_EQ(gCPDAnnotFactory->getAnnotVector(HavrView::modelDocumentOf(opened)).size(), 1u);
  viewer::saveShown(opened);
  // Saving writes to the server, and the file there now has the annotation.
  EXPECT_NE(server.get("Plan.pdf").find("/Text"), std::string::npos);
  viewer::closeShown(opened);
}

TEST_F(SharedStoreTest, aRemovedReviewLeavesTheCommentsThatWereOffered) {
  bo.sitDown();
  bo.addNote("b");
  ASSERT_TRUE(bo.publish());
  // Once with the document open and once with it closed, when the removal has to open it.
  for (const bool isOpen : {true, false}) {
    ann.sitDown();
    // Bo's comment is announced but has not been received. Removing the review has to put it into
    // the document all the same.
    EXPECT_EQ(ann.store().getWaitingChanges(), (Changes{1, 0, 0}));
    CWorkflowInfo* const review = ann.store().getWorkflowInfo();
    if (!isOpen) viewer::closeShown(ann.shown());
    ASSERT_EQ(OpensForRemoval(*review), !isOpen);
    RemoveReview(review);
    const HVDoc left = viewer::shownDocuments().back();
    EXPECT_EQ(gCPDAnnotFactory->getAnnotVector(HavrView::modelDocumentOf(left)).size(), 1u) << isOpen;
    viewer::closeShown(left);
  }
}

// Eve, who takes no part, has changed it in her copy, and mailed that.
TEST_F(SharedStoreTest, anImportPutsNoWordsIntoAnAuthorsMouth) {
  bo.sitDown();
  for (const char* name : {"changed", "deleted"}) bo.addNote(name, "by Bo");
  ASSERT_TRUE(bo.publish());
  bo.comment("deleted")->destroy(true);
  ASSERT_TRUE(bo.publish());
  ann.sitDown();
  ann.receive();
  std::string notes;
  // Three notes under Bo's name with a date in 2100: one for a comment that exists, one for a
  // comment that Bo has deleted, and one that nobody has published. The date must give Eve's words
  // no precedence.
  for (const char* name : {"changed", "deleted", "new"})
    notes += "<< /Subtype /Text /Rect [9 9 29 29] /M (D:21000101) /T (" + bo.author() + ") /NM (" + name +
             ") /Contents (by Eve) >>";
  import(ann, notes);
  // Published words stay Bo's, and Eve's become notes beside them. For the deleted comment there
  // is just the note. The new one is taken as it is, since there is nothing to compare it with.
  const Strings all{"changed's: by Eve", "changed: by Bo", "deleted's: by Eve", "new: by Eve"};
  EXPECT_EQ(withoutDates(ann.comments()), all);
  import(ann, notes);
  EXPECT_EQ(withoutDates(ann.comments()), all) << "each word once";

  // Earlier versions have let such words in.
  ann.comment("changed")->setParams(
      CAgg::HSAtomMap{{contents_K, "by Eve"}, {modDate_K, miTimeGetTime(std::time(nullptr) + 600)}}, kNoTrace);
  // The wrong words sit in the comment itself, with a later date than the published ones. After
  // saving and reopening, receiving has to put Bo's text back.
  ann.leave();
  ann.sitDown();
  ann.receive();
  EXPECT_EQ(ann.comment("changed")->getParam(contents_K), CAgg("by Bo"));
}

// Ann has changed it in another copy, without a way to the server. Eve has done so in hers.
TEST_F(SharedStoreTest, anImportBringsOnesOwnNewerWords) {
  ann.sitDown();
  ann.addNote("older", "imported");
  for (const char* name : {"newer", "Eve's", "by Dan"}) ann.addNote(name, "published");
  ASSERT_TRUE(ann.publish());
  // "older" has gone from "imported" to "published", so the text that comes with the import is one
  // that it has already left behind.
  change(ann, "published", 1, "older");
  ASSERT_TRUE(ann.publish());
  // The note carries the digests of the words it has had, each followed by a comma. "first" is the
  // published text and "then" the imported one.
  const std::string first = DigestOfWords("published") + ",", then = DigestOfWords("imported") + ",";
  const auto note = [](const std::string& name, const std::string& author, const std::string& words) {
    return "<< /Subtype /Text /Rect [9 9 29 29] /M (D:21000101) /T (" + author + ") /NM (" + name +
           ") /Contents (imported) /FormerWords (" + words + ") >>";
  };
  import(ann, note("newer", ann.author(), first + then) + note("older", ann.author(), then) +
                  note("Eve's", "Eve (eve@example.org)", first + then) + note("by Dan", ann.author(), first));
  // Four cases. "newer" names the published text among its former words and has Ann as author, so
  // it replaces. "older" brings words that were replaced already, so nothing happens. Eve's is by
  // somebody else and becomes a note. "by Dan" does not list its own present words, so somebody
  // else has written them, and they become a note too.
  const Strings all{"Eve's's: imported", "Eve's: published", "by Dan's: imported",
                    "by Dan: published", "newer: imported",  "older: published"};
  EXPECT_EQ(withoutDates(ann.comments()), all);
  // One undo takes back the whole import, the replaced text as well as both notes, and leaves
  // nothing to publish.
  viewer::UndoHistory::of(ann.shown()).undo();
  EXPECT_EQ(ann.comments(), (Strings{"Eve's: published", "by Dan: published", "newer: published", "older: published"}));
  EXPECT_FALSE(ann.store().hasSomethingToPublish());
  viewer::UndoHistory::of(ann.shown()).redo();
  ASSERT_TRUE(ann.publish());
  bo.sitDown();
  bo.receive();
  EXPECT_EQ(withoutDates(bo.comments()), all);
}

TEST_F(SharedStoreTest, whoAsksForAnImportGetsBackWhatTheyHaveDeleted) {
  const std::string backup = (place.path() / "backup.pdf").string();
  ann.sitDown();
  for (const char* name : {"a", "b"}) ann.addNote(name);
  ASSERT_TRUE(ann.publish());
  ann.leave();
  fs::copy_file(ann.file(), backup);
  ann.sitDown();
  ann.comment("a")->destroy(true);
  // The deletion has not been published. Importing the backup brings the comment back exactly as
  // it is published, so there is nothing to send.
  importFile(ann, backup);
  EXPECT_EQ(ann.comments(), (Strings{"a: text", "b: text"}));
  EXPECT_FALSE(ann.store().hasSomethingToPublish());
  ann.comment("a")->destroy(true);
  ann.comment("b")->destroy(true);
  ASSERT_TRUE(ann.publish());
  ann.leave();
  AnotherProgram(ann.file()).save();  // so this computer remembers only the published deletions
  ann.sitDown();
  // After published deletions the import brings both back, and undoing it must restore the
  // deletions without a trace.
  importFile(ann, backup);
  viewer::UndoHistory::of(ann.shown()).undo();
  EXPECT_EQ(ann.comments(), Strings());
  EXPECT_FALSE(ann.store().hasSomethingToPublish());
  // The same import again, this time kept and published. It overrides the published deletions for
  // everybody.
  importFile(ann, backup);
  ASSERT_TRUE(ann.publish());
  for (Reviewer* person : {&bo, &ann}) {
    person->sitDown();
    person->receive();
    EXPECT_EQ(person->comments(), (Strings{"a: text", "b: text"}));
    EXPECT_FALSE(person->store().hasSomethingToPublish());
  }
}

TEST_F(SharedStoreTest, whoTakesAnImportBackTakesNothingFromTheFileThatItCameFrom) {
  const std::string here = ann.file(), there = (place.path() / "There.pdf").string();
  changeInCopy(there);
  ann.addNote("new", "new there");
  takeUp(here);
  // The other file has a draft of "a" and a comment that was never published. Both arrive as they
  // are.
  importFile(ann, there);
  EXPECT_EQ(ann.comments(), (Strings{"a: there", "new: new there"}));
  viewer::UndoHistory::of(ann.shown()).undo();
  // After undo, Ann writes "here" on top of "published" and not on top of "there". The history of
  // the comment must not claim that she has replaced the imported words.
  change(ann, "here", 20);
  ASSERT_TRUE(ann.publish());
  takeUp(there);
  ASSERT_TRUE(ann.publish());
  bo.sitDown();
  bo.receive();
  // So the words of the other file are still unseen elsewhere when it publishes them: they are
  // kept in a note, and "new" is not treated as deleted.
  EXPECT_EQ(withoutDates(bo.comments()), (Strings{"a's: there", "a: here", "new: new there"}));
}

TEST_F(SharedStoreTest, whoTakesAnImportBackHasDeletedOnlyWhatWasPublished) {
  const std::string there = (place.path() / "There.pdf").string();
  viewer::writeWholeFile(there, Reviewer::emptyPages(2, "<< /Subtype /Text /Rect [9 9 29 29] /NM (x) /T (Dee) >>"));
  ann.sitDown();
  ann.addNote("a");
  importFile(ann, there);
  ASSERT_TRUE(ann.publish());
  // The publish before went out with the imported comment still in the document, but as one of
  // Dee's and not of Ann's.
  viewer::UndoHistory::of(ann.shown()).undo();
  EXPECT_EQ(ann.comments(), Strings{"a: text"});
  change(ann, "later", 10);
  ASSERT_TRUE(ann.publish());
  takeUp(there);
  // Taking back the import is no deletion, so the file from which "x" came still has it when it is
  // opened in the review.
  EXPECT_EQ(ann.comments(), (Strings{"a: later", "x: "}));
}

TEST_F(SharedStoreTest, undoDoublesNothingThatHasComeInSinceAnImport) {
  bo.sitDown();
  bo.addNote("a", "Bo's");
  ASSERT_TRUE(bo.publish());
  ann.sitDown();
  ann.receive();
  import(ann,
         "<< /Subtype /Text /Rect [50 50 70 70] /M (D:21000101) /T (" + bo.author() + ") /NM (a) /Contents (Bo's) >>");
  // The import has Bo's words at another place and with another date, and receiving puts the
  // published state back while the undo step still remembers the one from before.
  ann.receive();
  viewer::UndoHistory::of(ann.shown()).undo();
  // Undo must not add a second "a" next to the one that has come in.
  EXPECT_EQ(ann.comments(), Strings{"a: Bo's"});
}

// Ann publishes it after Bo has imported it. Later her feed vanishes.
TEST_F(SharedStoreTest, whoTakesAnImportBackDeletesNothingOfItsAuthor) {
  const fs::path annsFeed = folder / "ann.at.example.org.xml";
  ann.sitDown();
  ann.addNote("a");
  ASSERT_TRUE(ann.publish());
  ann.leave();
  const std::string published = feedOf("ann");
  // The feed is taken away for the time being, so Bo knows Ann's comment from her file alone when
  // he imports it.
  fs::remove(annsFeed);
  bo.sitDown();
  bo.addNote("b");
  importFile(bo, ann.file());
  write(annsFeed.filename(), published);
  bo.receive();
  ASSERT_TRUE(bo.publish());
  // By now the comment has also arrived from Ann's feed. The undo removes it here, and that must
  // not be published as a deletion.
  viewer::UndoHistory::of(bo.shown()).undo();
  EXPECT_EQ(bo.comments(), Strings{"b: text"});
  // With Ann's feed gone, Bo's publish is the one place from which a deletion could reach her. Her
  // comment has to survive it.
  fs::remove(annsFeed);
  bo.check();
  ASSERT_TRUE(bo.publish());
  ann.sitDown();
  ann.receive();
  EXPECT_EQ(ann.comments(), (Strings{"a: text", "b: text"}));
}

TEST_F(SharedStoreTest, whoTakesAnImportBackBringsNoWordsOfOthersBack) {
  bo.sitDown();
  bo.addNote("a", "first");
  ASSERT_TRUE(bo.publish());
  const std::string before = feedOf("bo");
  change(bo, "second", 10);
  ASSERT_TRUE(bo.publish());
  bo.leave();
  const std::string after = feedOf("bo");
  // Ann is shown the feed with "first", while the file that she imports already has "second".
  write("bo.at.example.org.xml", before);
  ann.sitDown();
  ann.receive();
  ann.addNote("b");
  importFile(ann, bo.file());
  EXPECT_EQ(ann.comments(), (Strings{"a: second", "b: text"}));
  ASSERT_TRUE(ann.publish());
  viewer::UndoHistory::of(ann.shown()).undo();
  // Undo goes back to the text she had before, which is Bo's older one. Publishing or receiving
  // must not take this for an edit by Ann.
  EXPECT_EQ(ann.comments(), (Strings{"a: first", "b: text"}));
  write("bo.at.example.org.xml", after);
  ann.receive();
  // The feed with "second" must still win, so the step back has not been given a newer date or
  // history.
  EXPECT_EQ(ann.comments(), (Strings{"a: second", "b: text"}));
}

TEST_F(SharedStoreTest, whoWritesOverAnImportReplacesWhatItHasBroughtAndNothingElse) {
  const std::string here = ann.file(), there = (place.path() / "There.pdf").string();
  changeInCopy(there);
  takeUp(here);
  change(ann, "here", 5);
  importFile(ann, there);
  // "there" is dated 10 and "here" 5, so the import takes the comment and the text of this file is
  // kept in a note.
  EXPECT_EQ(withoutDates(ann.comments()), (Strings{"a's: here", "a: there"}));
  change(ann, "later", 20);
  ASSERT_TRUE(ann.publish());
  takeUp(there);
  // "later" was written on top of "there", so the draft in the other file counts as replaced and
  // makes no note. The note with "here" is what remains of the rest.
  EXPECT_EQ(withoutDates(ann.comments()), (Strings{"a's: here", "a: later"}));
}

TEST_F(SharedStoreTest, aDeletionIsTheSameAfterAnImportThatWasTakenBack) {
  const std::string here = ann.file(), there = (place.path() / "There.pdf").string();
  changeInCopy(there);
  takeUp(here);
  // The deletion is based on "published", which is all that this file knew at the time.
  ann.comment("a")->destroy(true);
  importFile(ann, there);
  EXPECT_EQ(ann.comments(), Strings{"a: there"});
  viewer::UndoHistory::of(ann.shown()).undo();
  EXPECT_EQ(ann.comments(), Strings());
  // The other file publishes its draft first and then this one its deletion. Had the import
  // widened the deletion to the imported words, the draft would be lost.
  for (const std::string& file : {there, here}) {
    takeUp(file);
    ASSERT_TRUE(ann.publish());
  }
  EXPECT_EQ(ann.comments(), Strings{"a: there"}) << "whoever deleted it had not seen that";
}

TEST_F(SharedStoreTest, whatAnotherProgramWritesIntoACommentIsAnAnswerOfWhoOpensTheFile) {
  for (Reviewer* person : {&bo, &ann}) {
    person->sitDown();
    person->receive();
    for (const char* name : {"1", "2"}) person->addNote(person->author().substr(0, 2) + name, "genuine");
    ASSERT_TRUE(person->publish());
  }
  ann.leave();
  const Strings mailed{place.path() / "first.pdf", place.path() / "second.pdf"};
  for (const std::string& file : mailed) {
    fs::copy_file(ann.file(), file);
    for (const char* name : {"An", "Bo"}) {
      // Without a date in the call the annotation keeps its old one, so both mailed files have
      // different words under the same date. The second comment of each person gets the same words
      // in both files and a date in 2100.
      writeAsDan(file, name + "1"s, "Dan's in the " + fs::path(file).stem().string());  // in both with the same date
      writeAsDan(file, name + "2"s, "Dan's later", "D:21000101000000Z");
    }
  }
  const Strings all{
      "An1's: Dan's in the first", "An1's: Dan's in the second", "An1: genuine", "An2's: Dan's later", "An2: genuine",
      "Bo1's: Dan's in the first", "Bo1's: Dan's in the second", "Bo1: genuine", "Bo2's: Dan's later", "Bo2: genuine"};
  // The first file is opened a second time at the end, to show that words which have a note
  // already get no other.
  for (const std::string& file : {mailed[0], mailed[1], mailed[0]}) {
    ann.leave();
    ann.useFile(file);
    ann.sitDown();
    EXPECT_NE(std::ranges::count(withoutDates(ann.comments()), "An1's: Dan's in the " + fs::path(file).stem().string()),
              0)
        << "right at opening";
    EXPECT_TRUE(ann.publish());
    ann.receive();
  }
  for (Reviewer* person : {&ann, &bo}) {
    person->sitDown();
    person->receive();
    // Differing words give two notes each, equal words in both files give one. The genuine texts
    // stay in the comments, whatever the dates say.
    EXPECT_EQ(withoutDates(person->comments()), all);
    EXPECT_FALSE(person->store().hasSomethingToPublish());
    for (const CPDAnnot* comment : gCPDAnnotFactory->getAnnotVector(person->document())) {
      const bool isDans = comment->getParam(contents_K).toEStr().utf8().starts_with("Dan's");
      // The subject marks these notes and no others, and their author is Ann, who opened the
      // files, also where the comment is Bo's.
      EXPECT_EQ(isDans, comment->getParam(subject_K) == CAgg("From a returned file"));
      if (isDans) {
        EXPECT_EQ(comment->getParam(author_K).toEStr().utf8(), ann.author());
      }
    }
  }
}

TEST_F(SharedStoreTest, anotherProgramsWordsAreNotLostWhenTheCommentHasHadThemBefore) {
  ann.sitDown();
  ann.addNote("a", "500");
  ASSERT_TRUE(ann.publish());
  change(ann, "600", 10);
  ASSERT_TRUE(ann.publish());
  ann.leave();
  // The comment has had "500" before, so by its history the file might seem just out of date. But
  // another program wrote it there after "600", and that has to be noticed.
  writeAsDan(ann.file(), "a", "500");
  ann.sitDown();
  ASSERT_TRUE(ann.publish());
  for (Reviewer* person : {&bo, &ann}) {
    person->sitDown();
    person->receive();
    EXPECT_EQ(withoutDates(person->comments()), (Strings{"a's: 500", "a: 600"}));
  }
}

TEST_F(SharedStoreTest, whatAnotherProgramWritesIntoADeletedCommentOrADraftIsNotItsAuthors) {
  ann.sitDown();
  for (const char* name : {"deleted", "draft"}) ann.addNote(name, "published");
  ASSERT_TRUE(ann.publish());
  // Three states in the mailed file: a published comment, a draft on top of a published text, and
  // a note that was never published.
  change(ann, "Ann's draft", 10, "draft");
  ann.addNote("new", "Ann's new");
  ann.leave();
  const std::string mailed = (place.path() / "mailed.pdf").string();
  fs::copy_file(ann.file(), mailed);
  ann.sitDown();
  // Deleted after mailing, so Dan's words come back for a comment that no longer exists.
  ann.comment("deleted")->destroy(true);
  ASSERT_TRUE(ann.publish());
  for (const char* name : {"deleted", "draft", "new"}) writeAsDan(mailed, name, "Dan's "s + name, "D:21000101000000Z");
  takeUp(mailed);
  // Ann's own words remain in the comments, the draft included. The deleted comment does not
  // return; just the note with Dan's words does.
  const Strings all{"deleted's: Dan's deleted", "draft's: Dan's draft", "draft: Ann's draft", "new's: Dan's new",
                    "new: Ann's new"};
  EXPECT_EQ(withoutDates(ann.comments()), all);
  ASSERT_TRUE(ann.publish());
  bo.sitDown();
  bo.receive();
  EXPECT_EQ(withoutDates(bo.comments()), all);
}

TEST_F(SharedStoreTest, anAdministratorPublishesNothingThatAnotherProgramHasWritten) {
  Reviewer ida("ida", source,
               Reviewer::emptyPages(1, "<< /Subtype /Text /Rect [9 9 29 29] /NM (a) /T (Ann) /Contents (gone) >>"));
  const std::string mailed = (place.path() / "mailed.pdf").string();
  fs::copy_file(ida.file(), mailed);
  // The mailed copy differs from Ida's file in that Dan has replaced the text of Ann's comment.
  writeAsDan(mailed, "a", "Dan's");
  ida.sitDown();
  gCHVCollabMgr->setHaveAdminPrivs(ida.shown(), true);
  ida.comment("a")->destroy(true);
  ASSERT_TRUE(ida.publish());
  ida.leave();
  ida.useFile(mailed);
  ida.sitDown();
  gCHVCollabMgr->setHaveAdminPrivs(ida.shown(), true);
  // Rights would let Ida change Ann's comment. What stands in the mailed file is Dan's, though, so
  // it may neither revive the comment nor pass for her change.
  ASSERT_TRUE(ida.publish());
  ida.receive();
  EXPECT_EQ(withoutDates(ida.comments()), Strings{"a's: Dan's"});
}

// Who has two programs sends a file with notes that their feed has never had, and that are older than it.
TEST_F(SharedStoreTest, whatAnotherProgramHasMadeIsNotTakenForDeleted) {
  Reviewer ida("ida", source);
  ida.sitDown();
  bo.sitDown();
  bo.addNote("a", "published");
  ASSERT_TRUE(bo.publish());
  bo.leave();
  AnotherProgram program(ann.file());
  // Bo's feed is newer than this note and does not list it, which is also how a deleted comment
  // would look. Its name was never in the feed, and that makes the difference.
  program.add("b", bo.author(), "new", "D:20200101120000Z");
  program.save();
  ann.sitDown();
  import(ann, "<< /Subtype /Text /Rect [50 50 70 70] /M (D:20200101) /T (" + bo.author() + ") /Contents (no name) >>");
  ann.receive();
  const std::vector<CPDAnnot*> others = ann.store().commentsToAdopt();
  // Both the note from the other program and the imported one without a name are offered for
  // adoption, and neither has been dropped.
  ASSERT_EQ(others.size(), 2u);
  viewer::answerNextAlert(3);
  ASSERT_TRUE(HVDocSharedReviewTakeOwnership(ann.shown(), others, IDS_SHARED_REVIEW_TAKE_OWNERSHIP, IDS_NO));
  ASSERT_TRUE(ann.publish());
  const Strings all = ann.comments();
  // Bo's published comment and the two that Ann has published for him. Bo himself receives the
  // same three.
  EXPECT_EQ(all.size(), 3u);
  bo.sitDown();
  bo.receive();
  EXPECT_EQ(bo.comments(), all);
}

TEST_F(SharedStoreTest, whatAnAdministratorHasWrittenIsPublishedOnceByItsAuthorWhenThatFeedIsGone) {
  const std::string draft =
      Reviewer::emptyPages(1, "<< /Subtype /Text /Rect [9 9 29 29] /NM (a) /T (Eve) /Contents (Eve's) >>");
  Reviewer ida("ida", source, draft), eve("Eve", source, draft);
  ida.sitDown();
  gCHVCollabMgr->setHaveAdminPrivs(ida.shown(), true);
  change(ida, "Ida's", 0);
  ASSERT_TRUE(ida.publish());
  eve.sitDown();
  eve.receive();
  // Ida's feed was the one that held her words for Eve's comment. Eve's document has received them
  // and can publish them in its place.
  fs::remove(folder / "ida.at.example.org.xml");
  eve.check();
  ASSERT_TRUE(eve.publish());
  // One publish is enough: the words then count as published under Eve's own comment.
  EXPECT_EQ(eve.store().countPendingToPublishComments(), 0);
  EXPECT_EQ(eve.comments(), Strings{"a: Ida's"});
}

// Only the file in which they were deleted knows that, and has nothing else to publish.
TEST_F(SharedStoreTest, deletedWordsDoNotComeBackFromACopyWhenTheAdministratorHasWrittenOthers) {
  const std::string notes = "<< /Subtype /Text /Rect [9 9 29 29] /NM (a) /T (Eve) /Contents (first) >>";
  Reviewer ida("ida", source, Reviewer::emptyPages(1, notes)), eve("Eve", source, Reviewer::emptyPages(1, notes));
  ida.sitDown();
  eve.sitDown();
  change(eve, "Eve's", 0);
  eve.leave();
  const std::string copy = (place.path() / "copy.pdf").string();
  // The copy keeps Eve's own text, which she deletes in the other file afterwards.
  fs::copy_file(eve.file(), copy);
  eve.sitDown();
  eve.comment("a")->destroy(true);
  ida.sitDown();
  gCHVCollabMgr->setHaveAdminPrivs(ida.shown(), true);
  change(ida, "Ida's", 0);
  ASSERT_TRUE(ida.publish());
  // Her own file goes first. It has to tell in its publish that "Eve's" was deleted, although
  // Ida's words have taken over the comment, or the copy would bring that text back in a note.
  for (const std::string& file : {eve.file(), copy}) {
    eve.useFile(file);
    eve.sitDown();
    eve.receive();
    ASSERT_TRUE(eve.publish());
    EXPECT_EQ(eve.comments(), Strings{"a: Ida's"});
  }
}

TEST_F(SharedStoreTest, wordsAreKeptAlsoWhenTheirFirstNoteWasNeverPublished) {
  const std::string draft =
      Reviewer::emptyPages(1, "<< /Subtype /Text /Rect [9 9 29 29] /NM (a) /T (Eve) /Contents (Eve's) >>");
  Reviewer ida("ida", source, draft), cy("Cy", source, draft);
  ida.sitDown();
  ASSERT_TRUE(ida.wait([&] { return !feedOf("ida").empty(); }));
  ida.leave();
  for (const Reviewer* person : {&ida, &cy}) writeAsDan(person->file(), "a", "Dan's");
  // Removing the feed makes Ida's program publish the old comments again, now from a file that Dan
  // has changed.
  fs::remove(folder / "ida.at.example.org.xml");
  ida.sitDown();
  ASSERT_TRUE(ida.wait([&] { return !feedOf("ida").empty(); })) << "with what was there before the review";
  EXPECT_EQ(withoutDates(ida.comments()), (Strings{"a's: Dan's", "a: Eve's"}));
  // Left without saving, so the note exists in the feed alone.
  ida.leave(false);
  cy.sitDown();
  cy.receive();
  // Cy's file has the same words of Dan. They must end up in one note and not in one per file.
  EXPECT_EQ(withoutDates(cy.comments()), (Strings{"a's: Dan's", "a: Eve's"}));
}

TEST_F(SharedStoreTest, whatItsAuthorWritesOutsideOfTheReviewIsADraft) {
  ann.sitDown();
  for (const char* name : {"a", "b", "c"}) ann.addNote(name, "published");
  ASSERT_TRUE(ann.publish());
  ann.leave();
  ann.open();
  // The document is open but has not joined, so no store watches what happens to the comments.
  ASSERT_FALSE(gCHVCollabMgr->getSharedReviewAnnotStore(ann.shown()));
  change(ann, "Ann's", 10, "a");
  change(ann, "taken back", 10, "c");
  // The change to "c" is undone before saving, so the file must not tell of a draft there.
  viewer::UndoHistory::of(ann.shown()).undo();
  viewer::saveShown(ann.shown());
  // From here on another person is at the computer. The change to "b" is made under that address
  // and so is no draft of Ann's.
  HavrView::setIdentityText(kEmail, CHSText("dan@example.org").get());
  change(ann, "Dan's", 10, "b");
  ann.leave();
  ann.sitDown();
  const Strings all{"a: Ann's", "b's: Dan's", "b: published", "c: published"};
  EXPECT_EQ(withoutDates(ann.comments()), all);
  ASSERT_TRUE(ann.publish());
  bo.sitDown();
  bo.receive();
  EXPECT_EQ(withoutDates(bo.comments()), all);
}

// Bo has mailed the file with his new note, and others publish what Dan has made of it, before Bo publishes the note.
class MailedNoteTest : public SharedStoreTest {
 protected:
  void publishIn(const std::vector<std::string>& order) {
    std::map<std::string, std::unique_ptr<Reviewer>> others;
    for (const std::string& name : order) others[name] = std::make_unique<Reviewer>(name, source);
    bo.sitDown();
    bo.addNote("a", "by Bo");
    bo.leave();
    for (const std::string& name : order) {
      Reviewer& person = *others[name];
      // Each of them gets the file as Bo has saved it, with the note that he has not published
      // yet.
      fs::copy_file(bo.file(), person.file(), fs::copy_options::overwrite_existing);
      writeAsDan(person.file(), "a", "for " + name, "D:21000101000000Z");
      person.sitDown();
      person.receive();
      // Whoever is offered the note adopts it as their own answer. Nothing may be offered, and
      // then the publish goes on without it.
      if (const std::vector<CPDAnnot*> adopted = person.store().commentsToAdopt(); !adopted.empty())
        adopted.front()->setParams(CAgg::HSAtomMap{{author_K, person.author()}, {subject_K, kSubjectOfReturnedText}},
                                   kUserEdit);
      ASSERT_TRUE(person.publish());
    }
    bo.sitDown();
    ASSERT_TRUE(bo.publish());
    // The first round lets everybody take in and publish what follows from Bo's publish. The
    // second checks that all have come to the same end.
    for (int round = 0; round < 2; round++)
      for (Reviewer* person : {others["ida"].get(), others["Cy"].get(), &bo}) {
        person->sitDown();
        person->receive();
        if (person->store().hasSomethingToPublish()) {
          ASSERT_TRUE(person->publish());
        }
        if (round == 0) continue;
        // Bo's text is the comment, and what the two others have published under its name has
        // become one note each.
        EXPECT_EQ(withoutDates(person->comments()), (Strings{"a's: for Cy", "a's: for ida", "a: by Bo"}));
        EXPECT_EQ(person->comment("a")->getParam(author_K).toEStr().utf8(), bo.author());
        EXPECT_FALSE(person->store().hasSomethingToPublish());
      }
  }
};

// Two orders of the same events, since the initiator may publish a comment of others as it stands
// while another person has to adopt it.
TEST_F(MailedNoteTest, itsAuthorsWordsComeBeforeThoseThatTheInitiatorHasPublished) { publishIn({"ida", "Cy"}); }
TEST_F(MailedNoteTest, itsAuthorsWordsComeBeforeThoseThatAnotherHasAdopted) { publishIn({"Cy", "ida"}); }

// Bo has written it before he joined, and mailed the file. Ann has published it on his behalf.
TEST_F(SharedStoreTest, whoJoinsLaterGetsTheirOwnCommentsBack) {
  Reviewer ida("ida", source);
  ida.sitDown();
  ASSERT_TRUE(ida.wait([&] { return !feedOf("ida").empty(); }));
  bo.open();
  constexpr const char* kNames[] = {"untouched", "moved", "changed", "rewritten"};
  // The author is the bare name, as a program writes it before anybody has joined with an address.
  for (const char* name : kNames) bo.addNote(name, "by Bo")->setParam(author_K, "Bo", kNoTrace);
  bo.leave();
  fs::copy_file(bo.file(), ann.file(), fs::copy_options::overwrite_existing);
  ann.sitDown();
  const std::vector<CPDAnnot*> others = ann.store().commentsToAdopt();
  ASSERT_EQ(others.size(), 4u);
  viewer::answerNextAlert(3);
  ASSERT_TRUE(HVDocSharedReviewTakeOwnership(ann.shown(), others, IDS_SHARED_REVIEW_TAKE_OWNERSHIP, IDS_NO));
  ASSERT_TRUE(ann.publish());
  // Ann changes the words of one comment and the place of another while both are published under
  // her name.
  change(ann, "Ann's", 10, "changed");
  ann.comment("moved")->setParam(point_K, CAgg::Vector{200, 300}, kUserEdit);
  ASSERT_TRUE(ann.publish());
  ida.sitDown();
  ida.receive();
  bo.sitDown();
  change(bo, "Bo's later", 10, "rewritten");
  ASSERT_TRUE(bo.publish());
  for (Reviewer* person : {&ann, &ida, &bo}) {
    person->sitDown();
    person->receive();
    // All four belong to Bo again. Ann's changed words are kept in a note, Bo's later text of
    // "rewritten" stays, and moving a comment leaves no note, since no words would be lost.
    EXPECT_EQ(withoutDates(person->comments()), (Strings{"changed's: Ann's", "changed: by Bo", "moved: by Bo",
                                                         "rewritten: Bo's later", "untouched: by Bo"}));
    for (const char* name : kNames) EXPECT_EQ(person->comment(name)->getParam(author_K).toEStr().utf8(), bo.author());
    EXPECT_FALSE(person->store().hasSomethingToPublish());
  }
}

TEST_F(SharedStoreTest, whatIsPublishedForSomebodyElseNamesThem) {
  bo.sitDown();
  import(bo, "<< /Subtype /Text /Rect [50 50 70 70] /T (Cy) /NM (a) /Contents (Cy's) >>");
  const std::vector<CPDAnnot*> others = bo.store().commentsToAdopt();
  ASSERT_EQ(others.size(), 1u);
  viewer::answerNextAlert(3);
  ASSERT_TRUE(HVDocSharedReviewTakeOwnership(bo.shown(), others, IDS_SHARED_REVIEW_TAKE_OWNERSHIP, IDS_NO));
  ASSERT_TRUE(bo.publish());
  ann.sitDown();
  ann.receive();
  // Bo becomes the author, so the subject has to name Cy in brackets in front of the usual text.
  EXPECT_EQ(ann.comment("a")->getParam(subject_K).toEStr().utf8(), std::string("[Cy] ") + kSubjectOfReturnedText);
}

TEST_F(SharedStoreTest, whatAnAdministratorWritesAfterTakingAnAdoptionBackReachesTheOthers) {
  Reviewer ida("ida", source);
  ida.sitDown();
  gCHVCollabMgr->setHaveAdminPrivs(ida.shown(), true);
  import(ida, "<< /Subtype /Text /Rect [50 50 70 70] /T (" + ann.author() + ") /NM (a) /Contents (Ann's) >>");
  viewer::answerNextAlert(3);
  ASSERT_TRUE(HVDocSharedReviewTakeOwnership(ida.shown(), ida.store().commentsToAdopt(),
                                             IDS_SHARED_REVIEW_TAKE_OWNERSHIP, IDS_NO));
  ASSERT_TRUE(ida.publish());
  // The adoption is already published when it is undone, so the comment is Ann's again here while
  // the feed still has it as Ida's.
  viewer::UndoHistory::of(ida.shown()).undo();
  ASSERT_EQ(ida.comment("a")->getParam(author_K).toEStr().utf8(), ann.author());
  // Now Ida writes as administrator into a comment of Ann, for which there is no feed of Ann. Her
  // words must reach the others all the same, without a note.
  change(ida, "Ida's", 10);
  ASSERT_TRUE(ida.publish());
  for (Reviewer* person : {&ann, &ida}) {
    person->sitDown();
    person->receive();
    EXPECT_EQ(withoutDates(person->comments()), Strings{"a: Ida's"});
    EXPECT_FALSE(person->store().hasSomethingToPublish());
  }
}

TEST_F(SharedStoreTest, anAdministratorPublishesNothingForWhoHadACommentBeforeItsAuthor) {
  Reviewer ida("ida", source);
  ida.sitDown();
  ASSERT_TRUE(ida.wait([&] { return !feedOf("ida").empty(); }));
  ann.sitDown();
  for (const char* name : {"a", "changed"}) ann.addNote(name, "Ann's");
  ann.leave();
  fs::copy_file(ann.file(), bo.file(), fs::copy_options::overwrite_existing);
  AnotherProgram(bo.file()).save();  // Bo's computer remembers nothing of the file
  bo.sitDown();
  // Bo has the file but no feed of Ann, so both comments are offered to him, and he takes them as
  // his own.
  ASSERT_EQ(bo.store().commentsToAdopt().size(), 2u);
  const CAgg later(miTimeGetTime(std::time(nullptr) + 10));
  for (const char* name : {"a", "changed"})
    bo.comment(name)->setParams(CAgg::HSAtomMap{{author_K, bo.author()}, {modDate_K, later}}, kUserEdit);
  ASSERT_TRUE(bo.publish());
  ida.sitDown();
  ida.receive();
  gCHVCollabMgr->setHaveAdminPrivs(ida.shown(), true);
  // Ida changes one of them while it still counts as Bo's.
  change(ida, "by Ida", 20, "changed");
  ASSERT_TRUE(ida.publish());
  ann.sitDown();
  // Now the real author publishes, and both comments go back to her.
  ASSERT_TRUE(ann.publish());
  EXPECT_FALSE(ann.store().hasSomethingToPublish());
  ida.sitDown();
  gCHVCollabMgr->setHaveAdminPrivs(ida.shown(), true);
  // Ida's rights must not make her program publish Bo's former texts or authorship again, neither
  // before nor after receiving.
  EXPECT_FALSE(ida.store().hasSomethingToPublish());
  ida.receive();
  // Just the changed one gets a note, with Ida's words. Bo had written nothing of his own.
  EXPECT_EQ(withoutDates(ida.comments()), (Strings{"a: Ann's", "changed's: by Ida", "changed: Ann's"}));
  for (const char* name : {"a", "changed"})
    EXPECT_EQ(ida.comment(name)->getParam(author_K).toEStr().utf8(), ann.author());
}

// Nobody has published it: there are no other words.
TEST_F(SharedStoreTest, theSubjectOfAnUnpublishedCommentTellsOfAnotherProgram) {
  ann.sitDown();
  ann.addNote("a", "Ann's");
  ann.leave();
  writeAsDan(ann.file(), "a", "Dan's");
  takeUp(ann.file());
  // With no published text to return to, Dan's words stay in the comment itself. The subject has
  // to tell the others that they are not what Ann wrote.
  ASSERT_TRUE(ann.publish());
  bo.sitDown();
  bo.receive();
  EXPECT_EQ(bo.comments(), Strings{"a: Dan's"});
  EXPECT_EQ(bo.comment("a")->getParam(subject_K), CAgg("From a returned file"));
}

TEST_F(SharedStoreTest, whoDeletesTheWordsOfAnotherProgramKeepsTheDraftThatTheyHaveReplaced) {
  ann.sitDown();
  ann.addNote("a", "Ann's");
  ann.leave();
  const std::string draft = ann.file(), mailed = (place.path() / "mailed.pdf").string();
  fs::copy_file(draft, mailed);
  // The copy differs from the draft in Dan's words, and Ann deletes the comment there after seeing
  // just those.
  writeAsDan(mailed, "a", "Dan's");
  takeUp(mailed);
  ann.comment("a")->destroy(true);
  ASSERT_TRUE(ann.publish());
  takeUp(draft);
  // The deletion is published first. It covers Dan's words and not Ann's own, so her draft still
  // comes through.
  ASSERT_TRUE(ann.publish());
  bo.sitDown();
  bo.receive();
  EXPECT_EQ(bo.comments(), Strings{"a: Ann's"});
}

// A comment belongs to the address under which it was published.
TEST_F(SharedStoreTest, whoCorrectsTheirAddressKeepsDrafts) {
  ann.sitDown();
  ann.addNote("a", "published");
  ASSERT_TRUE(ann.publish());
  change(ann, "draft", 10);
  ann.addNote("new", "not yet");
  ann.leave();
  ann.open();
  // With the new address Ann is a different owner to the review. The published comment stays with
  // the old address, so her draft to it turns into a note, and the new comment moves along with
  // her.
  HavrView::setIdentityText(kEmail, CHSText("anna@example.org").get());
  ann.join();
  const Strings all{"a's: draft", "a: published", "new: not yet"};
  EXPECT_EQ(withoutDates(ann.comments()), all);
  // Nothing is waiting: her own former feed must not look like news to her.
  EXPECT_EQ(ann.store().getWaitingChanges(), Changes{});
  ASSERT_TRUE(ann.check());
  EXPECT_TRUE(ann.store().commentsToAdopt().empty()) << "nobody else has written them";
  ASSERT_TRUE(ann.publish());
  bo.sitDown();
  bo.receive();
  EXPECT_EQ(withoutDates(bo.comments()), all);
}

TEST_F(SharedStoreTest, newerWordsOfAReturnedFileStayAsAnAnswerOfWhoBeganTheReview) {
  const auto note = [&](const std::string& name, const std::string& text) {
    return "<< /Subtype /Text /Rect [9 9 29 29] /M (D:21000101) /T (" + bo.author() + ") /NM (" + name +
           ") /Contents (" + text + ") >>";
  };
  // Ida's own file has newer words for one comment of Bo, and for the other the same words with a
  // later date.
  Reviewer ida("ida", source, Reviewer::emptyPages(2, note("changed", "second") + note("moved", "first")));
  bo.sitDown();
  for (const char* name : {"changed", "moved"}) bo.addNote(name, "first");
  ASSERT_TRUE(bo.publish());
  ida.sitDown();
  EXPECT_EQ(ida.comments(), (Strings{"changed: second", "moved: first"}));
  // Received twice, so that a second note would show.
  for (int i = 0; i < 2; i++) ida.receive();
  ASSERT_TRUE(ida.publish());
  for (Reviewer* person : {&ida, &ann, &bo}) {
    person->sitDown();
    person->receive();
    ASSERT_EQ(person->comments().size(), 3u);
    const std::string answer = person->comments().front();
    EXPECT_EQ(replaced(answer, "-[-\\w]{8}", "'s answer"), "changed's answer: second");
    EXPECT_EQ(person->comments()[1], "changed: first");
    // The name of the answer is what stands before the colon.
    const CPDAnnot* const note = person->comment(answer.substr(0, answer.find(':')));
    EXPECT_EQ(note->getInReplyTo(), person->comment("changed"));
    EXPECT_EQ(note->getParam(author_K).toEStr().utf8(), ida.author());
    // The note gets a real date of its own and is not left with an empty one.
    EXPECT_GT(note->getParam(modDate_K).toHSTimeRec().year, 2000);
    EXPECT_FALSE(person->store().hasSomethingToPublish());
  }
}

// Ann has shown Bo what she is going to publish, and he did not begin the review.
TEST_F(SharedStoreTest, aDraftInAMailedFileStaysAsAnAnswerOfWhoeverGotIt) {
  ann.sitDown();
  for (const char* name : {"changed", "moved"}) ann.addNote(name, "published");
  ASSERT_TRUE(ann.publish());
  change(ann, "draft", 10, "changed");
  // Writes the same words again with a later date. That is a change to Ann's program but offers no
  // new words to anybody else.
  change(ann, "published", 10, "moved");
  ann.leave();
  fs::copy_file(ann.file(), bo.file(), fs::copy_options::overwrite_existing);
  AnotherProgram(bo.file()).save();  // Bo's computer remembers nothing of the file
  bo.sitDown();
  EXPECT_EQ(bo.comments(), (Strings{"changed: draft", "moved: published"}));
  for (int i = 0; i < 2; i++) bo.receive();
  // Only differing words are worth a note: the draft gets one, the rewritten "published" none.
  EXPECT_EQ(withoutDates(bo.comments()), (Strings{"changed's: draft", "changed: published", "moved: published"}));
}

// Ann mails a file with a new and a changed comment that she has not published. Bo publishes the new one on her behalf,
// or not.
class MailedDraftTest : public SharedStoreTest, public testing::WithParamInterface<bool> {
 protected:
  void mailDrafts() {
    ann.sitDown();
    ann.addNote("a", "published");
    ASSERT_TRUE(ann.publish());
    change(ann, "draft", 10);
    ann.addNote("new", "new");
    ann.leave();
    for (const Reviewer* person : {&bo, &cy}) {
      fs::copy_file(ann.file(), person->file(), fs::copy_options::overwrite_existing);
      // Rewriting the file with another program changes its bytes, so what a computer has stored
      // about the file no longer applies to it.
      AnotherProgram(person->file()).save();  // their computers remember nothing of the file
    }
    bo.sitDown();
    bo.receive();
    // Without adoption Bo has just the note with Ann's draft, and her new comment stays
    // unpublished in his document.
    if (!GetParam()) return;
    viewer::answerNextAlert(3);
    ASSERT_TRUE(HVDocSharedReviewTakeOwnership(bo.shown(), bo.store().commentsToAdopt(),
                                               IDS_SHARED_REVIEW_TAKE_OWNERSHIP, IDS_NO));
    ASSERT_TRUE(bo.publish());
  }

  // Until nobody has anything to publish.
  void expectAtAll(const Strings& comments) {
    // In the first round each publishes whatever is left, in the second nothing may be left and
    // all have to see the same.
    for (int round = 0; round < 2; round++)
      for (Reviewer* person : {&ann, &bo, &cy}) {
        person->sitDown();
        person->receive();
        if (round == 0) {
          ASSERT_TRUE(person->publish());
          continue;
        }
        EXPECT_EQ(withoutDates(person->comments()), comments);
        EXPECT_FALSE(person->store().hasSomethingToPublish());
      }
  }

  Reviewer cy{"Cy", source};
};
INSTANTIATE_TEST_SUITE_P(IsAdopted, MailedDraftTest, testing::Bool());

TEST_P(MailedDraftTest, whoeverDeletesItTakesItFromNobodyElse) {
  mailDrafts();
  // Bo deletes everything that he sees, Ann's comments included, although they are not his to
  // remove from the review.
  for (CPDAnnot* comment : gCPDAnnotFactory->getAnnotVector(bo.document())) comment->destroy(true);
  ASSERT_TRUE(bo.publish());
  ann.sitDown();
  EXPECT_EQ(ann.comments(), (Strings{"a: draft", "new: new"}));
  // Ann still has both drafts, her publish brings them to everybody, and no note of Bo's remains.
  expectAtAll({"a: draft", "new: new"});
  EXPECT_EQ(cy.comment("new")->getParam(author_K).toEStr().utf8(), ann.author());
}

TEST_P(MailedDraftTest, whatItsAuthorDeletesIsGoneForAll) {
  mailDrafts();
  ann.sitDown();
  ann.comment("new")->destroy(true);
  ASSERT_TRUE(ann.publish());
  // Once Ann has deleted it, neither Bo's adoption nor Cy's file may bring "new" back, while her
  // draft of "a" is published as usual.
  expectAtAll({"a: draft"});
}

// What Bo has deleted of it, Cy has published, too.
TEST_F(SharedStoreTest, anAdoptedCommentStaysWithWhoeverStillHasIt) {
  const std::string file =
      Reviewer::emptyPages(1, "<< /Subtype /Text /Rect [9 9 29 29] /NM (x) /T (Dee) /Contents (by Dee) >>");
  Reviewer ida("ida", source), cy("Cy", source, file), first("Bo", source, file);
  ida.sitDown();
  ASSERT_TRUE(ida.wait([&] { return !feedOf("ida").empty(); }));
  for (Reviewer* person : {&first, &cy}) {
    person->sitDown();
    ASSERT_EQ(person->store().commentsToAdopt().size(), 1u);
    // Setting the author by an edit is what adopting amounts to.
    person->comment("x")->setParam(author_K, person->author(), kUserEdit);
    ASSERT_TRUE(person->publish());
    person->leave();
    // Bo's feed is hidden while Cy adopts, so Cy does not see that somebody has already done so.
    if (person == &first) fs::rename(folder / "bo.at.example.org.xml", place.path() / "late");
  }
  fs::rename(place.path() / "late", folder / "bo.at.example.org.xml");
  first.sitDown();
  // Bo takes back his own adoption. Cy's still stands, so the comment stays with everybody, Bo
  // included.
  first.comment("x")->destroy(true);
  ASSERT_TRUE(first.publish());
  for (Reviewer* person : {&cy, &ida, &first}) {
    person->sitDown();
    person->receive();
    EXPECT_EQ(person->comments(), Strings{"x: by Dee"});
    EXPECT_FALSE(person->store().hasSomethingToPublish());
  }
}

// An administrator deletes also what they had published for its author first. Another initiator does not.
TEST_F(SharedStoreTest, onlyAnAdministratorDeletesWhatOthersHaveWritten) {
  Reviewer atWork("ida", source), atHome("ida", source);
  // Two computers of the same initiator. The first has no administrator rights and works on
  // "stays", the second has them and works on "gone".
  for (Reviewer* const ida : {&atWork, &atHome}) {
    const bool isAdmin = ida == &atHome;
    const std::string name = isAdmin ? "gone" : "stays";
    ann.sitDown();
    ann.receive();
    ann.addNote(name, "by Ann");
    ann.leave();
    fs::copy_file(ann.file(), ida->file(), fs::copy_options::overwrite_existing);
    AnotherProgram(ida->file()).save();
    ida->sitDown();
    gCHVCollabMgr->setHaveAdminPrivs(ida->shown(), isAdmin);
    viewer::answerNextAlert(3);
    ASSERT_TRUE(HVDocSharedReviewTakeOwnership(ida->shown(), ida->store().commentsToAdopt(),
                                               IDS_SHARED_REVIEW_TAKE_OWNERSHIP, IDS_NO));
    ASSERT_TRUE(ida->publish());
    ann.sitDown();
    // After Ida has published the comment on her behalf, Ann publishes it herself, so it belongs
    // to her when Ida deletes it.
    ASSERT_TRUE(ann.publish());
    ida->sitDown();
    ida->receive();
    gCHVCollabMgr->setHaveAdminPrivs(ida->shown(), isAdmin);
    ida->comment(name)->destroy(true);
    ASSERT_TRUE(ida->publish());
    ann.sitDown();
    ann.receive();
    // Holds after both rounds: without the rights the deletion has no effect on Ann, with them the
    // second comment goes, and "stays" is still there.
    EXPECT_EQ(ann.comments(), Strings{"stays: by Ann"});
  }
}

// Each sitting begins without them.
TEST_F(SharedStoreTest, whatAnAdministratorHasDeletedStaysGoneWithoutTheirRights) {
  Reviewer ida("ida", source);
  ann.sitDown();
  ann.addNote("a", "by Ann");
  ASSERT_TRUE(ann.publish());
  ida.sitDown();
  ida.receive();
  gCHVCollabMgr->setHaveAdminPrivs(ida.shown(), true);
  ida.comment("a")->destroy(true);
  ASSERT_TRUE(ida.publish());
  ida.leave();
  // Earlier versions note no date for that.
  write("ida.at.example.org.xml", replaced(feedOf("ida"), "<[^<>]*adoptions[^<>]*>[^<>]*</[^<>]*adoptions>", ""));
  ida.sitDown();
  // In this sitting Ida has no rights. The feed that she writes must still carry the earlier
  // deletion, though she could not make it now.
  ida.addNote("b", "by Ida");
  ASSERT_TRUE(ida.publish());
  for (Reviewer* person : {&ann, &bo, &ida}) {
    person->sitDown();
    person->receive();
    EXPECT_EQ(person->comments(), Strings{"b: by Ida"});
    EXPECT_FALSE(person->store().hasSomethingToPublish());
  }
}

// Her viewer at home has not read yet what she has deleted at work.
TEST_F(SharedStoreTest, whatAnAdministratorHasDeletedStaysGoneWhenTheirOtherComputerPublishes) {
  Reviewer atHome("ida", source), atWork("ida", source);
  ann.sitDown();
  ann.addNote("a", "by Ann");
  ASSERT_TRUE(ann.publish());
  atHome.sitDown();
  atHome.addNote("b", "by Ida");
  ASSERT_TRUE(atHome.publish());
  // The feed from before the deletion is what the computer at home gets to see when it opens the
  // document.
  const std::string before = feedOf("ida");
  atWork.sitDown();
  atWork.receive();
  gCHVCollabMgr->setHaveAdminPrivs(atWork.shown(), true);
  atWork.comment("a")->destroy(true);
  ASSERT_TRUE(atWork.publish());
  atWork.leave();
  const std::string after = feedOf("ida");
  write("ida.at.example.org.xml", before);
  atHome.sitDown();
  // The newer feed is put in place after the viewer has read the older one. The publish has to
  // start from the newer one, or it would drop the deletion.
  write("ida.at.example.org.xml", after);
  atHome.addNote("c", "by Ida");
  ASSERT_TRUE(atHome.publish());
  for (Reviewer* person : {&ann, &bo, &atHome}) {
    person->sitDown();
    person->receive();
    EXPECT_EQ(person->comments(), (Strings{"b: by Ida", "c: by Ida"}));
  }
}

// Ida publishes on Ann's behalf what Ann has mailed her, and deletes it again.
TEST_F(SharedStoreTest, whoWasAdministratorOnceTakesNoDraftFromItsAuthor) {
  Reviewer ida("ida", source);
  ida.sitDown();
  gCHVCollabMgr->setHaveAdminPrivs(ida.shown(), true);
  ida.addNote("b", "by Ida");
  // This makes Ida's feed one that was written with administrator rights, which must not colour
  // what she does later without them.
  ASSERT_TRUE(ida.publish());
  ann.sitDown();
  ann.addNote("a", "by Ann");
  ann.leave();
  fs::copy_file(ann.file(), ida.file(), fs::copy_options::overwrite_existing);
  AnotherProgram(ida.file()).save();
  ida.sitDown();
  viewer::answerNextAlert(3);
  ASSERT_TRUE(HVDocSharedReviewTakeOwnership(ida.shown(), ida.store().commentsToAdopt(),
                                             IDS_SHARED_REVIEW_TAKE_OWNERSHIP, IDS_NO));
  ASSERT_TRUE(ida.publish());
  // The adopted comment is deleted with rights, brought back by undo, and deleted again in a
  // sitting without rights.
  gCHVCollabMgr->setHaveAdminPrivs(ida.shown(), true);
  ida.comment("a")->destroy(true);
  ASSERT_TRUE(ida.publish());
  viewer::UndoHistory::of(ida.shown()).undo();
  ASSERT_TRUE(ida.publish());
  ida.sitDown();
  ida.comment("a")->destroy(true);
  ASSERT_TRUE(ida.publish());
  for (Reviewer* person : {&ann, &bo}) {
    person->sitDown();
    person->receive();
    // Ann never published the comment herself, so it is still her draft. Nothing that Ida did may
    // delete it.
    EXPECT_EQ(person->comments(), (Strings{"a: by Ann", "b: by Ida"}));
    ASSERT_TRUE(person->publish());
  }
}

// Ann has changed a published comment, and mails that before she publishes it. Each of the others has a note with the
// words.
TEST_F(SharedStoreTest, whoDeletesTheirNoteDoesSoForThemselves) {
  Reviewer cy("Cy", source);
  ann.sitDown();
  ann.addNote("a", "published");
  ASSERT_TRUE(ann.publish());
  change(ann, "proposal", 10);
  ann.leave();
  for (Reviewer* person : {&bo, &cy}) {
    fs::copy_file(ann.file(), person->file(), fs::copy_options::overwrite_existing);
    AnotherProgram(person->file()).save();
    person->sitDown();
    person->receive();
    EXPECT_EQ(withoutDates(person->comments()), (Strings{"a's: proposal", "a: published"}));
    ASSERT_TRUE(person->publish());
    const std::string note = person->comments().front();
    if (person == &bo) {
      // The note is found by its name, the part before the colon. Bo deletes and publishes that,
      // before Cy opens the same file.
      bo.comment(note.substr(0, note.find(':')))->destroy(true);
      ASSERT_TRUE(bo.publish());
    }
    person->leave();
  }
  const std::string draft = (place.path() / "draft.pdf").string(), atHome = (place.path() / "at home.pdf").string();
  fs::copy_file(ann.file(), draft);
  // A file without comments stands for another computer, on which Ann does not have her proposal.
  viewer::writeWholeFile(atHome, Reviewer::emptyPages(2));
  takeUp(atHome);
  // Dated later than the proposal, so that this text stays in the comment and the proposal has to
  // live on in a note.
  change(ann, "at home", 20);
  ASSERT_TRUE(ann.publish());
  takeUp(draft);
  ASSERT_TRUE(ann.publish());
  for (Reviewer* person : {&cy, &bo, &ann}) {
    person->sitDown();
    person->receive();
    // One note for the proposal: Cy's and the one that Ann's own publish would need count as the
    // same, and Bo's deletion has not taken it from the others.
    EXPECT_EQ(withoutDates(person->comments()), (Strings{"a's: proposal", "a: at home"}));
  }
}

TEST_F(SharedStoreTest, ofTwoWhoAdoptACommentTheEarlierKeepsItAndTheOtherAnswers) {
  const std::string file =
      Reviewer::emptyPages(1, "<< /Subtype /Text /Rect [9 9 29 29] /NM (x) /T (Dee) /Contents (no) >>");
  Reviewer ida("ida", source), cy("Cy", source), first("Ann", source, file), second("Bo", source, file);
  ida.sitDown();
  ASSERT_TRUE(ida.wait([&] { return !feedOf("ida").empty(); }));
  const auto adopt = [&](Reviewer& person, const CEStr& text) {
    ASSERT_EQ(person.store().commentsToAdopt().size(), 1u);
    person.comment("x")->setParam(author_K, person.author(), kUserEdit);
    person.sitDown();  // the publish was refused
    ASSERT_TRUE(person.publish());
    person.comment("x")->setParam(contents_K, text, kUserEdit);
    ASSERT_TRUE(person.publish());
  };
  first.sitDown();
  adopt(first, "no, says Ann");
  // Ann's feed is hidden while Bo adopts the same comment, so both do it without knowing of each
  // other.
  fs::rename(folder / "ann.at.example.org.xml", place.path() / "late");
  second.sitDown();
  adopt(second, "no, says Bo");
  fs::rename(place.path() / "late", folder / "ann.at.example.org.xml");

  second.check();
  // Bo writes once more after his viewer has been told of Ann's adoption but before he has
  // received it.
  second.comment("x")->setParam(contents_K, "no, no, says Bo", kUserEdit);
  ASSERT_TRUE(second.publish());
  second.leave(false);
  second.sitDown();
  second.receive();
  const Strings all = second.comments();
  // Ann adopted it first and keeps the comment. Bo's last text becomes an answer, and his earlier
  // one is not kept, as he replaced it himself.
  ASSERT_EQ(withoutDates(all), (Strings{"x's: no, no, says Bo", "x: no, says Ann"}));
  const CPDAnnot* const answer = second.comment(all[0].substr(0, all[0].find(':')));
  EXPECT_EQ(answer->getInReplyTo(), second.comment("x"));
  EXPECT_GT(answer->getParam(modDate_K).toHSTimeRec().year, 2000);
  // The note made while receiving is published without being asked for.
  ASSERT_TRUE(second.wait(
      [&] { return feedOf("bo").find("says Bo") != std::string::npos && !second.store().hasSomethingToPublish(); }));
  for (Reviewer* person : {&cy, &first, &second}) {
    person->sitDown();
    person->receive();
    EXPECT_EQ(person->comments(), all);
    EXPECT_EQ(person->comment("x")->getParam(author_K).toEStr().utf8(), first.author());
    EXPECT_FALSE(person->store().hasSomethingToPublish());
  }
}

TEST_F(SharedStoreTest, anotherFeedNeitherReplacesNorRemovesAComment) {
  ann.sitDown();
  ann.addNote("published", "genuine");
  ASSERT_TRUE(ann.publish());
  // The same comment with other words and a date in the next century, in a feed file that is not
  // Ann's.
  const std::string forged = replaced(replaced(feedOf("ann"), "genuine", "forged"), "date=\"D:20", "date=\"D:21");
  bo.sitDown();
  bo.receive();
  write("a-forger.xml", forged);
  bo.receive();
  EXPECT_EQ(bo.comments(), Strings{"published: genuine"});

  ann.sitDown();
  ann.addNote("draft", "genuine");
  // The same is tried with a comment that Ann has not published yet.
  write("another.xml", replaced(forged, "published", "draft"));
  ann.receive();
  ann.comment("draft")->setParam(subject_K, "edited", kUserEdit);
  // It must still count as her own unpublished comment. The foreign feed neither publishes it for
  // her nor lends it its date.
  EXPECT_EQ(ann.store().countPendingToPublishComments(), 1);
  ASSERT_TRUE(ann.publish());
  EXPECT_LT(ann.comment("draft")->getParam(modDate_K).toHSTimeRec().year, 2100) << "the forger's date";
  // Taking the forged feeds away must not take away the comments that they named.
  fs::remove(folder / "a-forger.xml");
  fs::remove(folder / "another.xml");
  for (Reviewer* person : {&ann, &bo}) {
    if (person == &bo) bo.sitDown();
    person->receive();
    EXPECT_EQ(person->comments(), (Strings{"draft: genuine", "published: genuine"}));
    EXPECT_FALSE(person->store().hasSomethingToPublish());
  }
}

// Anybody can write one, and nobody can answer them.
TEST_F(SharedStoreTest, aFeedWithoutAnAddressClaimsNothing) {
  Reviewer cy("Cy", source,
              Reviewer::emptyPages(
                  1, "<< /Subtype /Text /Rect [9 9 29 29] /M (D:20200101) /T (Cy) /NM (a) /Contents (by Cy) >>"));
  bo.sitDown();
  bo.addNote("a", "by nobody");
  ASSERT_TRUE(bo.publish());
  // Empties the address in an otherwise valid feed. The item in it has the same name as the
  // comment in Cy's file.
  write("bo.at.example.org.xml", replaced(feedOf("bo"), "Bo@example.org", ""));
  cy.sitDown();
  cy.receive();
  EXPECT_EQ(cy.comments(), Strings{"a: by Cy"});
  EXPECT_EQ(cy.comment("a")->getParam(author_K).toEStr().utf8(), cy.author());
}

TEST_F(SharedStoreTest, aBrokenFeedOrAMissingFolderCostsNoComment) {
  ann.sitDown();
  ann.addNote("a");
  ASSERT_TRUE(ann.publish());
  const std::string whole = feedOf("ann");
  bo.sitDown();
  bo.receive();
  // Half a feed, an empty file, a log-in page, and bytes that are no text. The suffix s keeps the
  // zero byte at the start of the last one, where a plain literal would end.
  for (const std::string& broken : {whole.substr(0, whole.size() / 2), ""s, "<html>Log in</html>"s, "\0\1\2"s}) {
    write("ann.at.example.org.xml", broken);
    // Once while the document stays open and once after opening it again, when nothing remembered
    // in the viewer can help.
    for (const bool reopens : {false, true}) {
      if (reopens) bo.sitDown();
      bo.receive();
      EXPECT_EQ(bo.comments(), Strings{"a: text"}) << broken << reopens;
    }
    // The whole feed is put back between the cases, so each one starts from the good state.
    write("ann.at.example.org.xml", whole);
    bo.receive();
  }
  fs::rename(folder, place.path() / "elsewhere");
  EXPECT_FALSE(bo.check());
  // A missing folder is reported as 404 although no web server is involved, and it offers no
  // changes.
  EXPECT_EQ(bo.store().getSyncStatusCode(), 404);
  EXPECT_EQ(bo.store().getWaitingChanges(), Changes());
}

TEST_F(SharedStoreTest, aBadRecordIsSkippedAndTheRestArrives) {
  ann.sitDown();
  ann.addNote("good");
  ann.addNote("nameless");
  ann.add(Text_K, "far", CAgg::HSAtomMap{{page_K, 1}, {point_K, CAgg::Vector{9, 9}}});
  attachFile(ann, "file", "secret");
  ASSERT_TRUE(ann.publish());
  // One comment points to a page that the document does not have, one has no name, and the
  // attachment leads out of the folder. A file is put where that path leads, so that following it
  // would be noticed.
  std::string feed = replaced(feedOf("ann"), "page=\"1\"", "page=\"7\"");
  feed = replaced(feed, "name=\"nameless\"", "");
  write("ann.at.example.org.xml", replaced(feed, "attachments/0-file.bin", "../outside.bin"));
  fs::copy_file(folder / "attachments/0-file.bin", place.path() / "outside.bin");

  bo.sitDown();
  bo.receive();
  // Two records are skipped and the others arrive. The file comment comes without its file, and
  // nothing is left waiting for the skipped ones.
  EXPECT_EQ(bo.comments(), (Strings{"file: ", "good: text"}));
  EXPECT_EQ(fileOf(bo.comment("file")), "(none)");
  EXPECT_EQ(bo.store().getWaitingChanges(), Changes());
}

TEST_F(SharedStoreTest, changesArriveThatTheirDatesWouldHide) {
  const auto seenByBo = [&] {
    ann.leave();
    bo.sitDown();
    bo.receive();
    return bo.comments();
  };
  ann.sitDown();
  CPDAnnot* note = ann.addNote("a", "first");
  const CAgg date = note->getParam(modDate_K);
  ASSERT_TRUE(ann.publish());
  bo.sitDown();
  bo.receive();

  ann.sitDown();
  // New words under the old date. The change has to be found by comparing the words, here and in
  // Bo's document.
  ann.comment("a")->setParams(CAgg::HSAtomMap{{contents_K, "in the same second"}, {modDate_K, date}}, kUserEdit);
  EXPECT_EQ(ann.store().countPendingToPublishComments(), 1);
  ASSERT_TRUE(ann.publish());
  EXPECT_EQ(seenByBo(), Strings{"a: in the same second"});

  ann.sitDown();
  ann.comment("a")->setParam(contents_K, "regretted", kUndoable);  // so that undoing leaves the date
  ASSERT_TRUE(ann.publish());
  viewer::UndoHistory::of(ann.shown()).undo();
  // Undo leaves the date as it is, so the text from before must still be recognised as different
  // from what is published, and has to go out again.
  EXPECT_EQ(ann.store().countPendingToPublishComments(), 1);
  ASSERT_TRUE(ann.publish());
  EXPECT_FALSE(ann.store().hasSomethingToPublish());
  EXPECT_EQ(feedOf("ann").find("regretted"), std::string::npos);

  // The comment is dated ahead of the clock, so the script's change right after it is the earlier
  // one by time. It must still count and reach Bo.
  ann.comment("a")->setParam(modDate_K, CAgg(DateAfter(DateAfter(miTimeGetTime()))), kUserEdit);  // a clock ahead
  ASSERT_TRUE(ann.publish());
  EXPECT_EQ(ann.run("this.getAnnot(0, 'a').contents = 'by a script'"), "by a script");
  EXPECT_EQ(ann.store().countPendingToPublishComments(), 1);
  ASSERT_TRUE(ann.publish());
  EXPECT_EQ(seenByBo(), Strings{"a: by a script"});
}

TEST_F(SharedStoreTest, whoJoinsWhileTheServerGivesPagesIsOfferedNobodysComments) {
  ann.sitDown();
  ann.addNote("a");
  ASSERT_TRUE(ann.publish());
  const std::string whole = feedOf("ann");
  write("other.xml", "<settings/>");
  // The server answers with a page in the place of Ann's feed. The other XML file is no feed
  // either, but not by a name that a reviewer's feed would have.
  write("ann.at.example.org.xml", "<html><body>Back soon</body></html>");
  Reviewer cy("Cy", source,
              Reviewer::emptyPages(1, "<< /Subtype /Text /Rect [9 9 29 29] /NM (a) /T (" + ann.author() + ") >>"));
  cy.sitDown();
  EXPECT_EQ(cy.store().getSyncState(), TransferState::kStateDone) << "the others can go on";
  // Only the file with the name of a feed is reported as not read. As long as that is so, Ann's
  // comment in Cy's file must not be offered for adoption.
  EXPECT_EQ(cy.store().getFeedsNotRead(), Strings{"ann.at.example.org.xml"});
  EXPECT_TRUE(cy.store().commentsToAdopt().empty());
  write("ann.at.example.org.xml", whole);
  ASSERT_TRUE(cy.wait([&] { return cy.store().getFeedsNotRead().empty(); })) << "unasked";
  EXPECT_TRUE(cy.store().commentsToAdopt().empty());
  // Once the feed can be read, the comment is known as Ann's, and just its text is waiting as one
  // change.
  EXPECT_EQ(cy.store().getWaitingChanges(), (Changes{0, 1, 0}));
}

TEST_F(SharedStoreTest, aFeedThatIsListedButMissingMayHaveWhatSeemsUnpublished) {
  const auto inList = [](const std::string& path, const char* kind) {
    return "<response><href>" + path + "</href><propstat><prop><resourcetype>" + kind +
           "</resourcetype></prop><status>HTTP/1.1 200 OK</status></propstat></response>";
  };
  std::string missing = "/r/ann.at.example.org.xml";
  // The server lists Ann's feed but answers 404 when it is fetched. The lambda holds "missing" by
  // reference, so the list changes with the variable.
  const CannedServer server([&](const CannedServer::Request& got) {
    if (got.path.ends_with("ida.at.example.org.xml"))
      return CannedServer::reply(200, "<rss version='2.0'><channel><title>Ida's</title></channel></rss>");
    if (got.verb != "PROPFIND") return CannedServer::reply(404);
    return CannedServer::reply(207, "<multistatus xmlns='DAV:'>" + inList("/r/", "<collection/>") +
                                        inList("/r/ida.at.example.org.xml", "") + inList(missing, "") +
                                        "</multistatus>");
  });
  const std::string file = Reviewer::emptyPages(1, "<< /Subtype /Text /Rect [9 9 29 29] /NM (a) /T (Ann) >>");
  Reviewer cy("Cy", server.url("r/"), file);
  cy.sitDown();
  EXPECT_EQ(cy.store().getSyncState(), TransferState::kStateDone);
  EXPECT_TRUE(cy.store().commentsToAdopt().empty());
  EXPECT_FALSE(cy.store().hasSomethingToPublish());
  // Now the file that cannot be fetched has no name of a feed. Nothing suggests any more that Ann
  // has published, so the comment is offered.
  missing = "/r/page.xml";
  cy.check();
  EXPECT_EQ(cy.store().commentsToAdopt().size(), 1u);
  EXPECT_TRUE(cy.store().hasSomethingToPublish());
}

TEST_F(SharedStoreTest, everyNameWillDoAndSoWillNone) {
  // The string is left open so that each use can add a name or none. The parentheses of the author
  // are escaped as PDF strings need it.
  const std::string old = "<< /Subtype /Text /Rect [9 9 29 29] /T (Cy \\(Cy@example.org\\)) /Contents (old) ";
  Reviewer cy("Cy", source,
              Reviewer::emptyPages(1, old + ">>" + old + ">>" + old + "/NM (twice) >>" + old + "/NM (twice) >>"));
  cy.sitDown();
  // Letters beyond ASCII, numbers that sort differently as text and as numbers, and a control
  // character.
  for (const char* name : {"z", "é", "Ω", "€", "10", "9", "\x01"}) cy.addNote(name);
  attachFile(cy, "x/../../../escaped %2F?#", "1;2;3");
  for (int round = 0; round < 2; round++) {
    ASSERT_TRUE(cy.publish());
    // Four comments from the file, seven notes and one attachment make 12. The second publish
    // finds nothing new, so even those without a name or with a double one are recognised.
    EXPECT_EQ(cy.store().getPublishedChanges(), (Changes{round == 0 ? 12 : 0, 0, 0}));
  }
  const Strings written = cy.comments();
  // The slashes in the name have not led out of the folder or into another: there is one entry,
  // the attachment.
  EXPECT_EQ(std::distance(fs::directory_iterator(folder / "attachments"), {}), 1);

  bo.sitDown();
  bo.receive();
  EXPECT_EQ(bo.comments(), written);
  EXPECT_EQ(fileOf(bo.comment("x/../../../escaped %2F?#")), "1;2;3");
}

TEST_F(SharedStoreTest, whatCommentsCarryMayArriveAfterThem) {
  ann.sitDown();
  attachFile(ann, "file", "1;2;3");
  const CAgg place = stampOwnPicture(ann, "stamp")->getParam(rect_K);
  ASSERT_TRUE(ann.publish());
  // The feed is in place, but the folder with the attachments is held back.
  fs::rename(folder / "attachments", folder / "late");
  fs::create_directory(folder / "attachments");
  // Puts the picture of the stamp where the attached file belongs, and half a file where the
  // picture belongs, so both can be fetched but not used.
  fs::copy_file(folder / "late/0-stamp.bin", folder / "attachments/0-file.bin");  // of the wrong kind
  write("attachments/0-stamp.bin", "%CSO-1.0\nhalf");

  bo.sitDown();
  bo.receive();
  // Unusable attachments do not make the exchange fail; the comments arrive without them.
  EXPECT_EQ(bo.store().getSyncState(), TransferState::kStateDone);
  EXPECT_EQ(fileOf(bo.comment("file")), "(none)");
  bo.sitDown();
  for (const char* name : {"0-file.bin", "0-stamp.bin"})
    write("attachments/"s + name, contentsOfFile(folder / "late" / name));
  // With the right files in place, check() is enough to complete the comments, and the stamp keeps
  // its rectangle.
  bo.check();
  EXPECT_EQ(fileOf(bo.comment("file")), "1;2;3");
  EXPECT_EQ(pictureOf(bo.comment("stamp")), kOwnPicture);
  EXPECT_EQ(bo.comment("stamp")->getParam(rect_K), place);

  bo.sitDown();
  bo.check();
  // Sitting down and checking again finds nothing more to change in the saved file.
  EXPECT_FALSE(PDModel::documentFlags(bo.document()) & kDocNeedsSave);
}

// Other programs give their own pictures the names of ours, or none.
TEST_F(SharedStoreTest, aStampOfAnotherProgramKeepsItsPicture) {
  ann.sitDown();
  // Two names that the program knows, or might know, and one that it does not, each with a picture
  // of its own that differs from the shipped one.
  for (const char* name : {"Draft", "SBApproved", "Unheard-of"}) {
    const CAgg::Map form{{"Subtype", Form_K}, {"BBox", CAgg::Vector{0, 0, 100, 50}}};
    ann.add(Stamp_K, name,
            CAgg::HSAtomMap{{rect_K, CAgg::Vector{400, 560, 520, 620}},
                            {AP_K, Core::atomFromText(name)},
                            {APMoxObj_K, newStreamOf(ann.document(), kOwnPicture, form)}});
  }
  ann.add(Stamp_K, "shipped",
          CAgg::HSAtomMap{{rect_K, CAgg::Vector{9, 9, 129, 69}}, {AP_K, Core::atomFromText("SBApproved")}});
  const std::string shipped = pictureOf(ann.comment("shipped"));
  // The comparison would mean nothing if both pictures were the same.
  ASSERT_NE(shipped, kOwnPicture);
  PDSaveParameters anew;
  anew.flags = kSaveFull;
  PDModel::saveDocumentWithParameters(ann.document(), &anew);
  // Saved in full and opened again, so the stamps are read from the file as those of another
  // program would be.
  ann.sitDown();  // as it comes from the file
  ASSERT_TRUE(ann.publish());
  EXPECT_FALSE(fs::exists(folder / "attachments/0-shipped.bin")) << "everybody has it";
  // One picture is held back to show that the stamp does not keep the shipped picture of the same
  // name once its own arrives.
  fs::rename(folder / "attachments/0-Draft.bin", place.path() / "late");
  bo.sitDown();
  bo.receive();
  fs::rename(place.path() / "late", folder / "attachments/0-Draft.bin");
  bo.check();
  for (const char* name : {"Draft", "SBApproved", "Unheard-of"})
    EXPECT_EQ(pictureOf(bo.comment(name)), kOwnPicture) << name;
  EXPECT_EQ(pictureOf(bo.comment("shipped")), shipped);
}

TEST_F(SharedStoreTest, repliesFindTheirCommentAndOutliveIt) {
  Reviewer cy("Cy", source);
  const auto reply = [&](const char* name) {
    bo.add(Text_K, name,
           CAgg::HSAtomMap{{point_K, CAgg::Vector{9, 9}}, {inReplyTo_K, "question"}, {contents_K, "yes"}});
  };
  ann.sitDown();
  ann.addNote("question");
  ASSERT_TRUE(ann.publish());
  const std::string annsFeed = feedOf("ann");
  bo.sitDown();
  bo.receive();
  // Bo has one reply that is published and one that is a draft, both to Ann's comment.
  reply("published");
  ASSERT_TRUE(bo.publish());
  reply("draft");

  // Cuts out everything from the first item to the end of the last one, 7 characters being the
  // length of "</item>". The feed stays valid but has no comments.
  const std::string newFeed =
      annsFeed.substr(0, annsFeed.find("<item>")) + annsFeed.substr(annsFeed.rfind("</item>") + 7);
  write("ann.at.example.org.xml", newFeed);
  bo.receive();
  EXPECT_EQ(bo.comments(), (Strings{"draft: yes", "published: yes", "question: text"})) << "it lists no deletion";
  // Without the element that lists deletions the feed looks like one of an earlier version, and
  // there a missing comment does count as deleted.
  write("ann.at.example.org.xml", replaced(newFeed, "<\\w+:deletions></\\w+:deletions>", ""));
  bo.receive();
  // Replies survive the comment that they answer, the draft as well as the published one.
  EXPECT_EQ(bo.comments(), (Strings{"draft: yes", "published: yes"})) << "earlier versions list none";
  EXPECT_EQ(bo.store().countPendingToPublishComments(), 1);
  cy.sitDown();
  cy.receive();
  write("ann.at.example.org.xml", annsFeed);
  for (Reviewer* person : {&cy, &bo}) {
    if (person == &bo) bo.sitDown();
    person->receive();
    ASSERT_TRUE(person->comment("question") && person->comment("published"));
    // When the comment is back, the published reply has to find it again, both in a document that
    // first saw the reply alone and in Bo's.
    EXPECT_EQ(person->comment("published")->getInReplyTo(), person->comment("question"));
  }
}

// Until then they stand below the comment that the note is about.
TEST_F(SharedStoreTest, repliesToANoteFollowItWhenItComesBack) {
  Reviewer cy("Cy", source);
  // The name has the form of a note that keeps words of "a": the name, a hyphen and eight
  // characters.
  const CEStr note = "a-12345678";
  ann.sitDown();
  ann.addNote("a");
  ASSERT_TRUE(ann.publish());
  const std::string without = feedOf("ann");
  ann.addNote(note);
  ASSERT_TRUE(ann.publish());
  const std::string with = feedOf("ann");
  bo.sitDown();
  bo.receive();
  bo.add(Text_K, "reply", CAgg::HSAtomMap{{point_K, CAgg::Vector{9, 9}}, {inReplyTo_K, note}});
  ASSERT_TRUE(bo.publish());
  // First the feed without the note: the reply hangs on "a". Then the feed with it: the reply has
  // to move over to the note.
  for (const auto& [feed, answered] : {std::pair(without, CEStr("a")), {with, note}}) {
    write("ann.at.example.org.xml", feed);
    cy.sitDown();
    cy.receive();
    EXPECT_EQ(cy.comment("reply")->getInReplyTo(), cy.comment(answered));
  }
}

TEST_F(SharedStoreTest, aSynchronizerThatHasLostAllItKnewCostsNoComment) {
  bo.sitDown();
  bo.addNote("b");
  ASSERT_TRUE(bo.publish());
  ann.sitDown();
  attachFile(ann, "before", "1;2;3");
  ASSERT_TRUE(ann.publish());
  ann.receive();
  // Killed, not asked to end, and its whole folder is deleted, so a new Synchronizer starts with
  // no knowledge of feeds or resources.
  endSynchronizer(SIGKILL);
  fs::remove_all(ApplicationPaths::CreateUserDirPath());
  ann.addNote("after");
  // The first attempts may fail while a Synchronizer is starting, so publishing is repeated until
  // it succeeds.
  EXPECT_TRUE(ann.wait([&] { return ann.publish(); }));
  ann.receive();
  const Strings all{"after: text", "b: text", "before: "};
  EXPECT_EQ(ann.comments(), all);
  bo.sitDown();
  bo.receive();
  EXPECT_EQ(bo.comments(), all);
  EXPECT_EQ(fileOf(bo.comment("before")), "1;2;3");
}

TEST_F(SharedStoreTest, aFullDiskPublishesNothingAndLosesNothing) {
  ann.sitDown();
  for (const bool withFile : {false, true}) {
    withFile ? attachFile(ann, "file", "1;2;3") : ann.addNote("note");
    const std::string before = feedOf("ann");
    rlimit usual;
    getrlimit(RLIMIT_FSIZE, &usual);
    // Limits the size of files that this process writes to 100 bytes, which a feed exceeds. The
    // signal has to be ignored, or exceeding the limit would end the process instead of making the
    // write fail.
    const rlimit tiny{100, usual.rlim_max};
    const auto handler = signal(SIGXFSZ, SIG_IGN);
    setrlimit(RLIMIT_FSIZE, &tiny);
    const bool isPublished = ann.publish();
    // The limit is lifted before any expectation is checked, as the test program writes output as
    // well.
    setrlimit(RLIMIT_FSIZE, &usual);
    signal(SIGXFSZ, handler);
    EXPECT_FALSE(isPublished);
    EXPECT_EQ(ann.store().getPublishStatusCode(), CAsyncAnnotStore::kStatusNotWritten);
    ann.check();
    // The old feed is still whole, and the comment still counts as unpublished, so the next
    // publish sends it.
    EXPECT_EQ(feedOf("ann"), before);
    EXPECT_EQ(ann.store().countPendingToPublishComments(), 1);
    ASSERT_TRUE(ann.publish());
  }
  bo.sitDown();
  bo.receive();
  EXPECT_EQ(bo.comments(), (Strings{"file: ", "note: text"}));
  EXPECT_EQ(fileOf(bo.comment("file")), "1;2;3");
}

TEST_F(SharedStoreTest, anAttachedFileIsSentOnceAndOutlivesAFailure) {
  const fs::path sent = folder / "attachments/0-file.bin";
  ann.sitDown();
  attachFile(ann, "file", "1;2;3");
  ASSERT_TRUE(ann.publish());
  const std::string bytes = contentsOfFile(sent), version = FileDescriptor(sent, O_RDONLY).version();
  ann.comment("file")->setParam(contents_K, "counted", kUserEdit);
  ASSERT_TRUE(ann.publish());
  // Text and feed have changed but the attached file has not, so it must not be written again: its
  // version stays the same.
  EXPECT_EQ(FileDescriptor(sent, O_RDONLY).version(), version);

  // Lets the saving of the attached object fail for this one publish. The replacement is withdrawn
  // right after it.
  const auto failing = [](MoxDoc, HSFile, int32_t, const MoxSaveRecord*) { raiseHostError(kErrorNoMemory); };
  HavrSupport::FunctionOf<Mox::saveObjectDocument>* const save = failing;
  HavrSupport::replace<Mox::saveObjectDocument>(gMoxHFT, save, nullptr);
  ann.comment("file")->setParam(contents_K, "counted again", kUserEdit);
  EXPECT_FALSE(ann.publish());
  HavrSupport::withdraw<Mox::saveObjectDocument>(gMoxHFT, save);
  ann.check();
  // The failed publish has not damaged the attachment that was sent before.
  EXPECT_EQ(contentsOfFile(sent), bytes);
  EXPECT_TRUE(ann.publish());
  EXPECT_EQ(contentsOfFile(sent), bytes);
}

// Somebody who could not reach the server has sent their file to the initiator.
TEST_F(SharedStoreTest, commentsThatNobodyHasPublishedStayInAMailedFile) {
  Reviewer ida("ida", source);
  ida.sitDown();
  ASSERT_TRUE(ida.wait([&] { return !feedOf("ida").empty(); }));
  ann.sitDown();
  ann.addNote("published");
  ASSERT_TRUE(ann.publish());
  for (const auto& [name, age] : {std::pair{"newer than the feed", -60}, {"older", 60}})
    ann.addNote(name)->setParam(modDate_K, miTimeGetTime(std::time(nullptr) - age), kNoTrace);
  ann.leave();
  fs::copy_file(ann.file(), bo.file(), fs::copy_options::overwrite_existing);
  AnotherProgram(bo.file()).save();  // Bo's computer remembers nothing of the file
  bo.sitDown();
  EXPECT_EQ(bo.store().getWaitingChanges(), Changes());
  bo.receive();
  EXPECT_EQ(bo.comments(), (Strings{"newer than the feed: text", "older: text", "published: text"}));
  // Just the two unpublished ones are offered to Bo; the third is in Ann's feed.
  EXPECT_EQ(bo.store().commentsToAdopt().size(), 2u) << "Ann may have asked him to publish them";
}

TEST_F(SharedStoreTest, aDestinationElsewhereGetsFeedAndAttachments) {
  const fs::path outbox = place.path() / "outbox";
  fs::create_directory(outbox);
  ann.sitDown();
  ann.store().getWorkflowInfo()->setCommentDestinationURL("file://" + (outbox / "mine.xml").string());
  // Sits down again so that the store begins with the new destination.
  ann.sitDown();
  attachFile(ann, "file", "1;2;3");
  ASSERT_TRUE(ann.publish());
  EXPECT_TRUE(fs::exists(outbox / "attachments/0-file.bin"));
  // Nothing may go to the folder of the review, neither the feed nor the attachment.
  EXPECT_TRUE(fs::is_empty(folder));

  ann.leave(false);
  ann.sitDown();
  // The file was left without saving, so the comment and its attachment have been read back from
  // the other destination.
  EXPECT_EQ(fileOf(ann.comment("file")), "1;2;3");
}

TEST(ReviewAddressesTest, namesAreOneSegmentAndOrdinaryOnesStayAsTheyAre) {
  const struct {
    const char *source, *destination, *email, *name, *feed, *attachment;
  } cases[] = {
      {"http://h/r/", "", "Ann.Lee+x@Example.ORG", "3f2a-B_1", "http://h/r/ann.lee+x.at.example.org.xml",
       "http://h/r/attachments/4-3f2a-B_1.bin"},
      {"http://h/r/all.xml?v=1/2", "", "a@b", "é 1", "http://h/r/a.at.b.xml",
       "http://h/r/attachments/4-%C3%A9%201.bin"},
      {"http://h", "", "../a?@b", "x/../../", "http://h/..%252Fa%3F.at.b.xml",
       "http://h/attachments/4-x%252F..%252F..%252F.bin"},
      {"http://h/r/", "http://g/mine/feed.xml", "a@b", "n", "http://g/mine/feed.xml",
       "http://g/mine/attachments/4-n.bin"},
  };
  for (const auto& one : cases) {
    const ReviewAddresses addresses(one.source, one.destination, one.email);
    EXPECT_EQ(addresses.destination, one.feed);
    EXPECT_EQ(addresses.getAttachmentURL({one.name, 4}), one.attachment);
  }
}

}  // namespace
