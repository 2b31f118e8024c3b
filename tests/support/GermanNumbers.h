// The decimal point is a comma as long as this lives.
#pragma once

#include <gtest/gtest.h>
#include <stdlib.h>

#include <clocale>
#include <filesystem>
#include <string>

#include "host/core/files/Files.h"
#include "tests/host/text/TextPage.h"

class GermanNumbers {
 public:
  GermanNumbers() {
    std::filesystem::create_directory(folder_);
    printedBy("localedef -f ISO-8859-1 -i de_DE " + folder_ + "/de_DE");
    // Has to be set before setlocale(), which looks for the new locale there and answers null when
    // it finds none.
    setenv("LOCPATH", folder_.c_str(), 1);
    EXPECT_TRUE(std::setlocale(LC_NUMERIC, "de_DE"));
  }
  // The "C" locale comes back whatever was set before. As setlocale() acts on the whole process,
  // other threads see both changes.
  ~GermanNumbers() {
    std::setlocale(LC_NUMERIC, "C");
    unsetenv("LOCPATH");
    std::filesystem::remove_all(folder_);
  }
  GermanNumbers(const GermanNumbers&) = delete;
  GermanNumbers& operator=(const GermanNumbers&) = delete;

 private:
  const std::string folder_ = viewer::temporaryPlatformPath("locales");
};
