// The script objects "Collab", through which scripts start, join and drive reviews: a global one in every context, and
// one on every document. MemberFamilies.h says where their members are.
#pragma once

#include "host/api/QSHFT.h"

void HQSCollabInit();  // from now on every context and document gets its object
void HQSCollabGlobalTerm();

void HQSCollabGlobalInit(QSContext context, QSObject collab);
void HQSCollabDocInit(QSContext context, QSObject document, QSObject collab);
