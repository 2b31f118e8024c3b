// What is selected in a document, and the notes that open when it is a comment.
#pragma once

#include <cstdint>

#include "host/api/HostTypes.h"
#include "host/api/PDModel.h"

// Makes the annotation all that is selected. False when the viewer refuses.
bool HFHVSelectAnnot(HVDoc document, PDAnnot annot);

// Selects the comment and puts the keyboard into the pop-up note that belongs to it.
void HFHVFocusNote(HVDoc document, PDAnnot comment, PDAnnot popup);
// Opens the note, when wanted only after the comment could be selected.
void HFHVForceNoteOpen(HVDoc document, PDAnnot comment, PDAnnot popup, bool select);

// The word where the last click was. Both answers are the document's own selection; null when it has no text.
PDTextSelect HFHVPageViewCreateSelectionFromWords(HVPageView pageView);
// Selects what the mouse passes over from that point until its button is released.
PDTextSelect HFHVPageViewTrackText(HVPageView pageView, int32_t x, int32_t y, bool inColumns);
