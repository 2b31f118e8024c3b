// Following links: a PDF file on a server opens here, for review; all else goes to the desktop's own programs.
#include <gio/gio.h>

#include <memory>

#include "host/api/Pathlet.h"
#include "host/core/Errors.h"
#include "host/dialogs/Alerts.h"
#include "host/net/Address.h"
#include "host/net/NetStart.h"
#include "host/net/documents/RemoteFiles.h"
#include "host/net/documents/ReviewDocuments.h"

namespace viewer {
namespace {

bool hasScheme(const char* url, const char* scheme) { return g_strcmp0(g_uri_peek_scheme(url), scheme) == 0; }

// Links come from strangers, and xdg-open would start a file that is a program or a launcher. A browser only shows it.
void showFileInBrowser(const char* url) {
  const std::unique_ptr<GAppInfo, void (*)(void*)> browser(g_app_info_get_default_for_uri_scheme("http"),
                                                           &g_object_unref);
  GList urls{const_cast<char*>(url), nullptr, nullptr};
  if (!browser || !g_app_info_launch_uris(browser.get(), &urls, nullptr, nullptr))
    raise(kErrorGeneric, "The link cannot be opened: there is no web browser.");
}

bool openUrl(HVDoc, const char* url) {
  HVDoc opened;
  return url && shielded([&] { opened = openForReview(url); }) && opened;
}

bool namesPDF(const std::string& url) {
  const std::string path = url.substr(0, url.find_first_of("?#"));
  return path.size() > 4 && g_ascii_strcasecmp(path.c_str() + path.size() - 4, ".pdf") == 0;
}

void showForReview(const char* url) {
  if (!shielded([&] { openForReview(url); }) && lastErrorCode() != kErrorNeedsNoMessage)
    showError({}, lastErrorCode(), "\"" + withoutLogIn(url) + "\" could not be opened.");
}

void openUrlInBrowser(const char* url, const PTTargetWindow*) {
  if (url && hasScheme(url, "file")) return showFileInBrowser(url);
  if (!url || !(hasScheme(url, "http") || hasScheme(url, "https"))) return;
  if (namesPDF(url)) return showForReview(url);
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
  gPTHFT->provide<Pathlet::openUrl, &openUrl>();
  gPTHFT->provide<Pathlet::openUrlInBrowser, &openUrlInBrowser>();
  gHavrViewUserInterfaceHFT->provide<HavrViewUserInterface::runURLCommand, &runURLCommand>();
}

}  // namespace viewer
