// The script function app.MQFancyAlertImpl: an alert with a column of entries that have icons and headings.
//
// Its arguments: title, entries [{bullet, icon, header, text}], text, list (of texts or icons), check box {label,
// pref}, the labels of three buttons, the width. It answers "ok", "cancel" or "other", and leaves the state of the
// check box in pref. An Answerer is asked as for any alert.
#pragma once

#include "host/api/QSHFT.h"

namespace viewer {

// Scripts can neither replace nor delete it.
void addFancyAlert(QSObject application);

}  // namespace viewer
