// Table "Unix": the X display and its windows.
#pragma once

#include "host/api/HostTable.h"
#include "host/api/HostTypes.h"

struct _GtkWidget;

inline HFT gUnixHFT = nullptr;

namespace Unix {

// Where the plug-in's file lies.
inline constexpr HostOperation<&gUnixHFT, 7, const char*(HSExtension extension)> pluginPath{"pluginPath"};
// One short word, the same for every viewer of this installation.
inline constexpr HostOperation<&gUnixHFT, 11, const char*()> instanceName{"instanceName"};
// The viewer's words for "hvOKButton", "hvCancelButton", "hvYesButton", "hvNoButton"; else the fallback.
inline constexpr HostOperation<&gUnixHFT, 14, const char*(_GtkWidget* window, const char* key, const char* fallback)>
    windowString{"windowString"};
// Never shown, but there from the first request to the end. Perhaps not realized yet.
inline constexpr HostOperation<&gUnixHFT, 22, _GtkWidget*()> topLevelWidget{"topLevelWidget"};
// The window of a document; of the front one for a null document; null when there is none.
inline constexpr HostOperation<&gUnixHFT, 23, _GtkWidget*(HVDoc document)> documentWindow{"documentWindow"};
// The front window, with a document or without; null when there is none.
inline constexpr HostOperation<&gUnixHFT, 24, _GtkWidget*()> applicationWindow{"applicationWindow"};

}  // namespace Unix
