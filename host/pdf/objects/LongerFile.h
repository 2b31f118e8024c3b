// A file, and text that qpdf reads as if the file went on with it.
#pragma once

#include <algorithm>
#include <cstring>
#include <memory>
#include <qpdf/InputSource.hh>
#include <stdexcept>
#include <string>
#include <string_view>
#include <utility>

namespace viewer {

// Joins two pieces of bytes that lie in different places into one input, without copying them
// together. The position counts through both: below file_.size() it is in the file, from there on
// in the added text, and restOfPiece() answers what is left of the piece it is in. So read() and
// skip() go round once for each piece, until they are done or nothing is left.
class LongerFile : public InputSource {
 public:
  LongerFile(std::shared_ptr<const std::string> bytes, std::string_view file, std::shared_ptr<const std::string> more)
      : bytes_(std::move(bytes)), file_(file), more_(std::move(more)) {}

  std::string const& getName() const override { return name_; }
  qpdf_offset_t tell() override { return qpdf_offset_t(at_); }
  void rewind() override { at_ = 0; }
  void seek(qpdf_offset_t offset, int whence) override {
    // With 100 bytes of file and 20 more, -10 from SEEK_END leads to 110. A place behind the end
    // is allowed here; read() brings it back to the end.
    const qpdf_offset_t from = whence == SEEK_SET ? 0 : qpdf_offset_t(whence == SEEK_CUR ? at_ : size());
    if (offset < -from) throw std::runtime_error("seek before the beginning of the file");
    at_ = size_t(from + offset);
  }
  size_t read(char* buffer, size_t length) override {
    at_ = std::min(at_, size());
    last_offset = qpdf_offset_t(at_);
    size_t done = 0;
    for (std::string_view rest = restOfPiece(); done < length && !rest.empty(); rest = restOfPiece()) {
      const size_t now = std::min(length - done, rest.size());
      std::memcpy(buffer + done, rest.data(), now);
      at_ += now;
      done += now;
    }
    return done;
  }
  void unreadCh(char) override { at_ -= at_ > 0; }
  // Answers where the line ends and stops behind the whole run of line ends: in "ab\r\n\ncd", from
  // 0, it answers 2 and stands at 5.
  qpdf_offset_t findAndSkipNextEOL() override {
    const auto isEnd = [](char c) { return c == '\r' || c == '\n'; };
    skip([&](char c) { return !isEnd(c); });
    const size_t end = at_;
    skip(isEnd);
    return qpdf_offset_t(end);
  }

 private:
  size_t size() const { return file_.size() + more_->size(); }
  std::string_view restOfPiece() const {
    if (at_ < file_.size()) return file_.substr(at_);
    // After a seek behind the end, substr() would throw without this limit.
    return std::string_view(*more_).substr(std::min(at_ - file_.size(), more_->size()));
  }
  template <class Test>
  void skip(Test test) {
    for (std::string_view rest = restOfPiece(); !rest.empty(); rest = restOfPiece()) {
      const size_t length = size_t(std::ranges::find_if_not(rest, test) - rest.begin());
      at_ += length;
      if (length < rest.size()) return;
    }
  }

  const std::string name_ = "document";
  // Keeps alive the bytes that file_ points into.
  const std::shared_ptr<const std::string> bytes_;
  const std::string_view file_;  // some of them
  const std::shared_ptr<const std::string> more_;
  size_t at_ = 0;
};

}  // namespace viewer
