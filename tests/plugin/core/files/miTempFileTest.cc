/*
 * Creates temporary files under a requested name and checks that destroying one also removes the
 * folder made for it.
 */
#include <gtest/gtest.h>

#include <filesystem>
#include <fstream>

#include "plugin/core/files/miTempFile.h"

TEST(miTempFile, HasItsNameInAFolderOfItsOwn) {
  // Folders in the request are dropped, and the last part is kept with its accents.
  const CHSPathName file = miCreateHSTempFile("a/b/r\u00E9sum\u00E9.pdf");
  const std::filesystem::path path = file.platformPath();
  EXPECT_EQ(path.filename(), "r\u00E9sum\u00E9.pdf");
  EXPECT_EQ(path.parent_path().extension(), ".dir");
  EXPECT_NE(miCreateHSTempFile("report.pdf"), file);

  std::ofstream(path) << "x";
  EXPECT_TRUE(std::filesystem::exists(path));
  miDestroyTempFile(file);
  EXPECT_FALSE(std::filesystem::exists(path.parent_path()));
}

TEST(miTempFile, ShortensWhatNoFileCanBeCalled) {
  std::string name;
  // This letter takes three bytes in UTF-8, so the name reaches 300 bytes, more than the 255 that
  // common file systems allow. The extension must survive the cut.
  for (int i = 0; i < 100; i++) name += "\u304B";
  const CHSPathName file = miCreateHSTempFile(name + ".pdf");
  EXPECT_TRUE(std::ofstream(file.platformPath()) << "x");
  EXPECT_EQ(file.getExtension(), "pdf");
  miDestroyTempFile(file);
}

TEST(miTempFile, RefusesWhatIsNoName) {
  for (const char* name : {"a/", "a/..", ".", ""}) EXPECT_FALSE(miCreateHSTempFile(name)) << name;
}
