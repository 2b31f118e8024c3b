// Table "Forms": form fields.
#pragma once

#include "host/api/HostTable.h"
#include "host/api/HostTypes.h"

inline HFT gHavrFormHFT = nullptr;

namespace Forms {

// Runs the calculation scripts of the text fields, without any rights, and draws the fields anew; the document does not
// count as modified for it. The event may have the text "stampName", the boolean "forReal", and "qsoSource", the
// pointer of type "QSObject" to the script object of the document that gets the stamp.
HOST_OPERATION(gHavrFormHFT, 1000, calculateFields, void(PDDoc document, HSCabinet event));

}  // namespace Forms
