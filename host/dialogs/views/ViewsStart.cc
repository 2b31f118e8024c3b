/*
 * Creates the function tables for views, then has each group of views fill in its entries.
 */
#include "host/dialogs/views/ViewsStart.h"

#include "host/api/views/ViewTables.h"
#include "host/core/Tables.h"

namespace viewer {

void provideViews() {
  // The tables come first because the functions below write through these global pointers. Each
  // getter reads its pointer when called.
  forEachViewTable([]<HFT * Table, const auto & Getter>(const char* name) {
    *Table = &makeTable(name, 0x00010000);
    gHavrViewUserInterfaceHFT->provide<Getter, [] { return *Table; }>();
  });
  provideBaseViews();
  provideContainerViews();
  provideHoldingViews();
  provideStaticViews();
  provideNotifyViews();
  provideControlViews();
  provideListBoxViews();
  provideTreeViews();
  provideToolBarViews();
  provideCustomViews();
  provideTextEditViews();
  provideColorPickers();
  provideValuePickers();
  providePropertyButtons();
  provideTabViews();
  provideViewWindows();
}

}  // namespace viewer
