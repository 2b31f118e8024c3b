// A file of comments (FDF), as somebody else has written it.
#pragma once

#include <qpdf/QPDFObjectHandle.hh>
#include <string>

#include "host/api/HostTypes.h"

namespace viewer {

class CommentFile {
 public:
  static bool isOne(const std::string& path);  // by its name or its first bytes

  explicit CommentFile(const std::string& path);  // raises, with words for the person
  ~CommentFile();
  CommentFile(const CommentFile&) = delete;
  CommentFile& operator=(const CommentFile&) = delete;

  MoxDoc objects() const { return objects_; }
  // These tell of the document that the comments were made on; the texts are empty when the file does not say.
  std::string documentName() const;  // a path or an address
  std::string documentIdentifier() const;
  bool bringsDocument() const;                       // it holds a copy of the whole document
  int countCommentsBeyond(int32_t pageCount) const;  // reads them all, which is long work
  QPDFObjectHandle scripts() const;                  // for when the comments have come in

 private:
  QPDFObjectHandle entry(const char* key) const;

  MoxDoc objects_;
};

}  // namespace viewer
