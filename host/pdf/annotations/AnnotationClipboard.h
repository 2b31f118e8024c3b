// The comment that was copied last, in the form that its handler keeps it in.
#pragma once

#include "host/api/PDModel.h"

namespace viewer {

bool canCopyAnnotation(PDPage page, PDAnnot annotation);
// Takes the place of what was copied before. Raises when the annotation cannot be copied.
void copyAnnotation(PDPage page, PDAnnot annotation);

bool canPasteAnnotation(PDPage page, const HSFixedPoint& point);
// The new annotation, its centre on the point.
PDAnnot pasteAnnotation(PDPage page, const HSFixedPoint& point);

// Something else was copied, or the plug-in that keeps the copy is about to leave.
void clearAnnotationClipboard();

}  // namespace viewer
