// What the viewer can tell about a document: which window shows it, where it came from, what it allows.
#pragma once

#include "host/api/HostTypes.h"

HVDoc HFMoxDocGetHVDoc(MoxDoc document);  // null when it is not shown

// Whether the file lies where mail programs put what is opened from a message: changes to it get lost there.
bool HVDocIsEmailAttachment(HVDoc document);
bool HVDocIsCertified(HVDoc document);  // carries a signature that certifies it

// A summary holds what the document says, so that a document must allow printing and copying.
bool MarqelDocAllowsSummarize(PDDoc document);
