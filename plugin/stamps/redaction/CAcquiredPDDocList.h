// A shown document and, if it is a package, the PDF documents inside it, held open for as long as the list lives.
//
// Packages inside the package are entered too. Every document comes after the one that embeds it.
#pragma once

#include <functional>
#include <optional>
#include <string>
#include <vector>

#include "host/api/PDModel.h"

class CAcquiredPDDocList {
 public:
  struct Entry {
    PDDoc document;
    std::string name;             // "Letters.pdf/Offer.pdf"; empty for the shown one
    std::optional<size_t> outer;  // the entry that embeds it
  };
  using Filter = std::function<bool(PDDoc document)>;  // sees each document that comes; false: no more are wanted

  CAcquiredPDDocList() = default;
  ~CAcquiredPDDocList();
  CAcquiredPDDocList(const CAcquiredPDDocList&) = delete;
  CAcquiredPDDocList& operator=(const CAcquiredPDDocList&) = delete;

  // False when the filter has ended it. May ask for passwords.
  bool mPushHVDoc(HVDoc document, const Filter& filter = {});

  const std::vector<Entry>& entries() const { return entries_; }
  const std::vector<std::string>& skipped() const { return skipped_; }  // what may be a PDF, and could not be opened

 private:
  bool mPushNameTree(size_t outer, const Filter& filter);
  bool mPushEmbedded(const Entry& entry, const Filter& filter);  // takes the reference over
  bool mayEnter(size_t entry) const;

  std::vector<Entry> entries_;
  std::vector<std::string> skipped_;
};
