// The names of comments (/NM), by which replies, reviews and undo find them again. A name is unique on its page,
// unless the file came otherwise: then the first comment in the page's list answers to it.
#pragma once

#include <cstdint>

#include "host/api/HostTypes.h"
#include "plugin/core/text/CEStr.h"

class CPDAnnotMgr {
 public:
  // Null when there is no such page or comment. Never raises.
  static PDAnnot fromName(PDDoc document, int32_t page, const CEStr& name);
  static bool nameExists(PDDoc document, int32_t page, const CEStr& name) {
    return bool(fromName(document, page, name));
  }

  static CEStr getName(PDAnnot annot);  // no text when it has none
  // False, and the comment keeps its name, when another on the page has this one.
  static bool setName(int32_t page, PDAnnot annot, const CEStr& name);
  static void setUniqueName(int32_t page, PDAnnot annot, const CEStr& prefix);  // a new one
};
