/*
 * Tries the plug-in loader on a plug-in that lives in the test itself and on a shared library
 * beside the test binary. The first is a set of free functions around three globals: a test names
 * the step that goes wrong and how, the loader calls the steps, and the log shows which ones it
 * reached. The globals outlive a test, so those that use them clear the log and set the fault
 * first. Calls go in the order load, start, end, with announceQuit before the end where quitting
 * is part of the test.
 */
#include <dlfcn.h>
#include <gtest/gtest.h>

#include <filesystem>
#include <stdexcept>
#include <string>

#include "host/api/Core.h"
#include "host/api/Notifications.h"
#include "host/core/HostStart.h"
#include "host/plugins/PluginLoader.h"

namespace {

// A plug-in that writes down what it is asked and does one thing wrong.
namespace unruly {

std::string log;
std::string fault;  // the step that goes wrong
void (*failure)();  // throws or raises; null: the step answers false

bool step(const std::string& name) {
  // Logged before the fault is looked at, so the step that fails is in the log too.
  log += name + ' ';
  if (name != fault) return true;
  if (failure) failure();
  return false;
}

// The record is filled before the answer is given, so a refused handshake leaves all procedures
// set, and the log shows that none of them, not even unload, is called.
bool handshake(uint32_t, HandshakeRecord* record) {
  record->extensionName = viewer::atom("Unruly");
  record->exportTables = [] { return step("export"); };
  record->importTables = [] { return step("import"); };
  record->initialise = [] { return step("init"); };
  record->unload = [] { return step("unload"); };
  return step("handshake");
}

bool entryPoint(uint32_t, uint32_t* version, SetupProcedure** setup, PlatformData*) {
  *version = kHandshakeVersion;
  *setup = [](uint32_t, SetupRecord* record) {
    record->handshake = &handshake;
    return true;
  };
  return true;
}

}  // namespace unruly

void raiseHostError() { Core::raiseError(kErrorBadParameter); }
void throwException() { throw std::runtime_error("out of order"); }

void writeDown(void* name) { unruly::log += static_cast<const char*>(name); }

}  // namespace

TEST(PluginLoader, leadsThroughAllStepsAndStandsEveryFault) {
  // A fault in export still loads; starting then skips import and init, but unload is called.
  // After a refused handshake no plug-in is left, and startPlugins answers true.
  const struct {
    const char* fault;
    void (*failure)();
    bool loads, starts;
    const char* log;
  } cases[] = {
      {"", nullptr, true, true, "handshake export import init unload "},
      {"handshake", nullptr, false, true, "handshake "},
      {"handshake", &throwException, false, true, "handshake "},
      {"export", &raiseHostError, true, false, "handshake export unload "},
      {"import", nullptr, true, false, "handshake export import unload "},
      {"init", &throwException, true, false, "handshake export import init unload "},
      {"unload", &raiseHostError, true, true, "handshake export import init unload "},
  };
  for (const auto& [fault, failure, loads, starts, log] : cases) {
    unruly::log.clear();
    unruly::fault = fault;
    unruly::failure = failure;
    EXPECT_EQ(viewer::loadLinkedPlugin(&unruly::entryPoint), loads) << fault;
    EXPECT_EQ(viewer::startPlugins(), starts) << fault;
    viewer::endPlugins();
    EXPECT_EQ(unruly::log, log);
  }
}

TEST(PluginLoader, announcesStartAndEnd) {
  unruly::log.clear();
  unruly::fault.clear();
  char ready[] = "ready ", started[] = "started ", quitting[] = "quitting ", ending[] = "ending ";
  Notifications::interfaceIsReady.listen(nullptr, &writeDown, ready);
  Notifications::applicationDidInitialise.listen(nullptr, &writeDown, started);
  Notifications::applicationWillQuit.listen(nullptr, &writeDown, quitting);
  Notifications::extensionsWillEnd.listen(nullptr, &writeDown, ending);
  viewer::loadLinkedPlugin(&unruly::entryPoint);
  viewer::startPlugins();
  viewer::announceQuit();
  viewer::endPlugins();
  EXPECT_EQ(unruly::log, "handshake export import init ready started quitting ending unload ");
  // The listeners point into arrays on this stack, so they must go before the test returns.
  Notifications::interfaceIsReady.stopListening(nullptr, &writeDown, ready);
  Notifications::applicationDidInitialise.stopListening(nullptr, &writeDown, started);
  Notifications::applicationWillQuit.stopListening(nullptr, &writeDown, quitting);
  Notifications::extensionsWillEnd.stopListening(nullptr, &writeDown, ending);
}

TEST(PluginLoader, loadsTheLibraryAndUnmapsIt) {
  const std::filesystem::path library = std::filesystem::read_symlink("/proc/self/exe").parent_path() / "libmarqel.so";
  ASSERT_TRUE(viewer::loadPlugin(library));
  EXPECT_TRUE(viewer::startPlugins());
  Core::enumerateExtensions([](HSExtension, HSAtom name, void*) { EXPECT_STREQ(Core::atomText(name), "Marqel"); },
                            nullptr);
  viewer::announceQuit();
  viewer::endPlugins();
  // With RTLD_NOLOAD dlopen maps nothing and answers a handle only for a library that is already
  // in the process.
  EXPECT_EQ(dlopen(library.c_str(), RTLD_NOW | RTLD_NOLOAD), nullptr) << "still mapped";

  EXPECT_FALSE(viewer::loadPlugin("/no/such/library.so"));
  EXPECT_FALSE(viewer::loadPlugin("/lib/x86_64-linux-gnu/libm.so.6"));
}
