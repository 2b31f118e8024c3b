// Makes the copy of one comment in the new version of its document, at the place where it belongs there.
//
// Copies are undoable. Both functions raise when the new document takes none.
#pragma once

#include <vector>

#include "plugin/review/migration/CDocComparison.h"

class CPDAnnot;

namespace Migration {

struct Placed {
  std::vector<CPDAnnot*> copies;  // at least one: a mark whose words now lie on several pages has a copy on each
  bool isSure = true;
};
// A comment whose text is gone lies where that stood, and a mark of text is a note then.
Placed migrateAnnot(const CDocComparison& comparison, const CPDAnnot& annot);

// Copies a reply or a member of a group onto the page of its parent's copy.
CPDAnnot* migrateReply(const CDocComparison& comparison, const CPDAnnot& reply, const CPDAnnot& parent,
                       const CPDAnnot& copyOfParent);

}  // namespace Migration
