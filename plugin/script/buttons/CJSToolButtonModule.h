// Gives scripts app.addToolButton and app.removeToolButton.
#pragma once

void JSToolButtonInit();
void JSToolButtonTerm();
