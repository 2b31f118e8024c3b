#include "host/dialogs/Help.h"

#include <gtk/gtk.h>

#include <filesystem>

#include "host/widgets/Screen.h"

namespace viewer {
namespace {

std::filesystem::path pageOf(const char* id) {
  std::error_code ignored;
  return std::filesystem::read_symlink("/proc/self/exe", ignored).parent_path() / "Help" /
         std::filesystem::path(std::string(id) + ".html").filename();
}

}  // namespace

bool hasHelpPage(const char* id) { return id && g_file_test(pageOf(id).c_str(), G_FILE_TEST_IS_REGULAR); }

void showHelpPage(const char* id) {
  if (!hasScreen() || !hasHelpPage(id)) return;
  gchar* address = g_filename_to_uri(pageOf(id).c_str(), nullptr, nullptr);
  if (address) gtk_show_uri(nullptr, address, gtk_get_current_event_time(), nullptr);
  g_free(address);
}

}  // namespace viewer
