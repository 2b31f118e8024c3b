// The suites of the dialog manager: tables that plug-ins acquire by name and exact version. They only translate
// between the handles of host/api/dialogs/ and the widgets.
#pragma once

#include <string>

#include "host/api/HostTable.h"

namespace viewer {

// Answers the table of a suite, to be filled. The name is one of those in Suites.cc.
HostTable& suite(std::string_view name);

// Texts at this border are UTF-16 with a zero at the end; null is the empty one.
std::string fromUnits(const char16_t* text);
int32_t countUnits(const std::string& text);
void copyUnits(const std::string& text, char16_t* buffer, int32_t room);

// Fills all of the following, the table "HavrViewMallowin", and the preferences window.
void provideDialogManager();

void provideDialogSuites();
void provideItemSuite();
void provideListSuites();
void provideDrawingSuites();
void provideToolkitSuites();
void provideDialogWindows();
void provideViewLayouts();
void providePreferencesWindow();

}  // namespace viewer
