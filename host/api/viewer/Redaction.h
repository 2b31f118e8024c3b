// Removing for good what lies under areas of a document's pages.
#pragma once

#include <vector>

#include "host/api/HavrView.h"
#include "host/api/PDModel.h"
#include "host/api/viewer/Progress.h"

// One area, and what is painted over it afterwards.
struct PDRedactionRegion {
  uint32_t size = sizeof(PDRedactionRegion);
  HSFixedQuad quad;  // in the page's user space; the region is the convex hull of the points, in any order
  int32_t page = -1;
  PDColorValue fillColor;
  double fillOpacity = 1;        // 0: no fill
  HSText overlayText = nullptr;  // fitted into the region; stays the caller's
  MoxObj overlayAppearance;      // a form; anything else is ignored
  HSFixedMatrix overlayMatrix;   // applied after the form's own; its box's lower left corner counts as the origin
};

// Things that went as a whole although a region covered only a part of them, or went with what it covered.
struct PDRedactionLosses {
  int32_t comments = 0, links = 0, fields = 0;  // replies count too; of a field all widgets and the value are gone
  int32_t files = 0;                            // attached to tagged content: its source, or another form of it
  int32_t letters = 0;                          // of the text beside a region, which reached into it
  bool operator==(const PDRedactionLosses&) const = default;
};

// Facts that a person has to be told although the removal succeeded.
struct PDRedactionOutcome {
  std::vector<int32_t> emptyRegions;           // places in the list of regions: nothing lay under these
  std::vector<int32_t> pagesShowingOriginals;  // from 0, ascending: they draw a picture or form that was cut elsewhere
  PDRedactionLosses losses = {};
  // Pages, from 0 and ascending, on which marks lay on text that a program has read in a scan. They may have missed
  // some of the picture.
  std::vector<int32_t> recognisedPages = {};
};

struct PDRedactions {
  uint32_t size = sizeof(PDRedactions);
  const PDRedactionRegion* regions = nullptr;
  int32_t regionCount = 0;
  const HSProgress* progress = nullptr;   // may be null
  HSText progressText = nullptr;          // may be null
  PDRedactionOutcome* outcome = nullptr;  // filled in by the host; may be null
};

// This is raised when it is not certain that everything would go. The error's message names the page and the reason in
// a whole sentence.
inline constexpr int32_t kErrorRedactionRefused = 0x40030070;

namespace PDModel {

// Changes the document wholly or not at all. True: it changed; it has kDocRedacted and kDocNeedsFullSave then, and so
// have the documents in which it is embedded. False: cancelled, or no region has an area. Raises
// kErrorRedactionRefused. Annotations that meet a region go, with the usual notifications; redaction marks, their
// pop-ups and their replies are left to the caller.
HOST_OPERATION(gPDModelHFT, 1315, applyRedactions, bool(PDDoc document, const PDRedactions* redactions));

// Answers the annotations and fields that applyRedactions would remove as a whole; none when it was cancelled.
// Changes nothing.
HOST_OPERATION(gPDModelHFT, 1318, findRedactionLosses,
               PDRedactionLosses(PDDoc document, const PDRedactions* redactions));

// This is for a form that was made of a page: it takes out of it what its /BBox hides, which would live on unseen.
// Where that cannot be done the form stays as it is. Then it raises kErrorRedactionRefused, unless the form shows all
// of the paper: what some programs leave beyond it is no reason to go without the page.
HOST_OPERATION(gPDModelHFT, 1316, cropForm, void(MoxObj form, const HSFixedRect* paper));

}  // namespace PDModel

namespace HavrView {

// Call this last, when the marks are deleted. After a removal it empties undo and redo, and drops the selection, find
// results and all pictures of pages.
HOST_OPERATION(gHavrViewHFT, 1401, updateDocumentView, void(HVDoc document));
// After this the next save asks for a new name.
HOST_OPERATION(gHavrViewHFT, 1411, recordAppliedRedactions, void(HVDoc document, const PDRedactions* redactions));

}  // namespace HavrView
