#include "plugin/shell/ExportedTables.h"

#include <cstdint>

#include "host/api/COMMENTS.h"
#include "host/api/HavrSupport.h"
#include "plugin/interaction/drivers/AnnotDriverTable.h"
#include "plugin/interaction/drivers/ForwardedInput.h"
#include "plugin/model/types/CommentLayouts.h"
#include "plugin/net/discovery/CDSRequest.h"
#include "plugin/net/soap/SOAPTable.h"
#include "plugin/shell/CommentCabinets.h"
#include "plugin/stamps/redaction/CHVRedact.h"
#include "plugin/stamps/redaction/CHVRedactTool.h"
#include "plugin/sync/ExportedResources.h"
#include "plugin/tools/lines/MeasureUpdater.h"
#include "plugin/tracker/window/CTrackerModule.h"

namespace {

constexpr uint32_t kExportedVersion = 0x00010000;

struct ExportedTable {
  const char* name;
  int32_t operations;
  void (*fill)(HFT table) = nullptr;
  HFT table = nullptr;
};

template <const auto& Operation>
void place(HFT table, HavrSupport::FunctionOf<Operation>* own) {
  HavrSupport::setTableEntry(table, Operation.selector, reinterpret_cast<HostProcedure>(own), 0);
}

void fillComments(HFT table) {
  place<COMMENTS::doClick>(table, &CommentDoClick);
  place<COMMENTS::doRightClick>(table, &CommentDoRightClick);
  place<COMMENTS::adjustCursor>(table, &CommentAdjustCursor);
  place<COMMENTS::toolIsActive>(table, &CommentToolIsActive);
  place<COMMENTS::registerAnnotDriver>(table, &CommentRegisterAnnotDriver);
  place<COMMENTS::unregisterAnnotDriver>(table, &CommentUnregisterAnnotDriver);
  place<COMMENTS::setExtData>(table, &CommentSetExtData);
  place<COMMENTS::doKeyDown>(table, &CommentDoKeyDown);
  place<COMMENTS::applyRedactions>(table, &CommentApplyRedactions);
  place<COMMENTS::redactTextSelections>(table, &CommentRedactTextSelectArray);
  place<COMMENTS::isTextSelectionRedacted>(table, &CommentIsTextSelectedRedacted);
  place<COMMENTS::layOutLine>(table, &CommentDoLineLayout);
  place<COMMENTS::layOutPolyLine>(table, &CommentDoPolyLineLayout);
  place<COMMENTS::layOutPolygon>(table, &CommentDoPolygonLayout);
  place<COMMENTS::registerMeasureUpdater>(table, &CommentRegisterMeasureUpdater);
  place<COMMENTS::unregisterMeasureUpdater>(table, &CommentUnregisterMeasureUpdater);
  place<COMMENTS::cabinetFromObject>(table, &CommentHSCabFromMoxObj);
  place<COMMENTS::objectFromCabinet>(table, &CommentMoxObjFromHSCab);
}

void fillSOAP(HFT table) {
  place<SOAP::queryServices>(table, &QueryServices);
  place<SOAP::resolveService>(table, &ResolveService);
  place<SOAP::serviceInfo>(table, &GetServiceInfo);
  place<SOAP::stopServiceRequest>(table, &StopServiceRequest);
  place<SOAP::request>(table, &CSOAPRequest);
  place<SOAP::requestAsync>(table, &CSOAPAsyncRequest);
  place<SOAP::connect>(table, &CSOAPConnect);
  place<SOAP::call>(table, &CSOAPCall);
  place<SOAP::encodeString>(table, &CSOAPEncodeString);
  place<SOAP::decodeString>(table, &CSOAPDecodeString);
  place<SOAP::createResourceRoot>(table, &HFTCreateResourceRoot);
  place<SOAP::resourceID>(table, &HFTGetResourceID);
  place<SOAP::addResource>(table, &HFTAddResource);
  place<SOAP::setResourceState>(table, &HFTSetResourceState);
  place<SOAP::resourceInfo>(table, &HFTGetResourceInfo);
  place<SOAP::resourceContents>(table, &HFTGetResourceContents);
  place<SOAP::removeResource>(table, &HFTRemoveResource);
  place<SOAP::registerResourceHandler>(table, &HFTRegisterNotificationHandler);
  place<SOAP::unregisterResourceHandler>(table, &HFTUnregisterNotificationHandler);
  place<SOAP::registerTrackerContainer>(table, &HFTRegisterTrackerContainer);
  place<SOAP::registerTrackerSource>(table, &HFTRegisterTrackerSource);
  place<SOAP::publishTrackerSource>(table, &HFTPublishTrackerSource);
  place<SOAP::resourceURI>(table, &HFTGetResourceURI);
  place<SOAP::synchronizerIsAvailable>(table, &HFTSynchronizerIsAvailable);
  place<SOAP::startSynchronizer>(table, &HFTSynchronizerForceStart);
  place<SOAP::synchronizerIsRunning>(table, &HFTSynchronizerIsRunning);
}

ExportedTable commentsTable{"COMMENTS", 18, &fillComments};
ExportedTable soapTable{"SOAP", 42, &fillSOAP};
ExportedTable jstdmTable{"JSTDM", 2};

template <ExportedTable& exported>
HFT provide(HSTableServer server, uint32_t version) {
  if (version != kExportedVersion) return nullptr;
  if (!exported.table) {
    exported.table = HavrSupport::newTable(server, exported.operations);
    if (exported.fill) exported.fill(exported.table);
  }
  return exported.table;
}

template <ExportedTable& exported>
void offer() {
  exported.table = nullptr;
  HavrSupport::newTableServer(exported.name, &provide<exported>, nullptr, nullptr);
}

}  // namespace

void offerExportedTables() {
  offer<commentsTable>();
  offer<soapTable>();
  offer<jstdmTable>();
}
