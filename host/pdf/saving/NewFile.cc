#include "host/pdf/saving/NewFile.h"

namespace viewer {

DocumentIdentifiers newIdentifiers(Document& document) {
  DocumentIdentifiers identifiers = identifiersOf(document);
  identifiers.instance = newIdentifier();
  // The key of a protected file hangs on its permanent identifier, also on an empty one.
  if (identifiers.permanent.empty() && !document.pdf().isEncrypted()) identifiers.permanent = identifiers.instance;
  return identifiers;
}

std::string trailerEntries(Document& document, const DocumentIdentifiers& identifiers,
                           const ReferenceNumber& reference) {
  DictionaryEntries trailer = withoutTable(document.pdf().getTrailer());
  trailer["/ID"] = QPDFObjectHandle::newArray(
      {QPDFObjectHandle::newString(identifiers.permanent), QPDFObjectHandle::newString(identifiers.instance)});
  std::string text;
  appendDictionary(text, trailer, reference);
  return text.substr(2, text.size() - 4);
}

}  // namespace viewer
