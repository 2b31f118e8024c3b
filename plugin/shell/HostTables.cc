#include "plugin/shell/HostTables.h"

#include <algorithm>
#include <span>

#include "host/api/Core.h"
#include "host/api/CoreTool.h"
#include "host/api/FeatHFT.h"
#include "host/api/Forms.h"
#include "host/api/FormsPrivateHFT.h"
#include "host/api/HSExtra.h"
#include "host/api/HavrSupport.h"
#include "host/api/HavrTextServices.h"
#include "host/api/HavrView.h"
#include "host/api/HavrViewMallowin.h"
#include "host/api/HavrViewUserInterface.h"
#include "host/api/Mox.h"
#include "host/api/OCR.h"
#include "host/api/PDFEditRead.h"
#include "host/api/PDFEditWrite.h"
#include "host/api/PDModel.h"
#include "host/api/PDSRead.h"
#include "host/api/PDSWrite.h"
#include "host/api/PDSysFont.h"
#include "host/api/PagePDEContent.h"
#include "host/api/Pathlet.h"
#include "host/api/QRMPrivHFT.h"
#include "host/api/SOAP.h"
#include "host/api/SendMail.h"
#include "host/api/TessaryCrypto.h"
#include "host/api/Unix.h"
#include "host/api/UnixPrivate.h"
#include "host/api/Wirola.h"
#include "host/api/XFA.h"
#include "host/api/libFendrix.h"
#include "plugin/ui/framework/views/CHVBaseView.h"

namespace {

struct WantedTable {
  const char* name;
  uint32_t version;
  HFT* table;
};

// The support table comes first: the others are tested with it.
constexpr WantedTable kSetupTables[] = {
    {"HavrSupport", 0x00070000, &gHavrSupportHFT},
    {"Core", 0x00050000, &gCoreHFT},
    {"Mox", 0x00050000, &gMoxHFT},
    {"PDModel", 0x00050000, &gPDModelHFT},
    {"PDFEditWrite", 0x00040000, &gPDFEditWriteHFT},
    {"PDFEditRead", 0x00040000, &gPDFEditReadHFT},
    {"PDSysFont", 0x00040000, &gPDSysFontHFT},
    {"PagePDEContent", 0x00040000, &gPagePDEContentHFT},
    {"HavrView", 0x00070000, &gHavrViewHFT},
    {"PDSWrite", 0x00060000, &gPDSWriteHFT},
    {"PDSRead", 0x00060000, &gPDSReadHFT},
    {"Unix", 0x00040001, &gUnixHFT},
    {"HSExtra", 0x00060000, &gHSExtraHFT},
    {"HavrViewMallowin", 0x00050000, &gHavrViewMallowinHFT},
    {"libFendrix", 0x00010000, &gFendrixHFT},
};

constexpr WantedTable kImportTables[] = {
    {"Forms", 0x00010002, &gHavrFormHFT},
    {"FormsPrivateHFT", 0x00010000, &gFormsPrivHFT},
    {"HavrTextServices", 0x00010000, &gHavrTextServicesHFT},
    {"CoreTool", 0x80080001, &gCoreToolHFT},
    {"HavrViewUserInterface", 0x00060000, &gHavrViewUserInterfaceHFT},
    {"PDFEditRead", 0x00080001, &gPDFEditReadHFT},
    {"PDFEditWrite", 0x00080000, &gPDFEditWriteHFT},
    {"Wirola", 0x00081700, &gWirolaHFT},
    {"Pathlet", 0x00000002, &gPTHFT},
    {"UnixPrivate", 0x00070000, &gUnixPrivateHFT},
};

constexpr WantedTable kOptionalTables[] = {
    {"SOAP", 0x00010000, &gSOAPHFT},  // our own, as everybody else gets it
    {"OCR", 0x00020000, &gOCRLibraryHFT},
    {"SendMail", 0x00010000, &gSendMailHFT},
    {"XFA", 0x00000002, &gXFAHFT},
    {"TessaryCrypto", 0x00000001, &gTessaryCryptoHFT},
    {"QRMPrivHFT", 0x00010000, &gQRMPrivHFT},
    {"FeatHFT", 0x00000001, &gFeatHFT},
};

bool acquire(const WantedTable& wanted) { return GetRequestedHFT(wanted.name, wanted.version, wanted.table); }

bool acquireAll(std::span<const WantedTable> tables) { return std::ranges::all_of(tables, &acquire); }

}  // namespace

// A host may grant nothing but the exact version asked for; then the newer ones are tried in turn.
// The global changes last: it can be the very table that the requests go through.
bool GetRequestedHFT(const char* name, uint32_t version, HFT* table) {
  constexpr uint32_t kKnownVersions[] = {0x00050001, 0x00050000, 0x00040005, 0x00040000,
                                         0x00020003, 0x00020002, 0x00020001};
  const HSAtom atom = Core::atomFromText(name);
  HFT granted = Core::requestTable(atom, version);
  for (uint32_t known : kKnownVersions) {
    if (granted || known < version) break;
    granted = Core::requestTable(atom, known);
  }
  *table = granted;
  if (granted && !HavrSupport::isTableValid(granted)) *table = nullptr;
  return *table != nullptr;
}

bool acquireSetupTables() { return acquireAll(kSetupTables); }

bool acquireImportTables() {
  if (!acquireAll(kImportTables)) return false;
  std::ranges::for_each(kOptionalTables, &acquire);
  importViewTables();
  return true;
}
