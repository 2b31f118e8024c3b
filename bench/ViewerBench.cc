// Measures what a person waits for: files of many pages and of many comments.
#include <cairo.h>

#include <memory>
#include <string>

#include "bench/Bench.h"
#include "bench/ReviewedFile.h"
#include "host/api/HavrSupport.h"
#include "host/api/PDModel.h"
#include "host/core/files/Files.h"
#include "host/pdf/documents/Documents.h"
#include "host/view/page/PageFiles.h"
#include "host/view/render/PageRenderer.h"
#include "samples/Places.h"

namespace {

// Owns an open document and closes it in the end. A copy would close it a second time, so copying
// is ruled out and the works share one through a pointer.
class OpenFile {
 public:
  explicit OpenFile(const std::string& name) {
    const HSPath path = viewer::newLocalPath(name);
    document_ = PDModel::openDocument(path, viewer::localFileSystem(), nullptr, true);
    // The path is needed only for opening, and goes back to the file system that it was made for.
    viewer::releasePath(viewer::localFileSystem(), path);
  }
  ~OpenFile() { PDModel::closeDocument(document_); }
  OpenFile(const OpenFile&) = delete;
  OpenFile& operator=(const OpenFile&) = delete;

  operator PDDoc() const { return document_; }

  // Pages count from 0: page 500 is number 499.
  void drawPage(int32_t number) const {
    viewer::PictureRequest request;
    request.contents = viewer::contentsFile(document_, number);
    request.annotations = viewer::annotationsFile(document_, number);
    request.region = {0, 0, 595, 842};
    bench::keep(viewer::drawPicture(request));
  }
  void moveComment(int32_t page) {
    // The page is held while its annotation is in use and released after that. It must have at
    // least one annotation, as the first is the one moved.
    const PDPage held = PDModel::acquirePage(document_, page);
    HSFixedRect rect{.left = 0x100000, .top = 0x400000, .right = 0x400000, .bottom = 0x100000};
    // Adds 0x10000 in every other run: left is 0x110000, then 0x100000, and so on. Each move thus
    // differs from the one before and is a real change.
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

const std::string& fileOf50000Comments() {
  // Written at the first call and kept for the life of the process. As each measurement has its
  // own process, each that needs the file writes one.
  static const std::string name = [] {
    const std::string path = viewer::temporaryPlatformPath("pdf");
    viewer::writeWholeFile(path, bench::fileOfReview(50'000));
    return path;
  }();
  return name;
}

const bench::Measurement opening720("720 pages: open, draw page 500",
                                    [] { return [] { OpenFile(fileOf720Pages()).drawPage(499); }; });

const bench::Measurement opening50000("50,000 comments: open, draw page 300", [] {
  // Called for its effect: the file is written now, so that the first timed run does not pay for
  // it.
  fileOf50000Comments();
  return [] { OpenFile(fileOf50000Comments()).drawPage(299); };
});

const bench::Measurement changing("50,000 comments: change one, draw its page", [] {
  // The document is opened during preparation and stays open through all runs, so opening is not
  // timed.
  return [file = std::make_shared<OpenFile>(fileOf50000Comments())] {
    file->moveComment(299);
    file->drawPage(299);
  };
});

const bench::Measurement saving("50,000 comments: change one, save", [] {
  return [file = std::make_shared<OpenFile>(fileOf50000Comments())] {
    // Gives save() something to write in each run. The changes of earlier runs stay in the
    // document.
    file->moveComment(299);
    file->save();
  };
});

const bench::Measurement savingAnew("50,000 comments: save the whole file anew", [] {
  // Nothing is changed before; the flag is what asks for the whole file.
  return [file = std::make_shared<OpenFile>(fileOf50000Comments())] { file->save(kSaveFull); };
});

}  // namespace
