// Installs fonts in the home folder of a test program that includes this: a free one, under names and with licence bits
// of our own.
//
//   "Locked Sans"  may not be embedded        "Viewed Sans"  only for display and print
//   "Entire Sans"  only as a whole
#pragma once

#include <gtest/gtest.h>

#include <cstdlib>
#include <filesystem>
#include <string>
#include <utility>

#include "host/core/files/Files.h"

class TestFonts : public testing::Environment {
  void SetUp() override {
    const std::string folder = std::string(std::getenv("HOME")) + "/.fonts";
    std::filesystem::create_directories(folder);
    const std::string source = viewer::readWholeFile("/usr/share/fonts/truetype/dejavu/DejaVuSans-ExtraLight.ttf");
    for (const auto& [name, licence] : {std::pair("Locked", 0x0002), {"Viewed", 0x0004}, {"Entire", 0x0100}})
      viewer::writeWholeFile(folder + "/" + name + ".ttf", renamedFont(source, name, licence), false);
  }

  // A name as long as the old one and the bits of the licence, in a file that is otherwise the same.
  static std::string renamedFont(std::string bytes, const std::string& name, int licence) {
    replaceAll(bytes, "DejaVu", name);
    replaceAll(bytes, inUTF16("DejaVu"), inUTF16(name));
    const size_t entry = bytes.find("OS/2");
    size_t table = 0;
    for (size_t i = 8; i < 12; ++i) table = table << 8 | uint8_t(bytes[entry + i]);
    bytes[table + 8] = char(licence >> 8);
    bytes[table + 9] = char(licence);
    return bytes;
  }
  static void replaceAll(std::string& bytes, const std::string& old, const std::string& replacement) {
    for (size_t at = bytes.find(old); at != bytes.npos; at = bytes.find(old, at + 1))
      bytes.replace(at, old.size(), replacement);
  }
  static std::string inUTF16(const std::string& ascii) {
    std::string units;
    for (const char c : ascii) units += {'\0', c};
    return units;
  }
};

[[maybe_unused]] inline const auto* const kTestFonts = testing::AddGlobalTestEnvironment(new TestFonts);
