// Attaching a file of the person's choice.
#pragma once

#include "host/api/HostTypes.h"

// Asks for the file and puts its contents into the document. The new file specification, for the /FS
// of an annotation; the null object when nothing was chosen. Raises when the file cannot be read.
MoxObj mdCreateMoxObjAttachWithUI(HVDoc window, MoxDoc document);
