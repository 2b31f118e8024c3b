// The page "Measuring" of the preferences window, and what is set there.
#pragma once

void initMeasuringPrefs();
void termMeasuringPrefs();

void openMeasuringPrefs();  // modal
bool measuresUseOrtho();    // the ends of dimension lines are dragged horizontally or vertically
