// The data that another plug-in keeps in a comment (the view of a 3D comment), as Base64. Only its driver knows the
// bytes behind that: without one the text is empty, and the data are void.
#pragma once

#include "plugin/core/values/CAgg.h"

CEStr TextOfExData(const CAgg& data);
CAgg ExDataOfText(const CEStr& text);  // a shadow, which belongs to no document
