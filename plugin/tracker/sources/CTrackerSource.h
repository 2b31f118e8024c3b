// A feed that the plug-in makes itself and publishes in a container of the Review Tracker. It registers as any other
// plug-in's would, and has to live until the tracker's last window is closed.
#pragma once

#include <string>

#include "host/api/SOAPTracker.h"
#include "plugin/core/values/CAgg.h"
#include "resources/StrIDS.h"
#include "synchronizer/shared/ResourceState.h"

class CTrackerSource {
 public:
  struct Names {  // the addresses are not copied
    const char *containerURN, *sourceURN;
    StrIDS title, description;
    const char* iconURL;
  };

  explicit CTrackerSource(const Names& names) : names_(names) {}
  virtual ~CTrackerSource() = default;
  CTrackerSource(const CTrackerSource&) = delete;

  void registerSource();       // an open tracker asks for the content at once
  void updateSourceContent();  // nothing before a tracker has taken the source

  static std::string GetFixedURL(std::string url);  // a "file://" one with "/" for each "\"

 protected:
  virtual CAgg getSourceContent() = 0;  // a channel record

  const char* sourceURN() const { return names_.sourceURN; }
  // A channel record with title, description and icon, without read marks. The driver is named below the tracker's
  // root.
  CAgg newChannel(const char* driver, CAgg::Vector items, bool isHiddenIfEmpty) const;

 private:
  static void HandleEvent(RSSourceNotification notification, void* source);

  const Names names_;
  ResourceID sourceRoot_ = kNoResource;
};
