/*
 * Adds the file specification to what an icon comment reads and writes. The base class handles its
 * own properties first in both directions, and PDAttachInit registers the type with the factory,
 * which must exist by then.
 */
#include "plugin/model/types/icons/CPDAttach.h"

#include "host/api/Mox.h"
#include "host/api/PDModel.h"
#include "plugin/model/CPDAnnotFactory.h"

void CPDAttach::getParams(CPDParamsRequest& request) {
  CPDIconAnnot::getParams(request);
  request.fill(FSMoxObj_K, [this] { return Mox::entryValue(getDictionary(), FS_K); });
}

void CPDAttach::setParams(CAgg& params) {
  CPDIconAnnot::setParams(params);
  CAgg* const file = given(params, FSMoxObj_K);
  if (!file) return;
  const MoxObj specification = file->toMoxObj(PDModel::objectStore(getDoc()));  // a copy when it comes from elsewhere
  // Made before the entry is put and destroyed after it, so that it spans the change.
  const CPDEntryChange change(getAnnot(), FS_K);
  Mox::putEntry(getDictionary(), FS_K, specification);
}

void PDAttachInit() {
  gCPDAnnotFactory->addImplFactory(FileAttachment_K, std::make_unique<CPDIconAnnotFactoryOf<CPDAttach>>());
  gCPDAnnotFactory->addBadDefault(FSMoxObj_K);  // a file is one comment's own
}

void PDAttachTerm() { gCPDAnnotFactory->removeImplFactory(FileAttachment_K); }
