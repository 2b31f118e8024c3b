// Remembers a comment without holding on to it: it may be deleted and come back, its document may be saved, changed or
// closed meanwhile. Asked for the comment, it answers null when that is gone.
#pragma once

#include <cstdint>

#include "host/api/HostTypes.h"
#include "plugin/core/text/CEStr.h"

class CPDAnnot;

class CPDAnnotID {
 public:
  CPDAnnotID() = default;                      // names no comment
  explicit CPDAnnotID(const CPDAnnot* annot);  // null: names no comment
  CPDAnnotID(PDDoc document, int32_t page, CEStr name) : document_(document), page_(page), name_(std::move(name)) {}

  PDDoc getPDDoc() const;  // null once it has closed
  int32_t getPage() const { return page_; }
  const CEStr& getName() const { return name_; }

  PDAnnot getPDAnnot() const;
  CPDAnnot* getCPDAnnot() const;

  // All that name no comment, or one of a closed document, are equal.
  friend bool operator==(const CPDAnnotID& a, const CPDAnnotID& b);

 private:
  PDDoc document_;
  int32_t page_ = -1;
  CEStr name_;
  PDAnnot annot_;  // tells comments of one name apart, and finds one whose page has moved
};
