// People's dates or numbers are as in another country, and in the encoding used there, as long as this lives.
#pragma once

#include <gtest/gtest.h>
#include <stdlib.h>

#include <clocale>
#include <filesystem>
#include <string>

#include "host/core/files/Files.h"
#include "tests/host/text/TextPage.h"

class OtherLocale {
 public:
  OtherLocale(int category, const std::string& country, const std::string& encoding) : category_(category) {
    std::filesystem::create_directory(folder_);
    printedBy("localedef -f " + encoding + " -i " + country + " " + folder_ + "/" + country);
    setenv("LOCPATH", folder_.c_str(), 1);
    EXPECT_TRUE(std::setlocale(category_, country.c_str()));
  }
  ~OtherLocale() {
    std::setlocale(category_, "C");
    unsetenv("LOCPATH");
    std::filesystem::remove_all(folder_);
  }
  OtherLocale(const OtherLocale&) = delete;
  OtherLocale& operator=(const OtherLocale&) = delete;

 private:
  const int category_;
  const std::string folder_ = viewer::temporaryPlatformPath("locales");
};

// The decimal point is a comma.
struct GermanNumbers : OtherLocale {
  GermanNumbers() : OtherLocale(LC_NUMERIC, "de_DE", "ISO-8859-1") {}
};
