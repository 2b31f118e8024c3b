// Makes every comment of a document read-only, without giving any of them a new date.
#pragma once

#include "host/api/HostTypes.h"

void MQMakeAllCommentsReadOnly(PDDoc document, bool asUndoableStep);
