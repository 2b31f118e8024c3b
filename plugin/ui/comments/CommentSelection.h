// The host's selection as comments: what every command on "the selected comments" starts with.
//
// A group counts as a whole: lists come with the other members of every group that they touch, and in no useful order.
#pragma once

#include <cstdint>
#include <span>
#include <vector>

#include "host/api/HostTypes.h"

class CPDAnnot;

// The comments of the selection "Authoring", or the one whose pop-up note has the keyboard ("Annotation"); none for any
// other selection. With `wholeSelectionOnly` there are none either when something that is no comment of ours is
// selected too.
std::vector<CPDAnnot*> hvDocSelectionToCPDAnnotVector(HVDoc document, bool wholeSelectionOnly = true);
std::vector<CPDAnnot*> pdAnnotArrayToCPDAnnotVector(std::span<const PDAnnot> annots, bool wholeSelectionOnly = true);
uint32_t countSelectedAnnots(HVDoc document);
std::vector<PDAnnot> selectedPDAnnots(HVDoc document);  // of "Authoring", as the host has them
// The same, read from the data or the item in a notification about such a selection.
std::vector<PDAnnot> pdAnnotsOfSelectionData(void* data);

bool IsAnnotSelected(HVPageView pageView, PDAnnot annot);
// Brings the comment into sight; with `select` it is all that is selected afterwards.
void HVScrollToCPDAnnot(HVPageView pageView, CPDAnnot* annot, bool select);

// --- Groups --------------------------------------------------------------------------------------
void FillInGroupHoles(std::vector<CPDAnnot*>& annots);              // sorted by address afterwards, each once
std::vector<CPDAnnot*> groupMembersOf(const CPDAnnot& annot);       // the master first; itself alone when in no group
PDAnnot GetAnnotOrGroupMaster(HVPageView pageView, PDAnnot annot);  // on the page view's current page

// The document, or the active one for null; null unless it is fully open.
HVDoc GetAliveDoc(HVDoc document);
