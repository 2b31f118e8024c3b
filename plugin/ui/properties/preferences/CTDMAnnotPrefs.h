// The page "Commenting" of the preferences window: the font and opacity of pop-up notes, and how commenting behaves.
#pragma once

void initAnnotPrefs();
void termAnnotPrefs();
