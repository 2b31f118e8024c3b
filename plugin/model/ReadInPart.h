// Comments of which the host has read only the beginning of the text: see host/api/viewer/LongComments.h.
#pragma once

#include "host/api/viewer/LongComments.h"
#include "plugin/core/values/CAgg.h"

// Given the runs of the text, its "richContents". Whoever wrote them back would lose the rest.
inline bool isReadInPart(const CAgg& runs) {
  const CAgg::Vector* const all = runs.getIf<CAgg::kVector>();
  return all && !all->empty() && all->back().has("goesOn");
}
