/*
 * Asks the user for one line of text on behalf of scripts, and separately offers the clipboard's
 * text as a proposal for an address. A call of response passes its arguments to askLine, which
 * fills a window from kLayout and waits until it closes; the line, or null, then becomes the
 * script's result.
 */
#include "host/script/ScriptPrompt.h"

#include <optional>

#include "host/api/ScriptMembers.h"
#include "host/api/dialogs/TDMTypes.h"
#include "host/api/viewer/Prompts.h"
#include "host/core/Texts.h"
#include "host/script/ScriptDialogs.h"
#include "host/script/ScriptRunner.h"
#include "host/script/ScriptStart.h"
#include "host/view/input/Input.h"
#include "host/widgets/Screen.h"
#include "host/widgets/Window.h"
#include "host/widgets/controls/TextField.h"
#include "host/widgets/layout/LayoutBuilder.h"

namespace viewer {
namespace {

// askLine looks up 'asks' and 'line' and uses what it finds at once, so both ids must stay the
// same in both places.
constexpr const char* kLayout = R"(
dialog(target_id: 'line', spacing: 12) {
  column(alignment: align_fill) {
    static_text(item_id: 'asks', view_id: 'line', wrap_name: true, char_width: 56);
    edit_text(item_id: 'line', char_width: 56, alignment: align_fill);
  }
  ok_cancel();
})";
constexpr size_t kLongestProposal = 2048;

std::optional<std::string> askLine(const std::string& question, const std::string& title, const std::string& proposal) {
  const OwnedWindow window(&Widget::make<Window>(nullptr));
  Box& root = fillWindow(*window.get(), parseLayout(kLayout));
  window.get()->setText(title);
  root.withId(uint32_t(itemId("asks")))->setText(question);
  Widget& field = *root.withId(uint32_t(itemId("line")));
  field.setText(proposal);
  // The id is captured by value, because the loop variable is gone by the time a button is
  // pressed.
  for (const int32_t id : {kTDMOKItem, kTDMCancelItem})
    root.withId(uint32_t(id))->on(WidgetEvent::Changed, [&, id](Widget&) { window.get()->endModal(id); });
  // The window may vanish while it is modal, and `field` with it, so this is checked before the
  // text is read. It then counts as Cancel. OK on an empty field answers "", which response keeps
  // apart from null.
  if (window.get()->runModal() != kTDMOKItem || !window.get()) return std::nullopt;
  return field.text();
}

bool response(QSObject object, const char* name, QSArguments arguments, QSValue result) {
  if (refusesDialog()) return QSHFT::raiseError(object, name, arguments, kQSFailed, 0, whyNoDialog());
  const auto argument = [&](size_t index) {
    // Missing arguments become empty text, so response("Name?") shows no title and proposes
    // nothing.
    return index < arguments->values.size() ? textOf(arguments->values[index]) : "";
  };
  if (const std::optional<std::string> line = askLine(argument(0), argument(1), argument(2))) {
    QSHFT::setValueText(result, OwnedText(newText(*line)).get());
  } else {
    QSHFT::setValueNull(result);
  }
  return true;
}

bool proposedURL(HSText text) {
  if (!hasScreen()) return false;
  // GTK runs the main loop while it waits for the clipboard, so the pause must begin before that
  // call.
  const InputPause pause;
  const std::unique_ptr<char, void (*)(void*)> copied(
      gtk_clipboard_wait_for_text(gtk_clipboard_get(GDK_SELECTION_CLIPBOARD)), &g_free);
  // g_strstrip works in place and answers the same pointer, so `copied` still frees the right
  // block.
  const std::string line = copied ? g_strstrip(copied.get()) : "";
  // Measured after trimming: "  abc\n" is accepted as "abc", while "a\nb" is refused. On refusal
  // the caller's text stays untouched.
  if (line.empty() || line.size() > kLongestProposal || line.find('\n') != line.npos) return false;
  setText(text, line);
  return true;
}

}  // namespace

void addPrompt(QSObject application) {
  members::addMember<members::AnyObject>(application, members::method<&response, members::Access::anybody>("response"));
}

void provideScriptPrompt() { gHavrViewHFT->provide<HavrView::proposedURL, &proposedURL>(); }

}  // namespace viewer
