/*
 * Keeps script files whose functions other scripts call like native members, and runs those
 * functions with rights in a context of the library's own. Registering only collects sources,
 * helpers and names; prepare() compiles them once a moment passes, a member is called or a trusted
 * script reads "viewer". A call goes from runMember to callLibrary, which carries the arguments in
 * and the result or the exception out. All of it shares one Library: its script objects are
 * dropped when the application's heap ends, while sources, helpers and moments stay, so that
 * prepare() can build everything again.
 */
#include "host/script/ScriptLibrary.h"

#include <algorithm>
#include <set>

#include "host/api/Notifications.h"
#include "host/api/ScriptStartUp.h"
#include "host/core/Console.h"
#include "host/core/Errors.h"
#include "host/core/HostStart.h"
#include "host/core/IdleCalls.h"
#include "host/plugins/PluginLoader.h"
#include "host/script/DocumentObjects.h"
#include "host/script/NativeMembers.h"
#include "host/script/ScriptObjects.h"
#include "host/script/ScriptRunner.h"
#include "host/script/ScriptStart.h"
#include "host/script/helpers/Helpers.h"

namespace viewer {
namespace {

using members::Access;

ScriptEngine& engine() { return ScriptEngine::get(); }

struct File {
  std::string name, source;
  std::vector<std::string> functions;
};

// When the library does something by itself: for each name `shared` has a function that takes the work.
constexpr const char *kAtStart = "whenStarted", *kAtFirstNeed = "whenPrepared";

// The three object references and compiledFiles go together: forgetCompiled resets them at once,
// and the rest outlives the heap. compiledFiles counts from the front, so at 2 the next file to
// compile is files[2].
struct Library {
  std::vector<File> files;
  std::set<std::string, std::less<>> functionNames;
  std::vector<LibraryHelper> helpers;
  std::set<std::string> momentsPassed;
  QSContext context = nullptr;
  ObjectReference viewer, shared, functions;
  size_t compiledFiles = 0;
};

// The instance is never destroyed, so its object references are not released among the static
// objects at exit.
Library& library() {
  static Library& instance = *new Library;
  return instance;
}

// "function MQsummarize(" at the beginning of a line.
std::vector<std::string> functionsIn(std::string_view source) {
  std::vector<std::string> names;
  for (const std::string_view prefix : {"function MQ", "function CB", "function ML"})
    for (size_t at = source.find(prefix); at != source.npos; at = source.find(prefix, at + 1)) {
      // With "function MQadd(a)" at offset 0, the name begins at 9 and the bracket is at 14, so
      // five characters are taken: "MQadd".
      const size_t name = at + std::string_view("function ").size();
      // An indented function has a space before it, not a line break, so it is passed over and
      // stays private to its file.
      if (at == 0 || source[at - 1] == '\n') names.emplace_back(source.substr(name, source.find('(', name) - name));
    }
  return names;
}

// --- Rights --------------------------------------------------------------------------------------

// shared.runWithRights(work). It takes no time from a script of the person's, but from that of a document.
bool runWithRights(QSObject, const char*, QSArguments arguments, QSValue result) {
  QSObject work = QSHFT::getArgument(arguments, 0)->object();
  if (!work) raise(kErrorBadParameter);
  std::optional<ScriptHeap::Waiting> withoutLimit;
  if (engine().guestsUnderWay() == 0) withoutLimit.emplace();
  const TrustedEvent event(TrustedEvent::kBatch);
  return QSHFT::callMethod(work, "call", nullptr, result) || throwWhenDone(work->context->exception);
}

// Call-backs of the library come without rights. No other script can reach `shared`.
constexpr members::MemberOf<members::AnyObject> kOfShared[] = {
    members::method<&runWithRights, Access::anybody>("runWithRights"),
};

// --- Compiling -----------------------------------------------------------------------------------

// The file keeps its line numbers, and its other names to itself.
void compile(const File& file) {
  const Library& all = library();
  // The wrapper opens on the source's own first line, which keeps the line numbers. The line break
  // after the source ends a closing "//" comment, which would otherwise swallow the assignments.
  std::string text = "(function (viewer, shared) { 'use strict'; " + file.source + "\n";
  // For MQadd this appends "this.MQadd = MQadd;". The call below passes all.functions as "this",
  // so callLibrary finds the function there by its name.
  for (const std::string& name : file.functions) text += "this." + name + " = " + name + ";";
  QSValueRec function{all.context, {}};
  ObjectReference held;
  // The function value and the references live outside this work, because a script error jumps out
  // of duk_call_method and would skip their destructors.
  const auto run = [&](duk_context* ctx) {
    engine().push(ctx, function);
    for (const ObjectReference* each : {&all.functions, &all.viewer, &all.shared}) engine().push(ctx, each->get());
    duk_call_method(ctx, 2);
  };
  if (!runText(all.context, text + "})", file.name, nullptr, &function) ||
      !engine().attemptOn(engine().freeThreadOf(all.context, held), all.context, run))
    raise(kErrorBadState, describe(all.context->exception, file.name).c_str());
}

// A failure is printed and not raised, so the moments that follow still get their turn.
void runWorkOf(const std::string& moment) {
  const Library& all = library();
  QSArgumentsRec arguments{all.context, {{all.context, moment}}};
  if (!QSHFT::callMethod(all.shared.get(), "runWorkOf", &arguments, nullptr))
    printLine(describe(all.context->exception, moment));
}

void prepare() {
  Library& all = library();
  if (!all.context) all.context = engine().newContext(*engine().application()->realm);
  const ScriptEngine::Running running(all.context);
  if (!all.functions.get()) {
    engine().threadOf(all.context);
    for (ObjectReference* each : {&all.viewer, &all.shared, &all.functions}) *each = newObject(all.context, "Library");
    members::addMembers(all.viewer.get(), all.helpers);
    members::addMembers(all.shared.get(), kOfShared);
  }
  // Without new files the moments must not run again. In the loop below the count rises before
  // compile() runs, so a file that raises is not tried again by the next call.
  if (all.compiledFiles == all.files.size()) return;
  while (all.compiledFiles < all.files.size()) compile(all.files[all.compiledFiles++]);
  // The set is sorted, so "whenPrepared" runs before "whenStarted" whichever came first. The loop
  // walks a copy, which moments added meanwhile do not join.
  for (const std::string& moment : std::set(all.momentsPassed)) runWorkOf(moment);  // anew, after a broken heap
}

// A moment that has passed does nothing while the files are compiled. After forgetCompiled it
// comes here again, and prepare() repeats its work.
void passMoment(const char* moment) {
  const bool isFirst = !library().momentsPassed.contains(moment);
  if (!isFirst && library().compiledFiles > 0) return;
  const ScriptEngine::Bracket bracket;
  const bool isDone = shielded([&] {
    const TrustedEvent event(TrustedEvent::kBatch);
    prepare();
    if (!isFirst) return;
    // Entered only after prepare(), whose loop would otherwise run this moment too, and the work
    // would be done twice.
    library().momentsPassed.insert(moment);
    runWorkOf(moment);
  });
  if (!isDone) printLine(lastErrorMessage());
}

// Runs after a script had to be stopped. The items of menus and the pages that the library makes went with its objects.
void beginAnew(void*) { passMoment(kAtStart); }

// If the start has not passed yet, nothing is scheduled, and the next prepare() compiles the
// files.
void forgetCompiled(ScriptRealm& realm) {
  if (realm.isGuest()) return;
  Library& all = library();
  all.viewer = all.shared = all.functions = {};
  all.compiledFiles = 0;
  if (all.momentsPassed.contains(kAtStart)) callDeferred(&beginAnew, nullptr);
}

// --- Calling -------------------------------------------------------------------------------------

QSValueRec forLibrary(const QSValueRec& value) {
  // Plain values and the application's own objects pass unchanged. A guest's object is exchanged
  // for the application's object of the same document, so library code with rights never touches
  // the guest's.
  QSObject object = value.object();
  if (!object || !object->context->realm->isGuest()) return value;
  const PDDoc document = documentBehindObject(object);
  if (!document) raise(kErrorBadParameter, "The viewer's scripts take no objects from those of a document.");
  return {value.context, ObjectReference(documentObject(document, DocumentSide::application))};
}

bool runMember(QSObject object, const char* name, QSArguments arguments, QSValue result) {
  return callLibrary(object, name, arguments, result) || throwWhenDone(object->context->exception);
}

// Scripts without rights get no such object, and asking for it is no error: "typeof viewer" tells them.
bool getViewer(QSObject, const char*, QSValue value) {
  // The value is left as it came, and nothing is compiled for a script without rights.
  if (!isTrustedEvent()) return true;
  prepare();
  value->content = library().viewer;
  return true;
}

// The plug-in shows script dialogs. Its second way in leaves out the warning that marks those of documents.
bool execDialog(QSObject viewer, const char* name, QSArguments arguments, QSValue result) {
  auto* withoutWarning = reinterpret_cast<QSHFT::Method*>(findInPlugins("TDMDialogUDExec"));
  if (withoutWarning && engine().guestsUnderWay() == 0) return withoutWarning(viewer, name, arguments, result);
  QSObject application = applicationObject(library().context);
  const GuestEvent event(library().context, atom("Internal"), atom("Exec"));
  return QSHFT::callMethod(application, name, arguments, result) || throwWhenDone(application->context->exception);
}

constexpr LibraryHelper kHelpers[] = {members::method<&execDialog, Access::trusted>("execDialog")};

}  // namespace

void addLibraryFile(const LibraryFile& file) {
  const File& added =
      library().files.emplace_back(File{std::string(file.name), std::string(file.source), functionsIn(file.source)});
  library().functionNames.insert(added.functions.begin(), added.functions.end());
}

// The helpers are also kept, because prepare() must add them to each new viewer object; one that
// exists already gets them here.
void addLibraryHelpers(std::span<const LibraryHelper> helpers) {
  Library& all = library();
  all.helpers.insert(all.helpers.end(), helpers.begin(), helpers.end());
  if (QSObject viewer = all.viewer.get()) members::addMembers(viewer, helpers);
}

// The document needs its MQDefaultInvite member before this; addLibraryMembers gives it one if a
// library file declares that function.
void addDefaultInvite(QSObject document) {
  const auto member = [document](const char* name) {
    QSValueRec key{document->context, std::string(name)}, value{document->context, {}};
    QSHFT::getProperty(document, &key, &value);
    return value;
  };
  if (const QSValueRec collab = member("Collab"); collab.object())
    setProperty(collab.object(), "invite", member("MQDefaultInvite"));
}

// A getter rather than a stored object: rights are checked at each reading, and after a broken
// heap it hands out the new object.
void addViewerObject(QSObject global) {
  members::addMember<members::AnyObject>(global, members::readOnly<&getViewer, Access::anybody>("viewer"));
}

// One native function serves all names and finds the library's function by the name it is called
// with. The names lie in a set that nothing is removed from, so their pointers stay valid.
void addLibraryMembers(QSObject object) {
  for (const std::string& name : library().functionNames) {
    members::addMember<members::AnyObject>(object, members::method<&runMember, Access::trusted>(name.c_str()));
    QSHFT::setPropertyAttribute(object, name.c_str(), QSHFT::kPermanent, true);
  }
}

bool isLibraryCall(QSObject object, std::string_view name) {
  return library().functionNames.contains(name) &&
         (object == object->context->global.get() || object == object->context->application.get() ||
          documentBehindObject(object));
}

bool callLibrary(QSObject object, const std::string& name, QSArguments arguments, QSValue result) {
  const ScriptEngine::Bracket bracket;
  QSContext caller = object->context;
  const PDDoc self = documentBehindObject(object);
  // The event belongs to the document that the member was called on, or else to the first argument
  // with a document behind it: for (5, docA, docB) on the global object, docA.
  PDDoc document = self;
  std::vector<QSValueRec> values;
  if (arguments)
    for (const QSValueRec& each : arguments->values) {
      values.push_back(forLibrary(each));
      if (!document && each.object()) document = documentBehindObject(each.object());
    }
  const TrustedEvent event(TrustedEvent::kBatch, document);
  // Comes before the context is read, since the first call creates it.
  prepare();
  QSContext context = library().context;
  const ScriptEngine::Running running(context);
  QSObject target = self ? documentObject(self, DocumentSide::application) : context->global.get();
  ObjectReference held;
  const bool isDone = engine().attemptOn(engine().freeThreadOf(context, held), context, [&](duk_context* ctx) {
    // Two arguments need five places: the functions object, the function, "this" and the
    // arguments.
    duk_require_stack(ctx, duk_idx_t(values.size()) + 3);
    engine().push(ctx, library().functions.get());
    duk_get_prop_string(ctx, -1, name.c_str());
    engine().push(ctx, target);
    for (const QSValueRec& each : values) engine().push(ctx, each);
    duk_call_method(ctx, duk_idx_t(values.size()));
    if (result) engine().pull(ctx, -1, *result);
  });
  // The caller looks for the exception in its own context, so it is carried over, unless the
  // library called itself and has it there already.
  if (!isDone && caller != context)
    engine().setException(caller, context->exception, describe(context->exception, name), 0);
  return isDone;
}

// Nothing is compiled here; the two listeners at the end start that through passMoment.
void provideScriptLibrary() {
  for (const LibraryFile& file : builtInLibraryFiles()) addLibraryFile(file);
  addLibraryHelpers(kHelpers);
  addPersonHelpers();
  addFileHelpers();
  engine().atEnd(&forgetCompiled);
  Notifications::applicationDidInitialise.listen(
      nullptr, [](void*) { passMoment(kAtStart); }, nullptr);
  gQSHFT->provide<QSHFT::prepareEngine, [] { passMoment(kAtFirstNeed); }>();
}

}  // namespace viewer
