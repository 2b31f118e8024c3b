// The buttons of reviews, on the toolbar "Commenting" and in the message bar. Each shows only in its kind of review.
#pragma once

#include "host/api/HavrView.h"

void CollabToolButtonsInit(HVMenu syncMenu);  // that of "Send and Receive Comments"
void CollabToolButtonsTerm();
