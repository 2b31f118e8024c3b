// The one test by which menu items and buttons find out whether they are enabled, or visible. Each
// registers it with the conditions that it needs:
//
//   HavrView::setButtonEnabled(button, &HFHVGenericBoolProc, HFHVConditions(kMayComment | kNotInBrowser));
#pragma once

#include <cstdint>

#include "host/api/HostTypes.h"

enum HFHVCondition : uint32_t {
  kAlways = 0x1,
  kNever = 0x2,
  kOrNoDocument = 0x10000,  // without a document the rest does not matter

  // About the active document. All of these fail without one.
  kHasDocument = 0x4,
  kMayComment = 0x8,  // by its permissions and the rules of its review; and it has pages
  kHasSelectedText = 0x80,
  kIsCertified = 0x100,
  kNotCertified = 0x200,
  kInBrowser = 0x400,
  kNotInBrowser = 0x800,
  kInReview = 0x1000,
  kInEMailReview = 0x2000,
  kMaySummarize = 0x4000,
  kInBrowserOnlyForReview = 0x8000,  // or where commenting is shown without one
  kNotInReview = 0x20000,
  kNotInEMailReview = 0x40000,
  kMayModify = 0x80000,
};

inline void* HFHVConditions(uint32_t conditions) { return reinterpret_cast<void*>(uintptr_t{conditions}); }

// Whether all of these conditions hold; true when there is none.
bool HFHVGenericBoolProc(void* conditions);
