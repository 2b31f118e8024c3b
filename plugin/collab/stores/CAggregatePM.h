// One progress bar of a document for work in several steps, each of which reports to a monitor of its own:
//
//   CAggregatePM progress(document, files.size());
//   for (file : files) import(file, &CAggregatePM::sm_progressMonitor, &progress);
//
// Each report raises kErrorDocumentGone once the document has closed.
#pragma once

#include <cstdint>

#include "host/api/ProgressMonitor.h"
#include "resources/StrIDS.h"

enum StrIDS : int32_t;

class CAggregatePM {
 public:
  static constexpr int32_t kErrorDocumentGone = 0x300A0014;
  static const HSProgressMonitor sm_progressMonitor;  // its client data is the aggregate

  CAggregatePM(PDDoc document, int32_t steps);
  ~CAggregatePM();
  CAggregatePM(const CAggregatePM&) = delete;
  CAggregatePM& operator=(const CAggregatePM&) = delete;

  void setText(StrIDS text);
  void requireDocument() const;

 private:
  static constexpr int32_t sm_defaultSize = 100;  // the units of one step

  bool isAlive() const;
  template <class Procedure, class... Arguments>
  int32_t report(Procedure HSProgressMonitor::*procedure, Arguments... arguments) const;  // -1 without an answer

  const PDDoc document_;
  const int32_t steps_;
  const HSProgressMonitor* monitor_ = nullptr;  // none without a window
  void* monitorData_ = nullptr;
  int32_t finished_ = 0;
  double scale_ = 0;  // of the present step
};
