/*
 * Gives plug-ins tables of operations by name and version, and fills those tables at the start.
 * findSuite keeps a map from a simplified name to its table, built from kSuites at the first call;
 * acquireSuite reads it for plug-ins, and suite for the functions that fill the tables.
 * provideDialogManager first sets up the basic table, through which plug-ins reach acquireSuite,
 * then the host's own table, then has the suites filled. The text functions convert between UTF-8
 * strings and the UTF-16 buffers of plug-ins.
 */
#include "host/dialogs/suites/Suites.h"

#include <algorithm>
#include <map>

#include "host/api/HavrViewMallowin.h"
#include "host/api/dialogs/ResourceSuites.h"
#include "host/core/Encodings.h"
#include "host/core/IdleCalls.h"
#include "host/core/Tables.h"
#include "host/dialogs/suites/PluginResources.h"
#include "host/plugins/PluginLoader.h"
#include "host/widgets/Window.h"

namespace viewer {
namespace {

// Some have no operation that anybody calls; they are granted all the same.
constexpr std::pair<const char*, uint32_t> kSuites[] = {
    {"HV-PlYt Suite", 1},
    {"ML Access Suite", 3},
    {"ML Files Suite", 3},
    {"TDM Basic Suite", 8},
    {"TDM Dialog Suite", 9},
    {"TDM Drawer Suite", 5},
    {"TDM Entry Suite", 6},
    {"TDM Hierarchy List Suite", 5},
    {"TDM Host Suite", 6},
    {"TDM Icon Suite", 2},
    {"TDM Image Suite", 2},
    {"TDM Item Suite", 9},
    {"TDM List Entry Suite", 4},
    {"TDM List Suite", 4},
    {"TDM Notifier Suite", 2},
    {"TDM Tracker Suite", 1},
    {"TDM UIT Conversion Suite", 2},
    {"UIT CheckBox Suite", 3},
    {"UIT Environ Suite", 1},
    {"UIT Event Suite", 2},
    {"UIT GroupBox Suite", 2},
    {"UIT HierarchyListBox Suite", 3},
    {"UIT ID Suite", 1},
    {"UIT Image Suite", 2},
    {"UIT Item Suite", 3},
    {"UIT Multi Column List View Suite", 3},
    {"UIT Pane Suite", 2},
    {"UIT PicturePushButton Suite", 3},
    {"UIT PictureStatic Suite", 2},
    {"UIT PopupList Suite", 2},
    {"UIT PushButton Suite", 2},
    {"UIT RadioButton Suite", 2},
    {"UIT RadioButtonGroup Suite", 1},
    {"UIT ScrollingView Suite", 2},
    {"UIT Slider Suite", 2},
    {"UIT Tab Suite", 2},
    {"UIT TabGroup Suite", 2},
    {"UIT TextControl Suite", 3},
    {"UIT TextEditPopup Suite", 2},
    {"UIT Version Suite", 2},
    {"UIT VisualObject Suite", 1},
    {"UIT Window Suite", 3},
};

// Brings the spellings of a name to one key: blanks and hyphens go, then aliases are replaced.
// "UIT Event Translator Suite" becomes "UITEventSuite", the same key as "UIT Event Suite". The
// names in kSuites pass through here too, so both sides of the lookup agree. Upper and lower case
// still differ.
std::string spelling(std::string_view name) {
  std::string plain(name);
  std::erase_if(plain, [](char c) { return c == ' ' || c == '-'; });
  if (plain == "UITEventTranslatorSuite") return "UITEventSuite";
  return plain == "TDMtoUITConversionSuite" || plain == "UITConversionSuite" ? "TDMUITConversionSuite" : plain;
}

// Null for an unknown name. The map is never destroyed, so a table that was handed out stays valid
// until the process ends.
HostTable* findSuite(std::string_view name) {
  static auto& suites = *new std::map<std::string, HostTable>;
  if (suites.empty())
    for (const auto& [each, version] : kSuites)
      suites.try_emplace(spelling(each), each, version, &reportMissingOperation);
  const auto found = suites.find(spelling(name));
  return found == suites.end() ? nullptr : &found->second;
}

// The version must match exactly: "UIT Item Suite" with version 2 is refused, as the table has 3.
// The answer is written on failure too, so the caller finds null there and not an old pointer.
int32_t acquireSuite(const char* name, int32_t version, HFT* answer) {
  HostTable* found = findSuite(name ? name : "");
  *answer = found && found->version() == uint32_t(version) ? found : nullptr;
  return *answer ? 0 : kErrorBadParameter;
}

// Whoever calls is in the midst of long work, so idle procedures wait.
void processEvents(TDMWindow handle) {
  constexpr int kMostEvents = 100;
  if (!widgetOf<Window>(handle).gtkIfMade()) return;
  const IdlePause pause;
  // The events are those of the whole application, not just of this window. The limit brings the
  // caller back even if handling events keeps causing new ones, and FALSE keeps GTK from waiting
  // when the queue is empty.
  for (int count = 0; count < kMostEvents && gtk_events_pending(); ++count) gtk_main_iteration_do(FALSE);
}

}  // namespace

// The name must be in kSuites, since the result is dereferenced unchecked. A new suite gets its
// row there before it is filled.
HostTable& suite(std::string_view name) { return *findSuite(name); }

std::string fromUnits(const char16_t* text) { return text ? toUTF8(text) : std::string(); }

// Counts UTF-16 units without the closing zero, so a character outside the basic plane counts as
// 2. A buffer for the whole text needs one unit more than this.
int32_t countUnits(const std::string& text) { return int32_t(fromUTF8(text).size()); }

void copyUnits(const std::string& text, char16_t* buffer, int32_t room) {
  // The copy answers how many units it wrote, which is the place of the zero. With room for 4,
  // "viewer" becomes "vie" with the zero at index 3. With room for 1 only the zero is written.
  if (buffer && room > 0) buffer[fromUTF8(text).copy(buffer, size_t(room) - 1)] = u'\0';
}

void provideDialogManager() {
  // Static, so that the lambda below can return its address without a capture.
  static HostTable& basic = makeTable("ML Basic Suite", 1);
  basic.provide<MLBasicSuite::acquireSuite, &acquireSuite>();
  basic.provide<MLBasicSuite::releaseSuite, [](const char*, int32_t) {}>();  // suites last as long as the viewer

  HostTable& table = *gHavrViewMallowinHFT;
  table.provide<HavrViewMallowin::getBasicSuite, [] { return &basic; }>();
  table.provide<HavrViewMallowin::getPluginReference, &pluginReference>();
  table.provide<HavrViewMallowin::getResourceContext, [](MLPlugin* plugin) { return plugin->context; }>();
  table.provide<HavrViewMallowin::setResourceContext,
                [](MLPlugin* plugin, void* context) { plugin->context = context; }>();
  table.provide<HavrViewMallowin::getResourceContextOfExtension, &moduleOf>();
  table.provide<HavrViewMallowin::processEvents, &processEvents>();

  // Answers the same pointer as getResourceContext, so a context set by setResourceContext shows
  // here too.
  suite("ML Access Suite").provide<MLAccessSuite::getAccessHandle, [](MLPlugin* plugin) { return plugin->context; }>();
  suite("ML Files Suite").provide<MLFilesSuite::addLayout, &addLayout>();
  provideDialogSuites();
  provideItemSuite();
  provideListSuites();
  provideDrawingSuites();
  provideToolkitSuites();
  provideDialogWindows();
  provideViewLayouts();
  providePreferencesWindow();
}

}  // namespace viewer
