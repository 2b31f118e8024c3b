// A PDF object that outlives its document.
//
// A MoxObj handle dies when its document is closed. A shadow goes on designating the same
// object: just before that happens, the object is copied into a temporary document of ours, with all
// that it refers to, and every shadow of it follows. CAgg holds one (kCMoxObjShadow) wherever a value
// must not depend on an open document.
#pragma once

#include <memory>

#include "host/api/HostTypes.h"

class CMoxObjShadowData;

class CMoxObjShadow {
 public:
  CMoxObjShadow() = default;  // a shadow of nothing: its object is the null object
  CMoxObjShadow(MoxObj object);

  MoxObj getMoxObj() const;

  // The temporary document, for code that builds objects of its own there. Lives until each acquire
  // has had its release, and then until the next idle time.
  static MoxDoc acquireTempMoxDoc();
  static void releaseTempMoxDoc();

 private:
  std::shared_ptr<CMoxObjShadowData> data_;  // one for all shadows of an object
};
