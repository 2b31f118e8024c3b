// Editing text on the page. There is no edit control yet, so no session ever opens; openEditSession and what works
// on a session are empty slots, which say so. The questions that everybody asks at every drawing have their answer.
#include "host/api/HavrTextServices.h"
#include "host/text/TextStart.h"

namespace viewer {

void provideEditSessions() {
  HostTable& table = *gHavrTextServicesHFT;
  table.provide<HavrTextServices::isBeingEdited, [](HVDoc, PDAnnot) { return false; }>();
  table.provide<HavrTextServices::activeEditSession, [](HVDoc) { return ATSEditSession(); }>();
}

}  // namespace viewer
