// Alerts that explain a command each time it is used, until the person ticks their box. Anything may happen to
// documents and comments while one is open.
#pragma once

void showCheckmarkInfo();
void showSortWarning();
void showFilterWarning();
