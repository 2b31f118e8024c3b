// Stands round what the person has asked a script for by a click: it has the whole time of a script for itself.
#pragma once

#include "host/api/viewer/ScriptLimits.h"
#include "plugin/core/HostExceptions.h"

class ScriptClick {
 public:
  ScriptClick() { QSHFT::beginClick(); }
  ~ScriptClick() {
    guarded([] { QSHFT::endClick(); });
  }
  ScriptClick(const ScriptClick&) = delete;
  ScriptClick& operator=(const ScriptClick&) = delete;
};
