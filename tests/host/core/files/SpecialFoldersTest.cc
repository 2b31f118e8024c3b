/*
 * Checks where the settings folder lies while XDG_CONFIG_HOME is unset, unusable or absolute, and
 * that files at the usual place under HOME are copied once to a newly named place.
 */
#include <gtest/gtest.h>

#include <cstdlib>
#include <filesystem>

#include "host/api/HavrView.h"
#include "host/core/files/Files.h"
#include "host/core/files/SpecialFolders.h"

namespace {

namespace fs = std::filesystem;

class SpecialFoldersTest : public testing::Test {
 protected:
  void TearDown() override {
    unsetenv("XDG_CONFIG_HOME");
    fs::remove_all(place);
  }
  static std::string settings() { return viewer::userFolder(kRootFolder); }

  const std::string home = std::getenv("HOME"), usual = home + "/.config/marqel-viewer", place = home + "/elsewhere";
};

TEST_F(SpecialFoldersTest, settingsLieWhereTheDesktopSays) {
  // None of these is an absolute path, and no shell expands the tilde, so settings() has to stay
  // at the usual place.
  for (const char* noPlace : {"", "elsewhere", "~/elsewhere"}) {
    setenv("XDG_CONFIG_HOME", noPlace, 1);
    EXPECT_EQ(settings(), usual) << noPlace;
  }
  setenv("XDG_CONFIG_HOME", place.c_str(), 1);
  EXPECT_EQ(settings(), place + "/marqel-viewer");
}

TEST_F(SpecialFoldersTest, whatLiesAtTheUsualPlaceIsTakenOverOnce) {
  const std::string script = "/scripts/hello.js";
  fs::create_directories(usual + "/scripts");
  viewer::writeWholeFile(usual + script, "first");
  setenv("XDG_CONFIG_HOME", place.c_str(), 1);
  EXPECT_EQ(viewer::readWholeFile(settings() + script), "first");
  viewer::writeWholeFile(usual + script, "second");
  unsetenv("XDG_CONFIG_HOME");
  EXPECT_EQ(viewer::readWholeFile(settings() + script), "second");
  setenv("XDG_CONFIG_HOME", place.c_str(), 1);
  // Still "first": the copy was made at the first look and is not refreshed, though the usual
  // place says "second" by now.
  EXPECT_EQ(viewer::readWholeFile(settings() + script), "first");
  // A default iterator marks the end, so this counts the entries of place: just marqel-viewer.
  EXPECT_EQ(std::distance(fs::directory_iterator(place), {}), 1) << "no draft is left";
  fs::remove(usual + script);
}

}  // namespace
