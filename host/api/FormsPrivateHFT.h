// Table "FormsPrivateHFT": more of the form fields.
#pragma once

#include "host/api/HostTable.h"
#include "host/api/HostTypes.h"

inline HFT gFormsPrivHFT = nullptr;

namespace FormsPrivateHFT {

// Asks for a picture file or a page of a PDF file and makes a form of it, at most 216 points wide and high. False when
// that is cancelled, and after an alert about a file that cannot be used. The document may be null.
HOST_OPERATION(gFormsPrivHFT, 1000, chooseImageAsForm,
               bool(MoxDoc objects, MoxObj* form, HVDoc document, HSText title));

}  // namespace FormsPrivateHFT
