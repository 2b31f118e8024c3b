// Work that keeps the viewer busy for a while: a person sees how far it is, and can stop it with Escape.
//
//   LongWork work(document, "Printing", pages);
//   for (int page = 0; page < pages && work.goesOn(page); ++page) ...
#pragma once

#include <string>

#include "host/api/viewer/Progress.h"

namespace viewer {

class LongWork {
 public:
  LongWork(HVDoc document, const std::string& text, int32_t steps);
  ~LongWork();
  LongWork(const LongWork&) = delete;
  LongWork& operator=(const LongWork&) = delete;

  // That many steps are done. False from the moment when the person has asked to stop.
  bool goesOn(int32_t done);

 private:
  void* data_ = nullptr;
  const HSProgressMonitor* const monitor_;
  bool isStopped_ = false;
};

}  // namespace viewer
