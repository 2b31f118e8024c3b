// Work on a page other than the one shown: conversions and drawing are for it until the end of the scope.
//
//   const CHVPageViewPageSwitch onItsPage(pageView, PDModel::annotationPageNumber(annotation));
#pragma once

#include <cstdint>

#include "host/api/HostTypes.h"

class CHVPageViewPageSwitch {
 public:
  // Raises for a null page view, for one without pages, and for a negative page.
  CHVPageViewPageSwitch(HVPageView pageView, int32_t page);
  ~CHVPageViewPageSwitch();
  CHVPageViewPageSwitch(const CHVPageViewPageSwitch&) = delete;
  CHVPageViewPageSwitch& operator=(const CHVPageViewPageSwitch&) = delete;

 private:
  HVPageView pageView_;
  int32_t saved_ = -1;
};
