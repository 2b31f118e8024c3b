// The comments on the first page that hold each reviewer's state of the whole document, and taking comments over.
#pragma once

#include <map>
#include <vector>

#include "plugin/core/text/CEStr.h"

class CPDAnnot;

using StateAnnotsByAuthor = std::map<CEStr, CPDAnnot*, CEStrLessNumbersFirst>;

int32_t CountStateAnnots(HVDoc document, HSAtom model);
// No text as author means all authors. If an author has several such comments, the last one counts.
StateAnnotsByAuthor DocumentGetStateAnnots(HVDoc document, const CEStr& author, HSAtom model);
CPDAnnot* DocumentGetStateAnnot(HVDoc document, const CEStr& author, HSAtom model);  // null for none
StateAnnotsByAuthor ApprovalGetStateAnnots(HVDoc document, const CEStr& author);
CPDAnnot* ApprovalGetStateAnnot(HVDoc document, const CEStr& author);

// The user becomes the author; the former one stands in brackets before the subject.
void AssumeAuthorshipSingle(CPDAnnot* annot);
void AssumeAuthorship(const std::vector<CPDAnnot*>& annots);
bool IsTakenOverFrom(const CPDAnnot& annot, const CEStr& author);
