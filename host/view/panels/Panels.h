// The kinds of panel that plug-ins have registered, and the panels of all documents. A document shows one at a time,
// below its pages; which one is remembered for the next document and the next run.
#pragma once

#include <functional>
#include <memory>

#include "host/api/HostTypes.h"

namespace viewer {

class Panel;

std::shared_ptr<Panel> shownPanelOf(HVDoc document);  // null when it shows none
void hidePanel(HVDoc document);
// The observer is called at once when a document shows another panel or none.
void whenShownPanelChanges(std::function<void(HVDoc)> observer);

// True when the comments list is open, and the person wants no pop-up notes beside it.
bool panelHidesNotes(HVDoc document);

void restorePanel(HVDoc document);  // for a document that has just got its window
void endPanels(HVDoc document);

}  // namespace viewer
