// Work on a document that shall not show: at the end of the scope its flags are as they were.
//
//   CKeepPDDocFlags keepFlags(object);  // asking for an appearance does not make the document modified
#pragma once

#include <cstdint>

#include "host/api/HostTypes.h"
#include "host/api/viewer/QuietChanges.h"

class CKeepPDDocFlags {
 public:
  explicit CKeepPDDocFlags(PDDoc document, uint32_t mask = kDocNeedsSave);
  explicit CKeepPDDocFlags(MoxDoc document, uint32_t mask = kDocNeedsSave);
  explicit CKeepPDDocFlags(MoxObj object, uint32_t mask = kDocNeedsSave);
  ~CKeepPDDocFlags();
  CKeepPDDocFlags(const CKeepPDDocFlags&) = delete;
  CKeepPDDocFlags& operator=(const CKeepPDDocFlags&) = delete;

 private:
  PDDoc document_;
  uint32_t mask_, saved_ = 0;  // all but kDocNeedsSave, behind which there is more than a bit
  bool isQuiet_;
  PDChangesSoFar changes_{};
};
