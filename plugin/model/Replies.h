// Replies have no place of their own. They lie under the comment that they answer, where other programs draw them, and
// go where it goes.
#pragma once

#include <cstdint>
#include <memory>
#include <vector>

#include "host/api/HostTypes.h"

class CPDAnnot;
class CPDUndoableBlock;

// All that answer the comment or one of its replies, also by setting a state. The members of a group are no replies.
std::vector<PDAnnot> RepliesBelow(PDAnnot comment);

// The comment lay there, and lies elsewhere on its page now. Nobody hears of it: for a review or a history its replies
// have not changed.
void MoveRepliesAlong(PDAnnot comment, const HSFixedRect& before);
// In a review the replies of others stay where they are, for it would bring them back.
bool MayLeavePage(const CPDAnnot& reply);
// The comment is about to go to that page, and the replies that may with it: that is one step, while the result lives.
std::unique_ptr<CPDUndoableBlock> MoveRepliesToPage(const CPDAnnot& comment, int32_t page, uint32_t trace);
