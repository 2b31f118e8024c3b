#include "host/pdf/documents/DocumentSecurity.h"

#include "host/core/HostStart.h"

namespace viewer {

HSAtom securityHandlerOf(Document& document) {
  QPDFObjectHandle encryption = document.pdf().getTrailer().getKey("/Encrypt");
  if (!encryption.isDictionary() || !encryption.getKey("/Filter").isName()) return kNoAtom;
  return atom(encryption.getKey("/Filter").getName().substr(1));
}

bool isCertified(Document& document) {
  QPDFObjectHandle permissions = document.pdf().getRoot().getKey("/Perms");
  return permissions.isDictionary() && permissions.getKey("/DocMDP").isDictionary();
}

void provideDocumentSecurity() {
  HostTable& table = *gPDModelHFT;
  static constexpr auto handlerName = [](PDDoc document) { return securityHandlerOf(documentOf(document)); };
  table.provide<PDModel::securityHandlerName, handlerName>();
  table.provide<PDModel::newSecurityHandlerName, handlerName>();  // a save keeps the protection as it is
  table.provide<PDModel::isCertified, [](PDDoc document) { return isCertified(documentOf(document)); }>();
}

}  // namespace viewer
