/*
 * Carries out document operations as host calls on the one handle document_, which open fills and
 * close empties. The host's raises pass through to the caller, except in isValid, which turns them
 * into false.
 */
#include "plugin/core/CPDDoc.h"

#include <utility>

#include "host/api/HavrView.h"
#include "host/api/Mox.h"
#include "plugin/core/HostExceptions.h"

CPDDoc::CPDDoc(PDAnnot annot)
    : document_(PDModel::documentFromObjectStore(Mox::documentOfObject(PDModel::annotationObject(annot)))) {}

bool CPDDoc::isValid() const {
  // Retaining and releasing leaves the count as it was; a raise from either means false.
  return document_ && guarded([this] {
           acquire();
           release();
         });
}

HVDoc CPDDoc::getHVDoc() const { return HavrView::documentShowing(document_); }

void CPDDoc::open(const CHSPathName& path, bool repair, PDModel::AuthenticateProcedure* authenticate) {
  document_ = PDModel::openDocument(path.get(), path.getFileSystem(), authenticate, repair);
}

void CPDDoc::save(uint32_t flags) {
  PDSaveParameters parameters;
  parameters.flags = flags;
  PDModel::saveDocumentWithParameters(document_, &parameters);
}

void CPDDoc::save(const CHSPathName& path, uint32_t flags) {
  PDSaveParameters parameters;
  parameters.flags = flags;
  parameters.newPath = path.get();
  parameters.fileSystem = path.getFileSystem();
  PDModel::saveDocumentWithParameters(document_, &parameters);
}

void CPDDoc::close() {
  // Emptied before the call, so a close that raises leaves no handle to close twice.
  if (document_) PDModel::closeDocument(std::exchange(document_, {}));
}

bool CPDDoc::isPermitted(int32_t object, int32_t operation) const {
  return PDModel::requestPermission(document_, object, operation, nullptr) == 0;
}

void CPDDoc::setInfo(const char* key, const CHSText& text) const {
  const std::string value = text.getString();
  // Null in place of an empty text is what removes the entry.
  PDModel::setDocumentInfo(document_, key, value.empty() ? nullptr : value.data(), int32_t(value.size()));
}
