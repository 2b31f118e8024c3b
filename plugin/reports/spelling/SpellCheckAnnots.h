// Makes comments two clients of the host's spelling service, if it has one: the selected comment, and all of them page
// by page, each followed by its replies. Corrections go into the rich text and keep its styles.
#pragma once

void SpellCheckAnnotsInit();
void SpellCheckAnnotsTerm();
