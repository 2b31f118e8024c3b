// What several members make of their arguments.
#pragma once

#include <optional>
#include <string>

#include "plugin/collab/records/CWorkflowInfo.h"
#include "plugin/collab/script/MemberCall.h"

namespace collabscript {

// The text of a string or a String object, in UTF-8; none for every other value, and for null.
std::optional<std::string> StringOf(QSValue value);
PDDoc DocumentOf(QSValue value);            // null when it is no document's object
CWorkflowInfo::Date DateOf(QSValue value);  // none for what names no time, and for null

HVDoc ViewOf(PDDoc document);                // null for null
CWorkflowInfo* OwnRecordOf(PDDoc document);  // of this very file; null for null
// The review of a document's object, or that of a string: a document's URL, or its ID. For a document's script there is
// no other review than its own.
CWorkflowInfo* RecordOf(QSValue reference);

// A question to a name server can carry words to a stranger. For a document's script there are only those about the
// server from which the document came.
bool MayLookUp(const std::string& url);

// Refuses unless it is an object of the class "Feat", which only the plug-in for automated trials hands out.
void RequireFeat(const MemberCall& call, QSObject feat);

}  // namespace collabscript
