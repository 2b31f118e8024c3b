// The feed of the documents that the user has taken offline.
#pragma once

#include "plugin/tracker/sources/CTrackerSource.h"

class COfflineSource : public CTrackerSource {
 public:
  using CTrackerSource::CTrackerSource;

 private:
  CAgg getSourceContent() override;
};
