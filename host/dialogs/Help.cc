#include "host/dialogs/Help.h"

#include <gtk/gtk.h>

#include <filesystem>

#include "host/api/Pathlet.h"
#include "host/api/dialogs/DialogPages.h"
#include "host/core/files/Files.h"
#include "host/html/HTMLView.h"
#include "host/widgets/DialogItems.h"
#include "host/widgets/Screen.h"
#include "host/widgets/Window.h"
#include "host/widgets/layout/LayoutBuilder.h"

namespace viewer {
namespace {

// Answers the page of help for a window, else that of the panel that shows how to do things.
std::filesystem::path pageOf(const char* id) {
  std::error_code ignored;
  const std::filesystem::path program = std::filesystem::read_symlink("/proc/self/exe", ignored).parent_path();
  const std::filesystem::path name = std::filesystem::path(std::string(id) + ".html").filename();
  const std::filesystem::path page = program / "Help" / name;
  return std::filesystem::exists(page, ignored) ? page : program / "HowTo" / name;
}

// The window is modal, as whoever asks for help may be in a dialog that lets no other window take input.
void showWithoutBrowser(const std::filesystem::path& page) {
  constexpr int kWidth = 480, kHeight = 400;
  const OwnedWindow window(&Widget::make<Window>(nullptr));
  fillWindow(*window.get(), parseLayout("dialog(name: 'Help') { view(item_id: 'page'); ok(ok_name: '&Close'); }"));
  window.get()->setResizable(true);
  auto& view = Widget::make<html::HTMLView>(window.get()->withId(uint32_t(itemId("page"))));
  Placement& place = view.place();
  place.horizontal = place.vertical = Align::Fill;
  place.minWidth = scaled(kWidth);
  place.minHeight = scaled(kHeight);
  view.load({.markup = readWholeFile(page)});
  window.get()->on(WidgetEvent::Changed, [](Widget& button) { button.ancestor<Window>()->endModal(kTDMOKItem); });
  window.get()->runModal();
}

}  // namespace

bool hasHelpPage(const char* id) { return id && g_file_test(pageOf(id).c_str(), G_FILE_TEST_IS_REGULAR); }

void showHelpPage(const char* id) {
  if (!hasScreen() || !hasHelpPage(id)) return;
  gchar* const address = g_filename_to_uri(pageOf(id).c_str(), nullptr, nullptr);
  // This asks for the browser, not for the program for HTML files, which may be an editor.
  const bool isShown = address && shielded([&] { Pathlet::openUrlInBrowser(address, nullptr); });
  g_free(address);
  if (!isShown) shielded([id] { showWithoutBrowser(pageOf(id)); });
}

}  // namespace viewer
