#include "plugin/collab/script/MemberArguments.h"

#include "plugin/collab/records/CWorkflowMgr.h"
#include "plugin/collab/records/DocumentID.h"
#include "plugin/core/CPDDoc.h"
#include "plugin/script/QSValToCAgg.h"

namespace collabscript {
namespace {

QSObject objectOf(QSValue value) { return value ? QSHFT::valueToObject(value, kEngineOwns) : nullptr; }
bool isOfClass(QSObject object, std::string_view name) { return object && QSHFT::className(object) == name; }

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
  CWorkflowInfo* const record = CWorkflowMgr::get().findInfoForDocID(CollabGetDocIDFromURL(*text));
  return record ? record : CWorkflowMgr::get().findInfoForDocID(*text);
}

HSAtom AtomOf(const MemberCall& call, const char* word) {
  const HSAtom atom = atomForScript(word);
  if (atom == kNoAtom) call.refuse(kQSFailed, "scripts have made too many names");
  return atom;
}

void RequireFeat(const MemberCall& call, QSObject feat) {
  if (!isOfClass(feat, "Feat")) call.refuse(kQSMissing, "Feat");
}

}  // namespace collabscript
