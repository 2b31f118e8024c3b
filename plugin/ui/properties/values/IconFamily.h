// The icons among which a note, an attachment or a sound may choose.
#pragma once

#include <vector>

#include "plugin/appearance/icons/CPDIconMgr.h"
#include "plugin/core/values/CAgg.h"

struct IconFamily {
  explicit IconFamily(HSAtom subtype);

  std::vector<CEStr> names() const;
  // The colour to show them in, for comments with these properties in common.
  static PDColorValue sampleColor(const CAgg& params);

  HSAtom key;  // the property that names the icon
  PDIconKind kind;
};
