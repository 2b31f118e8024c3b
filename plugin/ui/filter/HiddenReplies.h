// When a comment is deleted, the replies to it stay. From then on the filter judges each by itself and may hide it. So
// that nobody takes hidden replies for deleted, the window says how many are left.
#pragma once

void HiddenRepliesInit();
void HiddenRepliesTerm();
