// The first load and the merge, with a store in memory and with one that a script defines.
#include "plugin/collab/CHVCollabMgr.h"
#include "plugin/collab/stores/CAnnotStore.h"
#include "tests/plugin/collab/stores/Notes.h"
#include "tests/support/QueuedAnswers.h"
#include "tests/support/ShownComments.h"

namespace {

// Feeds the merge of CAnnotStore from memory and notes what comes back. The base class does the
// work: it pulls records through enumerate and hands the outcome to update, which writes it into
// `sent` and leaves records_ as it was, so a second sync meets the same store.
class MemoryStore : public CAnnotStore {
 public:
  MemoryStore(PDDoc document, Records records) : CAnnotStore(document, "Ann"), records_(std::move(records)) {}

  std::unique_ptr<CAnnotEnum> enumerate(bool) override { return std::make_unique<Enum>(records_); }
  bool complete(Records&) override { return true; }
  bool update(const Refs& deleted, const Records& added, const Records& changed) override {
    // Deletions go in first, yet the tests expect "+b -a ~d": they count on inOneLine for the
    // order.
    std::vector<std::string> all;
    for (const CAnnotRef& ref : deleted) all.push_back("-" + ref.name.utf8());
    for (const CAgg& record : added) all.push_back("+" + record[name_K].toEStr().utf8());
    for (const CAgg& record : changed) all.push_back("~" + record[name_K].toEStr().utf8());
    sent = inOneLine(all);
    return accepts;
  }

  // Stays "nothing" until update is called, which tells a merge that does not send from one that
  // sends empty lists.
  std::string sent = "nothing";
  bool accepts = true;

 private:
  struct Enum : CAnnotEnum {
    explicit Enum(Records records) : left(std::move(records)) {}
    bool next(CAgg& record) override {
      // Records leave from the back, so the last one that a test lists arrives first. Moving them
      // out costs records_ nothing, as an Enum has its own copy.
      if (left.empty()) return false;
      record = std::move(left.back());
      left.pop_back();
      return true;
    }
    Records left;
  };
  Records records_;
};

class CAnnotStoreTest : public WithPlugin {
 protected:
  void SetUp() override { viewer::takeAlertLog(); }
  const ShownComments document{{}, {}};
};

// Small letters are Ann's, capitals Bob's: A only in the store, B only here, C newer there, D newer here, E the same.
TEST_F(CAnnotStoreTest, theMergeSendsOwnChangesAndReceivesTheOthers) {
  const std::string before = "B:Bob:1 C:Bob:1 D:Bob:2 E:Bob:1 b:Ann:1 c:Ann:1 d:Ann:2 e:Ann:1";
  // In the first row b is added, a deleted and d changed in the store, while c stays at 1, since
  // own notes are not fetched. Of Bob's, A comes, B goes, C becomes 2 and D keeps its 2. Without
  // sending, a is no deletion and comes in. An update that refuses stops the receiving too. For an
  // admin Bob's notes count as own: they are sent, and the document stays as it was.
  const struct {
    bool send, receive, isAdmin, accepts;
    std::string sent, after;
  } cases[] = {
      {true, true, false, true, "+b -a ~d", "A:Bob:1 C:Bob:2 D:Bob:2 E:Bob:1 b:Ann:1 c:Ann:1 d:Ann:2 e:Ann:1"},
      {false, true, false, true, "nothing", "A:Bob:1 C:Bob:2 D:Bob:2 E:Bob:1 a:Ann:1 b:Ann:1 c:Ann:1 d:Ann:2 e:Ann:1"},
      {true, false, false, true, "+b -a ~d", before},
      {true, true, false, false, "+b -a ~d", before},
      {true, true, true, true, "+B +b -A -a ~D ~d", before},
      {false, false, false, true, "nothing", before},
  };
  for (const auto& each : cases) {
    SCOPED_TRACE(&each - cases);
    const ShownComments shown{{}, {}};
    CAnnotStore::Records stored;
    // {2, 1, 2} is the third letter, with version 1 here and 2 in the store. A 0 means that this
    // side lacks the note.
    for (const auto& [author, names] : {std::pair<const char*, std::string>{"Ann", "abcde"}, {"Bob", "ABCDE"}})
      for (const auto& [index, here, there] : {std::tuple{0, 0, 1}, {1, 1, 0}, {2, 1, 2}, {3, 2, 1}, {4, 1, 1}}) {
        if (here) addNote(shown, names.substr(index, 1), author, here);
        if (there) stored.push_back(noteRecord(names.substr(index, 1), author, there));
      }
    gCHVCollabMgr->setHaveAdminPrivs(shown.shown(), each.isAdmin);
    MemoryStore store(shown, stored);
    store.accepts = each.accepts;
    EXPECT_EQ(store.sync(each.send, each.receive), each.accepts);
    EXPECT_EQ(store.sent, each.sent);
    EXPECT_EQ(notesOf(shown), each.after);
  }
}

TEST_F(CAnnotStoreTest, namesMatchInAnyOrderAndEncodingButOnlyOnTheirPage) {
  // One name on two different pages makes two notes, so the stored one is deleted and the one here
  // is added.
  CAnnotStore::Records stored{noteRecord("elsewhere", "Ann", 1, 1)};
  addNote(document, "elsewhere", "Ann");
  // The document gets the names in UTF-8 and the store in UTF-16, and the store reads them out
  // backwards. A name that found no partner would show up in `sent` with both + and -.
  for (const char* name : {"z", "é", "•", "日本", "10", "9"}) {
    addNote(document, name, "Ann");
    stored.push_back(noteRecord(CEStr(name).setEncoding(EStrEncoding::utf16), "Ann"));
  }
  MemoryStore store(document, stored);
  EXPECT_TRUE(store.sync(true, true));
  EXPECT_EQ(store.sent, "+elsewhere -elsewhere");
}

TEST_F(CAnnotStoreTest, aBadRecordIsSkippedAndTheRestArrives) {
  const ShownComments shown{{"/Subtype /Text /Rect [0 0 20 20] /NM (inFile) /T (Eve) /Contents (0)"}};
  addNote(shown, "mine", "Ann");
  addNote(shown, "spoilt", "Bob");
  // The kind of strange does not exist, spoilt is newer than the note here but lies far off the
  // page, and reply points to a comment by name.
  CAgg strange = noteRecord("strange", "Bob"), spoilt = noteRecord("spoilt", "Bob", 2), reply = noteRecord("a", "Bob");
  strange[type_K] = Core::atomFromText("NoSuchKind");
  spoilt[point_K] = CAgg::Vector{1e9, 0.0};
  reply[inReplyTo_K] = "good";
  // Reading starts at the back, so the reply arrives before "good", which it belongs to, and
  // "good" arrives twice. Bob's "mine" and "inFile" bear names that Ann's and Eve's comments have
  // here, and must not replace them, although "mine" has version 9.
  MemoryStore store(shown, {noteRecord("far", "Bob", 1, 7), noteRecord("before", "Bob", 1, -1), strange, spoilt, CAgg(),
                            noteRecord("mine", "Bob", 9), noteRecord("inFile", "Bob"), noteRecord("good", "Bob"),
                            noteRecord("good", "Bob"), reply});
  // The second round meets the same records again: nothing may be doubled, and what was skipped
  // may not take anything away.
  for (int round = 0; round < 2; ++round) {
    EXPECT_TRUE(store.sync(false, true));
    EXPECT_EQ(notesOf(shown), "a:Bob:1 good:Bob:1 inFile:Eve:0 mine:Ann:1 spoilt:Bob:1");
  }
  EXPECT_EQ(noteNamed(shown, "a")->getInReplyTo(), noteNamed(shown, "good"));
}

TEST_F(CAnnotStoreTest, theFirstLoadMayLeaveOwnCommentsOut) {
  const CAnnotStore::Records stored{noteRecord("a", "Ann"), noteRecord("b", "Bob")};
  EXPECT_TRUE(MemoryStore(document, stored).init(true));
  EXPECT_EQ(notesOf(document), "b:Bob:1");
  // The second load goes into the same document. It adds Ann's note and does not double Bob's.
  EXPECT_TRUE(MemoryStore(document, stored).init(false));
  EXPECT_EQ(notesOf(document), "a:Ann:1 b:Bob:1");
}

// What next returns is bare; complete fills in type, point and contents on the same objects. When
// left is empty, shift gives undefined, and that ends the enumeration. The script's variables stay
// in the document, so a test can append a line that alters `store` and read `sent` afterwards.
const std::string kScriptedStore = R"(
  var sent = "nothing";
  this.collabStore = {
    enumerate: function () {
      var left = [["gone", "Ann"], ["new", "Bob"]];
      return {next: function () {
        var next = left.shift();
        return next && {name: next[0], author: next[1], page: 0, modDate: new Date(1700000000000)};
      }};
    },
    complete: function (records) {
      records.forEach(function (record) { record.type = "Text"; record.point = [9, 9]; record.contents = "whole"; });
    },
    update: function (deleted, added, changed) {
      sent = JSON.stringify(deleted, ["name", "page"]) + added[0].name + added[0].contents + changed.length;
      return true;
    }
  };
  var store = this.collabStore;
)";

TEST_F(CAnnotStoreTest, aScriptDefinesAStore) {
  const std::string merged = "mine:Ann:1 new:Bob:whole", before = "mine:Ann:1 old:Bob:1";
  // The deleted list cut down to name and page, then "mine", its contents "1", and 0 changed
  // records: hence mine10.
  const std::string sent = R"([{"name":"gone","page":0}]mine10)";
  // A sync of the script's own replaces the merge, and without a return value it counts as failed;
  // if it throws, the merge runs after all. An update that throws or returns 0 raises one alert
  // and leaves the document alone. In the last row the script destroys "old" while the merge is
  // under way, which was about to remove it.
  const struct {
    const char* change;
    bool answer;
    std::string sent, after;
    std::size_t alerts = 0;
  } cases[] = {
      {"", true, sent, merged},
      {"store.sync = function () { throw 1; }", true, sent, merged},
      {"store.sync = function (send, receive) { sent = send + ' ' + receive; }", false, "true true", before},
      {"store.enumerate = function () { return 3; }", false, "nothing", before},
      {"store.enumerate = function () { return {next: function () { throw 1; }}; }", false, "nothing", before},
      {"store.update = function () { return 0; }", false, "nothing", before, 1},
      {"store.update = function () { throw 1; }", false, "nothing", before, 1},
      {"var doc = this; store.update = function () { doc.getAnnot(0, 'old').destroy(); return 1; }", true, "nothing",
       merged},
  };
  for (const auto& each : cases) {
    SCOPED_TRACE(each.change);
    const ShownComments shown{{}, {}};
    addNote(shown, "mine", "Ann");
    addNote(shown, "old", "Bob");
    // The text at the end is the script's result, so an error in the setup stops the test here.
    ASSERT_EQ(console(shown, kScriptedStore + each.change + "; 'ready'"), "ready");
    EXPECT_EQ(CAnnotStore::newFromDoc(shown, "Ann")->sync(true, true), each.answer);
    EXPECT_EQ(console(shown, "sent"), each.sent);
    EXPECT_EQ(notesOf(shown), each.after);
    EXPECT_EQ(viewer::takeAlertLog().size(), each.alerts);
  }
}

// A comment that a document did not get would count as deleted there.
TEST_F(CAnnotStoreTest, whatIsTooLargeToComeIsNotDeletedFromTheStore) {
  // In a call with all 40 records, numbers 0 and 20 carry the ballast. At 2e7 characters both
  // arrive, though together they have the 4e7 at which a single record is too large. Then nothing
  // is loaded at all, rather than a part.
  const struct {
    const char* change;
    bool isLoaded;
    std::size_t comments;
  } cases[] = {
      {"length = 2e7", true, 40},  // all together are more than fits into one call
      {"length = 4e7", false, 0},
      {"store.complete = function (records) { records[0].type = 'Text'; throw 1 }", false, 0},
  };
  for (const auto& [change, isLoaded, comments] : cases) {
    SCOPED_TRACE(change);
    const ShownComments shown{{}, {}};
    // The count runs from n39 down to n0, then left-- gives 0 and ends it. `length` is read when
    // complete runs, so the appended change still takes effect.
    ASSERT_EQ(console(shown, kScriptedStore + R"(
      var length = 1;
      store.enumerate = function () {
        var left = 40;
        return {next: function () {
          return left-- && {name: "n" + left, author: "Ann", page: 0, modDate: new Date(1700000000000)} }};
      };
      store.complete = function (records) {
        records.forEach(function (record, i) {
          record.type = "Text"; record.point = [9, 9]; record.ballast = i % 20 ? "" : "x".repeat(length) });
      };
      store.update = function (deleted) { sent = deleted.length; return true };
      )" + change + "; 'ready'"),
              "ready");
    // Loading and merging use separate store objects, so the second cannot rely on members of the
    // first.
    const auto store = [&] { return CAnnotStore::newFromDoc(shown, "Ann"); };
    EXPECT_EQ(store()->init(false), isLoaded);
    gCPDAnnotFactory->internPDDoc(shown);
    EXPECT_EQ(gCPDAnnotFactory->getAnnotVector(shown).size(), comments);
    EXPECT_EQ(store()->sync(true, true), isLoaded);
    // Not "nothing": update was called even where the load had failed, with an empty list of
    // deletions, although the store has 40 notes of Ann's and the document none.
    EXPECT_EQ(console(shown, "sent"), "0");
  }
}

TEST_F(CAnnotStoreTest, theStoresSettingsReachTheManager) {
  const HVDoc shown = document.shown();
  const CEStr login = gCHVCollabMgr->getUserName(shown);
  // `info` is a script expression. All loads go into one document, so settings from an earlier
  // call are still there in the next.
  const auto load = [&](const std::string& info) {
    console(document, kScriptedStore + "store.getDocInfo = function () { return " + info + "; }");
    return CAnnotStore::newFromDoc(document, "Ann")->init(false);
  };
  // A text instead of an object is passed over and does not make the load fail.
  EXPECT_TRUE(load("'isAdmin'"));
  EXPECT_TRUE(load("{collabUser: '', comments: 'http://feed/', privateAnnotsAllowed: true}"));
  // An empty collabUser leaves the name as it was.
  EXPECT_EQ(gCHVCollabMgr->getUserName(shown), login);
  EXPECT_FALSE(gCHVCollabMgr->getHaveAdminPrivs(shown));
  EXPECT_TRUE(load("{collabUser: 'Zoë', isAdmin: true, trackerUI: 'urn:ui'}"));
  EXPECT_EQ(gCHVCollabMgr->getUserName(shown).utf8(), "Zoë");
  // The feed comes from the second load; the third did not mention it and so did not clear it.
  EXPECT_EQ(gCHVCollabMgr->getCommentFeed(shown).utf8(), "http://feed/");
  EXPECT_EQ(gCHVCollabMgr->getTrackerUI(shown).utf8(), "urn:ui");
  EXPECT_TRUE(gCHVCollabMgr->getHaveAdminPrivs(shown) && gCHVCollabMgr->getPrivateAnnotsAllowed(shown));
  EXPECT_EQ(notesOf(document), "gone:Ann:whole new:Bob:whole");

  // With all permissions denied there is no store, and newFromDoc gives null.
  PDModel::setPermissionFilter(document, [](PDDoc, int32_t, int32_t) { return kPermDenied; });
  EXPECT_FALSE(CAnnotStore::newFromDoc(document, "Ann"));
}

}  // namespace
