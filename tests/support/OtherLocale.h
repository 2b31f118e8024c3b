// The desktop is in another country, and in the encoding used there, as long as this lives.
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
  OtherLocale(const std::string& country, const std::string& encoding) {
    std::filesystem::create_directory(folder_);
    printedBy("localedef -f " + encoding + " -i " + country + " " + folder_ + "/" + country);
    setenv("LOCPATH", folder_.c_str(), 1);
    setenv("LC_ALL", country.c_str(), 1);
  }
  ~OtherLocale() {
    setenv("LC_ALL", "C.UTF-8", 1);  // as all tests have it
    unsetenv("LOCPATH");
    std::filesystem::remove_all(folder_);
  }
  OtherLocale(const OtherLocale&) = delete;
  OtherLocale& operator=(const OtherLocale&) = delete;

 private:
  const std::string folder_ = viewer::temporaryPlatformPath("locales");
};

// The decimal point of this program is a comma.
struct GermanNumbers : OtherLocale {
  GermanNumbers() : OtherLocale("de_DE", "ISO-8859-1") { EXPECT_TRUE(std::setlocale(LC_NUMERIC, "")); }
  ~GermanNumbers() { std::setlocale(LC_NUMERIC, "C"); }
};
