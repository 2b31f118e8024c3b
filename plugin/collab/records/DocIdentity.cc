/*
 * Reads and writes the two identifiers of a document's file through the host, and can hold them
 * steady over a stretch of code. The host fills a buffer of ours, so reading tries with more and
 * more room until the answer fits. The keeper reads both when it is made and writes them back when
 * it goes, so the document must outlive it.
 */
#include "plugin/collab/records/DocIdentity.h"

#include "host/api/PDModel.h"
#include "plugin/collab/records/DocumentID.h"
#include "plugin/core/HostExceptions.h"

DocIdentity DocIdentity::of(PDDoc document) {
  return {CollabGetDocID(document), fileIdentifierOf(document, FileIdentifier::permanent),
          fileIdentifierOf(document, FileIdentifier::instance)};
}

std::string fileIdentifierOf(PDDoc document, FileIdentifier which) {
  for (std::string bytes(64, '\0');; bytes.resize(bytes.size() * 4)) {
    const auto room = int32_t(bytes.size());
    const int32_t length =
        PDModel::documentIdentifier(document, int32_t(which), reinterpret_cast<uint8_t*>(bytes.data()), room);
    // A length equal to the room may mean a cut identifier: 64 bytes in the first buffer lead to a
    // second try with 256.
    if (length < room) return bytes.substr(0, std::size_t(length));
  }
}

void setFileIdentifiers(PDDoc document, const std::string& permanentID, const std::string& instanceID) {
  PDModel::setDocumentIdentifiers(document, reinterpret_cast<const uint8_t*>(permanentID.data()),
                                  int32_t(permanentID.size()), reinterpret_cast<const uint8_t*>(instanceID.data()),
                                  int32_t(instanceID.size()));
}

CKeepFileIdentifiers::CKeepFileIdentifiers(PDDoc document)
    : document_(document),
      permanentID_(fileIdentifierOf(document, FileIdentifier::permanent)),
      instanceID_(fileIdentifierOf(document, FileIdentifier::instance)) {}

CKeepFileIdentifiers::~CKeepFileIdentifiers() {
  // An exception that left a destructor would end the program.
  guarded([&] { setFileIdentifiers(document_, permanentID_, instanceID_); });
}
