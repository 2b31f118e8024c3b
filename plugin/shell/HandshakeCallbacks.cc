#include "plugin/shell/HandshakeCallbacks.h"

#include <utility>

#include "host/api/Forms.h"
#include "host/api/HavrSupport.h"
#include "host/api/Notifications.h"
#include "host/api/QSHFT.h"
#include "plugin/core/GetScratchPDDoc.h"
#include "plugin/core/PluginIdentity.h"
#include "plugin/core/text/CHSText.h"
#include "plugin/net/http/HTTPClients.h"
#include "plugin/platform/unix/PlatformHooks.h"
#include "plugin/platform/unix/ZStrings.h"
#include "plugin/reports/commands/MarqelCommands.h"
#include "plugin/review/preferences/CTDMCollPrefs.h"
#include "plugin/shell/CppInit.h"
#include "plugin/shell/ExportedTables.h"
#include "plugin/shell/HostTables.h"
#include "plugin/stamps/redaction/CHVRedact.h"
#include "plugin/tools/drawing/MeasuringPrefs.h"
#include "plugin/ui/properties/preferences/CTDMAnnotPrefs.h"
#include "plugin/xml/broker/CTXE8Expat.h"

namespace {
bool gFeaturesStarted = false;
}

bool HandshakeExportTables() {
  offerExportedTables();
  return true;
}

bool HandshakeImportTables() {
  if (!acquireImportTables()) return false;
  constexpr int32_t kAfterAllOthers = 1000;  // they may still need the network
  Notifications::applicationWillQuit.listen(gExtensionID, &QuitNotificationProc, nullptr, kAfterAllOthers);
  CHVRedactReplaceHFTs();
  return true;
}

bool HandshakeInit() {
  if (!GetRequestedHFT("QSHFT", 0x00000100, &gQSHFT)) return false;
  // The plug-in behind it may have given up since the import.
  if (!HavrSupport::isTableValid(gHavrFormHFT)) return false;
  HTTPClientsInit();
  if (!mdInit()) return false;
  CHSText::registerLocalizedText(&miGetZStringEx);
  gFeaturesStarted = true;
  CppInit();
  initAnnotPrefs();
  initCollPrefs();
  initMeasuringPrefs();
  return MarqelInstallCommands();
}

bool HandshakeUnload() {
  QuitNotificationProc();  // when the start failed, nobody has told of a quit
  closeScratchPDDoc();
  mdTerm();
  if (std::exchange(gFeaturesStarted, false)) CppTerm();
  termMeasuringPrefs();
  termCollPrefs();
  termAnnotPrefs();
  ReleaseZStringSuites();
  UnloadXML();
  return true;
}
