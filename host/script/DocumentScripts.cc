/*
 * Collects the JavaScript that a PDF or a comment file brings and runs it in the document's guest
 * realm. When a document opens, scriptsIn reads the name tree and then the open action, and runAll
 * runs them in that order; comment files come in through runScriptsOfCommentFile. FileScripts
 * limits how much is taken in, runAll how much memory may be used. RunningScript remembers which
 * script is running, so that native code can ask for its name. Nothing is run before
 * runScriptsOfOpenedDocuments has been called.
 */
#include "host/script/DocumentScripts.h"

#include <filesystem>
#include <string>
#include <vector>

#include "host/api/DocumentScripts.h"
#include "host/api/Notifications.h"
#include "host/core/Console.h"
#include "host/core/Errors.h"
#include "host/core/HostStart.h"
#include "host/pdf/objects/NameTrees.h"
#include "host/pdf/objects/StreamData.h"
#include "host/script/DocumentObjects.h"
#include "host/script/ScriptRunner.h"
#include "host/script/ScriptStart.h"
#include "host/widgets/Alerts.h"

namespace viewer {
namespace {

struct FileScript {
  std::string name;
  std::string source;
  // Only such a script tells its name through RunningScript::key.
  bool isInNameTree = false;
};

struct CommentFiles {
  explicit CommentFiles(Document&) {}
  std::vector<std::string> withScripts;
};

bool gRunsScriptsOfFiles = false;

constexpr size_t kMostScripts = 1000;
constexpr size_t kMostText = 4 << 20;  // of all scripts together: a small file can list a long one many times

// --- What the file holds -------------------------------------------------------------------------

class FileScripts {
 public:
  // Answers false when there is no room for more scripts. Actions of other kinds are passed over.
  bool add(const std::string& name, QPDFObjectHandle action) {
    // Answers true for other actions, so that the walk through the name tree goes on.
    if (!action.isDictionary() || !action.getKey("/S").isNameAndEquals("/JavaScript")) return true;
    return addText(name, action.getKey("/JS"));
  }
  bool addText(const std::string& name, QPDFObjectHandle text) {
    std::string source;
    // The number is tested before anything is decoded. Text that cannot be read ends the
    // collecting just as too much of it does; a script that fills the remaining room exactly is
    // still taken.
    if (all.size() >= kMostScripts || !shielded([&] { source = textIn(text); }) || source.size() > left_) {
      printLine(name + ": This script and those after it are not run: they are damaged, too long or too many.");
      return false;
    }
    // Has to come before the move, which leaves source without its length.
    left_ -= source.size();
    all.push_back({name, std::move(source)});
    return true;
  }

  std::vector<FileScript> all;

 private:
  std::string textIn(QPDFObjectHandle text) const {
    // Decoded bytes go through a PDF string to become UTF-8. That can make them longer, so addText
    // measures the result again although decoding has a limit too.
    if (text.isStream()) return QPDFObjectHandle::newString(decodedData(text, left_)).getUTF8Value();
    return text.isString() ? text.getUTF8Value() : "";
  }

  size_t left_ = kMostText;
};

std::vector<FileScript> scriptsIn(Document& document) {
  FileScripts scripts;
  bool hasRoom = true;
  if (const MoxObj tree = nameTreeOf(document, "JavaScript", false))
    forEachName(tree, [&](MoxObj key, MoxObj action) {
      // Assigns and answers at once: false ends the walk and also keeps the open action from being
      // added.
      return hasRoom = scripts.add(objectOf(key).getUTF8Value(), objectOf(action));
    });
  // Set before the open action joins the list, so that one stays unflagged.
  for (FileScript& script : scripts.all) script.isInNameTree = true;
  if (hasRoom) scripts.add("OpenAction", document.pdf().getRoot().getKey("/OpenAction"));
  return std::move(scripts.all);
}

// --- Running them --------------------------------------------------------------------------------

// Lives for as long as a script runs. Its dialog may open another document, whose scripts then run inside it.
class RunningScript {
 public:
  // The constructor puts itself on top of the chain and keeps the one below, which the destructor
  // puts back. They must therefore end in reverse order, as local variables do.
  RunningScript(const FileScript& script, QSContext context)
      : script_(script), context_(context), outer_(std::exchange(innermost_, this)) {}
  ~RunningScript() { innermost_ = outer_; }
  RunningScript(const RunningScript&) = delete;
  RunningScript& operator=(const RunningScript&) = delete;

  static std::string key() {
    // If another context is current, it is not this script that asks, and the answer is empty.
    const bool runs = innermost_ && innermost_->context_ == ScriptEngine::get().current();
    return runs && innermost_->script_.isInNameTree ? innermost_->script_.name : "";
  }

 private:
  static inline const RunningScript* innermost_ = nullptr;
  // Not a copy, so the list of scripts must outlive the run.
  const FileScript& script_;
  const QSContext context_;
  const RunningScript* const outer_;
};

void run(const FileScript& script, PDDoc document) {
  QSObject self = documentObject(document, DocumentSide::guest);
  QSContext context = self->context;
  const GuestEvent event(context, atom("Doc"), atom("Open"));
  const RunningScript running(script, context);
  // An error in the script itself is only printed, and runAll goes on with the next. What is
  // raised instead, runAll takes as a reason to stop.
  if (!runText(context, script.source, script.name, self)) printLine(describe(context->exception, script.name));
}

// A script that had to be stopped takes along what the others built on, so these are not run.
void runAll(const std::vector<FileScript>& scripts, PDDoc document) {
  constexpr size_t kMostGrowth = 64 << 20;  // by the scripts before; each has a limit of its own, too
  // Measured once, so the growth of all scripts adds up. A process that starts at 200 MiB gets no
  // further script once it is above 264 MiB.
  const size_t mostMemory = memoryOfProcess() + kMostGrowth;
  for (const FileScript& script : scripts) {
    // A script before may have led to the closing of the document.
    if (!findDocument(document)) return;
    if (memoryOfProcess() > mostMemory)
      return printLine(script.name + ": Not run: the scripts before it took too much memory.");
    const ScriptEngine::Scope scope;
    if (shielded([&] { run(script, document); })) continue;
    return printLine(script.name + ": " + lastErrorMessage());
  }
}

bool askToRun(PDDoc document, const std::string& file) {
  constexpr int kRun = 1, kDoNotRun = 2;
  Alert alert{.document = HavrView::documentShowing(document),
              .icon = kAlertCaution,
              .message = "Run the script that \"" + file + "\" brings?",
              .detail = "It could change or delete the comments that this document has already.",
              .buttons = {{kDoNotRun, "&Do Not Run"}, {kRun, "&Run"}}};
  // Any answer but Run counts as no. The document is looked up after the alert, as it may have
  // closed meanwhile.
  return showAlert(alert) == kRun && findDocument(document);
}

void documentDidOpen(HVDoc shown, int32_t error, void*) {
  if (error != 0) return;
  const PDDoc document = HavrView::modelDocumentOf(shown);
  runAll(scriptsIn(documentOf(document)), document);
}

}  // namespace

void provideDocumentScripts() {
  gQSHFT->provide<QSHFT::runningScriptName, [](HSText name) { setText(name, RunningScript::key()); }>();
}

void runScriptsOfOpenedDocuments() {
  // A second call changes nothing, so the scripts do not run twice for one opening.
  if (std::exchange(gRunsScriptsOfFiles, true)) return;
  constexpr int32_t kFirst = -1000;  // what plug-ins do with a new document depends on what its scripts have told them
  Notifications::documentDidOpen.listen(nullptr, &documentDidOpen, nullptr, kFirst);
}

void runScriptsOfCommentFile(PDDoc document, const std::string& path, QPDFObjectHandle texts, bool hasOtherComments) {
  if (!gRunsScriptsOfFiles || texts.isNull()) return;
  FileScripts scripts;
  // A single text is treated like an array of one. After a text that finds no room the rest is
  // left, but those before it are still run.
  for (const QPDFObjectHandle& text : texts.wrapInArray().getArrayAsVector())
    if (!scripts.addText("AfterPermsReady", text)) break;
  const std::string file = std::filesystem::path(path).filename();
  // Without other comments there is nothing to lose, so the person is not asked.
  if (scripts.all.empty() || (hasOtherComments && !askToRun(document, file))) return;
  // Noted before the run, so the file is listed even if its scripts fail.
  documentOf(document).part<CommentFiles>().withScripts.push_back(file);
  runAll(scripts.all, document);
}

const std::vector<std::string>& commentFilesWithScripts(PDDoc document) {
  return documentOf(document).part<CommentFiles>().withScripts;
}

}  // namespace viewer
