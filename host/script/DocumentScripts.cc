#include "host/script/DocumentScripts.h"

#include <chrono>
#include <string>
#include <vector>

#include "host/api/Notifications.h"
#include "host/core/Errors.h"
#include "host/core/HostStart.h"
#include "host/pdf/objects/NameTrees.h"
#include "host/pdf/objects/StreamData.h"
#include "host/script/DocumentObjects.h"
#include "host/script/ScriptConsole.h"
#include "host/script/ScriptRunner.h"

namespace viewer {
namespace {

struct FileScript {
  std::string name;
  std::string source;
};

constexpr size_t kMostScripts = 1000;

// --- What the file holds -------------------------------------------------------------------------

std::string textIn(QPDFObjectHandle text) {
  if (text.isStream()) return QPDFObjectHandle::newString(decodedData(text)).getUTF8Value();
  return text.isString() ? text.getUTF8Value() : "";
}

// Actions of other kinds are none of ours.
void add(std::vector<FileScript>& scripts, const std::string& name, QPDFObjectHandle action) {
  if (scripts.size() >= kMostScripts || !action.isDictionary() || !action.getKey("/S").isNameAndEquals("/JavaScript"))
    return;
  std::string source;
  if (shielded([&] { source = textIn(action.getKey("/JS")); })) scripts.push_back({name, std::move(source)});
}

std::vector<FileScript> scriptsIn(Document& document) {
  std::vector<FileScript> scripts;
  if (const MoxObj tree = nameTreeOf(document, "JavaScript", false))
    forEachName(tree, [&](MoxObj key, MoxObj action) {
      add(scripts, objectOf(key).getUTF8Value(), objectOf(action));
      return scripts.size() < kMostScripts;
    });
  add(scripts, "OpenAction", document.pdf().getRoot().getKey("/OpenAction"));
  return scripts;
}

// --- Running them --------------------------------------------------------------------------------

void run(const FileScript& script, PDDoc document) {
  const GuestEvent event(atom("Doc"), atom("Open"), document);
  QSObject self = documentObject(document);
  QSContext context = self->context;
  if (!runText(context, script.source, script.name, self)) printLine(describe(context->exception, script.name));
}

// One that had to be stopped takes along what the others built on.
void runAll(const std::vector<FileScript>& scripts, PDDoc document) {
  using Clock = std::chrono::steady_clock;
  const Clock::time_point end = Clock::now() + ScriptEngine::get().longestTime();
  for (const FileScript& script : scripts) {
    if (!findDocument(document) || Clock::now() > end) return;
    const ScriptEngine::Scope scope;
    if (shielded([&] { run(script, document); })) continue;
    return printLine(script.name + ": " + lastErrorMessage());
  }
}

void documentDidOpen(HVDoc shown, int32_t error, void*) {
  if (error != 0) return;
  const PDDoc document = HavrView::modelDocumentOf(shown);
  runAll(scriptsIn(documentOf(document)), document);
}

}  // namespace

void runScriptsOfOpenedDocuments() {
  constexpr int32_t kLast = 1000;  // the plug-ins know the document by then
  Notifications::documentDidOpen.listen(nullptr, &documentDidOpen, nullptr, kLast);
}

}  // namespace viewer
