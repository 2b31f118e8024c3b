// Links that are followed outside the viewer, by the desktop's own programs.
#include <glib.h>

#include "host/api/Pathlet.h"
#include "host/core/Errors.h"
#include "host/net/NetStart.h"

namespace viewer {
namespace {

bool hasScheme(const char* url, const char* scheme) { return g_strcmp0(g_uri_peek_scheme(url), scheme) == 0; }

void openUrlInBrowser(const char* url, const PTTargetWindow*) {
  if (!url || !(hasScheme(url, "http") || hasScheme(url, "https") || hasScheme(url, "file"))) return;
  const char* command[] = {"xdg-open", url, nullptr};
  if (!g_spawn_async(nullptr, const_cast<char**>(command), nullptr, G_SPAWN_SEARCH_PATH, nullptr, nullptr, nullptr,
                     nullptr))
    raise(kErrorGeneric, "Links cannot be opened: the program xdg-open is missing.");
}

void runURLCommand(const char* url) {
  // TODO(reviews): hand "havrela:NAME?..." to the command that is registered under that name.
  if (url && hasScheme(url, "havrela")) raise(kErrorBadState, "No command is known for this link.");
  openUrlInBrowser(url, nullptr);
}

}  // namespace

void provideLinks() {
  gPTHFT->provide<Pathlet::openUrlInBrowser, &openUrlInBrowser>();
  gHavrViewUserInterfaceHFT->provide<HavrViewUserInterface::runURLCommand, &runURLCommand>();
}

}  // namespace viewer
