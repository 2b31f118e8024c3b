// The script objects of open documents and of the application. Plug-ins hang their methods on each new one.
//
// A document has two: one in its own guest realm for the scripts that it brings, and one for the application's scripts.
#pragma once

#include "host/script/ScriptEngine.h"

namespace viewer {

enum class DocumentSide { guest, application };

// Answers the same object while the document is open. Raises for a closed one.
QSObject documentObject(PDDoc document, DocumentSide side);
// Answers the guest's object while a script of that very document runs, else the application's. Without a document it
// is `app`.
QSObject documentObject(PDDoc document);
// Answers the object that scripts of the realm can have; null for guests of other documents.
QSObject documentObjectIn(const ScriptRealm& realm, PDDoc document);
PDDoc documentBehindObject(QSObject object);  // null for all other objects

QSObject applicationObject(QSContext context);  // `app`: each context has its own

}  // namespace viewer
