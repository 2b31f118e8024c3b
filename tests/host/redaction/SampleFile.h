// Small files with something to hide, the removal applied to them, and what other programs make of the result.
#pragma once

#include <gtest/gtest.h>

#include <filesystem>
#include <string>
#include <vector>

#include "host/api/viewer/Redaction.h"
#include "host/core/Errors.h"
#include "host/core/files/OwnedPath.h"
#include "host/pdf/documents/Documents.h"
#include "tests/fixtures/PdfText.h"
#include "tests/host/text/TextPage.h"

// Pages of 300 by 200 points. They list Helvetica as /F and Courier as /C.
struct Sample {
  std::string content;
  std::string resources = "";
  std::vector<std::string> objects = {};      // numbered from 10; "entries|data" is a stream
  std::string page = "", catalog = "";        // more entries
  std::string secondContent = "";             // with it there is a second page; both inherit the resources then
  std::string secondPage = "", trailer = "";  // more entries

  std::string bytes() const {
    const bool hasTwo = !secondContent.empty();
    const std::string listed = "/Resources << /Font << /F 5 0 R /C 6 0 R /X 10 0 R >> " + resources + " >>";
    PdfText pdf;
    pdf.add("<< /Type /Catalog /Pages 2 0 R " + catalog + " >>");
    pdf.add("<< /Type /Pages /MediaBox [0 0 300 200] " +
            (hasTwo ? "/Count 2 /Kids [3 0 R 7 0 R] " + listed : "/Count 1 /Kids [3 0 R]") + " >>");
    pdf.add("<< /Type /Page /Parent 2 0 R " +
            std::string(page.find("/Contents") == page.npos ? "/Contents 4 0 R " : "") + page + (hasTwo ? "" : listed) +
            " >>");
    pdf.addStream("", content + "\n");
    pdf.add("<< /Type /Font /Subtype /Type1 /BaseFont /Helvetica >>");
    pdf.add("<< /Type /Font /Subtype /Type1 /BaseFont /Courier >>");
    pdf.add("<< /Type /Page /Parent 2 0 R /Contents 8 0 R " + secondPage + " >>");
    pdf.addStream("", secondContent);
    pdf.add("null");
    for (const std::string& object : objects) {
      const size_t bar = object.find('|');
      bar == object.npos ? pdf.add(object) : pdf.addStream(object.substr(0, bar), object.substr(bar + 1));
    }
    return pdf.file(1, "/ID [<0123> <0123>] " + trailer);
  }
};

inline PDRedactionRegion regionAt(double left, double bottom, double right, double top, int page = 0) {
  const HSFixedRect box = boxOf(left, top, right, bottom);
  PDRedactionRegion region;
  region.quad = {{box.left, box.top}, {box.right, box.top}, {box.left, box.bottom}, {box.right, box.bottom}};
  region.page = page;
  return region;
}

// The samples keep their secrets there.
inline const PDRedactionRegion kUsualRegion = regionAt(100, 90, 200, 120);

// Grey, a pixel for each point.
struct GreyPicture {
  int width = 0, height = 0;
  std::string pixels;

  explicit GreyPicture(const std::string& pgm) {
    int start = 0;
    EXPECT_EQ(std::sscanf(pgm.c_str(), "P5 %d %d 255%n", &width, &height, &start), 2);
    pixels = pgm.substr(size_t(start) + 1);
  }
  int at(int x, int y) const { return uint8_t(pixels.at(size_t((height - 1 - y) * width + x))); }  // from below
};

class SampleTest : public testing::Test {
 protected:
  SampleTest() { std::filesystem::create_directory(folder_); }
  ~SampleTest() override {
    for (const PDDoc document : documents_) PDModel::closeDocument(document);
    std::filesystem::remove_all(folder_);
  }

  std::string newPath() { return folder_ + "/" + std::to_string(++files_) + ".pdf"; }
  std::string write(const std::string& bytes) {
    const std::string path = newPath();
    viewer::writeWholeFile(path, bytes);
    return path;
  }
  PDDoc open(const std::string& path) {
    const viewer::OwnedPath file(viewer::newLocalPath(path));
    return documents_.emplace_back(PDModel::openDocument(file.get(), nullptr, nullptr, true));
  }
  // The usual way, which adds to the old bytes where it may.
  std::string save(PDDoc document, uint32_t flags = 0) {
    const std::string path = newPath();
    const viewer::OwnedPath file(viewer::newLocalPath(path));
    PDSaveParameters parameters{.flags = flags, .newPath = file.get()};
    PDModel::saveDocumentWithParameters(document, &parameters);
    return path;
  }

  // The words of a refusal; empty when there is none.
  std::string apply(PDDoc document, const std::vector<PDRedactionRegion>& regions,
                    const HSProgress* progress = nullptr) {
    const PDRedactions request{
        .regions = regions.data(), .regionCount = int32_t(regions.size()), .progress = progress, .outcome = &outcome_};
    hasChanged_ = false;
    if (viewer::shielded([&] { hasChanged_ = PDModel::applyRedactions(document, &request); })) return "";
    EXPECT_EQ(viewer::lastErrorCode(), kErrorRedactionRefused);
    return viewer::lastErrorMessage();
  }
  std::string redacted(const std::string& path, const std::vector<PDRedactionRegion>& regions = {kUsualRegion}) {
    const PDDoc document = open(path);
    EXPECT_EQ(apply(document, regions), "");
    EXPECT_TRUE(hasChanged_);
    return save(document);
  }

  // All objects in the file, also those that nothing refers to, with their streams decoded. Fails on a warning.
  static std::string bytesOf(const std::string& path) {
    return printedBy(
        "qpdf --qdf --decode-level=all --object-streams=disable --preserve-unreferenced --decrypt "
        "--normalize-content=n --no-original-object-ids --static-id " +
        path + " -");
  }
  static GreyPicture pictureOf(const std::string& path, int page = 1) {
    return GreyPicture(
        printedBy("(mutool draw -q -r 72 -c gray -F pgm -o - " + path + " " + std::to_string(page) + " 2>/dev/null)"));
  }

  const std::string folder_ = viewer::temporaryPlatformPath("");
  PDRedactionOutcome outcome_;
  bool hasChanged_ = false;

 private:
  std::vector<PDDoc> documents_;
  int files_ = 0;
};
