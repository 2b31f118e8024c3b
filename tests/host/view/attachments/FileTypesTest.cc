/*
 * Checks the two steps that guard the opening of an attachment: its name is reduced to something
 * that cannot mislead, and name and contents together decide whether it opens in the viewer, on
 * the desktop or never. Both tests are tables of input and expected result, with no document or
 * window.
 */
#include <gtest/gtest.h>

#include "host/core/files/HarmlessFileName.h"
#include "host/view/attachments/FileTypes.h"

namespace {

using namespace std::string_literals;
using enum viewer::Opening;

TEST(FileTypes, aNameLosesWhatCouldMislead) {
  // Folders, leading dots and dashes, control and direction characters go, and a name with nothing
  // left becomes "attachment". A long name keeps both ends: 500 letters and ".png" become 68
  // letters, an ellipsis, 8 letters and ".png", so the ending stays visible.
  const std::pair<std::string, std::string> cases[] = {
      {"../../run.sh", "run.sh"},
      {"C:\\Users\\ann\\plan.txt", "plan.txt"},
      {".bashrc", "bashrc"},
      {"-rf", "rf"},
      {"photo\u202Egnp.exe", "photognp.exe"},
      {"two\nlines.txt. ", "twolines.txt"},
      {"folder/..", "attachment"},
      {"", "attachment"},
      {"Zoë 1.odt", "Zoë 1.odt"},
      {std::string(500, 'a') + ".png", std::string(68, 'a') + "\u2026aaaaaaaa.png"},
  };
  for (const auto& [path, name] : cases) EXPECT_EQ(viewer::harmlessFileName(path), name);
}

// Neither half is enough: the same zip bytes open as a.docx but not as a.jar, and a.txt opens with
// plain words but not with a script.
TEST(FileTypes, nameAndContentsMustBothBeHarmless) {
  // The s suffix keeps the zero bytes; without it each string would end at the first of them.
  const std::string png = "\x89PNG\r\n\x1A\n\0\0\0\rIHDR"s, zip = "PK\x03\x04\x14\0\0\0\x08\0"s + std::string(60, '\1');
  const std::string script = "#!/bin/sh\necho hello\n", program = "MZ\x90\0\3\0\0\0"s + std::string(200, '\0');
  const struct {
    const char* name;
    std::string contents;
    viewer::Opening opening;
  } cases[] = {
      {"a.pdf", "%PDF-1.4\n", kInViewer},
      {"a.PNG", png, kOnDesktop},
      {"a.txt", "Plain words.\n", kOnDesktop},
      {"a.wav", "RIFF\x24\0\0\0WAVEfmt "s, kOnDesktop},
      {"a.docx", zip, kOnDesktop},
      {"a.docm", zip, kNever},
      {"a.jar", zip, kNever},
      {"run.sh", "echo hello\n", kNever},
      {"a.txt", script, kNever},
      {"a.txt", "[Desktop Entry]\nExec=true\n", kNever},
      {"a.txt", "<!DOCTYPE html><html><script></script></html>", kNever},
      {"a.png", program, kNever},
      {"a.png.exe", png, kNever},
      {"a.pdf", script, kNever},
      {"a.svg", "<svg xmlns='http://www.w3.org/2000/svg'/>", kNever},
      {"a.mp3", "#EXTM3U\nhttp://127.0.0.1/a\n", kNever},
      {"README", "Plain words.\n", kNever},
  };
  for (const auto& [name, contents, opening] : cases)
    EXPECT_EQ(viewer::openingOf(name, contents), opening) << name << " " << contents;
}

}  // namespace
