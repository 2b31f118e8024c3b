// The window behind MQAuthenticateResource (host/script/library/LogIn.js).
#include <utility>

#include "host/api/dialogs/TDMTypes.h"
#include "host/core/IdleCalls.h"
#include "host/net/asking/AskingStart.h"
#include "host/script/ScriptLibrary.h"
#include "host/view/input/Input.h"
#include "host/view/window/SomebodyTyping.h"
#include "host/widgets/Labels.h"
#include "host/widgets/ParentWindow.h"
#include "host/widgets/Typing.h"
#include "host/widgets/controls/Buttons.h"
#include "host/widgets/layout/LayoutBuilder.h"

namespace viewer {
namespace {

constexpr size_t kLongestLine = 255;

constexpr const char* kLayout = R"(
dialog(name: 'Log In', target_id: 'name', spacing: 12) {
  column(alignment: align_fill) {
    static_text(item_id: 'what', char_width: 42, truncate: true);
    static_text(item_id: 'srvr', font_id: 5, char_width: 42, truncate: true);
    static_text(item_id: 'rlm ', char_width: 42, truncate: true);
    static_text(item_id: 'note', name: 'The server did not accept that name and password. Please try again.');
  }
  grid(columns: 2, alignment: align_fill) {
    static_text(name: '&User Name:');  edit_text(item_id: 'name', alignment: align_fill);
    static_text(name: '&Password:');   edit_text(item_id: 'pwrd', password: true, alignment: align_fill);
  }
  check_box(item_id: 'save', name: '&Remember this log-in');
  ok_cancel(ok_name: '&Log In');
})";

// Takes the keys for a window that the person cannot have seen yet, and closes it.
class KeysOfAnother {
 public:
  KeysOfAnother(Window& window, gint64 toSeeIt)
      : window_(window),
        isSeen_(opened_ + toSeeIt),
        owner_(parentWindow({})),
        snooper_(gtk_key_snooper_install(&take, this)) {
    if (owner_) g_object_add_weak_pointer(G_OBJECT(owner_), reinterpret_cast<gpointer*>(&owner_));
  }
  ~KeysOfAnother() {
    gtk_key_snooper_remove(snooper_);
    if (owner_) g_object_remove_weak_pointer(G_OBJECT(owner_), reinterpret_cast<gpointer*>(&owner_));
  }
  KeysOfAnother(const KeysOfAnother&) = delete;
  KeysOfAnother& operator=(const KeysOfAnother&) = delete;

  bool areThere() const { return !keys_.empty(); }
  void giveBack() {
    GdkWindow* const place = owner_ ? gtk_widget_get_window(GTK_WIDGET(owner_)) : nullptr;
    if (!place) return;
    for (const auto& key : keys_) g_object_unref(std::exchange(key->key.window, GDK_WINDOW(g_object_ref(place))));
    replayInput(std::move(keys_));
  }

 private:
  static gint take(GtkWidget*, GdkEventKey* event, gpointer data) {
    auto& self = *static_cast<KeysOfAnother*>(data);
    const bool isMeant = g_get_monotonic_time() > self.isSeen_ || wasClicked(self.window_.gtkWindow(), self.opened_);
    if (self.keys_.empty() && (isMeant || event->type != GDK_KEY_PRESS || event->is_modifier)) return FALSE;
    self.keys_.emplace_back(gdk_event_copy(reinterpret_cast<GdkEvent*>(event)));
    self.window_.endModal(kTDMCancelItem);
    return TRUE;
  }

  Window& window_;
  const gint64 opened_ = g_get_monotonic_time(), isSeen_;
  GtkWindow* owner_;
  const guint snooper_;
  KeptInput keys_;
};

// A log-in may open some time after it was asked for, or by itself. Whoever types before they can have seen it was
// writing something else: then it closes, what was typed goes where it was meant to, and there is no result. People who
// expect it see it sooner, and if no text has the keyboard, they have nothing else to type into.
std::optional<int> runUnlessTyping(Window& window, bool isExpected) {
  constexpr gint64 kToSeeIt = G_USEC_PER_SEC, kToSeeWhatIsExpected = G_USEC_PER_SEC / 2;
  KeysOfAnother keys(window, !isExpected ? kToSeeIt : hasTextTheKeyboard() ? kToSeeWhatIsExpected : 0);
  const int result = window.runModal();
  if (!keys.areThere()) return result;
  keys.giveBack();
  return std::nullopt;
}

bool askLogIn(QSObject, const char*, QSArguments arguments, QSValue result) {
  const auto flag = [&](int32_t index) { return QSHFT::valueToBoolean(QSHFT::getArgument(arguments, index)); };
  const auto line = [&](int32_t index) {
    return abridged(utf8Of(OwnedText(QSHFT::valueToText(QSHFT::getArgument(arguments, index))).get()), kLongestLine);
  };
  const OwnedWindow window(&Widget::make<Window>(nullptr));
  Box& root = fillWindow(*window.get(), parseLayout(kLayout));
  const auto part = [&](const char* name) { return root.withId(uint32_t(itemId(name))); };
  part("srvr")->setText(line(2));
  part("rlm ")->setText(line(3));
  part("note")->show(flag(5));
  part("name")->setText(line(4));
  if (!line(4).empty()) part("pwrd")->focus();
  part("what")->setText(line(6));
  part("what")->show(!line(6).empty());
  auto& remember = static_cast<CheckBox&>(*part("save"));
  remember.show(flag(0));
  remember.setOn(flag(0) && flag(1));
  for (const int32_t id : {kTDMOKItem, kTDMCancelItem})
    root.withId(uint32_t(id))->on(WidgetEvent::Changed, [&, id](Widget&) { window.get()->endModal(id); });
  const IdleHold hold;  // no window of other work may come to lie on it, least of all one that waits for this answer
  const int32_t patience = QSHFT::valueToInteger(QSHFT::getArgument(arguments, 7));
  const std::optional<int> end =
      patience ? runUnlessTyping(*window.get(), patience == 1) : std::optional(window.get()->runModal());
  const bool isConfirmed = end == kTDMOKItem && window.get();

  const QSContext context = QSHFT::contextOfValue(result);
  const QSObject answer = QSHFT::newObject(context, kEngineOwns, "Object", nullptr);
  const auto set = [&](const char* name, QSValue value) {
    QSHFT::setProperty(answer, QSHFT::newStringValue(context, kEngineOwns, name), value);
  };
  set("response", QSHFT::newBooleanValue(context, kEngineOwns, isConfirmed));
  set("isLater", QSHFT::newBooleanValue(context, kEngineOwns, !end));
  set("Username", QSHFT::newStringValue(context, kEngineOwns, isConfirmed ? part("name")->text().c_str() : ""));
  set("Password", QSHFT::newStringValue(context, kEngineOwns, isConfirmed ? part("pwrd")->text().c_str() : ""));
  set("SaveCredential", QSHFT::newBooleanValue(context, kEngineOwns, isConfirmed && remember.isOn()));
  QSHFT::setValueObject(result, answer);
  return true;
}

// If a script asks with `true`, people count as typing who may only think.
bool isTyping(QSObject, const char*, QSArguments arguments, QSValue result) {
  result->content = isSomebodyTyping(QSHFT::valueToBoolean(QSHFT::getArgument(arguments, 0)));
  return true;
}

constexpr LibraryHelper kHelpers[] = {members::method<&askLogIn, members::Access::trusted>("askLogIn"),
                                      members::method<&isTyping, members::Access::trusted>("isTyping")};

}  // namespace

void provideLogInDialog() { addLibraryHelpers(kHelpers); }

}  // namespace viewer
