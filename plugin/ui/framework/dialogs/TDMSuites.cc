/*
 * Fills the suite variables from one table and empties them again from the same table. The first
 * getter or handle call that finds its variable null leads to AcquireTDMSuites, which gets the
 * basic suite, then the others, and then asks to be told when the plug-ins end. That notice runs
 * ReleaseTDMSuites.
 */
#include "plugin/ui/framework/dialogs/TDMSuites.h"

#include "host/api/HavrViewMallowin.h"
#include "host/api/Notifications.h"
#include "plugin/core/PluginIdentity.h"

namespace {

struct SuiteInfo {
  const char* name;
  int32_t version;
  HFT* suite;
};

// Acquiring and releasing both use the name and version of a row, so the two stay in step. A
// version must match the declarations through which the suite is called.
constexpr SuiteInfo g_SuitesInfoArray[] = {
    {"TDM Basic Suite", 8, &sTDMBasic},
    {"TDM Host Suite", 6, &sTDMHost},
    {"TDM Dialog Suite", 9, &sTDMDialog},
    {"TDM Item Suite", 9, &sTDMItem},
    {"TDM List Suite", 4, &sTDMList},
    {"TDM Entry Suite", 6, &sTDMEntry},
    {"TDM Image Suite", 2, &sTDMImage},
    {"TDM Drawer Suite", 5, &sTDMDrawer},
    {"TDM Notifier Suite", 2, &sTDMNotifier},
    {"TDM Tracker Suite", 1, &sTDMTracker},
    {"TDM Hierarchy List Suite", 5, &sTDMHierarchyList},
    {"TDM List Entry Suite", 4, &sTDMListEntry},
    {"UIT CheckBox Suite", 3, &sUITCheckBoxSuite},
    {"UIT Environ Suite", 1, &sUITEnvironSuite},
    {"UIT Event Suite", 2, &sUITEventTranslatorSuite},
    {"UIT GroupBox Suite", 2, &sUITGroupBoxSuite},
    {"UIT HierarchyListBox Suite", 3, &sUITHierarchyListBoxSuite},
    {"UIT ID Suite", 1, &sUITIDSuite},
    {"UIT Image Suite", 2, &sUITImageSuite},
    {"UIT Item Suite", 3, &sUITItemSuite},
    {"UIT Multi Column List View Suite", 3, &sUITMultiColumnListViewSuite},
    {"UIT Pane Suite", 2, &sUITPaneSuite},
    {"UIT PicturePushButton Suite", 3, &sUITPicturePushButtonSuite},
    {"UIT PictureStatic Suite", 2, &sUITPictureStaticSuite},
    {"UIT PopupList Suite", 2, &sUITPopupListSuite},
    {"UIT PushButton Suite", 2, &sUITPushButtonSuite},
    {"UIT RadioButtonGroup Suite", 1, &sUITRadioButtonGroupSuite},
    {"UIT RadioButton Suite", 2, &sUITRadioButtonSuite},
    {"UIT ScrollingView Suite", 2, &sUITScrollingViewSuite},
    {"UIT Slider Suite", 2, &sUITSliderSuite},
    {"UIT TabGroup Suite", 2, &sUITTabGroupSuite},
    {"UIT Tab Suite", 2, &sUITTabSuite},
    {"UIT TextControl Suite", 3, &sUITTextControlSuite},
    {"UIT TextEditPopup Suite", 2, &sUITTextEditPopupSuite},
    {"UIT Version Suite", 2, &sUITVersionSuite},
    {"UIT VisualObject Suite", 1, &sUITVisualObjectSuite},
    {"UIT Window Suite", 3, &sUITWindowSuite},
    {"TDM UIT Conversion Suite", 2, &sTDMUITConversionSuite},
    {"TDM Icon Suite", 2, &sTDMIcon},
};

// Never goes back to false. After the release a getter finds null, calls AcquireTDMSuites, which
// returns at once, and answers null.
bool gTDMSuitesAcquired = false;

}  // namespace

void AcquireTDMSuites() {
  // The flag is set before the work, so an attempt without a basic suite counts too and is not
  // repeated.
  if (std::exchange(gTDMSuitesAcquired, true)) return;
  sMLBasic = HavrViewMallowin::getBasicSuite();
  if (!sMLBasic) return;
  for (const auto& [name, version, suite] : g_SuitesInfoArray) MLBasicSuite::acquireSuite(name, version, suite);
  Notifications::extensionsWillEnd.listen(
      gExtensionID, [](void*) { ReleaseTDMSuites(); }, nullptr);
}

void ReleaseTDMSuites() {
  // Only what was acquired is given back. Each variable is emptied before its suite is released,
  // so a second call finds nothing to do.
  for (const auto& [name, version, suite] : g_SuitesInfoArray)
    if (std::exchange(*suite, nullptr)) MLBasicSuite::releaseSuite(name, version);
}
