// Table "Unix": the X display and its windows.
#pragma once

#include "host/api/HostTable.h"
#include "host/api/HostTypes.h"

struct _GtkWidget;

inline HFT gUnixHFT = nullptr;

namespace Unix {

// Answers the path of the plug-in's file.
inline constexpr HostOperation<&gUnixHFT, 7, const char*(HSExtension extension)> pluginPath{"pluginPath"};
// Answers one short word, the same for every viewer of this installation.
inline constexpr HostOperation<&gUnixHFT, 11, const char*()> instanceName{"instanceName"};
// Answers the viewer's words for "hvOKButton", "hvCancelButton", "hvYesButton", "hvNoButton"; else the fallback.
inline constexpr HostOperation<&gUnixHFT, 14, const char*(_GtkWidget* window, const char* key, const char* fallback)>
    windowString{"windowString"};
// This widget is never shown, but exists from the first request to the end. It may not be realized yet.
inline constexpr HostOperation<&gUnixHFT, 22, _GtkWidget*()> topLevelWidget{"topLevelWidget"};
// Answers the window of a document, or of the front one for a null document; null when there is none.
inline constexpr HostOperation<&gUnixHFT, 23, _GtkWidget*(HVDoc document)> documentWindow{"documentWindow"};
// Answers the front window, with a document or without; null when there is none.
inline constexpr HostOperation<&gUnixHFT, 24, _GtkWidget*()> applicationWindow{"applicationWindow"};

}  // namespace Unix
