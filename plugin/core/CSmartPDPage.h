// Keeps a page of a document for as long as it lives.
//
//   const CSmartPDPage page(document, 3);
//   PDModel::pageCropBox(page, &box);
#pragma once

#include <cstdint>
#include <utility>

#include "host/api/PDModel.h"
#include "plugin/core/HostExceptions.h"

class CSmartPDPage {
 public:
  CSmartPDPage() = default;                                    // keeps no page
  explicit CSmartPDPage(PDPage acquired) : page_(acquired) {}  // takes the caller's reference over
  CSmartPDPage(PDDoc document, int32_t number) : page_(PDModel::acquirePage(document, number)) {}
  CSmartPDPage(CSmartPDPage&& other) noexcept : page_(std::exchange(other.page_, {})) {}
  CSmartPDPage& operator=(CSmartPDPage other) noexcept {
    std::swap(page_, other.page_);
    return *this;
  }
  ~CSmartPDPage() {
    if (page_) guarded([this] { PDModel::releasePage(page_); });
  }

  operator PDPage() const { return page_; }

 private:
  PDPage page_;
};
