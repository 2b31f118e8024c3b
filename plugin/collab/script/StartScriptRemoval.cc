/*
 * Takes a running script out of its document's "JavaScript" name tree once control has left the
 * script. A request puts the document and the script's name into gWaiting, and the first one
 * schedules a deferred call. That call removes each waiting script whose document is still live.
 * While gWaiting has entries a call is pending, and both scheduling and the cancelling at
 * termination rely on this.
 */
#include "plugin/collab/script/StartScriptRemoval.h"

#include <set>
#include <string>
#include <utility>

#include "host/api/DocumentScripts.h"
#include "host/api/HavrViewUserInterface.h"
#include "host/api/Mox.h"
#include "host/api/PDModel.h"
#include "plugin/appearance/objects/CKeepPDDocFlags.h"
#include "plugin/core/HostExceptions.h"
#include "plugin/core/text/CHSText.h"

namespace {

std::set<std::pair<HVDoc, std::string>> gWaiting;  // with the name of the script, in UTF-8

void removeScript(PDDoc document, const CHSText& name) {
  const PDNameTree scripts = PDModel::nameTree(document, "JavaScript", false);
  if (!PDModel::isNameTreeValid(scripts)) return;
  // The key may be stored in either encoding, so both are tried and the first match is removed.
  for (const CHSText::encodingType form : {CHSText::kPDText, CHSText::kMarkedUTF16}) {
    const std::string key = name.getString(form);
    if (PDModel::nameTreeValue(scripts, key.data(), int32_t(key.size())))
      return PDModel::removeNameTreeValue(scripts, key.data(), int32_t(key.size()));
  }
}

void removeWaiting(void*) {
  // Emptied before the loop, so that a request arriving meanwhile schedules its own call.
  for (const auto& removal : std::exchange(gWaiting, {}))
    if (HavrView::documentIsLive(removal.first)) {
      const PDDoc document = HavrView::modelDocumentOf(removal.first);
      const CKeepPDDocFlags keepFlags(document);  // whoever only looks at the document is not asked to save it
      guarded([&] { removeScript(document, removal.second); });
    }
}

}  // namespace

void RemoveRunningScriptLater(HVDoc document) {
  CHSText name;
  QSHFT::runningScriptName(name.get());
  if (name.isEmpty()) return;
  if (gWaiting.empty()) HavrViewUserInterface::callDeferred(&removeWaiting, nullptr);
  gWaiting.emplace(document, name.utf8());
}

void StartScriptRemovalTerm() {
  if (!std::exchange(gWaiting, {}).empty()) HavrViewUserInterface::cancelDeferredCall(&removeWaiting, nullptr);
}
