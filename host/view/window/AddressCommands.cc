/*
 * Asks for an address in a modal dialog and opens it, or saves the shown document to it. Both
 * commands go through askAddress, which answers an empty string for Cancel and otherwise remembers
 * the address, with its log-in taken out, to propose it next time. Saving then completes a
 * folder's address with the document's name and asks before it replaces a file on the server.
 */
#include "host/view/window/AddressCommands.h"

#include <glib.h>

#include "host/api/dialogs/TDMTypes.h"
#include "host/core/PercentEscapes.h"
#include "host/net/Address.h"
#include "host/net/documents/RemoteFiles.h"
#include "host/pdf/documents/Documents.h"
#include "host/view/page/ShownDocuments.h"
#include "host/view/window/DocumentCommands.h"
#include "host/widgets/Alerts.h"
#include "host/widgets/controls/TextField.h"
#include "host/widgets/layout/LayoutBuilder.h"

namespace viewer {
namespace {

constexpr const char* kLayout = R"(
dialog(target_id: 'addr', spacing: 12) {
  column(alignment: align_fill) {
    static_text(name: '&Address:');
    edit_text(item_id: 'addr', char_width: 56, alignment: align_fill);
    static_text(name: 'For example https://server/team/report.pdf', dim: true);
  }
  ok_cancel();
})";

std::string gLastAddress;  // without a log-in

// g_strstrip works in place, so the text is taken by value and the copy is trimmed.
std::string stripped(std::string text) { return g_strstrip(text.data()); }

// Asks the person for an address; empty for Cancel.
std::string askAddress(const char* title, const char* verb, const std::string& proposed) {
  const OwnedWindow window(&Widget::make<Window>(nullptr));
  Box& root = fillWindow(*window.get(), parseLayout(kLayout));
  window.get()->setText(title);
  auto& field = static_cast<TextField&>(*root.withId(uint32_t(itemId("addr"))));
  Widget& button = *root.withId(kTDMOKItem);
  button.setText(verb);
  field.setText(proposed);
  const auto check = [&](Widget&) { button.enable(Address::of(stripped(field.text())).has_value()); };
  // Run once by hand, so that the button is right for the proposed text before anybody types.
  check(field);
  for (const WidgetEvent event : {WidgetEvent::Editing, WidgetEvent::Changed}) field.on(event, check);
  // The id is captured by value because the loop's variable is gone when a button is pressed.
  for (const int32_t id : {kTDMOKItem, kTDMCancelItem})
    root.withId(uint32_t(id))->on(WidgetEvent::Changed, [&, id](Widget&) { window.get()->endModal(id); });
  // The window may have been destroyed while the dialog ran. The field belongs to it, so this is
  // tested before the field is read.
  if (window.get()->runModal() != kTDMOKItem || !window.get()) return "";
  const std::string address = stripped(field.text());
  gLastAddress = withoutLogIn(address);
  return address;
}

std::string escapedNameOf(const ShownDocument& shown) { return percentEscaped(shown.fileName(), " ", true); }

bool askToReplace(HVDoc document, const OwnedPath& path) {
  constexpr int kReplace = 1, kCancel = 2;
  Alert alert{document,
              "",
              kAlertCaution,
              "The server has a file \"" + readableName(fileName(path.fileSystem(), path.get())) + "\" there already.",
              "If you replace it, what it holds is lost.",
              {{kCancel, "&Cancel"}, {kReplace, "&Replace"}}};
  return showAlert(alert) == kReplace;
}

}  // namespace

void openAddressWithDialog() {
  if (const std::string address = askAddress("Open Address", "&Open", gLastAddress); !address.empty())
    openFiles({address});
}

bool saveToAddressWithDialog(HVDoc document) {
  const HSFile file = documentOf(shownOf(document).document()).file();
  std::string proposed = gLastAddress.substr(0, gLastAddress.rfind('/') + 1);
  if (!proposed.empty()) proposed += escapedNameOf(shownOf(document));
  std::string address = askAddress("Save to Address", "&Save", isRemote(fileSystemOf(file)) ? fileURL(file) : proposed);
  if (address.empty()) return false;
  // An address that ends in a slash names a folder, and the document keeps its own name there.
  if (address.ends_with('/')) address += escapedNameOf(shownOf(document));

  const OwnedPath target = pathOfName(address);
  const bool isOpenHere = bool(HavrView::documentOfFile(target.fileSystem(), target.get()));
  // The order of the tests matters: the remote version is looked up just for a target that is not
  // open here, and the person is asked only if there is one.
  if (!isOpenHere && versionOfRemoteFile(target.get()) && !askToReplace(document, target)) return false;
  return saveShownTo(document, target);
}

}  // namespace viewer
