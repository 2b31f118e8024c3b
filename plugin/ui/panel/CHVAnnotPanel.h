// The comments list, as the rest of the plug-in sees it. CHVAnnotPanelHandler is the list of one document.
#pragma once

#include "host/api/HostTypes.h"

void CHVAnnotPanelHandlerInit();
void CHVAnnotPanelHandlerTerm();

// Builds the list of a document anew, or those of all documents for null.
void CHVAnnotPanelHandlerResort(HVDoc document);
// Shows the list of the annotation's document and, after the present call, lets the person type into its row.
void CHVAnnotPanelSetActiveItemForThisPDAnnot(PDAnnot annot);
