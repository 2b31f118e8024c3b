#include "host/script/DocumentObjects.h"

#include <string_view>

#include "host/core/Errors.h"
#include "host/core/Files.h"
#include "host/dialogs/FancyAlert.h"
#include "host/pdf/documents/Documents.h"
#include "host/pdf/pages/Pages.h"
#include "host/script/NativeMembers.h"
#include "host/script/ScriptObjects.h"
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

struct DocumentScripts {
  QSContext context;
  ObjectReference object;
};
std::map<PDDoc, DocumentScripts> gDocuments;
ObjectReference gApplication;

void tellMade(const MadeProcedure& each, QSObject object) {
  const ScriptEngine::Scope scope;
  shielded([&] { each.procedure(each.clientData, object); });
}

void tellAllMade(std::string_view className, QSObject object) {
  for (const MadeProcedure& each : std::vector(gMadeProcedures))
    if (each.className == className) tellMade(each, object);
}

// Native code may still hold the object: its members find no document any more.
void endDocument(PDDoc document) {
  const auto found = gDocuments.find(document);
  if (found == gDocuments.end()) return;
  const DocumentScripts scripts = std::move(found->second);
  gDocuments.erase(found);
  const ScriptEngine::Scope scope;
  for (const EndProcedure& each : std::vector(gEndProcedures))
    if (each.className == kDocumentClass)
      shielded([&] { each.procedure(scripts.context, scripts.object.get(), each.clientData); });
  setPrivateData(scripts.object.get(), "PDDoc", nullptr);
  ScriptEngine::get().endContext(scripts.context);
}

class ClosingDocuments : public DocumentObserver {
  void documentCloses(Document& document) override { endDocument(document.handle()); }
};

// --- What documents tell scripts by themselves ---------------------------------------------------

Document& documentBehind(QSObject object) { return documentOf(std::bit_cast<PDDoc>(getPrivateData(object, "PDDoc"))); }

void addDocumentMembers(QSObject object) {
  addProperty(
      object, "numPages",
      [](QSObject object, const char*, QSValue value) {
        value->content = double(documentBehind(object).part<PageList>().count());
        return true;
      },
      nullptr);
  addProperty(
      object, "documentFileName",
      [](QSObject object, const char*, QSValue value) {
        HSFile file = documentBehind(object).file();
        HSPath path = file ? pathOf(file) : nullptr;
        value->content = path ? toScript(fileName(fileSystemOf(file), path)) : std::string();
        if (path) releasePath(fileSystemOf(file), path);
        return true;
      },
      nullptr);
}

DocumentScripts newScripts(PDDoc document) {
  DocumentScripts scripts{ScriptEngine::get().newContext(), {}};
  scripts.object = newObject(scripts.context, kDocumentClass);
  if (!scripts.object.get()) raise(kErrorNoMemory);
  setPrivateData(scripts.object.get(), "PDDoc", std::bit_cast<void*>(document));
  addDocumentMembers(scripts.object.get());
  return scripts;
}

}  // namespace

QSObject documentObject(PDDoc document) {
  if (!document) return applicationObject();
  documentOf(document);
  if (const auto found = gDocuments.find(document); found != gDocuments.end()) return found->second.object.get();
  QSObject object = gDocuments.emplace(document, newScripts(document)).first->second.object.get();
  tellAllMade(kDocumentClass, object);
  return object;
}

QSObject applicationObject() {
  if (!gApplication.get()) {
    gApplication = newObject(ScriptEngine::get().application(), kApplicationClass);
    if (!gApplication.get()) raise(kErrorNoMemory);
    addFancyAlert(gApplication.get());
    addStringDictionaries(gApplication.get());
    tellAllMade(kApplicationClass, gApplication.get());
  }
  return gApplication.get();
}

void provideDocumentObjects() {
  provideStringDictionaries();
  static ClosingDocuments closing;
  addDocumentObserver(closing);
  ScriptEngine::get().atEnd([] {
    while (!gDocuments.empty()) endDocument(gDocuments.begin()->first);
    gApplication = {};
  });
  HostTable& table = *gQSHFT;
  table.provide<QSHFT::documentObject, &documentObject>();
  table.provide<QSHFT::applicationObject, &applicationObject>();
  table.provide<QSHFT::registerObjectProcedure,
                [](QSHFT::ObjectProcedure* procedure, const char* className, void* clientData) {
                  gMadeProcedures.push_back({procedure, className, clientData});
                  const MadeProcedure added = gMadeProcedures.back();
                  if (added.className == kApplicationClass && gApplication.get()) tellMade(added, gApplication.get());
                  if (added.className == kDocumentClass)
                    for (const auto& [document, scripts] : std::map(gDocuments)) tellMade(added, scripts.object.get());
                }>();
  table.provide<QSHFT::registerObjectEndProcedure,
                [](QSHFT::ObjectEndProcedure* procedure, const char* className, void* clientData) {
                  gEndProcedures.push_back({procedure, className, clientData});
                }>();
  // The engine's own objects need no notice.
  table.provide<QSHFT::annotationObjectMade, [](QSContext, QSObject) {}>();
  table.provide<QSHFT::annotationObjectMadeOfClass, [](QSContext, QSObject, const char*) {}>();
}

}  // namespace viewer
