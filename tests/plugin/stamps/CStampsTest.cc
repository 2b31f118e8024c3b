/*
 * Checks the store of stamps against a folder of real files. The fixture gives each test a folder
 * of its own, clears the favourites and has the store read the folder; tests then put files there
 * or edit through CStamps, and compare the lists in memory with those after another reading. A
 * file that is put or changed by hand counts for the store after restart() alone. What a stamp
 * looks like is judged from outside: it is placed in a document, saved and read with command-line
 * programs.
 */
#include <sys/resource.h>
#include <sys/stat.h>

#include <csignal>

#include "host/api/FormsPrivateHFT.h"
#include "plugin/core/GetScratchPDDoc.h"
#include "plugin/model/CPDAnnotFactory.h"
#include "plugin/stamps/store/CStamps.h"
#include "plugin/stamps/store/CStampsObserver.h"
#include "synchronizer/shared/CollabHashString.h"
#include "tests/host/text/TextPage.h"
#include "tests/plugin/script/ScriptComments.h"
#include "tests/support/QueuedAnswers.h"
#include "tests/support/StampFolder.h"
#include "tests/support/WithPlugin.h"

namespace {

using Texts = std::vector<std::string>;

// Nothing here registers an object of this type, so it listens from its construction on, and its
// place in a test decides which edits are logged. Tests compare the whole log, so a missing, extra
// or misplaced call shows.
struct Events : CStampsObserver {
  void StampAdded(const CStamp& stamp) override { log.push_back("added " + stamp.getDisplayName().utf8()); }
  void StampWillBeDeleted(const CStamp& stamp) override { log.push_back("deleted " + stamp.getDisplayName().utf8()); }
  void CategoryAdded(const CHSText& name) override { log.push_back("added category " + name.utf8()); }
  void CategoryWillBeRenamed(const CHSText& name, const CHSText&) override { log.push_back("renamed " + name.utf8()); }
  void CategoryWillBeDeleted(const CHSText& name) override { log.push_back("deleted category " + name.utf8()); }
  Texts log;
};

// No file may grow beyond so many bytes.
class FullDisk {
 public:
  explicit FullDisk(rlim_t room) {
    getrlimit(RLIMIT_FSIZE, &before_);
    // The soft limit alone is lowered. A process without privileges cannot raise its hard limit
    // again, and the destructor could then not restore the old state.
    const rlimit limit{room, before_.rlim_max};
    // Writing past the limit raises SIGXFSZ, which by default ends the process. Ignored, it lets
    // the write fail with an error that the store can report. This must come before the limit is
    // set.
    std::signal(SIGXFSZ, SIG_IGN);
    setrlimit(RLIMIT_FSIZE, &limit);
  }
  ~FullDisk() { setrlimit(RLIMIT_FSIZE, &before_); }

 private:
  rlimit before_;
};

class CStampsTest : public WithPlugin {
 protected:
  void SetUp() override {
    // Favourites live in the preferences and not in the folder, so they would outlast the test
    // that made them.
    gCHVPrefMgr->setPref("favoriteStamps", {});
    restart();
    // Drops the alerts raised so far, so that a test counts its own.
    viewer::takeAlertLog();
  }
  // Tests look their stamps up again after this and keep no pointer to a stamp across it.
  static void restart() { CStamps::init(); }

  // "Category: one two", for each of the user's.
  static Texts listed() {
    Texts lines;
    for (const CHSText& category : CStamps()->getUserCategories()) {
      // The reference stays good for this pass, because the list does not grow again before the
      // next one.
      std::string& line = lines.emplace_back(category.utf8() + ":");
      for (const CStamp* stamp : CStamps()->getOrderedStampsForCategory(category))
        line += " " + stamp->getDisplayName().utf8();
    }
    return lines;
  }
  // The first check sees the store's memory, the second the files, so an edit that reached just
  // one of them fails. Given listed() itself, the first check is met by itself and the second does
  // the work.
  static void expectListedAndOnDisk(const Texts& expected) {
    EXPECT_EQ(listed(), expected);
    restart();
    EXPECT_EQ(listed(), expected) << "after reading the folder anew";
  }
  // Searches by the shown name, which can differ from the name that getStamp takes. It throws when
  // nothing is found, so callers need no check for null.
  static CStamp* shownAs(const std::string& name) {
    for (const CHSText& category : CStamps()->getUserCategories())
      for (CStamp* stamp : CStamps()->getOrderedStampsForCategory(category))
        if (stamp->getDisplayName() == name) return stamp;
    throw std::runtime_error("no stamp " + name);
  }
  MoxObj picture(int side = 40) const {
    // The answer must be queued first, because chooseImageAsForm asks for its file at once.
    viewer::answerNextFileDialog({folder.picture("noise.png", side, side, false)});
    MoxObj form;
    FormsPrivateHFT::chooseImageAsForm(PDModel::objectStore(GetScratchPDDoc(true)), &form, {}, nullptr);
    return form;
  }

  // A file with that stamp placed so often.
  std::string placed(const CEStr& name, int times = 1) const {
    const ScriptComments document{ShownComments::Page{}};
    for (int i = 0; i < times; ++i)
      document.run("this.addAnnot({type: 'Stamp', page: 0, rect: [100, 100, 400, 250], AP: '" + name.utf8() + "'})");
    // Counts the annotations, so that a script that placed nothing does not pass for a document
    // with stamps.
    EXPECT_EQ(document.run("this.getAnnots().length"), std::to_string(times));
    return saved(document);
  }
  std::string saved(PDDoc document) const {
    // The file lies beside the stamp folder and not in it, so the store does not read it as a
    // category. The path is the same each time: a later call overwrites the earlier file.
    const std::string path = folder.path.parent_path() / "placed.pdf";
    CPDDoc(document).save(CHSPathName::fromPlatformPath(path), kSaveFull | kSaveCopy);
    return path;
  }
  std::string textOf(const CEStr& name) const { return printedBy("pdftotext " + placed(name) + " -"); }
  std::string colorOf(const CEStr& name) const {
    // At 72 dots per inch a pixel is a point. The rectangle of placed() has its middle at 250,
    // 175, which on a page 792 points high is 792 - 175 = 617 from the top.
    const std::string file = printedBy("pdftoppm -r 72 -x 250 -y 617 -W 1 -H 1 " + placed(name) + " | od -An -tx1");
    // The header of the picture and its three colour bytes fit on one line of od. Its last nine
    // characters are the colour, as in "ff 00 00", and the line end, which is left out.
    return file.substr(file.size() - 9, 8);
  }

  const StampFolder folder;
};

// The expected names are written out, since peers must arrive at the same ones. A changed hash
// would still agree with itself and fail just here.
TEST(CollabHashString, givesTheNamesThatPeersKnow) {
  EXPECT_EQ(CollabHashString("abc"), "QGAUYyj0PBr1W_TfoE_fyB");
  EXPECT_EQ(CollabHashString("file/_/127.0.0.1/tmp/a.pdf/_"), "t0g_RTS8Uw2H1DSe0NM0vC");
}

TEST_F(CStampsTest, theStampsThatComeAlongNeedNoFontOfTheReader) {
  Texts offered;
  int count = 0;
  for (const CHSText& category : CStamps()->getNonUserCategories()) {
    // A hidden category is left out of the names, but its stamps are still placed and counted
    // below.
    if (!CStamps()->isHiddenCategory(category)) offered.push_back(category.utf8());
    for (const CStamp* stamp : CStamps()->getStampsToOffer(category)) {
      ++count;
      const std::string file = placed(stamp->getName());
      EXPECT_TRUE(stamp->getPreview({})) << stamp->getName().utf8();
      // Skips the two lines of heading and prints the fonts that are not embedded. The column is
      // counted from the right, because names and types of fonts may contain blanks. No output
      // means that the file brings its fonts along.
      EXPECT_EQ(printedBy("pdffonts " + file + " | awk 'NR > 2 && $(NF-4) != \"yes\"'"), "") << stamp->getName().utf8();
    }
  }
  EXPECT_EQ(offered, (Texts{"Approval Stamps", "Name and date", "Verdicts"}));
  EXPECT_EQ(count, 9 + 3 + 2 + 14);
  EXPECT_EQ(CStamps()->getStampDefault()->getName(), "SBApproved");
  EXPECT_TRUE(CStamps()->getStamp("TopSecret"));
}

TEST_F(CStampsTest, whateverLiesInTheFolderTheGoodStampsWork) {
  // "One=First stamp" is named One and shown as First stamp; "Plain" is both. The third takes the
  // name of a stamp that comes along, and must not appear in the list.
  const std::string good = stampFileOf("Good", {{"One=First stamp"}, {"Plain"}, {"SBApproved=Impostor"}});
  folder.put("a..b.stamps", good);
  folder.put("text.pdf", "no document");
  folder.put("cut.pdf", "%PDF-1.7\n1 0 obj << /Type /Cata");
  folder.put("Faces.pdf", stampFileOf("Hidden", {{"Face"}}));
  folder.put("long.pdf", stampFileOf(std::string(100'000, 'x'), {{"Long"}}));
  folder.put("untitled.pdf", stampFileOf("", {{"Untitled"}}));
  const std::string open = folder.put("open.pdf", stampFileOf("Locked", {{"Locked"}}));
  printedBy("qpdf --encrypt secret secret 256 -- --replace-input " + open);
  // Opening a pipe for reading waits until somebody writes, so a store that opened whatever it
  // finds would hang here.
  ASSERT_EQ(mkfifo((folder.path / "pipe").c_str(), 0600), 0);
  PdfText odd;
  odd.add("<< /Type /Catalog /Pages 2 0 R /Names << /Pages 4 0 R >> >>");
  odd.add("<< /Type /Pages /Kids [3 0 R] /Count 1 >>");
  odd.add("<< /Type /Page /Parent 2 0 R /MediaBox [0 0 0 0] >>");
  // This node of the name tree is its own child, which would trap a careless walk. Its names lead
  // to a page without area and to an object that is no page, and the last key is a number instead
  // of a string.
  odd.add("<< /Kids [4 0 R] /Names [(Empty) 3 0 R (NoPage) 2 0 R 7 3 0 R] >>");
  folder.put("odd.pdf", odd.file(1));
  restart();

  // A file without a title lends its own name to the category, as with odd and untitled. The
  // damaged and the locked files add nothing.
  EXPECT_EQ(listed(), (Texts{"Good: First stamp Plain", "Hidden: Face", "odd: NoPage Empty", "untitled: Untitled",
                             std::string(100'000, 'x') + ": Long"}));
  EXPECT_TRUE(CStamps()->isHiddenCategory("Hidden"));
  EXPECT_TRUE(CStamps()->getStampsToOffer("odd").empty());
  EXPECT_EQ(colorOf("One"), "ff 00 00");
  EXPECT_FALSE(CStamps()->getStamp("NoPage")->getPreview({}));
  EXPECT_TRUE(CStamps()->deleteStamp(CStamps()->getStamp("NoPage")));

  // The file goes behind the store's back. The stamp stays listed without a preview and can still
  // be deleted, which takes its emptied category along.
  std::filesystem::remove(folder.path / "untitled.pdf");
  EXPECT_FALSE(CStamps()->getStamp("Untitled")->getPreview({}));
  EXPECT_TRUE(CStamps()->deleteStamp(CStamps()->getStamp("Untitled")));
  EXPECT_FALSE(CStamps()->isExistingCategory("untitled"));
  EXPECT_EQ(viewer::takeAlertLog(), Texts{});
}

TEST_F(CStampsTest, newStampsShareTheFileOfTheirCategory) {
  const Events events;
  ASSERT_TRUE(CStamps()->createStamp(picture(), "Żółw 山", "Mine", true, true));
  ASSERT_TRUE(CStamps()->createStamp(picture(), "Two", "Mine", false, false));
  EXPECT_EQ(events.log, (Texts{"added category Mine", "added Żółw 山", "added Two"}));
  EXPECT_EQ(folder.files().size(), 1u);
  // The stamp made last becomes the default. Further down, the default is therefore Own, and
  // deleting it leaves the nine stamps that Verdicts had.
  EXPECT_EQ(CStamps()->getStampDefault(), shownAs("Two"));
  expectListedAndOnDisk({"Mine: Żółw 山 Two"});
  EXPECT_TRUE(shownAs("Żółw 山")->IsDynamic() && shownAs("Żółw 山")->IsStampCompressed());
  EXPECT_FALSE(shownAs("Two")->IsDynamic() || shownAs("Two")->IsStampCompressed());

  ASSERT_TRUE(CStamps()->createStamp(picture(), "Own", "Verdicts", false, true));
  EXPECT_TRUE(CStamps()->isNonUserCategory("Verdicts") && CStamps()->nonUserCategoryHasCustomStamps("Verdicts"));
  // A category that comes along cannot be deleted, even while it holds a stamp of the user.
  EXPECT_FALSE(CStamps()->deleteCategory("Verdicts"));
  ASSERT_TRUE(CStamps()->deleteStamp(CStamps()->getStampDefault()));
  EXPECT_EQ(CStamps()->getOrderedStampsForCategory("Verdicts").size(), 9u);
}

// The file was copied in: it has no blank first page.
TEST_F(CStampsTest, noEditLosesOrMixesUpAnotherStamp) {
  folder.put("copied.pdf",
             stampFileOf("Copied",
                         {{"R=Red"}, {"G=Green", "0 1 0 rg 0 0 100 50 re f"}, {"B=Blue", "0 0 1 rg 0 0 100 50 re f"}}));
  restart();
  for (const char* name : {"Red", "Green"}) CStamps()->markStampAsFavorite(shownAs(name), true);
  ASSERT_TRUE(CStamps()->compressStamp(shownAs("Red")));
  // Compressing gives the stamp another name, so R is gone. The favourites must follow to the new
  // name and keep their order.
  EXPECT_EQ(CStamps()->getFavoriteStamps(), (std::vector{shownAs("Red"), shownAs("Green")}));
  EXPECT_FALSE(CStamps()->getStamp("R"));
  ASSERT_TRUE(CStamps()->changeStampInfo(shownAs("Blue"), "Navy", "Copied", {}, false));
  expectListedAndOnDisk({"Copied: Green Navy Red"});
  ASSERT_TRUE(CStamps()->recategorizeStamp(shownAs("Green"), "Moved"));
  ASSERT_TRUE(CStamps()->deleteStamp(shownAs("Navy")));
  expectListedAndOnDisk({"Copied: Red", "Moved: Green"});
  // Each stamp was drawn in a colour of its own, so a name that now leads to another's picture
  // shows here.
  EXPECT_EQ(colorOf(shownAs("Red")->getName()), "ff 00 00");
  EXPECT_EQ(colorOf(shownAs("Green")->getName()), "00 ff 00");

  // Renaming to a category that exists joins the two. Their stamps still lie in two files, which
  // is why copied.pdf goes when Red, the last one in it, leaves.
  ASSERT_TRUE(CStamps()->changeCategorysName("Moved", "Copied"));
  ASSERT_EQ(listed().size(), 1u);
  EXPECT_EQ(CStamps()->getOrderedStampsForCategory("Copied").size(), 2u);
  expectListedAndOnDisk(listed());
  ASSERT_TRUE(CStamps()->recategorizeStamp(shownAs("Red"), "Last"));
  EXPECT_FALSE(folder.files().contains("copied.pdf"));
  ASSERT_TRUE(CStamps()->deleteCategory("Last"));
  // The defaults for new annotations must not name a stamp that was deleted with its category.
  EXPECT_EQ(gCPDAnnotFactory->getDefaults(Stamp_K)[AP_K].toEStr(), "SBApproved");
  ASSERT_TRUE(CStamps()->deleteStamp(shownAs("Green")));
  expectListedAndOnDisk({});
  EXPECT_TRUE(folder.files().empty());
}

TEST_F(CStampsTest, aCategoryGoesWithoutTheStampsThatAnotherViewerHasAddedMeanwhile) {
  folder.put("a.pdf", stampFileOf("Both", {{"A"}, {"B"}}));
  folder.put("b.pdf", stampFileOf("Both", {{"C"}}));
  restart();
  ASSERT_EQ(listed(), Texts{"Both: A B C"});
  // Without a restart the store still believes that a.pdf holds A and B alone. Deleting the
  // category must take A, B and C and leave New, so a.pdf stays and b.pdf goes.
  folder.put("a.pdf", stampFileOf("Both", {{"A"}, {"B"}, {"New", "0 1 0 rg 0 0 100 50 re f"}}));
  EXPECT_TRUE(CStamps()->deleteCategory("Both"));
  EXPECT_EQ(folder.files().size(), 1u);
  expectListedAndOnDisk({"Both: New"});
  EXPECT_EQ(colorOf("New"), "00 ff 00");
  EXPECT_TRUE(CStamps()->deleteCategory("Both"));
  EXPECT_TRUE(folder.files().empty());
}

TEST_F(CStampsTest, onAFullDiskEveryEditSaysSoAndChangesNothing) {
  folder.put("a.pdf", stampFileOf("Both", {{"A"}, {"B"}}));
  // The category lies in two files, so an edit of the whole category can fail after part of its
  // work.
  folder.put("b.pdf", stampFileOf("Both", {{"C"}}));
  restart();
  // Heavy has to stay above 10'000 bytes even without Small, while Small has to fit into its new
  // file. Hence two noisy pictures with a side of 100 and one with a side of 1.
  ASSERT_TRUE(CStamps()->createStamp(picture(100), "Large", "Heavy", false, true));
  ASSERT_TRUE(CStamps()->createStamp(picture(100), "Larger", "Heavy", false, true));
  ASSERT_TRUE(CStamps()->createStamp(picture(1), "Small", "Heavy", false, true));
  // Made before the limit is set, because picture() writes a file itself.
  const MoxObj form = picture();
  const auto files = folder.files();
  const Texts lists = listed();
  const Events events;
  const std::pair<rlim_t, std::function<bool()>> edits[] = {
      {0, [&] { return CStamps()->createStamp(form, "New", "Both", false, true); }},
      {0, [&] { return CStamps()->createStamp(form, "New", "New", false, true); }},
      {0, [&] { return CStamps()->changeStampInfo(shownAs("A"), "Z", "Both", form, false); }},
      {0, [&] { return CStamps()->compressStamp(shownAs("A")); }},
      {0, [&] { return CStamps()->deleteStamp(shownAs("A")); }},
      {0, [&] { return CStamps()->changeCategorysName("Both", "Other"); }},
      {0, [&] { return CStamps()->compressCategory("Both"); }},
      // The receiving file fits, the other does not.
      {10'000, [&] { return CStamps()->recategorizeStamp(shownAs("Small"), "Both"); }},
      {10'000, [&] { return CStamps()->recategorizeStamp(shownAs("Small"), "New"); }},
  };
  for (int number = 0; const auto& [room, edit] : edits) {
    SCOPED_TRACE(number++);
    // The FullDisk is a temporary that lives to the end of this statement: the limit holds while
    // the edit runs and is lifted before the checks. The parentheses make the comma an operator,
    // and the result is that of edit().
    const bool isDone = (FullDisk(room), edit());
    EXPECT_FALSE(isDone);
    EXPECT_EQ(viewer::takeAlertLog().size(), 1u);
    EXPECT_TRUE(folder.files() == files);
    EXPECT_EQ(listed(), lists);
  }
  EXPECT_EQ(events.log, Texts{});
  // The edit that failed above now succeeds, so the failures left nothing in its way.
  EXPECT_TRUE(CStamps()->createStamp(form, "New", "New", false, true));
  expectListedAndOnDisk(listed());
}

TEST_F(CStampsTest, favouritesLastOverRunsAndCountOnce) {
  // SBVoid is marked twice but must count once, and in its first place.
  for (const char* name : {"SBVoid", "SBTick", "SBVoid"})
    CStamps()->markStampAsFavorite(CStamps()->getStamp(name), true);
  gCHVPrefMgr->setPref("favoriteStamps", CAgg(CHVPrefMgr().getPref("favoriteStamps")));
  EXPECT_EQ(CStamps()->getFavoriteStamps(),
            (std::vector{CStamps()->getStamp("SBVoid"), CStamps()->getStamp("SBTick")}));
  CStamps()->markStampAsFavorite(CStamps()->getStamp("SBVoid"), false);
  EXPECT_EQ(CStamps()->getFavoriteStamps(), std::vector{CStamps()->getStamp("SBTick")});

  CStamps::TerminateIfNecessary();
  // After the end the store is empty and does not fill itself again: even a stamp that comes along
  // is not found.
  EXPECT_FALSE(CStamps()->getStamp("SBTick"));
}

TEST_F(CStampsTest, aPicturePlacedAHundredTimesIsInTheFileOnce) {
  // Noise hardly shrinks: 590 x 590 points of three bytes are 1,044,300 bytes. The upper bound
  // leaves room for a hundred references but not for a second copy of the picture.
  ASSERT_TRUE(CStamps()->createStamp(picture(590), "Photo", "Mine", false, true));
  const auto size = std::filesystem::file_size(placed(shownAs("Photo")->getName(), 100));
  EXPECT_GT(size, 1'000'000u);
  EXPECT_LT(size, 1'250'000u);
  const std::string fonts = printedBy("pdffonts " + placed("#ApprovalBox", 20) + " | wc -l");
  EXPECT_LE(std::stoi(fonts), 2 + 4);  // two lines of heading; midnight may bring new digits
}

TEST_F(CStampsTest, aDynamicStampStaysDynamicInAnotherCategoryAndItsFileHoldsNoName) {
  folder.put("mine.pdf", stampFileOf("Mine", {{"#Who=Who", "", "event.value = identity.name + ' ' + event.forReal"},
                                              {"#Other=Other", "", "event.value = identity.name"}}));
  restart();
  HavrView::setIdentityText(kName, CHSText("Ann").get());
  EXPECT_TRUE(textOf("#Who").starts_with("Ann true"));
  ASSERT_TRUE(CStamps()->recategorizeStamp(shownAs("Who"), "Yours"));
  // A text in a PDF file can start with a parenthesis, so this looks for a name that was stored
  // with the stamp. The script has to move to the new file, not its last result; Bob below proves
  // it.
  for (const auto& [name, bytes] : folder.files()) EXPECT_EQ(bytes.find("(Ann"), bytes.npos);
  HavrView::setIdentityText(kName, CHSText("Bob").get());
  EXPECT_TRUE(textOf(shownAs("Who")->getName()).starts_with("Bob true"));
}

TEST_F(CStampsTest, aNameGetsOntoAStampOnlyWhenItsOwnerPlacesIt) {
  HavrView::setIdentityText(kName, CHSText("Ann").get());
  // In a PDF name, #23 stands for the character #, so the first stamp is #DatedApproved. Neither
  // has an appearance of its own yet.
  const ScriptComments document{{"/Subtype /Stamp /Name /#23DatedApproved /Rect [100 100 270 156]",
                                 "/Subtype /Stamp /Name /TopSecret /Rect [100 200 270 256]"}};
  const auto text = [&] { return printedBy("mutool draw -q -F txt " + saved(document) + " | tr -d ' '"); };
  // The change of opacity makes the stamps be drawn anew. A stamp found in the document must not
  // take the name of whoever does that.
  for (int index : {0, 1}) document.comment(0, index)->setParam(opacity_K, 0.5, kUndoable);
  EXPECT_EQ(document.runWithoutRights("this.addAnnot({type: 'Stamp', page: 0, AP: '#DatedChecked'}).type"), "Stamp");
  EXPECT_NE(text().find("TOPSECRET"), std::string::npos);
  EXPECT_NE(text().find("CHECKED"), std::string::npos);
  EXPECT_EQ(text().find("Ann"), std::string::npos);

  CPDAnnot* const own = gCPDAnnotFactory->newAnnot(
      document, CAgg::HSAtomMap{{type_K, Stamp_K}, {page_K, 0}, {AP_K, "#DatedReceived"}}, kUserEdit);
  // The later edits happen under another name, yet the stamp has to keep the one of its placing.
  HavrView::setIdentityText(kName, CHSText("Bob").get());
  own->setParam(opacity_K, 0.5, kUndoable);
  own->setParam(rect_K, CFPRect{.bottom = 400, .left = 100, .right = 400, .top = 500}, kUndoable);
  // Three steps are the two changes and the placing itself, so the undo removes the stamp and Ann
  // with it. The redo must bring back Ann and not ask for the present name.
  for (int step = 0; step < 3; ++step) document.history().undo();
  EXPECT_EQ(text().find("Ann"), std::string::npos);
  for (int step = 0; step < 3; ++step) document.history().redo();
  EXPECT_NE(text().find("Ann"), std::string::npos);
  EXPECT_EQ(text().find("Bob"), std::string::npos);
}

}  // namespace
