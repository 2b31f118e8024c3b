// PDF objects as cabinets and back, for plug-ins that keep data of their own in comments.
#pragma once

#include "host/api/HostTypes.h"

HSCabinet CommentHSCabFromMoxObj(MoxObj object);
MoxObj CommentMoxObjFromHSCab(PDDoc document, HSCabinet cabinet);
