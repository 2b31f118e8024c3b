// The members of Collab for shares, behind the connector that always fails and behind one that succeeds.
#include <signal.h>
#include <sys/resource.h>

#include <filesystem>

#include "host/core/files/Files.h"
#include "host/script/ScriptRunner.h"
#include "plugin/collab/script/folders/SMBShares.h"
#include "synchronizer/shared/uri/CSMBConnector.h"
#include "tests/support/QueuedAnswers.h"
#include "tests/support/WindowDriver.h"

namespace {

namespace fs = std::filesystem;

class FolderMembersTest : public WindowDriver {
 protected:
  FolderMembersTest() { fs::create_directory(folder_); }
  ~FolderMembersTest() override {
    gConnectShare = connector_;
    fs::remove_all(folder_);
  }

  // `folder` is the path, `share` its URI.
  std::string console(const std::string& source) const {
    const std::string framed = "var folder = '" + folder_.string() + "', share = 'smb:/' + folder; try { " + source +
                               " } catch (e) { e.message + ' ' + e.errorCode }";
    return viewer::runTrustedScript(viewer::TrustedEvent::kConsole, {}, framed, "t.js").text;
  }
  static void connectAll() {
    gConnectShare = [](const std::string&, const sec::Credential*) {};
  }

  const fs::path folder_ = viewer::temporaryPlatformPath();
  ShareConnector* const connector_ = gConnectShare;
};

}  // namespace

TEST_F(FolderMembersTest, textsAreConverted) {
  const std::pair<const char*, const char*> cases[] = {
      {"Collab.uriEncode('smb://server/a b/\\u00e4')", "smb://server/a%20b/%C3%A4"},
      {"Collab.uriEncode('smb://ann@server:8x/a b')", "smb://ann@server:8x/a b"},
      {"Collab.uriConvertReviewSource('file:///a%20b/\\u00e4?')", "file:///a%2520b/%c3%a4%3f"},
      {"Collab.uriToDIPath('smb://ann:secret@server/share/a%20b')", "/server/share/a b"},
      {"typeof Collab.uriToDIPath('smb://server/a%00b') + typeof Collab.uriToDIPath('')", "undefinedundefined"},
      {"escape(Collab.stringToUTF8('\\u00e4'))", "%C3%A4"},
      {"Collab.isPathWritable(folder + '/x.pdf') && Collab.isPathWritable(folder + '/')", "true"},
      {"Collab.isPathWritable('/x.pdf')", "Writable path is not valid 1"},
      {"Collab.isPathWritable(folder + '/missing/x.pdf')", "Cannot write to path 1"},
  };
  for (const auto& [source, expected] : cases) EXPECT_EQ(console(source), expected) << source;
  EXPECT_TRUE(fs::is_empty(folder_));
  viewer::answerNextFileDialog({"/server/share/a#b"});
  EXPECT_EQ(console("Collab.browseForNetworkFolder()"), "smb://server/share/a%23b");
}

TEST_F(FolderMembersTest, withoutAConnectionNothingIsTouched) {
  viewer::writeWholeFile(folder_ / "kept", "old");
  EXPECT_EQ(
      console("[Collab.mountSMBURL(share), Collab.uriCreateFolder(share + '/new'), Collab.uriDeleteFolder(share),"
              " Collab.uriPutData(share + '/kept', Net.streamFromString('x')), Collab.uriDeleteFile(share + '/kept')]"),
      "false,false,false,false,false");
  EXPECT_EQ(viewer::readWholeFile(folder_ / "kept"), "old");
  EXPECT_FALSE(fs::exists(folder_ / "new"));
}

TEST_F(FolderMembersTest, whatIsListedCanBeDeletedAndNothingElse) {
  connectAll();
  for (const char* name : {"a%41", "aA", "b?c", "b"}) viewer::writeWholeFile(folder_ / name, "a long old text");
  EXPECT_EQ(console("[Collab.uriCreateFolder(share + '/sub'), Collab.uriCreateFolder(share + '/no/deep'),"
                    " Collab.uriPutData(share + '/b', Net.streamFromString('new')), Collab.uriDeleteFolder(share)]"),
            "true,false,true,false");
  EXPECT_EQ(console("var walk = Collab.uriEnumerateFiles(share), all = [];"
                    "for (var uri; (uri = walk.uriNextFile());) all.push(uri);"
                    "all.sort().join(' ').split(share).join('') + ' ' + walk.uriNextFile()"),
            "/a%2541 /aA /b /b%3Fc /sub/ undefined");
  EXPECT_EQ(console("[Collab.uriDeleteFile(all[0]), Collab.uriDeleteFile(all[3]), Collab.uriDeleteFolder(all[4])]"),
            "true,true,true");
  EXPECT_EQ(std::distance(fs::directory_iterator(folder_), {}), 2);
  EXPECT_EQ(viewer::readWholeFile(folder_ / "aA"), "a long old text");
  EXPECT_EQ(viewer::readWholeFile(folder_ / "b"), "new");
  EXPECT_EQ(console("Collab.uriEnumerateFiles(share).uriNextFile(); walk.uriNextFile.call({})").substr(0, 11),
            "uriNextFile");
}

TEST_F(FolderMembersTest, halfAFileNeitherStaysNorReplacesAnother) {
  connectAll();
  viewer::writeWholeFile(folder_ / "old", "whole");
  console("1");
  rlimit usual;
  getrlimit(RLIMIT_FSIZE, &usual);
  const rlimit small{5000, usual.rlim_max};
  const auto handler = signal(SIGXFSZ, SIG_IGN);
  setrlimit(RLIMIT_FSIZE, &small);
  const std::string answer = console(
      "['/new', '/old'].map(function (name) {"
      " return Collab.uriPutData(share + name, Net.streamFromString(Array(9000).join('x'))) })");
  setrlimit(RLIMIT_FSIZE, &usual);
  signal(SIGXFSZ, handler);
  EXPECT_EQ(answer, "false,false");
  EXPECT_EQ(std::distance(fs::directory_iterator(folder_), {}), 1);
  EXPECT_EQ(viewer::readWholeFile(folder_ / "old"), "whole");
}

TEST_F(FolderMembersTest, aShareAsksUntilTheLogInIsRight) {
  static std::vector<std::string> tried;
  tried.clear();
  gConnectShare = [](const std::string& url, const sec::Credential* given) {
    tried.push_back(given ? given->password : "stored");
    if (tried.back() != "right") throw CUriConnectionException(401, URIReference(url));
  };
  open({{}});
  std::string answer;
  run([&] { answer = console("Collab.mountSMBURL('smb://server/share')"); });
  click("Remember this log-in");
  click(item("name"));
  type("ann\twrong\n");
  type("ann\tright\n");
  EXPECT_EQ(answer, "true");
  EXPECT_EQ(tried, (std::vector<std::string>{"stored", "wrong", "right"}));

  run([&] { answer = console("Collab.mountSMBURL('smb://server/share')"); });
  press("Escape");
  EXPECT_EQ(answer, "false");
}
