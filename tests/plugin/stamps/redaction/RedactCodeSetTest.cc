/*
 * Checks how redaction code sets are read from the files of the user's Redaction/ENU folder and
 * written back. A typical test puts hand-written XML into that folder, loads it, changes the
 * loaded sets in memory, saves them, and compares the bytes on disk or a short outline of a fresh
 * load. Edits reach the save through the flags isDirty and isRemoved, which the tests set by hand.
 * The folder is removed before and after each test, because whether it exists decides if the
 * factory codes are filled in.
 */
#include <filesystem>

#include "host/api/HavrSupport.h"
#include "host/api/HavrView.h"
#include "host/core/files/Files.h"
#include "host/core/files/SpecialFolders.h"
#include "plugin/core/PluginIdentity.h"
#include "plugin/stamps/redaction/RedactCodeSet.h"
#include "tests/support/WithPlugin.h"

namespace {

namespace fs = std::filesystem;
const std::string kHead = "\xEF\xBB\xBF<?xml version=\"1.0\" encoding=\"UTF-8\"?>\n";

class RedactCodeSetTest : public WithPlugin {
 protected:
  // Without the folder a load starts from the factory codes. Tests that want just their own files
  // create it through write().
  void SetUp() override { fs::remove_all(folder_); }
  void TearDown() override { fs::remove_all(folder_); }

  void write(const std::string& name, const std::string& text) {
    fs::create_directories(folder_);
    viewer::writeWholeFile(folder_ / name, text);
  }
  std::string read(const std::string& name) { return viewer::readWholeFile(folder_ / name); }
  // Two codes 1 and ä in a set A give "A(1;ä;)". Only names show, so attributes such as Law need a
  // look at the file itself.
  static std::string outlineOf(const RedactCodeSets& sets) {
    std::string outline;
    for (const RedactCodeSet& set : sets) {
      outline += set.name.utf8() + "(";
      for (const RedactCode& code : set.codes) outline += code.name.utf8() + ";";
      outline += ")";
    }
    return outline;
  }

  const fs::path folder_ = viewer::userFolder(0) + "/Redaction/ENU";
};

TEST_F(RedactCodeSetTest, aNewUserGetsTheFactoryCodesOnce) {
  RedactCodeSets sets = LoadRedactCodeSets();
  ASSERT_TRUE(outlineOf(sets).starts_with("Common Reasons(Personal data;"));
  sets[0].isRemoved = sets[0].isDirty = true;
  EXPECT_TRUE(SaveRedactCodeSets(sets).isDone);
  // The emptied folder has to stay: it tells the next load that the person has deleted the codes,
  // while a missing folder would bring them back.
  EXPECT_TRUE(fs::is_empty(folder_));
  EXPECT_EQ(outlineOf(LoadRedactCodeSets()), "");
}

TEST_F(RedactCodeSetTest, aLanguageWithoutCodesGetsTheEnglishOnes) {
  const auto danish = []() -> const char* { return "DAN"; };
  const fs::path folder = folder_.parent_path() / "DAN";
  fs::remove_all(folder);
  // The unary plus turns the lambda into the plain function pointer that both replace and withdraw
  // are given.
  HavrSupport::replace<HavrView::languageCode>(gHavrViewHFT, +danish, gExtensionID);
  const std::string outline = outlineOf(LoadRedactCodeSets());
  HavrSupport::withdraw<HavrView::languageCode>(gHavrViewHFT, +danish);
  EXPECT_TRUE(outline.starts_with("Common Reasons(Personal data;")) << outline;
  EXPECT_FALSE(fs::is_empty(folder));
  // TearDown removes just the ENU folder, so this one has to go here.
  fs::remove_all(folder);
}

TEST_F(RedactCodeSetTest, whatIsReadFromOddFiles) {
  // Each entity names the one below it twice, so e39 would expand to 2^39 times "ha", about a
  // terabyte. The load has to give up on it instead of expanding it.
  std::string laughs = "<!DOCTYPE a [<!ENTITY e0 'ha'>";
  for (int level = 1; level < 40; ++level) {
    const std::string lower = "&e" + std::to_string(level - 1) + ";";
    laughs += "<!ENTITY e" + std::to_string(level) + " '" + lower + lower + "'>";
  }
  // The first case drops a code outside a set, a set and a code without names, a code nested in
  // another code, and an element in lower case. The second breaks off at the unquoted 2 and keeps
  // what came before. Entities that grow or name a file yield no set.
  const std::pair<std::string, std::string> cases[] = {
      {"<any><RedactionCode Name='early'/><RedactionSet><RedactionCode Name='lost'/></RedactionSet>"
       "<RedactionSet Name='A'><x/><RedactionCode/><RedactionCode Name='1'><RedactionCode Name='inner'/>"
       "</RedactionCode><RedactionCode Name='ä'/></RedactionSet><redactionset Name='B'/></any>",
       "A(1;ä;)"},
      {"<a><RedactionSet Name='A'><RedactionCode Name='1'/><RedactionCode Name=2/></RedactionSet>", "A(1;)"},
      {laughs + "]><RedactionSet Name='&e39;'/>", ""},
      {"<!DOCTYPE a [<!ENTITY file SYSTEM '/etc/passwd'>]><RedactionSet Name='&file;'/>", ""},
      {"%PDF-1.7", ""},
      {"", ""}};
  for (const auto& [text, outline] : cases) {
    write("codes", text);
    EXPECT_EQ(outlineOf(LoadRedactCodeSets()), outline) << text.substr(0, 60);
  }
}

TEST_F(RedactCodeSetTest, onlyChangedFilesAreWrittenAndNewSetsTakeTheNextFreeNumbers) {
  // Single quotes, the comment and the missing declaration differ from what a save writes, so a
  // rewrite of this file would show.
  const std::string untouched = "<RedactionSet Name='One'/> <!-- mine -->";
  write("redaction_set_1.xml", untouched);
  write("redaction_set_2.xml",
        "<r><RedactionSet Name='Two'/><RedactionSet Z='z' Name='Three' Id='7'><RedactionCode Name='c' Law='5 &amp; 6'/>"
        "</RedactionSet></r>");
  // Files are taken in the order of their numbers: as plain text, 10 would come before 2.
  write("redaction_set_10.xml", "<RedactionSet Name='Ten'/>");
  RedactCodeSets sets = LoadRedactCodeSets();
  ASSERT_EQ(outlineOf(sets), "One()Two()Three(c;)Ten()");
  sets[1].isRemoved = sets[1].isDirty = true;
  // The name needs all five XML escapes. In the code, the line break has to survive as &#10;, and
  // the control character is dropped, since XML 1.0 cannot hold it.
  sets.push_back({.name = "a<b>c & \"d\" 'e'", .codes = {{"two\nlines\x01"}}, .isDirty = true});
  sets.push_back({.name = "Last", .isDirty = true});
  ASSERT_TRUE(SaveRedactCodeSets(sets).isDone);

  EXPECT_EQ(read("redaction_set_1.xml"), untouched);
  // Removing Two rewrites the file for Three, which keeps the attribute Z, now behind Name and Id.
  EXPECT_EQ(read("redaction_set_2.xml"),
            kHead +
                "<RedactSpec>\n<RedactionSet Name=\"Three\" Id=\"7\" Z=\"z\" >\n"
                "<RedactionCode Name=\"c\" Law=\"5 &amp; 6\" />\n</RedactionSet>\n</RedactSpec>\n");
  // With 1, 2 and 10 taken, the new sets get 3 and 4, not 11 and 12.
  EXPECT_EQ(read("redaction_set_3.xml"), kHead +
                                             "<RedactionSet Name=\"a&lt;b&gt;c &amp; &quot;d&quot; &apos;e&apos;\" >\n"
                                             "<RedactionCode Name=\"two&#10;lines\" />\n</RedactionSet>\n");
  EXPECT_EQ(read("redaction_set_4.xml"), kHead + "<RedactionSet Name=\"Last\" >\n</RedactionSet>\n");
  // Four loaded and two added make six; the save takes the removed one out of the caller's list.
  EXPECT_EQ(sets.size(), 5u);
}

// Two viewers of one person have read the same files.
TEST_F(RedactCodeSetTest, whatAnotherViewerHasWrittenMeanwhileStays) {
  const std::string codes = "<RedactionCode Name='a'/><RedactionCode Name='b'/>";
  write("1.xml", "<r><RedactionSet Name='One'>" + codes + "</RedactionSet><RedactionSet Name='Two'>" + codes +
                     "</RedactionSet><RedactionSet Name='Three'/></r>");
  write("2.xml", "<RedactionSet Name='Gone'/>");
  // Both copies start from the same state, against which a save can tell its own edits from those
  // found on disk.
  RedactCodeSets here = LoadRedactCodeSets(), there = here;
  const auto edit = [](RedactCodeSet& set, std::vector<RedactCode> codes) {
    set.codes = std::move(codes);
    set.isDirty = true;
  };
  edit(there[0], {{"a"}, {"b"}, {"there"}});
  edit(there[1], {{"a"}, {"b"}, {"there"}});
  edit(there[2], {{"there"}});
  there[3].isRemoved = there[3].isDirty = true;
  ASSERT_TRUE(SaveRedactCodeSets(there).isDone);

  // Here b goes and "here" is added, there "there" was added. Merged, this gives a, here, there,
  // with the own addition first.
  edit(here[0], {{"a"}, {"here"}});
  here[0].name = "First";
  // The removal takes the a and b known here. The code added by the other viewer was not known, so
  // the set stays with that one.
  here[1].isRemoved = here[1].isDirty = true;
  // The other viewer has removed this set, but an edit made here brings it back with the code
  // "here".
  edit(here[3], {{"here"}});
  ASSERT_TRUE(SaveRedactCodeSets(here).isDone);
  const std::string expected = "First(a;here;there;)Two(there;)Three(there;)Gone(here;)";
  EXPECT_EQ(outlineOf(here), expected);
  EXPECT_EQ(outlineOf(LoadRedactCodeSets()), expected);
}

TEST_F(RedactCodeSetTest, aDamagedFileIsLeftAsItIs) {
  // The bare ampersand is not well-formed XML. Reading ends there, so A and B are found and C is
  // not.
  const std::string damaged = "<r><RedactionSet Name='A'/><RedactionSet Name='B'/> & <RedactionSet Name='C'/></r>";
  write("mine.xml", damaged);
  RedactCodeSets sets = LoadRedactCodeSets();
  ASSERT_EQ(outlineOf(sets), "A()B()");
  sets[0].codes.push_back({"new"});
  sets[0].isDirty = sets[1].isDirty = sets[1].isRemoved = true;
  const RedactCodesSaved saved = SaveRedactCodeSets(sets);
  EXPECT_TRUE(saved.isDone);
  EXPECT_EQ(saved.damagedFiles, std::vector<std::string>{folder_ / "mine.xml"});
  EXPECT_EQ(read("mine.xml"), damaged);
  // The changed A is stored in another file, so it now appears beside the old one. B is still
  // there, since its removal would have meant writing to the damaged file.
  EXPECT_EQ(outlineOf(LoadRedactCodeSets()), "A()B()A(new;)");
}

}  // namespace
