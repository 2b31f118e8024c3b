// New comments of the person at the desk: those of the tools and those that no tool makes, such as a note in the middle
// of the view, a reply, and the picture on the clipboard.
#pragma once

#include <cstdint>

#include "plugin/core/text/CHSText.h"
#include "plugin/core/values/CAgg.h"
#include "plugin/model/CPDAnnot.h"

// Makes a comment with these properties, an author and a subject (see PrepNewAnnotParams.h); its pop-up comes into
// view. Null when the document forbids it.
CPDAnnot* HVAddCommentWith(HVDoc document, CAgg params, uint32_t trace = kUserEdit, const CHSText* subject = nullptr);
// A sticky note with its pop-up open, as an undoable step. Null when none could be made.
CPDAnnot* HVAddComment(HVPageView pageView);
CPDAnnot* HVAddCommentAt(HVPageView pageView, int32_t x, int32_t y);  // at that device point

// An empty note that answers the parent, with the author, subject and dates that the handler of notes gives it.
PDAnnot AddReplyAnnot(HVPageView pageView, PDPage page, PDAnnot parent);
// Takes the person to a new reply in the comments list, if that is open. The list fills this.
inline void (*gSetActiveItemOfAnnotPanel)(HVDoc document, PDAnnot reply) = nullptr;

// A form with a pixel for a point, turned by 0, 90, 180 or 270 degrees. Raises when the clipboard has no picture.
MoxObj createAppearanceFromClipboard(MoxDoc document, int16_t rotation);
