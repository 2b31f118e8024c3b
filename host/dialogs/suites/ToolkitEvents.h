// The events of the toolkit's suites, for which plug-ins register procedures on an item.
#pragma once

#include "host/api/dialogs/UITSuites.h"
#include "host/widgets/Widget.h"

struct UITEventRec {
  void* clientData = nullptr;
  UITPort port = nullptr;
  HVRect rectangle = {};
  int32_t entryId = 0;
};

namespace viewer {

int32_t registerToolkitEvent(Widget& item, UITEventNumber number, UITEventProcedure* procedure, void* clientData);
void unregisterToolkitEvent(Widget& item, int32_t registration);
// Lets all procedures for kUITDraw draw the picture, or one entry of the list.
void sendDrawEvent(Widget& item, cairo_t* cairo, const HVRect& rectangle, int32_t entryId = 0);

}  // namespace viewer
