// Splits a multipart/related body into its parts, while it comes in. Their bytes wait in one temporary file, which
// lasts as long as the reader or any stream of a part.
#pragma once

#include <map>
#include <memory>
#include <string>
#include <string_view>

#include "plugin/core/files/CScratchFile.h"
#include "plugin/xml/soap/CPartResolver.h"

class CMultipartReader : public CPartResolver {
 public:
  static bool isMultipart(std::string_view contentType);

  // Raises -1 when the type names no boundary.
  explicit CMultipartReader(std::string_view contentType);

  // The next piece of the body. Raises for a header without end, and when the disk is full.
  void process(std::string_view bytes);
  bool isComplete() const { return state_ == State::kEnd; }  // the closing delimiter came

  // The name of the root part: what the type says, else that of the first.
  CEStr getStart() const;
  bool hasPart(const CEStr& name) const override { return parts_.contains(name.utf8()); }
  HSStream getPart(const CEStr& name) override;
  std::vector<CEStr> getPartNames() const override { return names_; }

 private:
  enum class State { kPreamble, kHeader, kBody, kEnd };
  struct Range {
    int64_t begin = 0, end = 0;
  };

  bool readHeader(std::string_view& rest);
  bool readToDelimiter(std::string_view& rest);
  void keep(std::string_view& rest, size_t count);

  std::string delimiter_, start_;
  State state_ = State::kPreamble;
  std::string pending_ = "\n";  // not understood yet. Header and body begin with the line end before them
  std::string name_;            // of the part that is being read
  Range range_;
  std::shared_ptr<CScratchFile> file_;
  std::map<std::string, Range> parts_;
  std::vector<CEStr> names_;
};
