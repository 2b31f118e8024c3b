// The buttons and menu items of reviews: on the "Commenting" toolbar, in the File menu and the page's context menu, and
// for the menus that others build.
#pragma once

#include "host/api/HavrView.h"
#include "plugin/core/text/CHSText.h"
#include "resources/StrIDS.h"

void CollabMenusInit();
void CollabMenusTerm();

// Each puts its items at the index, and moves that behind them.
void InsertMenuItemsForBrowserReview(HVMenu menu, int32_t& index, StrIDS label);
void InsertMenuItemsForEmailReview(HVMenu menu, int32_t& index, StrIDS invite, StrIDS merge, StrIDS send,
                                   StrIDS reminder);
void InsertMenuItemsForSharedReview(HVMenu menu, int32_t& index, StrIDS check, StrIDS publish, StrIDS offline);

void AnimateSyncButtonIcon(bool on);
