// A document at a web address can be commented on once its comments have a place. Where none is known, a row of the
// message bar says so, and lets the person choose one.
#pragma once

#include "host/api/HostTypes.h"

void SetPlaceIsMissing(HVDoc document, bool isMissing);
