/*
 * Writes several typed values under one key of a section and reads them back, by type or as a
 * whole line, and checks how loosely a line may be spelled.
 */
#include <gtest/gtest.h>

#include "plugin/core/values/Ini.h"

TEST(Ini, KeepsSeveralValuesUnderOneKey) {
  Ini_Printf("IniTest", "Window", true, 70000, 1.5, "a, b");
  EXPECT_EQ(Ini_ReadLine("IniTest", "Window"), "Y 70000 1.5 a, b");

  bool isOpen = false;
  int32_t width = 0;
  double zoom = 0;
  std::string title;
  EXPECT_TRUE(Ini_Scanf("IniTest", "Window", isOpen, width, zoom, title));
  EXPECT_TRUE(isOpen && width == 70000 && zoom == 1.5 && title == "a, b");
  EXPECT_FALSE(Ini_Scanf("IniTest", "Missing", width));
  EXPECT_EQ(Ini_ReadInt("IniTest", "Missing", 7), 7);

  Ini_SaveURL("a key of more than thirty-one bytes", {"http://one", "http://two"});
  EXPECT_EQ(Ini_RestoreURL("a key of more than thirty-one bytes", 2),
            (std::vector<std::string>{"http://one", "http://two"}));
}

TEST(Ini, ReadsLoosely) {
  // Spaces around a field are ignored and an empty field is passed over, so the third take finds 5
  // behind the two commas.
  IniReader reader("N, 12 ,, 5");
  bool flag = true;
  int32_t first = 0, second = 0;
  reader.take(flag);
  reader.take(first);
  reader.take(second);
  EXPECT_TRUE(!flag && first == 12 && second == 5);
}
