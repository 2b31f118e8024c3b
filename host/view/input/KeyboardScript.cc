// Which script the keyboard types.
#include <gtk/gtk.h>

#include <map>
#include <string_view>

#include "host/api/HSExtra.h"
#include "host/api/viewer/Keyboard.h"
#include "host/view/ViewStart.h"
#include "host/widgets/Screen.h"
#include "host/widgets/Typing.h"

namespace viewer {
namespace {

// Answers the script of the first letter key in the middle row, in the layout that is chosen now.
GUnicodeScript scriptOfLayout() {
  constexpr guint kLetterKey = 38;
  constexpr int kLayoutBits = 13;  // X tells the layout along with the modifier keys
  if (!hasScreen()) return G_UNICODE_SCRIPT_LATIN;
  const GdkKeymapKey key{kLetterKey, gint(maskNow() >> kLayoutBits & 3), 0};
  return g_unichar_get_script(gdk_keyval_to_unicode(gdk_keymap_lookup_key(nullptr, &key)));
}

int32_t keyboardScript() {
  switch (scriptOfLayout()) {
    case G_UNICODE_SCRIPT_ARABIC:
      return kScriptArabic;
    case G_UNICODE_SCRIPT_HEBREW:
      return kScriptHebrew;
    case G_UNICODE_SCRIPT_THAI:
      return kScriptThai;
    default:
      break;
  }
  static const std::map<std::string_view, HSScript> kByLanguage = {{"JPN", kScriptJapanese},
                                                                   {"CHT", kScriptTraditionalChinese},
                                                                   {"CHS", kScriptSimplifiedChinese},
                                                                   {"KOR", kScriptKorean}};
  const auto found = kByLanguage.find(HavrView::languageCode());
  return found == kByLanguage.end() ? kScriptRoman : found->second;
}

}  // namespace

void provideKeyboardScript() {
  gHavrViewUserInterfaceHFT->provide<HavrViewUserInterface::keyboardScript, &keyboardScript>();
}

}  // namespace viewer
