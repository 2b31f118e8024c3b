/*
 * Keeps one yes-or-no preference and the page that shows it: InitSelf() reads the value into the
 * item "orth", and Save() writes it back under the same two keys that measuresUseOrtho() reads.
 */
#include "plugin/tools/drawing/MeasuringPrefs.h"

#include <optional>

#include "host/api/Core.h"
#include "plugin/ui/framework/dialogs/CHavrTDMPrefsPanel.h"
#include "resources/strings/drawing-tools.h"

namespace {

constexpr int32_t kLayout = 10340;
constexpr char kMeasuring[] = "Measuring", kUseOrtho[] = "UseOrtho";

class MeasuringPrefs : public CHavrTDMPrefsPanel {
 public:
  MeasuringPrefs() : CHavrTDMPrefsPanel(IDS_PREFS_MEASURING, kLayout, Core::atomFromText(kMeasuring)) {}

  void InitSelf() override { getItem("orth").setBoolean(measuresUseOrtho()); }
  bool Validate() override { return true; }
  void Save() override {
    HavrViewUserInterface::setBooleanPreference(kMeasuring, kUseOrtho, getItem("orth").getBoolean());
  }
  void DestroySelf() override {}
};

// Optional, so that the constructor, which asks the host for an atom, runs in initMeasuringPrefs()
// and not when the library is loaded.
std::optional<MeasuringPrefs> gPage;

}  // namespace

void initMeasuringPrefs() { gPage.emplace(); }
void termMeasuringPrefs() { gPage.reset(); }

void openMeasuringPrefs() { HavrViewUserInterface::openPreferences(Core::atomFromText(kMeasuring)); }
bool measuresUseOrtho() { return HavrView::booleanPreference(kMeasuring, kUseOrtho, false); }
