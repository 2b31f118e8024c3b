// The localized texts of plug-ins for scripts: app.getString(dictionary, key). An unknown one is empty.
#pragma once

#include "host/api/QSHFT.h"

namespace viewer {

void addStringDictionaries(QSObject application);
void provideStringDictionaries();

}  // namespace viewer
