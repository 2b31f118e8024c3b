/*
 * Tests helpers around HTTP: mail dates, file names taken from URLs, digests and stream texts,
 * error messages, and the opening of links. The link tests put small shell scripts in place of the
 * programs that the desktop would start. These write their arguments to a log, which the tests
 * wait for because the programs run apart from them.
 */
#include <stdlib.h>

#include <filesystem>
#include <fstream>
#include <thread>

#include "host/core/files/Files.h"
#include "plugin/core/HostStream.h"
#include "plugin/net/http/HTTPUtils.h"
#include "synchronizer/shared/ResourceState.h"
#include "tests/support/WithPlugin.h"

using HTTPUtilsTest = WithPlugin;

TEST_F(HTTPUtilsTest, mailDatesNameTheTrueWeekdayAndTheZone) {
  // The last field counts half hours: 2 gives +01:00, and -7 gives -210 minutes, thus -03:30. The
  // field before it is a weekday that is checked but not used: 0 and 6 both give Sun for the same
  // date, yet 7 is out of range and gives no text, like month 13.
  const std::pair<HSTimeRec, const char*> cases[] = {
      {{1994, 11, 6, 8, 49, 37, 0, 0, 0}, "Sun, 06 Nov 1994 08:49:37 GMT"},
      {{1994, 11, 6, 8, 49, 37, 0, 6, 2}, "Sun, 06 Nov 1994 08:49:37 +01:00"},  // parsed: its days count from Monday
      {{2024, 2, 29, 23, 0, 5, 0, 4, -7}, "Thu, 29 Feb 2024 23:00:05 -03:30"},
      {{1994, 13, 6, 8, 49, 37, 0, 0, 0}, ""},
      {{1994, 11, 6, 8, 49, 37, 0, 7, 0}, ""}};
  for (const auto& [time, text] : cases) EXPECT_EQ(getARPADateString(time), text);
}

TEST_F(HTTPUtilsTest, theFileNameOfAURLNeverLeavesItsFolder) {
  // Escapes are decoded before the last step is cut off: "..%2F..%2Fx" becomes "../../x" and
  // leaves "x". A name that decodes to ".." or holds a zero byte gives nothing. %E9 alone is not
  // UTF-8 and is read as Latin-1.
  const std::pair<const char*, const char*> cases[] = {{"http://a/docs/My%20File.pdf?x=/y#z", "My File.pdf"},
                                                       {"http://a/caf%C3%A9", "café"},
                                                       {"http://a/caf%E9", "café"},
                                                       {"http://a/b/..%2F..%2Fx", "x"},
                                                       {"http://a/b/%2E%2E", ""},
                                                       {"http://a/b%00.pdf", ""},
                                                       {"http://a/b/", ""},
                                                       {"http://a", ""}};
  for (const auto& [url, name] : cases) EXPECT_EQ(ExtractFileNameFromURL(url).utf8(), name) << url;
}

TEST_F(HTTPUtilsTest, digestsTextsAndMessages) {
  EXPECT_EQ(makeMD5String("é").utf8(), "Zt3Nl8/eq7L2+4qZm0vHbw==");
  // The length is given because the text holds a zero byte, which would otherwise end it.
  EXPECT_EQ(StringFromStream(HostStream(StreamFromData({"a\0\xE9", 3})).get()).utf16(), std::u16string(u"a\0é", 3));
  EXPECT_EQ(StringFromStream(HostStream(StreamFromString("€😀")).get()).utf8(), "€😀");
  EXPECT_TRUE(MapHTTPError(404).utf8().starts_with("The URL you have provided could not be reached"))
      << "not the server";
  EXPECT_EQ(MapHTTPError(405).utf8(), "The server has answered: 405 Method Not Allowed");
  EXPECT_EQ(MapHTTPError(ResourceStatus::kNoAnswer), MapEFSError(0));
}

TEST_F(HTTPUtilsTest, onlyWebLinksReachTheBrowserAndNoShellSeesThem) {
  const std::string home = getenv("HOME"), path = getenv("PATH"), log = home + "/opened";
  // Stands in for xdg-open and writes each argument on a line of its own.
  std::ofstream(home + "/xdg-open") << "#!/bin/sh\nprintf '%s\\n' \"$@\" >> " << log << "\n";
  std::filesystem::permissions(home + "/xdg-open", std::filesystem::perms::owner_all);
  // The empty log has to exist before the first attempt to read it.
  std::ofstream{log};
  // The folder goes to the front of PATH so that this script is found before the installed
  // program.
  setenv("PATH", (home + ":" + path).c_str(), 1);
  for (const char* url : {"ftp://example.test/a", "--help", "smb://a/b/c", "https://example.test/$(id) ;x"})
    ExecuteURL(url);
  setenv("PATH", path.c_str(), 1);
  while (viewer::readWholeFile(log).empty()) std::this_thread::sleep_for(std::chrono::milliseconds(10));
  // The web link came last, yet it is alone in the log. $(id), the blank and the semicolon arrive
  // as written in one argument, so no shell has interpreted them.
  EXPECT_EQ(viewer::readWholeFile(log), "https://example.test/$(id) ;x\n");
}

TEST_F(HTTPUtilsTest, aLinkToAFileIsShownInTheBrowserAndNotStarted) {
  const std::string home = getenv("HOME"), log = home + "/shown";
  for (const char* folder : {"/.config", "/.local/share/applications"})
    std::filesystem::create_directories(home + folder);
  std::ofstream(home + "/browser") << "echo \"$1\" >> " << log << "\n";
  std::ofstream(home + "/.local/share/applications/browser.desktop")
      << "[Desktop Entry]\nType=Application\nName=Browser\nExec=/bin/sh " << home << "/browser %u\n";
  // Makes the script the default for http links. A file URL has to go there as well and not to the
  // program registered for its own type.
  std::ofstream(home + "/.config/mimeapps.list") << "[Default Applications]\nx-scheme-handler/http=browser.desktop\n";
  std::ofstream{log};
  ExecuteURL("file:///tmp/trap.desktop");
  while (viewer::readWholeFile(log).empty()) std::this_thread::sleep_for(std::chrono::milliseconds(10));
  // Compares the ending only, so the browser may be given a path or a file URL.
  EXPECT_TRUE(viewer::readWholeFile(log).ends_with("/tmp/trap.desktop\n"));
}
