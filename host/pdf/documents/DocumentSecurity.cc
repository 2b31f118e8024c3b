/*
 * Answers how a document is protected, certified and signed by looking into its trailer, catalog,
 * form and pages. signaturesOf does the main work: it gathers the places where signatures hang,
 * isSigned asks whether there are some, and removeSignatures clears them. Certification is a
 * signature too, found under /Perms.
 */
#include "host/pdf/documents/DocumentSecurity.h"

#include <algorithm>
#include <vector>

#include "host/core/ForeignNames.h"
#include "host/pdf/objects/Entries.h"
#include "host/pdf/pages/Pages.h"

namespace viewer {
namespace {

Object permissionsOf(Document& document) { return entry(document.pdf().getRoot(), "/Perms"); }
Object certificationOf(Document& document) { return entry(permissionsOf(document), "/DocMDP"); }

// The dictionary that a signature hangs on, and the entry where it hangs. Removing that entry
// takes the signature away and leaves its holder.
struct Signature {
  Object holder;
  std::string key;
};

// All that a document has. Not every program lists its fields in the form: some hang on their page alone.
std::vector<Signature> signaturesOf(Document& document) {
  std::vector<Signature> found;
  const auto addIfSigned = [&](const Object& holder, const std::string& key) {
    // /ByteRange tells which bytes of the file a signature covers. The value of a text field or a
    // check box has none and is passed over.
    if (entry(entry(holder, key), "/ByteRange").isArray()) found.push_back({holder, key});
  };
  if (Object permissions = permissionsOf(document); permissions.isDictionary())
    for (const std::string& key : permissions.getKeys()) addIfSigned(permissions, key);

  // Starts with the fields that the form lists and adds the widgets of the pages; the loop below
  // follows both to their relatives.
  std::vector<Object> fields = itemsOf(entry(entry(document.pdf().getRoot(), "/AcroForm"), "/Fields"));
  PageList& pages = document.part<PageList>();
  for (int32_t number = 0; number < pages.count(); ++number)
    std::ranges::copy_if(itemsOf(entry(pages.at(number), "/Annots")), std::back_inserter(fields),
                         [](const Object& annotation) { return hasName(annotation, "/Subtype", "/Widget"); });
  // Parents and kids lead back to each other, so without this the loop would not end. It also
  // keeps a field that both form and page show from being listed twice.
  Seen seen;
  while (!fields.empty()) {
    Object field = fields.back();
    fields.pop_back();
    if (!field.isDictionary() || !seen.isNew(field)) continue;
    addIfSigned(field, "/V");
    // The value may lie in a field above the one that the page shows.
    for (const char* key : {"/Parent", "/Kids"})
      std::ranges::copy(itemsOf(entry(field, key)), std::back_inserter(fields));
  }
  return found;
}

}  // namespace

HSAtom securityHandlerOf(Document& document) {
  QPDFObjectHandle encryption = document.pdf().getTrailer().getKey("/Encrypt");
  if (!encryption.isDictionary() || !encryption.getKey("/Filter").isName()) return kNoAtom;
  // Cuts the slash off: "/Standard" becomes "Standard".
  return atomOfStranger(encryption.getKey("/Filter").getName().substr(1));
}

bool isCertified(Document& document) { return certificationOf(document).isDictionary(); }

bool certificationAllowsComments(Document& document) {
  constexpr int kFormsAndComments = 3;  // 1 allows no change; 2, the default, filling in forms
  if (!isCertified(document)) return true;
  // A level that is missing or no integer does not match, so the answer is then the strict one, as
  // for the default. A certification with /P 2 answers false, one with /P 3 true.
  return std::ranges::any_of(itemsOf(entry(certificationOf(document), "/Reference")), [](const Object& rule) {
    Object level = entry(entry(rule, "/TransformParams"), "/P");
    return hasName(rule, "/TransformMethod", "/DocMDP") && level.isInteger() &&
           level.getIntValue() == kFormsAndComments;
  });
}

bool isSigned(Document& document) {
  // The quick question comes first, since the other walks through the pages and fields.
  return !document.baseFile().isOurs() && !signaturesOf(document).empty();  // ours was written anew already
}

void removeSignatures(Document& document) {
  // The list is complete before the first removal, so the walk does not lose its way. A signature
  // that hangs both under /Perms and on a field is listed for both places and leaves both.
  for (Signature& signature : signaturesOf(document)) signature.holder.removeKey(signature.key);
  Object catalog = document.pdf().getRoot();
  // /DSS holds the certificates and other proofs for checking signatures, and /SigFlags would go
  // on telling that there are some.
  for (const char* key : {"/Perms", "/DSS"}) catalog.removeKey(key);
  if (Object form = catalog.getKey("/AcroForm"); form.isDictionary()) form.removeKey("/SigFlags");
}

void provideDocumentSecurity() {
  HostTable& table = *gPDModelHFT;
  static constexpr auto handlerName = [](PDDoc document) { return securityHandlerOf(documentOf(document)); };
  table.provide<PDModel::securityHandlerName, handlerName>();
  table.provide<PDModel::isCertified, [](PDDoc document) { return isCertified(documentOf(document)); }>();
}

}  // namespace viewer
