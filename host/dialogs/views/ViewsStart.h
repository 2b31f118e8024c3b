// Makes the tables of the classes of view, and fills them. A view is a widget of host/widgets/ under another
// handle; these files translate, and add the classes that dialogs do not have.
#pragma once

namespace viewer {

void provideViews();

void provideBaseViews();
void provideContainerViews();
void provideHoldingViews();
void provideStaticViews();
void provideNotifyViews();
void provideControlViews();
void provideListBoxViews();
void provideTreeViews();
void provideToolBarViews();
void provideCustomViews();
void provideTextEditViews();
void provideColorPickers();
void provideValuePickers();
void providePropertyButtons();
void provideTabViews();
void provideViewWindows();

}  // namespace viewer
