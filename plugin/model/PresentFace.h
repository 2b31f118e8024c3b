// What an annotation shows now, on the screen and on paper. An appearance can have several states, of which /AS names
// one.
#pragma once

#include "host/api/HostTypes.h"

// Answers the stream under that key of /AP (N, R, D); the null object when there is none.
MoxObj PresentFace(PDAnnot annot, HSAtom face);
