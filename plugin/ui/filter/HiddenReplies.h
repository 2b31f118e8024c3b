// Replies stay when the comment goes that they answer. From then on the filter decides about them by themselves, and
// may hide them: so that nobody takes them for deleted, the window says how many are left.
#pragma once

void HiddenRepliesInit();
void HiddenRepliesTerm();
