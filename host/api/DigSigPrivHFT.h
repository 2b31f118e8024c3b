// Table "DigSigPrivHFT": annotations as part of a page, and the comparison of two versions. Optional; asked for at each
// use.
#pragma once

#include "host/api/HostTable.h"
#include "host/api/PDModel.h"

inline HFT gDigSigPrivHFT = nullptr;

using DSComparison = struct DSComparisonRec*;

struct DSComparisonParameters {
  uint32_t size = sizeof(DSComparisonParameters);
  PDDoc oldDocument = {}, newDocument = {};  // they stay open as long as the comparison lives
  HSText message = nullptr;                  // shown while it runs; copied
};

// A place in front of a character of a word, which is told by its index in the word finder's list of its page.
struct DSWordToken {
  PDDoc document = {};
  int32_t page = -1, word = -1, character = 0;
};

namespace DigSigPrivHFT {

// Answers what draws the annotations as they look now, in page coordinates: a content stream, an array of them, or the
// null object. It may add to the resources, which are a dictionary of the target.
HOST_OPERATION(gDigSigPrivHFT, 10, flattenAnnotations,
               MoxObj(MoxDoc target, PDPage page, const PDAnnot* annotations, int32_t count, MoxObj resources));

HOST_OPERATION(gDigSigPrivHFT, 1000, newComparison, DSComparison(const DSComparisonParameters* parameters));
// Answers false when the person has pressed Escape.
HOST_OPERATION(gDigSigPrivHFT, 1005, runComparison, bool(DSComparison comparison));
// Answers where a place of the old document has gone, or a place without a document when its word is gone. For the word
// finder, a word that breaks over a line is two words.
HOST_OPERATION(gDigSigPrivHFT, 1010, matchWord, DSWordToken(DSComparison comparison, const DSWordToken* word));
HOST_OPERATION(gDigSigPrivHFT, 1015, destroyComparison, void(DSComparison comparison));

}  // namespace DigSigPrivHFT
