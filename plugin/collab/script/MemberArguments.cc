#include "plugin/collab/script/MemberArguments.h"

#include "host/api/ScriptMembers.h"
#include "host/api/Wirola.h"
#include "plugin/collab/records/CWorkflowMgr.h"
#include "plugin/collab/records/DocumentID.h"
#include "plugin/collab/records/ReviewEnvironment.h"
#include "plugin/core/CPDDoc.h"
#include "plugin/core/text/miText.h"
#include "plugin/script/QSValToCAgg.h"

namespace collabscript {
namespace {

QSObject objectOf(QSValue value) { return value ? QSHFT::valueToObject(value, kEngineOwns) : nullptr; }
bool isOfClass(QSObject object, std::string_view name) { return object && QSHFT::className(object) == name; }

// What mdGetHostByName would ask the name server for. No text for a URL that needs no such question.
std::string nameToLookUp(const std::string& url) {
  EFSUrlParts parts;  // point into the URL
  if (!gWirolaHFT || url.empty() || !Wirola::splitUrl(url.c_str(), &parts)) return "";
  const std::string_view host(parts.host.text, std::size_t(parts.host.length));
  return HostIsIPAddress(host) || host == "localhost" ? "" : miStrlwr(host);
}

}  // namespace

std::optional<std::string> StringOf(QSValue value) {
  if (!isOfClass(objectOf(value), "String")) return std::nullopt;
  return CHSText::adopt(QSHFT::valueToText(value)).utf8();
}

PDDoc DocumentOf(QSValue value) { return DocumentOfScriptObject(objectOf(value)); }

CWorkflowInfo::Date DateOf(QSValue value) {
  const CAgg given = value ? QSValToCAgg(value) : CAgg();
  const bool namesTime = CAgg::Kinds{CAgg::kHSTimeRec, CAgg::kEStr, CAgg::kDouble}.has(given.getType());
  return namesTime ? CWorkflowInfo::Date(given.toHSTimeRec()) : std::nullopt;
}

HVDoc ViewOf(PDDoc document) { return CPDDoc(document).isValid() ? CPDDoc(document).getHVDoc() : HVDoc(); }

CWorkflowInfo* OwnRecordOf(PDDoc document) {
  return CPDDoc(document).isValid() ? CWorkflowMgr::get().findInfoForDoc(document) : nullptr;
}

CWorkflowInfo* RecordOf(QSValue reference) {
  const std::optional<std::string> text = StringOf(reference);
  if (!text) return OwnRecordOf(DocumentOf(reference));
  CWorkflowMgr& reviews = CWorkflowMgr::get();
  CWorkflowInfo* record = MayLookUp(*text) ? reviews.findInfoForDocID(CollabGetDocIDFromURL(*text)) : nullptr;
  if (!record) record = reviews.findInfoForDocID(*text);
  const PDDoc owner = QSHFT::ownerOfRunningScript();
  return !owner || record == OwnRecordOf(owner) ? record : nullptr;
}

bool MayLookUp(const std::string& url) {
  const PDDoc owner = QSHFT::ownerOfRunningScript();
  const std::string name = owner ? nameToLookUp(url) : "";
  return name.empty() || name == nameToLookUp(DocumentURL(owner));
}

void RequireFeat(const MemberCall& call, QSObject feat) {
  if (!isOfClass(feat, "Feat")) call.refuse(kQSMissing, "Feat");
}

}  // namespace collabscript
