// Measures what a person waits for: files of many pages and of many comments.
#include <cairo.h>

#include <memory>
#include <string>

#include "bench/Bench.h"
#include "host/api/HavrSupport.h"
#include "host/api/PDModel.h"
#include "host/core/files/Files.h"
#include "host/pdf/documents/Documents.h"
#include "host/view/render/PageFiles.h"
#include "host/view/render/PageRenderer.h"
#include "samples/Places.h"
#include "tests/fixtures/PdfText.h"

namespace {

class OpenFile {
 public:
  explicit OpenFile(const std::string& name) {
    const HSPath path = viewer::newLocalPath(name);
    document_ = PDModel::openDocument(path, viewer::localFileSystem(), nullptr, true);
    viewer::releasePath(viewer::localFileSystem(), path);
  }
  ~OpenFile() { PDModel::closeDocument(document_); }
  OpenFile(const OpenFile&) = delete;
  OpenFile& operator=(const OpenFile&) = delete;

  operator PDDoc() const { return document_; }

  void drawPage(int32_t number) const {
    viewer::PictureRequest request;
    request.contents = viewer::contentsFile(document_, number);
    request.annotations = viewer::annotationsFile(document_, number);
    request.region = {0, 0, 595, 842};
    bench::keep(viewer::drawPicture(request));
  }
  void moveComment(int32_t page) {
    const PDPage held = PDModel::acquirePage(document_, page);
    HSFixedRect rect{.left = 0x100000, .top = 0x400000, .right = 0x400000, .bottom = 0x100000};
    rect.left += ++moves_ % 2 << 16;
    PDModel::setAnnotationRect(PDModel::annotationAt(held, 0), &rect);
    PDModel::releasePage(held);
  }
  void save(uint32_t flags = 0) const {
    PDSaveParameters parameters;
    parameters.flags = flags;
    PDModel::saveDocumentWithParameters(document_, &parameters);
  }

 private:
  PDDoc document_;
  int moves_ = 0;
};

const std::string& fileOf720Pages() {
  static const std::string name = MARQEL_SAMPLES "/long.pdf";
  return name;
}

// 50,000 squares on 500 pages.
const std::string& fileOf50000Comments() {
  static const std::string name = [] {
    constexpr int kPages = 500, kOnEach = 100;
    PdfText text;
    text.add("<< /Type /Catalog /Pages 2 0 R >>");
    std::string kids;
    for (int page = 0; page < kPages; ++page) kids += std::to_string(4 + page * (kOnEach + 1)) + " 0 R ";
    text.add("<< /Type /Pages /MediaBox [0 0 595 842] /Count " + std::to_string(kPages) + " /Kids [" + kids + "] >>");
    text.addStream("/Type /XObject /Subtype /Form /BBox [0 0 10 10]", "1 0 0 RG 1 1 8 8 re S");
    for (int page = 0; page < kPages; ++page) {
      std::string list;
      const int first = 5 + page * (kOnEach + 1);
      for (int i = 0; i < kOnEach; ++i) list += std::to_string(first + i) + " 0 R ";
      text.add("<< /Type /Page /Parent 2 0 R /Annots [" + list + "] >>");
      for (int i = 0; i < kOnEach; ++i) {
        const int x = 20 + i % 10 * 50, y = 20 + i / 10 * 70;
        text.add("<< /Type /Annot /Subtype /Square /NM (" + std::to_string(first + i) + ") /Rect [" +
                 std::to_string(x) + " " + std::to_string(y) + " " + std::to_string(x + 40) + " " +
                 std::to_string(y + 40) + "] /AP << /N 3 0 R >> /Contents (Comment) >>");
      }
    }
    const std::string path = viewer::temporaryPlatformPath("pdf");
    viewer::writeWholeFile(path, text.file(1));
    return path;
  }();
  return name;
}

const bench::Measurement opening720("720 pages: open, draw page 500",
                                    [] { return [] { OpenFile(fileOf720Pages()).drawPage(499); }; });

const bench::Measurement opening50000("50,000 comments: open, draw page 300", [] {
  fileOf50000Comments();
  return [] { OpenFile(fileOf50000Comments()).drawPage(299); };
});

const bench::Measurement changing("50,000 comments: change one, draw its page", [] {
  return [file = std::make_shared<OpenFile>(fileOf50000Comments())] {
    file->moveComment(299);
    file->drawPage(299);
  };
});

const bench::Measurement saving("50,000 comments: change one, save", [] {
  return [file = std::make_shared<OpenFile>(fileOf50000Comments())] {
    file->moveComment(299);
    file->save();
  };
});

const bench::Measurement savingAnew("50,000 comments: save the whole file anew", [] {
  return [file = std::make_shared<OpenFile>(fileOf50000Comments())] { file->save(kSaveFull); };
});

}  // namespace
