// What the tools for text boxes, typewriter and callouts need of free texts: the properties of a new one at a place on
// the page, its picture while it is drawn or dragged, and ways to move a callout or its parts.
#pragma once

#include "plugin/model/CPDAnnot.h"
#include "plugin/model/types/freetext/CPDFreeTextCallout.h"

// --- Text boxes and typewriter ---
void PDFreeTextPlainSetUpNewParams(PDPage page, CAgg& params, const CFPRect& box);
void PDFreeTextPlainDoLayoutForTextBox(CLayout& layout, PDPage page, const CFPRect& box);
void PDFreeTextCTTSetUpNewParams(PDPage page, const CFPPoint& baseline, CAgg& params);  // room for a first letter

// --- New callouts, from what they point at to the middle of their text ---
void PDFreeTextCalloutSetUpNewParams(PDPage page, const CFPPoint& start, const CFPPoint& middle, CAgg& params);
void PDFreeTextCalloutDoLayoutForTextMidPoint(PDPage page, const CFPPoint& start, const CFPPoint& middle,
                                              CLayout& layout);

// --- Callouts that are there ---
bool PDFreeTextHasCalloutLine(const CPDAnnot& annot);                 // it is a callout, and its line can be read
PDFreeTextCallout PDFreeTextCalloutGetParams(const CPDAnnot& annot);  // raises when it has no line
// With `bump` the box may give way to the line; see bumpCalloutTextBox.
void PDFreeTextCalloutSetParams(CPDAnnot& annot, const PDFreeTextCallout& callout, bool bump, uint32_t trace);
bool PDFreeTextCalloutRouteCalloutLine(CalloutLine& line, const CFPRect& box, bool reroute);
PDFreeTextCalloutLineAttachmentType PDFreeTextCalloutGetAttachmentType(const CPDAnnot& annot);

// Leads the line to a new box: it stays on its side, and the knee as far from the box as it was.
void PDFreeTextCalloutFollowBox(PDFreeTextCallout& callout, const CFPRect& box);
// Handles are the start, the knee and the middle of the box: `from` is one of these points as it was read.
void PDFreeTextCalloutDoVertexMove(CPDAnnot& annot, const CFPPoint& from, const CFPPoint& to);
void PDFreeTextCalloutDoVertexMovementLayout(const CPDAnnot& annot, const CFPPoint& from, CLayout& layout,
                                             const CFPPoint& to);

// --- Text editors ---
CFPRect PDFreeTextGetCtrlMargins(const CPDAnnot& annot);  // between the box and its text
ATSFontMetricsInfo PDFreeTextGetDefaultFontMetrics(PDDoc document, const CAgg& params);
// That text as properties of the comment, with the box that shows all of it: as wide as typewritten text, while any
// other gets taller, and wider only if that is not enough.
CAgg PDFreeTextParamsForText(const CPDAnnot& annot, CAgg runs);
bool PDFreeTextMakeRoom(CPDAnnot& annot);  // for the text that it has; true when the box has grown
// The box for a comment that a person stretches to the wanted one: shorter lines make it as tall as the text needs.
// A box that is only made lower stays so, and hides the end of its text.
CFPRect PDFreeTextStretchedBox(const CPDAnnot& annot, const CFPRect& wanted);
