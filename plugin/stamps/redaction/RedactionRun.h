// "Apply Redactions", from the question to the closing message.
//
// The viewer removes the content, of one document after the other and of each wholly or not at all. The run decides
// what goes and how it looks afterwards, deletes the marks, and puts changed files back into their package. It speaks
// of success only when every mark has removed something and nothing was passed over.
#pragma once

#include <string>
#include <vector>

#include "plugin/stamps/redaction/CAcquiredPDDocList.h"
#include "plugin/stamps/redaction/CancelProcObj.h"
#include "plugin/stamps/redaction/RedactionReport.h"

class CHVRedact;

class RedactionRun {
 public:
  RedactionRun(CHVRedact& handler, HVDoc document, bool interactive);
  void run();  // once

 private:
  using Entry = CAcquiredPDDocList::Entry;

  void gather();
  bool confirm() const;
  bool obtainConsent(size_t entry);
  void applyAll();
  void applyTo(const Entry& entry);
  int32_t countFields(const Entry& entry);
  bool confirmFields(const Entry& entry);
  bool removeContent(const Entry& entry);
  void putBack(const Entry& entry);
  void noteFailure();
  void finish();
  void offerExamination() const;
  std::vector<std::string> namesOf(size_t first, size_t last) const;

  CHVRedact& handler_;
  const HVDoc document_;
  const bool interactive_;
  CancelProcObj cancel_;

  CAcquiredPDDocList documents_;
  std::vector<size_t> marked_;  // the entries that have marks
  size_t done_ = 0;             // how many of those are redacted
  std::vector<std::string> skipped_;
  std::vector<size_t> consented_;
  bool isChanged_ = false;  // the entry that is under way has lost its content, and the shown document knows of it
  int32_t error_ = 0;
  RedactionReport report_;
};
