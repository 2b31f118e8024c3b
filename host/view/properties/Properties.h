// The viewer's side of properties: it knows the property handler of the plug-in, and asks it to bring the properties
// window and the toolbars up to date whenever they may be behind.
#pragma once

#include "host/api/viewer/Properties.h"
#include "host/core/Errors.h"

namespace viewer {

class PropertiesWindow;

HVPropertyHandler* propertyHandler();  // null before one registers, and from the end of plug-ins on

// Calls a procedure of the handler, if there is one. A failure ends here.
template <class Procedure, class... Arguments>
void tellPropertyHandler(Procedure HVPropertyHandler::*procedure, Arguments... arguments) {
  HVPropertyHandler* const handler = propertyHandler();
  if (handler && handler->*procedure) shielded([&] { (handler->*procedure)(handler, arguments...); });
}

uint32_t propertyComponents(HVDoc document);  // HVPropertyComponents

// Asks for an update at the next idle time; this is cheap.
void propertiesChanged();
// Whether an update has to wait, since long work may be changing thousands of comments that are selected. It comes once
// that is done.
bool doPropertiesWait(HVDoc document);

// These are for Edit > Properties.
bool hasProperties(HVDoc document);
void showProperties(HVDoc document);
PropertiesWindow* propertiesWindow();  // null while it is closed

}  // namespace viewer
