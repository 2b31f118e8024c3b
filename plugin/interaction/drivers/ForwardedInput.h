// What a person does in the view of an annotation driver, for the table "COMMENTS": it goes to the handler of the
// annotation, or without an annotation to the active tool, which works for that driver meanwhile.
#pragma once

#include <cstdint>

#include "host/api/HostTypes.h"

// A host error ends in these four, and the answer is false.
bool CommentDoClick(HSAtom driver, PDAnnot annot, HVPageView pageView, int32_t x, int32_t y, int16_t modifiers,
                    int16_t clicks);
bool CommentDoRightClick(HSAtom driver, PDAnnot annot, HVPageView pageView, int32_t x, int32_t y, int16_t modifiers,
                         int16_t clicks);
bool CommentAdjustCursor(HSAtom driver, PDAnnot annot, HVPageView pageView, int32_t x, int32_t y);
bool CommentToolIsActive();

bool CommentDoKeyDown(HSAtom driver, PDAnnot annot, HVPageView pageView, uint16_t key, int16_t modifiers);
