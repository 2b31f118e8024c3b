/*
 * Makes the script objects of documents and of the application when they are first asked for, and
 * ends those of documents. gDocuments holds one object for each pair of document and side; an
 * application object is held by its context. Plug-ins register procedures by class name: those in
 * gMadeProcedures run for each new object and for those that exist already, those in
 * gEndProcedures when a document's object ends. An object ends when its document closes or its
 * realm ends, and both ways lead to endDocument.
 */
#include "host/script/DocumentObjects.h"

#include <strings.h>

#include <string_view>

#include "host/api/ScriptMembers.h"
#include "host/api/ScriptStartUp.h"
#include "host/core/Errors.h"
#include "host/core/files/Files.h"
#include "host/pdf/documents/Documents.h"
#include "host/pdf/pages/Pages.h"
#include "host/script/FancyAlert.h"
#include "host/script/ScriptDialogs.h"
#include "host/script/ScriptLibrary.h"
#include "host/script/ScriptObjects.h"
#include "host/script/ScriptPrompt.h"
#include "host/script/ScriptStart.h"
#include "host/script/ScriptText.h"
#include "host/script/StringDictionaries.h"

namespace viewer {
namespace {

constexpr const char* kDocumentClass = "Doc";
constexpr const char* kApplicationClass = "App";

struct MadeProcedure {
  QSHFT::ObjectProcedure* procedure;
  std::string className;
  void* clientData;
};
struct EndProcedure {
  QSHFT::ObjectEndProcedure* procedure;
  std::string className;
  void* clientData;
};
std::vector<MadeProcedure> gMadeProcedures;
std::vector<EndProcedure> gEndProcedures;

// An entry is made by documentObject and taken out by endDocument, nowhere else.
std::map<std::pair<PDDoc, DocumentSide>, ObjectReference> gDocuments;

// The procedure runs with the object's own context as the running one. If it raises, the others
// are still told.
void tellMade(const MadeProcedure& each, QSObject object) {
  const ScriptEngine::Scope scope;
  const ScriptEngine::Running running(object->context);
  shielded([&] { each.procedure(each.clientData, object); });
}

void tellAllMade(std::string_view className, QSObject object) {
  // Goes over a copy, since a procedure may register another one and so move the vector. The
  // newcomer misses nothing: the object is already stored, and registerObjectProcedure tells it of
  // stored ones.
  for (const MadeProcedure& each : std::vector(gMadeProcedures))
    if (each.className == className) tellMade(each, object);
}

// Native code may still hold the object: its members find no document any more.
void endDocument(PDDoc document, DocumentSide side) {
  // Taken out before any procedure is called, so that a second call for the same key finds nothing
  // to end. The node still holds the object until this function is left.
  const auto node = gDocuments.extract({document, side});
  if (!node) return;
  QSObject object = node.mapped().get();
  const ScriptEngine::Scope scope;
  for (const EndProcedure& each : std::vector(gEndProcedures))
    if (each.className == kDocumentClass) shielded([&] { each.procedure(object->context, object, each.clientData); });
  // Comes after the end procedures, which can thus still reach the document through the object.
  setPrivateData(object, "PDDoc", nullptr);
  // The context goes last, because the steps before it work on an object in it.
  ScriptEngine::get().endContext(object->context);
}

void endDocumentsOf(ScriptRealm& realm) {
  // The keys are gathered first: endDocument removes entries from the map, which would break a
  // loop over it.
  std::vector<std::pair<PDDoc, DocumentSide>> ending;
  for (const auto& [key, object] : gDocuments)
    if (object.get()->context->realm == &realm) ending.push_back(key);
  for (const auto& [document, side] : ending) endDocument(document, side);
}

class ClosingDocuments : public DocumentObserver {
  void documentCloses(Document& document) override {
    // Either side may have no object, as they are made on demand; endDocument passes over a
    // missing one.
    for (DocumentSide side : {DocumentSide::guest, DocumentSide::application}) endDocument(document.handle(), side);
  }
};

// --- What documents tell scripts by themselves ---------------------------------------------------

Document& documentBehind(QSObject object) { return documentOf(std::bit_cast<PDDoc>(getPrivateData(object, "PDDoc"))); }

bool getPageCount(QSObject object, const char*, QSValue value) {
  value->content = double(documentBehind(object).part<PageList>().count());
  return true;
}

bool getFileName(QSObject object, const char*, QSValue value) {
  HSFile file = documentBehind(object).file();
  HSPath path = file ? pathOf(file) : nullptr;
  // The name is copied into the script's value before the path is released. A document without a
  // file, or a file without a path, gives an empty string.
  value->content = path ? toScript(fileName(fileSystemOf(file), path)) : std::string();
  if (path) releasePath(fileSystemOf(file), path);
  return true;
}

// These raise when there is no document.
constexpr members::MemberOf<members::AnyObject> kMembers[] = {
    members::readOnly<&getPageCount, members::Access::ownDocument>("numPages"),
    members::readOnly<&getFileName, members::Access::ownDocument>("documentFileName"),
};

ObjectReference newDocumentObject(PDDoc document, DocumentSide side) {
  ScriptEngine& engine = ScriptEngine::get();
  // The guest side gets a new realm, apart from those of other documents. The application side
  // gets a new context in the realm that all application scripts share.
  QSContext context = side == DocumentSide::guest ? engine.newGuest(ScriptRealm::kDocument)
                                                  : engine.newContext(*engine.application()->realm);
  // isRealmOf recognizes a document's realm by this field of its first context.
  context->document = document;
  engine.threadOf(context);
  ObjectReference object = newObject(context, kDocumentClass);
  if (!object.get()) raise(kErrorNoMemory);
  // The handle itself is stored as the pointer, not the address of one; documentBehind turns it
  // back the same way.
  setPrivateData(object.get(), "PDDoc", std::bit_cast<void*>(document));
  members::addMembers(object.get(), kMembers);
  addLibraryMembers(object.get());
  return object;
}

// A realm that is ending no longer counts as the document's, so documentObject turns to the
// application's side for it.
bool isRealmOf(const ScriptRealm& realm, PDDoc document) {
  return realm.kind == ScriptRealm::kDocument && !realm.isEnding && realm.first->document == document;
}

void registerObjectProcedure(QSHFT::ObjectProcedure* procedure, const char* className, void* clientData) {
  // A copy and not a reference: the calls below may register more procedures, and the vector would
  // move its elements.
  const MadeProcedure added = gMadeProcedures.emplace_back(MadeProcedure{procedure, className, clientData});
  // One who registers late is told of the objects that exist already. The map is copied because a
  // procedure may cause another document object to be made.
  if (added.className == kDocumentClass)
    for (const auto& [key, object] : std::map(gDocuments)) tellMade(added, object.get());
  // Contexts without an application object are passed over; they are told of when
  // applicationObject makes it.
  if (added.className == kApplicationClass)
    for (QSContext context : ScriptEngine::get().contexts())
      if (QSObject application = context->application.get()) tellMade(added, application);
}

}  // namespace

QSObject documentObject(PDDoc document, DocumentSide side) {
  // Called only because it raises for a closed document, before an object could be stored for it.
  documentOf(document);
  if (const auto found = gDocuments.find({document, side}); found != gDocuments.end()) return found->second.get();
  // The object is stored before the plug-ins are told. A procedure that asks for the document's
  // object then gets this one instead of starting another.
  QSObject object =
      gDocuments.emplace(std::pair{document, side}, newDocumentObject(document, side)).first->second.get();
  tellAllMade(kDocumentClass, object);
  addDefaultInvite(object);
  return object;
}

QSObject documentObject(PDDoc document) {
  ScriptEngine& engine = ScriptEngine::get();
  if (!document) return applicationObject(engine.application());
  // For a document there must be a current context, as its realm decides the side.
  return documentObject(
      document, isRealmOf(*engine.current()->realm, document) ? DocumentSide::guest : DocumentSide::application);
}

// A guest gets null for any document but its own, while the application's scripts get the object
// of each open one.
QSObject documentObjectIn(const ScriptRealm& realm, PDDoc document) {
  if (!realm.isGuest()) return documentObject(document, DocumentSide::application);
  return isRealmOf(realm, document) ? documentObject(document, DocumentSide::guest) : nullptr;
}

PDDoc documentBehindObject(QSObject object) {
  for (const auto& [key, each] : gDocuments)
    if (each.get() == object) return key.first;
  return {};
}

QSObject applicationObject(QSContext context) {
  // An ended context has no use for a new object, so the first one of its realm stands in.
  if (context->hasEnded) context = context->realm->first;
  if (!context->application.get()) {
    context->application = newObject(context, kApplicationClass);
    QSObject application = context->application.get();
    if (!application) raise(kErrorNoMemory);
    addAlert(application);
    addFancyAlert(application);
    addStringDictionaries(application);
    // Guests get no prompt.
    if (!context->realm->isGuest()) addPrompt(application);
    tellAllMade(kApplicationClass, application);
  }
  return context->application.get();
}

void provideDocumentObjects() {
  provideStringDictionaries();
  // Static, since the observer is still called long after this function has returned.
  static ClosingDocuments closing;
  addDocumentObserver(closing);
  ScriptEngine::get().atEnd(&endDocumentsOf);
  HostTable& table = *gQSHFT;
  table.provide<QSHFT::documentObject, [](PDDoc document) { return documentObject(document); }>();
  table.provide<QSHFT::documentObjectFor,
                [](QSContext context, PDDoc document) { return documentObjectIn(*context->realm, document); }>();
  // Only looks and makes nothing: null when no guest object has been asked for yet.
  table.provide<QSHFT::objectOfOwnScripts, [](PDDoc document) {
    const auto found = gDocuments.find({document, DocumentSide::guest});
    return found == gDocuments.end() ? nullptr : found->second.get();
  }>();
  table.provide<QSHFT::applicationObject, [] { return documentObject({}); }>();
  table.provide<QSHFT::registerObjectProcedure, &registerObjectProcedure>();
  // Unlike those for new objects, these procedures hear only of what ends from now on.
  table.provide<QSHFT::registerObjectEndProcedure,
                [](QSHFT::ObjectEndProcedure* procedure, const char* className, void* clientData) {
                  gEndProcedures.push_back({procedure, className, clientData});
                }>();
  table.provide<QSHFT::mayWritePath, [](QSObject object, HSFileSystem fileSystem, HSPath path, const char* extension) {
    if (!object || !object->isOfTrustedEvent) return false;
    const std::string name = fileName(fileSystem, path);
    // The last dot counts, and case does not. For "pdf", "report.PDF" passes, while "a.pdf.txt"
    // fails on "txt" and ".pdf" because it begins with a dot. The extension is expected without
    // its dot.
    const size_t dot = name.rfind('.');
    return !name.starts_with('.') && dot != name.npos && strcasecmp(name.c_str() + dot + 1, extension) == 0;
  }>();
  // The engine's own objects need no notice.
  table.provide<QSHFT::annotationObjectMade, [](QSContext, QSObject) {}>();
  table.provide<QSHFT::annotationObjectMadeOfClass, [](QSContext, QSObject, const char*) {}>();
}

}  // namespace viewer
