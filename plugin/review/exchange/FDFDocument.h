// A file of comments (FDF) in memory: which document it is for, the scripts that it brings along, and its ways out.
#pragma once

#include <string_view>
#include <utility>

#include "plugin/core/files/CHSPathName.h"

// Closes the document at the end of its scope.
class FDFDocument {
 public:
  explicit FDFDocument(MoxDoc document = {}) : document_(document) {}
  FDFDocument(FDFDocument&& other) noexcept : document_(other.release()) {}
  FDFDocument& operator=(FDFDocument other) noexcept {
    std::swap(document_, other.document_);
    return *this;
  }
  ~FDFDocument();

  operator MoxDoc() const { return document_; }
  explicit operator bool() const { return bool(document_); }
  MoxDoc release() { return std::exchange(document_, {}); }

 private:
  MoxDoc document_;
};

FDFDocument FDFCreate();
FDFDocument FDFOpen(const CHSPathName& path);  // raises, also for a file that is still being written
// Opens what is left of a file that was cut off, with all comments that are whole in it.
FDFDocument FDFOpenDamaged(std::string_view bytes);
MoxObj FDFDictionary(MoxDoc fdf);  // what holds everything; made when it is missing

// The identifiers of the document that the comments are for. An empty one leaves the one that is there.
void FDFSetIDs(MoxDoc fdf, std::string_view permanent, std::string_view instance);
void FDFSetFile(MoxDoc fdf, const CHSText& file);

// A key can have several scripts; the last one is removed.
void FDFAddJavaScript(MoxDoc fdf, HSAtom key, const CHSText& script);
void FDFRemoveJavaScript(MoxDoc fdf, HSAtom key);

// An empty path stands for a new temporary file. Answers the path. A failure raises, and leaves a local file as it
// was.
CHSPathName FDFSaveToFile(MoxDoc fdf, CHSPathName path = {});

struct FDFMessage {  // each text may be missing
  CHSText attachmentName = nullptr;
  CHSText to = nullptr, cc = nullptr, bcc = nullptr, subject = nullptr, message = nullptr;
  bool showsWindow = true;
};
void FDFMailTo(MoxDoc fdf, const FDFMessage& message);  // raises
