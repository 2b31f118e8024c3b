// The page "Reviewing" of the preferences: how often shared reviews are checked, their servers, and the comment store
// of online reviews.
#pragma once

void initCollPrefs();  // there is no such page where reviews are switched off
void termCollPrefs();
