/*
 * Brings the host to the point where a plug-in can be loaded. First the function tables are made
 * and their addresses go into global pointers, then the areas of the host are called one after the
 * other. What results is state of the whole process, and nothing here takes it down again. The
 * main program makes the call before it starts the screen and before it loads and starts the
 * plug-in.
 */
#include "host/app/StartHost.h"

#include <cstdlib>
#include <filesystem>

#include "host/api/CoreTool.h"
#include "host/api/DigSigPrivHFT.h"
#include "host/api/Forms.h"
#include "host/api/FormsPrivateHFT.h"
#include "host/api/HSExtra.h"
#include "host/api/HavrSupport.h"
#include "host/api/HavrTextServices.h"
#include "host/api/HavrView.h"
#include "host/api/HavrViewMallowin.h"
#include "host/api/HavrViewUserInterface.h"
#include "host/api/Mox.h"
#include "host/api/PDFEditRead.h"
#include "host/api/PDFEditWrite.h"
#include "host/api/PDModel.h"
#include "host/api/PDSRead.h"
#include "host/api/PDSWrite.h"
#include "host/api/PDSysFont.h"
#include "host/api/PagePDEContent.h"
#include "host/api/Pathlet.h"
#include "host/api/QSHFT.h"
#include "host/api/SendMail.h"
#include "host/api/Spell.h"
#include "host/api/TessaryCrypto.h"
#include "host/api/Unix.h"
#include "host/api/UnixPrivate.h"
#include "host/api/Wirola.h"
#include "host/api/XFA.h"
#include "host/api/libFendrix.h"
#include "host/commands/Commands.h"
#include "host/commands/HostCommands.h"
#include "host/content/PageImages.h"
#include "host/core/HostStart.h"
#include "host/core/Tables.h"
#include "host/core/cabinets/Preferences.h"
#include "host/dialogs/suites/Suites.h"
#include "host/dialogs/views/ViewsStart.h"
#include "host/exchange/ExchangeStart.h"
#include "host/forms/FormsStart.h"
#include "host/html/HTMLStart.h"
#include "host/net/NetStart.h"
#include "host/net/asking/AskingStart.h"
#include "host/pdf/ModelStart.h"
#include "host/pdf/Notifications.h"
#include "host/pdf/documents/DocumentStart.h"
#include "host/plugins/PluginLoader.h"
#include "host/print/Printing.h"
#include "host/redaction/Removal.h"
#include "host/redaction/examine/ExamineDialog.h"
#include "host/redaction/search/SearchAndRedact.h"
#include "host/script/ScriptStart.h"
#include "host/spelling/Spelling.h"
#include "host/text/TextStart.h"
#include "host/view/ViewStart.h"

namespace viewer {
namespace {

// Every table exists from the start; an operation that nobody provides says so when it is called.
void makeTables() {
  // Each row ties a global pointer to the name and version its table is made with. The names are
  // written out because they do not follow from the variables: gPTHFT gets "Pathlet", gHavrFormHFT
  // gets "Forms". A table without a row here leaves its pointer unset by this function.
  const struct {
    HFT* table;
    const char* name;
    uint32_t version;
  } all[] = {
      {&gHavrSupportHFT, "HavrSupport", 0x00070000},
      {&gHSExtraHFT, "HSExtra", 0x00060000},
      {&gMoxHFT, "Mox", 0x00050000},
      {&gPDModelHFT, "PDModel", 0x00050000},
      {&gPDFEditReadHFT, "PDFEditRead", 0x00080001},
      {&gPDFEditWriteHFT, "PDFEditWrite", 0x00080000},
      {&gPDSysFontHFT, "PDSysFont", 0x00040000},
      {&gPagePDEContentHFT, "PagePDEContent", 0x00040000},
      {&gPDSReadHFT, "PDSRead", 0x00060000},
      {&gPDSWriteHFT, "PDSWrite", 0x00060000},
      {&gHavrViewHFT, "HavrView", 0x00080000},
      {&gHavrViewMallowinHFT, "HavrViewMallowin", 0x00050000},
      {&gHavrViewUserInterfaceHFT, "HavrViewUserInterface", 0x00060000},
      {&gCoreToolHFT, "CoreTool", 0x80080001},
      {&gHavrTextServicesHFT, "HavrTextServices", 0x00010000},
      {&gUnixHFT, "Unix", 0x00040001},
      {&gUnixPrivateHFT, "UnixPrivate", 0x00070000},
      {&gWirolaHFT, "Wirola", 0x00081700},
      {&gPTHFT, "Pathlet", 0x00000002},
      {&gXFAHFT, "XFA", 0x00000002},
      {&gTessaryCryptoHFT, "TessaryCrypto", 0x00000001},
      {&gDigSigPrivHFT, "DigSigPrivHFT", 0x00000001},
      {&gHavrFormHFT, "Forms", 0x00010002},
      {&gFormsPrivHFT, "FormsPrivateHFT", 0x00010000},
      {&gSendMailHFT, "SendMail", 0x00010000},
      {&gQSHFT, "QSHFT", 0x00000100},
      {&gSpellHFT, "Spell", kSpellVersion},
      {&gFendrixHFT, "libFendrix", 0x00010000},
  };
  // The rows are const, but the pointer in each leads to a global that can be written, so the
  // assignment goes through it. The global keeps the address of what makeTable answers, so that
  // object has to stay where it is while the host is used.
  for (const auto& [table, name, version] : all) *table = &makeTable(name, version);
}

}  // namespace

// Throws when the link to the running program cannot be read, as read_symlink gets no error code.
// The false given to setenv keeps a value that the environment already has.
void startHost() {
  static bool started = false;
  if (started) return;
  // Set before the work, not after it: a call that came from within one of the steps below would
  // return at once instead of making the tables again. For the same reason a start that an
  // exception broke off is not repeated. The flag is a plain bool, so calls must come from one
  // thread.
  started = true;
  // Plug-ins find the programs that belong to the viewer beside it.
  setenv("DUDIROZ_EXEC_CMD", std::filesystem::read_symlink("/proc/self/exe").c_str(), false);
  provideCoreTable();
  makeTables();
  // Each area of the host fills its operations here.
  provideObjectsAndDocuments();
  provideModel();
  provideCoreServices();
  // Passes each reported change on as a notification with the same section and key.
  observePreferences(
      [](const char* section, const char* key) { notify(Notifications::preferenceDidChange, section, key); });
  provideTextServices();
  providePageImages();
  providePluginServices();
  provideViews();
  provideHTML();
  provideView();
  addHostMenus();
  addHostToolbars();
  provideDialogManager();
  provideExchange();
  provideSearchAndRedact();
  provideExamination();
  provideRemoval();
  provideScripts();
  provideCommands();
  providePrinting();
  provideSpelling();
  provideForms();
  provideNet();
  provideAsking();
}

}  // namespace viewer
