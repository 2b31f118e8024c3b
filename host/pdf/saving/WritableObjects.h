// While an object of this class lives, the objects stand in the document as they are to be written: names with a # as
// the writer of the library wants them, and without links to what is left out.
#pragma once

#include <functional>
#include <optional>
#include <qpdf/QPDF.hh>
#include <string>
#include <vector>

#include "host/pdf/saving/SaveProgress.h"

namespace viewer {

std::vector<QPDFObjectHandle> allObjectsOf(QPDF& pdf);

class WritableObjects {
 public:
  enum class Names { kForLibrary, kAsTheyAre };
  using Test = std::function<bool(const std::string& key, const QPDFObjectHandle&)>;  // no key in an array
  explicit WritableObjects(QPDF& pdf, Names names = Names::kForLibrary, Test isLeftOut = nullptr,
                           SaveProgress* progress = nullptr);
  ~WritableObjects();
  WritableObjects(const WritableObjects&) = delete;
  WritableObjects& operator=(const WritableObjects&) = delete;

  const std::vector<QPDFObjectHandle>& unlinked() const { return unlinked_; }

 private:
  WritableObjects() = default;
  bool isUnwritable(const std::string& name) const;
  bool isLeftOut(const std::string& key, const QPDFObjectHandle& value) const;
  void change(QPDFObjectHandle object);
  void changeItem(QPDFObjectHandle& array, int index, const QPDFObjectHandle& item);
  void changeEntry(QPDFObjectHandle& dictionary, const std::string& key, const QPDFObjectHandle& value);
  void removeEntry(QPDFObjectHandle& dictionary, const std::string& key);
  std::optional<QPDFObjectHandle> writable(QPDFObjectHandle object);
  void namesDiffer(bool differ);

  Names names_ = Names::kForLibrary;
  Test isLeftOut_;
  SaveProgress* progress_ = nullptr;
  QPDFObjectHandle current_;
  std::vector<QPDFObjectHandle> unlinked_;
  std::vector<std::function<void()>> changes_;
};

}  // namespace viewer
