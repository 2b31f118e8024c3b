// Table "Unix": the X display and its windows.
#pragma once

#include "host/api/HostTable.h"
#include "host/api/HostTypes.h"

struct _GtkWidget;

inline HFT gUnixHFT = nullptr;

namespace Unix {

// Answers the path of the plug-in's file.
HOST_OPERATION(gUnixHFT, 7, pluginPath, const char*(HSExtension extension));
// Answers one short word, the same for every viewer of this installation.
HOST_OPERATION(gUnixHFT, 11, instanceName, const char*());
// Answers the viewer's words for "hvOKButton", "hvCancelButton", "hvYesButton", "hvNoButton"; else the fallback.
HOST_OPERATION(gUnixHFT, 14, windowString, const char*(_GtkWidget* window, const char* key, const char* fallback));
// This widget is never shown, but exists from the first request to the end. It may not be realized yet.
HOST_OPERATION(gUnixHFT, 22, topLevelWidget, _GtkWidget*());
// Answers the window of a document, or of the front one for a null document; null when there is none.
HOST_OPERATION(gUnixHFT, 23, documentWindow, _GtkWidget*(HVDoc document));
// Answers the front window, with a document or without; null when there is none.
HOST_OPERATION(gUnixHFT, 24, applicationWindow, _GtkWidget*());

}  // namespace Unix
