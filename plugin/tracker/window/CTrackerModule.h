// Keeps the containers and sources that were registered for the Review Tracker, fills each new window with them, and
// closes it when the viewer quits. The rest of the plug-in reaches it through plugin/tracker/panel/TrackerPanel.h.
#pragma once

#include "host/api/SOAPTracker.h"

void CVORezozuzInit();
void CVORezozuzTerm();

void HFTRegisterTrackerContainer(const RSTrackerContainerParam* param);
void HFTRegisterTrackerSource(const RSTrackerSourceParam* param);
void HFTPublishTrackerSource(int32_t id, HSCabinet channel);
