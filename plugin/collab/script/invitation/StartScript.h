// The script of an invitation. In the viewer of whoever opens it, it makes the same comment store and registers the
// review.
#pragma once

#include <cstdint>
#include <string>

#include "plugin/core/text/CHSText.h"

// The text as a literal of a script, in ASCII.
std::string toSourceString(const CHSText& text);

struct StartScript {
  CHSText storeType, storeSettings, storeFolder = {};
  CHSText initiator = {}, to = {}, cc = {};
  int64_t sentAt = 0;            // milliseconds since 1970
  CHSText checkExpression = {};  // true in viewers that can take part; empty when all can

  CHSText source() const;
};
