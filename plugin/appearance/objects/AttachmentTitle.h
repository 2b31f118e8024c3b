// The name under which an attached file is shown.
#pragma once

#include "host/api/HostTypes.h"
#include "plugin/core/text/CEStr.h"

// Reads the title from a file specification, without folders. After a failure the title stays as it was.
void CHVAttachGetTitle(MoxObj specification, CEStr& title);
