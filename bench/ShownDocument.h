// A document on screen with the plug-in at work on it, and the files that several measurements begin with.
#pragma once

#include <functional>
#include <string>

#include "host/api/HostTypes.h"

namespace bench {

std::string fileWithPages(int count);  // empty ones

// One page with many annotations. `entries` gives what each has besides its type: "/Subtype /Text /IRT " + reference(7)
std::string fileWithComments(int count, const std::function<std::string(int number)>& entries);
std::string reference(int comment);

class ShownDocument {
 public:
  explicit ShownDocument(const std::string& file);
  ~ShownDocument();
  ShownDocument(const ShownDocument&) = delete;
  ShownDocument& operator=(const ShownDocument&) = delete;

  operator PDDoc() const { return document_; }
  HVDoc shown() const { return shown_; }

 private:
  HVDoc shown_;
  PDDoc document_;
};

}  // namespace bench
