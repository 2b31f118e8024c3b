// The feed of the servers that hold the user's shared reviews. One review that fails makes its server red.
#pragma once

#include "plugin/tracker/sources/CTrackerSource.h"

class CReviewServerSource : public CTrackerSource {
 public:
  using CTrackerSource::CTrackerSource;

 private:
  CAgg getSourceContent() override;
};
