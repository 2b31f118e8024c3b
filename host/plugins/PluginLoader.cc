/*
 * Takes plug-ins through a handshake and keeps the accepted ones in one list, in the order of
 * loading. loadPlugin and loadLinkedPlugin both end in admit, which alone adds to that list;
 * startPlugins then runs one call-back after another over it, and endPlugins goes through it
 * backwards and empties it. The entry point and the call-backs of a plug-in run under shielded, so
 * that a failure there becomes a line on standard error and a false answer.
 */
#include "host/plugins/PluginLoader.h"

#include <dlfcn.h>

#include <algorithm>
#include <cstdio>
#include <exception>
#include <memory>
#include <ranges>
#include <string>
#include <vector>

#include "host/api/Core.h"
#include "host/api/HavrSupport.h"
#include "host/api/Notifications.h"
#include "host/api/Unix.h"
#include "host/core/Errors.h"
#include "host/core/HostStart.h"
#include "host/core/Tables.h"
#include "host/pdf/Notifications.h"
#include "host/plugins/Resources.h"
#include "host/plugins/StringDictionary.h"

// One loaded plug-in. Its address is the identifier under which it registers everything.
struct HSExtensionRec {
  std::string path;
  PlatformData platform;
  // Value-initialised with the record, so a call-back that the plug-in does not fill in stays
  // null; answersTrue relies on this.
  HandshakeRecord callbacks;
  // Turns false at the first step of startPlugins that fails; the later steps and findInPlugins
  // then pass the plug-in over.
  bool active = true;
};

namespace viewer {
namespace {

using Callback = bool (*HandshakeRecord::*)();

std::vector<std::unique_ptr<HSExtensionRec>>& extensions() {
  // Never deleted, so the list is still there while static objects are destroyed at exit. The
  // unique_ptr keeps a record at its address when the vector grows.
  static auto& instance = *new std::vector<std::unique_ptr<HSExtensionRec>>;
  return instance;
}

void complain(const std::string& plugin, const std::string& trouble) {
  std::fprintf(stderr, "marqel-viewer: %s: %s\n", plugin.c_str(), trouble.c_str());
}

std::string withReason(const std::string& trouble) {
  char reason[1024];
  // This reads the last error code, so the call has to follow directly on the failure.
  HavrSupport::errorText(lastErrorCode(), reason, sizeof reason);
  return trouble + ": " + reason;
}

// The entry point answers its set-up procedure, that one the handshake, and that the call-backs.
bool meet(HSExtensionRec& extension, PluginMainProcedure* entryPoint) {
  uint32_t version = 0;
  SetupProcedure* setup = nullptr;
  if (!entryPoint(kHandshakeVersion, &version, &setup, &extension.platform) || !setup) return false;
  // The plug-in learns its identifier here, before it is in the list: until admit adds it,
  // moduleOf answers null for it.
  SetupRecord record{version, gCoreHFT->version(), &extension, gCoreHFT};
  return setup(version, &record) && record.handshake && record.handshake(version, &extension.callbacks);
}

bool admit(std::unique_ptr<HSExtensionRec> extension, PluginMainProcedure* entryPoint) {
  bool accepted = false;
  // The variable is assigned only when meet returns, so it stays false when the handshake breaks
  // off halfway.
  if (!shielded([&] { accepted = meet(*extension, entryPoint); })) {
    complain(extension->path, withReason("failed in the handshake"));
  } else if (!accepted) {
    complain(extension->path, "does not work with this viewer");
  }
  if (accepted) extensions().push_back(std::move(extension));
  return accepted;
}

bool answersTrue(HSExtensionRec& extension, Callback callback, const char* step) {
  bool (*procedure)() = extension.callbacks.*callback;
  // A call-back that is not there counts as a step that succeeded.
  if (!procedure) return true;
  bool answer = false;
  if (!shielded([&] { answer = procedure(); })) {
    complain(atomText(extension.callbacks.extensionName), withReason(std::string("failed to ") + step));
  } else if (!answer) {
    complain(atomText(extension.callbacks.extensionName), std::string("could not ") + step);
  }
  return answer;
}

// Before a plug-in's library goes, all is forgotten that could still call into it.
void unmap(HSExtensionRec& extension) {
  forgetListenersOf(&extension);
  forgetDictionaries(extension.platform.moduleHandle);
  dlclose(extension.platform.moduleHandle);
}

}  // namespace

bool loadPlugin(const std::filesystem::path& library) {
  // For a name without a slash dlopen would search the library directories; an absolute path means
  // exactly this file.
  const std::filesystem::path path = std::filesystem::absolute(library);
  // RTLD_NOW lets an unresolved function fail here and not in the middle of a later call;
  // RTLD_LOCAL keeps the plug-in's symbols from serving libraries that are loaded after it.
  void* module = dlopen(path.c_str(), RTLD_NOW | RTLD_LOCAL);
  if (!module) {
    complain("the plug-in does not load", dlerror());
    return false;
  }
  auto* entryPoint = reinterpret_cast<PluginMainProcedure*>(dlsym(module, kPluginMainName));
  if (!entryPoint) complain(path, "is no plug-in");
  auto extension = std::make_unique<HSExtensionRec>(path, PlatformData{module});
  // On a refusal the record is destroyed with admit's argument, but it does not close the module
  // handle; that is done below.
  if (entryPoint && admit(std::move(extension), entryPoint)) return true;
  dlclose(module);
  return false;
}

bool loadLinkedPlugin(PluginMainProcedure* entryPoint) {
  // A null name gives a handle for the program itself, in which dlsym finds what the program
  // exports.
  void* program = dlopen(nullptr, RTLD_NOW);
  return admit(std::make_unique<HSExtensionRec>(std::filesystem::read_symlink("/proc/self/exe"), PlatformData{program}),
               entryPoint);
}

bool startPlugins() {
  const struct {
    Callback callback;
    const char* name;
  } steps[] = {{&HandshakeRecord::exportTables, "export its tables"},
               {&HandshakeRecord::importTables, "import the tables that it needs"},
               {&HandshakeRecord::initialise, "initialise"}};
  // The steps are the outer loop, so the last plug-in has exported its tables before the first one
  // imports. A plug-in that fails to import is not asked to initialise.
  for (const auto& [callback, name] : steps)
    for (auto& extension : extensions())
      if (extension->active) extension->active = answersTrue(*extension, callback, name);
  notify(Notifications::interfaceIsReady);
  notify(Notifications::applicationDidInitialise);
  return std::ranges::all_of(extensions(), &HSExtensionRec::active);
}

void* moduleOf(HSExtension extension) {
  // Only addresses are compared, so an unknown or outdated identifier is not dereferenced.
  const bool isLoaded = std::ranges::any_of(extensions(), [&](const auto& each) { return each.get() == extension; });
  return isLoaded ? extension->platform.moduleHandle : nullptr;
}

void* findInPlugins(const char* name) {
  // When several plug-ins export the name, the one loaded first wins.
  for (const auto& extension : extensions())
    if (void* found = extension->active ? dlsym(extension->platform.moduleHandle, name) : nullptr) return found;
  return nullptr;
}

void announceQuit() { notify(Notifications::applicationWillQuit); }

void endPlugins() {
  notify(Notifications::extensionsWillEnd);
  // The last one loaded unloads first. The answer is ignored: a plug-in that fails to unload is
  // unmapped all the same.
  for (auto& extension : extensions() | std::views::reverse)
    answersTrue(*extension, &HandshakeRecord::unload, "unload");
  // Replacements and tables of all plug-ins go before the first library is unmapped, since the
  // plug-ins can use one another's functions.
  for (auto& extension : extensions()) forgetReplacements(extension.get());
  forgetTablesOfPlugins();
  for (auto& extension : extensions() | std::views::reverse) unmap(*extension);
  extensions().clear();
}

void providePluginServices() {
  provideResources();
  provideLocalizedTexts();
  gCoreHFT->provide<Core::enumerateExtensions, [](Core::ExtensionVisitor* visit, void* clientData) {
    // Inactive plug-ins are visited too.
    for (auto& extension : extensions()) visit(extension.get(), extension->callbacks.extensionName, clientData);
  }>();
  // The text belongs to the record, so the pointer holds until endPlugins clears the list.
  gUnixHFT->provide<Unix::pluginPath, [](HSExtension extension) { return extension->path.c_str(); }>();
}

}  // namespace viewer
