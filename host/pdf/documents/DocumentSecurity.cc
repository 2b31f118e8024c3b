#include "host/pdf/documents/DocumentSecurity.h"

#include <algorithm>
#include <set>
#include <vector>

#include "host/core/ForeignNames.h"

namespace viewer {
namespace {

// Null where the file has something else than a dictionary.
QPDFObjectHandle entryOf(QPDFObjectHandle dictionary, const char* key) {
  return dictionary.isDictionary() ? dictionary.getKey(key) : QPDFObjectHandle::newNull();
}

std::vector<QPDFObjectHandle> elementsOf(QPDFObjectHandle array) {
  return array.isArray() ? array.getArrayAsVector() : std::vector<QPDFObjectHandle>();
}

bool isSignature(QPDFObjectHandle value) { return entryOf(value, "/ByteRange").isArray(); }

QPDFObjectHandle certificationOf(Document& document) {
  return entryOf(document.pdf().getRoot().getKey("/Perms"), "/DocMDP");
}

std::vector<QPDFObjectHandle> signedFieldsOf(Document& document) {
  std::vector<QPDFObjectHandle> found,
      fields = elementsOf(entryOf(document.pdf().getRoot().getKey("/AcroForm"), "/Fields"));
  std::set<const QPDFObject*> seen;
  while (!fields.empty()) {
    const QPDFObjectHandle field = fields.back();
    fields.pop_back();
    if (!seen.insert(field.getObjectPtr()).second) continue;
    if (isSignature(entryOf(field, "/V"))) found.push_back(field);
    std::ranges::copy(elementsOf(entryOf(field, "/Kids")), std::back_inserter(fields));
  }
  return found;
}

}  // namespace

HSAtom securityHandlerOf(Document& document) {
  QPDFObjectHandle encryption = document.pdf().getTrailer().getKey("/Encrypt");
  if (!encryption.isDictionary() || !encryption.getKey("/Filter").isName()) return kNoAtom;
  return atomOfStranger(encryption.getKey("/Filter").getName().substr(1));
}

bool isCertified(Document& document) { return certificationOf(document).isDictionary(); }

bool certificationAllowsComments(Document& document) {
  constexpr int kFormsAndComments = 3;  // 1 allows no change; 2, the default, filling in forms
  if (!isCertified(document)) return true;
  return std::ranges::any_of(elementsOf(entryOf(certificationOf(document), "/Reference")), [](QPDFObjectHandle rule) {
    QPDFObjectHandle level = entryOf(entryOf(rule, "/TransformParams"), "/P");
    return entryOf(rule, "/TransformMethod").isNameAndEquals("/DocMDP") && level.isInteger() &&
           level.getIntValue() == kFormsAndComments;
  });
}

bool isSigned(Document& document) {
  if (document.baseFile().isOurs()) return false;  // it was written anew already
  QPDFObjectHandle catalog = document.pdf().getRoot();
  if (isSignature(certificationOf(document)) || isSignature(entryOf(catalog.getKey("/Perms"), "/UR3"))) return true;
  return !signedFieldsOf(document).empty();
}

void removeSignatures(Document& document) {
  for (QPDFObjectHandle field : signedFieldsOf(document)) field.removeKey("/V");
  QPDFObjectHandle catalog = document.pdf().getRoot();
  for (const char* key : {"/Perms", "/DSS"}) catalog.removeKey(key);
  if (QPDFObjectHandle form = catalog.getKey("/AcroForm"); form.isDictionary()) form.removeKey("/SigFlags");
}

void provideDocumentSecurity() {
  HostTable& table = *gPDModelHFT;
  static constexpr auto handlerName = [](PDDoc document) { return securityHandlerOf(documentOf(document)); };
  table.provide<PDModel::securityHandlerName, handlerName>();
  table.provide<PDModel::isCertified, [](PDDoc document) { return isCertified(documentOf(document)); }>();
}

}  // namespace viewer
