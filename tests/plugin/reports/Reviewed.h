// A small reviewed paper, and other programs as readers of what is made of it.
#pragma once

#include <gtest/gtest.h>
#include <sys/wait.h>

#include <cstdio>
#include <sstream>

#include "host/core/files/Files.h"
#include "tests/support/PagesOfText.h"

// Page 2 is turned and cropped, page 3 has no comments. Every text ends in "text".
inline PdfText reviewedPaper() {
  const std::string note = "/Subtype /Text /F 28 /C [1 1 0] /Rect [400 700 420 720] ";
  return pagesOfText(
      {{{"The first page"},
        {note + "/T (Zoe) /M (D:20260301120000Z) /Subj (Wording) /Contents (zoetext)",
         note + "/T (Ann) /IRT 4 0 R /Contents (replytext)", note + "/T (Zoe) /IRT 5 0 R /Contents (deepertext)",
         "/Subtype /Text /F 30 /Rect [0 0 9 9] /T (Bob) /IRT 4 0 R /State (Accepted) /StateModel (Review) /Contents "
         "(statetext)",
         "/Subtype /Square /F 4 /C [0 0 1] /Rect [100 300 200 340] /T (Ann) /Contents (anntext)",
         "/Subtype /Circle /F 4 /Rect [100 200 200 240] /T (Ann) /IRT 8 0 R /RT /Group /Contents (membertext)",
         "/Subtype /Link /Rect [0 0 50 50] /A << /S /URI /URI (https://example.org/) >>",
         "/Subtype /Widget /FT /Tx /T (field) /Rect [0 60 50 80]"}},
       {{"The second page"},
        {"/Subtype /Square /F 4 /C [0 1 0] /IC [0 1 0] /Rect [200 300 260 340] /T (Bob) /Contents (bobtext)"},
        "/Rotate 90 /CropBox [50 100 500 750]"},
       {{"The third page"}}});
}

// Answers what the command prints, and its exit code behind that unless it is 0.
inline std::string shell(const std::string& command) {
  FILE* output = popen(("{ " + command + "; } 2>&1").c_str(), "r");
  std::string text;
  for (int byte; (byte = std::fgetc(output)) != EOF;) text += char(byte);
  const int status = pclose(output);
  return status == 0 ? text : text + "exit " + std::to_string(WEXITSTATUS(status));
}

// Pages end in "\f".
inline std::string textOfFile(const std::string& path) { return shell("pdftotext -raw " + path + " -"); }

// The words that end in "text", in their order; "|" ends a page.
inline std::string commentsIn(const std::string& path) {
  std::string found;
  std::istringstream pages(textOfFile(path));
  for (std::string page; std::getline(pages, page, '\f'); found += "|") {
    std::istringstream words(page);
    for (std::string word; words >> word;)
      if (word.ends_with("text")) found += word.substr(0, word.size() - 4) + " ";
  }
  return found;
}

inline size_t countOf(const std::string& text, const std::string& part) {
  size_t count = 0;
  for (size_t at = text.find(part); at != text.npos; at = text.find(part, at + part.size())) ++count;
  return count;
}

// One page at 72 dots an inch.
class Pixels {
 public:
  Pixels(const std::string& path, int page) {
    std::istringstream file(
        shell("pdftoppm -r 72 -f " + std::to_string(page) + " -l " + std::to_string(page) + " " + path));
    std::string kind;
    int white = 0;
    file >> kind >> width >> height >> white;
    file.get();
    bytes_.assign(std::istreambuf_iterator<char>(file), {});
  }

  struct Box {
    int left = 99999, top = 99999, right = -1, bottom = -1;
  };
  // Answers the box round what is mainly of one channel (0 red, 1 green), in these columns.
  Box find(int channel, int from = 0, int to = 99999) const {
    Box box;
    for (int y = 0; y < height; ++y)
      for (int x = from; x < std::min(to, width); ++x) {
        const auto part = [&](int each) {
          return int(uint8_t(bytes_[size_t(3 * (y * width + x) + (channel + each) % 3)]));
        };
        if (part(0) > part(1) + 60 && part(0) > part(2) + 60)
          box = {std::min(box.left, x), std::min(box.top, y), std::max(box.right, x), std::max(box.bottom, y)};
      }
    return box;
  }

  int width = 0, height = 0;

 private:
  std::string bytes_;
};
