/*
 * Collects the script files of the user's settings folder and runs them one after the other as
 * trusted start-up scripts. A file that cannot be read and a script that fails each leave a line
 * on the console, and the loop goes on.
 */
#include "host/script/StartUpScripts.h"

#include <filesystem>
#include <set>

#include "host/api/PreferenceTypes.h"
#include "host/core/Console.h"
#include "host/core/Errors.h"
#include "host/core/files/SpecialFolders.h"
#include "host/script/ScriptFiles.h"
#include "host/script/ScriptRunner.h"

namespace viewer {
namespace {

// The set sorts the paths, since a directory gives its entries in no certain order.
std::set<std::filesystem::path> startUpFiles() {
  std::set<std::filesystem::path> files;
  std::error_code error, ignored;
  // If the folder is missing, the error ends the loop before its first round and the set stays
  // empty.
  for (std::filesystem::directory_iterator entry(userFolder(kRootFolder) + "/scripts", error), end;
       !error && entry != end; entry.increment(error))
    if (entry->path().extension() == ".js" && entry->is_regular_file(ignored)) files.insert(entry->path());
  return files;
}

}  // namespace

void runStartUpScripts() {
  for (const std::filesystem::path& file : startUpFiles()) {
    const std::string name = file.filename();
    std::string source;
    if (!shielded([&] { source = readScriptFile(file); }))
      printLine(name + ": " + lastErrorMessage());
    else if (const ScriptReport report = runTrustedScript(TrustedEvent::kStartUp, {}, source, name); !report.isDone)
      printLine(report.text);
  }
}

}  // namespace viewer
