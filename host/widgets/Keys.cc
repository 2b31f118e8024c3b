#include "host/widgets/Keys.h"

#include <gdk/gdkkeysyms.h>

#include <memory>
#include <string_view>

namespace viewer {
namespace {

guint typedIn(int group, guint16 key, guint state) {
  guint typed = 0;
  gdk_keymap_translate_keyboard_state(nullptr, key, GdkModifierType(state), group, &typed, nullptr, nullptr, nullptr);
  return typed;
}

// Answers the letter that lies there on most keyboards, for one that has no Latin group at all.
guint letterAt(guint16 key) {
  constexpr struct {
    guint16 first;
    std::string_view letters;
  } kRows[] = {{24, "qwertyuiop"}, {38, "asdfghjkl"}, {52, "zxcvbnm"}};
  for (const auto& row : kRows)
    if (key >= row.first && size_t(key - row.first) < row.letters.size()) return guint(row.letters[key - row.first]);
  return 0;
}

}  // namespace

guint shortcutKeyOf(const GdkEventKey& event) {
  GdkKeymapKey* found = nullptr;
  gint count = 0;
  if (!gdk_keymap_get_entries_for_keyval(nullptr, GDK_KEY_a, &found, &count)) {
    const guint letter = letterAt(event.hardware_keycode);
    return letter ? letter : event.keyval;
  }
  const std::unique_ptr<GdkKeymapKey, decltype(&g_free)> places(found, &g_free);
  for (int i = 0; i < count; ++i)
    if (typedIn(event.group, guint16(found[i].keycode), 0) == GDK_KEY_a) return event.keyval;
  const guint key = typedIn(found->group, event.hardware_keycode, event.state);
  return key ? key : event.keyval;
}

bool isControlKey(const GdkEventKey& event, char letter) {
  return event.state & GDK_CONTROL_MASK && gdk_keyval_to_lower(shortcutKeyOf(event)) == guint(letter);
}

}  // namespace viewer
