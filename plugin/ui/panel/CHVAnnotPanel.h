// The comments list, as the rest of the plug-in sees it. CHVAnnotPanelHandler is the list of one document.
#pragma once

#include "host/api/HostTypes.h"

void CHVAnnotPanelHandlerInit();
void CHVAnnotPanelHandlerTerm();

// Shows the list of the annotation's document and, after the present call, lets the person type into its row.
void CHVAnnotPanelSetActiveItemForThisPDAnnot(PDAnnot annot);
