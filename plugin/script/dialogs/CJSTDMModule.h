// Gives scripts app.execDialog and app.measureDialog, and the viewer two ways in that it finds by their names.
#pragma once

#include "host/api/QSHFT.h"

void JSTDMInit();
void JSTDMTerm();

extern "C" {
// execDialog without the warning, for this one dialog. For the viewer's own scripts.
[[gnu::visibility("default")]] bool TDMDialogUDExec(QSObject object, const char* name, QSArguments arguments,
                                                    QSValue result);
// A page of the preferences, until the viewer quits. The getter answers its definition.
[[gnu::visibility("default")]] bool TDMCreatePrefsPanel(QSObject (*getter)(), const char* name, const char* key);
}
