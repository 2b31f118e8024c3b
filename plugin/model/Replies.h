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

// Moves the replies after their comment, which lay in `before` and lies elsewhere on its page now. Nobody hears of it:
// for a review or a history its replies have not changed.
void MoveRepliesAlong(PDAnnot comment, const HSFixedRect& before);
// Whether a reply may follow its comment to another page. In a review those of others stay, for it would bring them
// back.
bool MayLeavePage(const CPDAnnot& reply);
// Takes the replies that may follow to the page where the comment is about to go. It is all one step while the result
// lives.
std::unique_ptr<CPDUndoableBlock> MoveRepliesToPage(const CPDAnnot& comment, int32_t page, uint32_t trace);
