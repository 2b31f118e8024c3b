// Pages as forms: stamps made of a page, pages placed into a report.
#pragma once

#include <optional>

#include "host/api/HostTypes.h"
#include "plugin/core/HostMemory.h"

// A form of the target document that shows the page upright, with its middle at the origin. The null object
// when the page's document forbids it, and after a failure.
MoxObj HFPDFormFromPage(MoxDoc target, PDPage page);
MoxObj HFPDFormFromMoxPage(MoxDoc target, MoxObj pageDictionary);

struct HFPDFormOptions {
  bool whiteBackground = false;
  std::optional<HSFixedRect> box = {};  // only this part of the page
  bool flattenAnnotations = false;
  // For a form that leaves its document. Without this the rest of the page is in it, and only does not show.
  bool dropsRest = false;
};
// Tells how many annotations became part of the form.
MoxObj HFPDFormFromPageEx(MoxDoc target, PDPage page, const HFPDFormOptions& options, int32_t* flattened = nullptr);
// The annotations alone, in the coordinates of the page and cut to the box. The null object when there are none.
MoxObj HFPDFormFromAnnots(MoxDoc target, PDPage page, const HSFixedRect& box, bool ignoreLayer);

bool ShouldFlattenAnnot(PDPage page, PDAnnot annotation, bool ignoreLayer);
bool HasPermmissionToBeSourceForMoxAppearance(PDDoc document);  // null: yes

// The content that draws such a form, of that name, back onto its page.
HostBlock<char> HFCreateWrapperContents(MoxObj pageDictionary, HSAtom name);

// Turns the form clockwise in place, and puts its lower left corner to the origin.
void HFPDFormMakeStampAppearance(MoxObj form, int16_t rotation, const HSFixedMatrix& extra = {});
