// What a person has to be told after redactions were applied, gathered document by document.
#pragma once

#include <set>
#include <string>
#include <vector>

#include "host/api/viewer/Redaction.h"

class RedactionReport {
 public:
  // The name is that of a file in a package, else empty. Pages count from 0.
  void addEmptyMarks(const std::string& name, const std::set<int32_t>& pages);
  void addPagesShowingOriginals(const std::string& name, const std::set<int32_t>& pages);
  void addRecognisedPages(const std::string& name, const std::set<int32_t>& pages);
  void addLosses(const std::string& name, const PDRedactionLosses& losses);
  void addFailure(const std::string& name, const std::string& reason);  // stands first
  void addCancel();
  void addSkipped(const std::vector<std::string>& names);
  void addDone(const std::vector<std::string>& names);
  void addNotReached(const std::vector<std::string>& names);

  bool isEmpty() const { return paragraphs_.empty(); }
  std::string text() const;

 private:
  std::vector<std::string> paragraphs_;
};
