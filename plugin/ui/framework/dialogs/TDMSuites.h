// The suites of the dialog manager. All are acquired together when the first is needed, and given back when the viewer
// is about to end its plug-ins. A getter answers null for a suite that the viewer lacks, and for all after that.
#pragma once

#include "host/api/dialogs/TDMDialogSuite.h"
#include "host/api/dialogs/TDMDrawingSuites.h"
#include "host/api/dialogs/TDMItemSuite.h"
#include "host/api/dialogs/TDMListSuites.h"
#include "host/api/dialogs/UITSuites.h"

// Once; later calls do nothing.
void AcquireTDMSuites();
void ReleaseTDMSuites();

// Suites of which no operation is called.
inline HFT sTDMBasic, sUITCheckBoxSuite, sUITEnvironSuite, sUITGroupBoxSuite, sUITIDSuite, sUITImageSuite,
    sUITPushButtonSuite, sUITRadioButtonGroupSuite, sUITRadioButtonSuite, sUITScrollingViewSuite, sUITSliderSuite,
    sUITTabGroupSuite, sUITTabSuite, sUITTextControlSuite, sUITTextEditPopupSuite, sUITVersionSuite, sUITWindowSuite,
    sTDMIcon;

inline HFT acquired(const HFT& suite) {
  if (!suite) AcquireTDMSuites();
  return suite;
}

inline HFT getTDMBasic() { return acquired(sTDMBasic); }
inline HFT getTDMHost() { return acquired(sTDMHost); }
inline HFT getTDMDialog() { return acquired(sTDMDialog); }
inline HFT getTDMItem() { return acquired(sTDMItem); }
inline HFT getTDMList() { return acquired(sTDMList); }
inline HFT getTDMEntry() { return acquired(sTDMEntry); }
inline HFT getTDMImage() { return acquired(sTDMImage); }
inline HFT getTDMDrawer() { return acquired(sTDMDrawer); }
inline HFT getTDMNotifier() { return acquired(sTDMNotifier); }
inline HFT getTDMTracker() { return acquired(sTDMTracker); }
inline HFT getTDMHierarchyList() { return acquired(sTDMHierarchyList); }
inline HFT getTDMListEntry() { return acquired(sTDMListEntry); }
inline HFT getUITCheckBoxSuite() { return acquired(sUITCheckBoxSuite); }
inline HFT getUITEnvironSuite() { return acquired(sUITEnvironSuite); }
inline HFT getUITEventTranslatorSuite() { return acquired(sUITEventTranslatorSuite); }
inline HFT getUITGroupBoxSuite() { return acquired(sUITGroupBoxSuite); }
inline HFT getUITHierarchyListBoxSuite() { return acquired(sUITHierarchyListBoxSuite); }
inline HFT getUITIDSuite() { return acquired(sUITIDSuite); }
inline HFT getUITImageSuite() { return acquired(sUITImageSuite); }
inline HFT getUITItemSuite() { return acquired(sUITItemSuite); }
inline HFT getUITMultiColumnListViewSuite() { return acquired(sUITMultiColumnListViewSuite); }
inline HFT getUITPaneSuite() { return acquired(sUITPaneSuite); }
inline HFT getUITPicturePushButtonSuite() { return acquired(sUITPicturePushButtonSuite); }
inline HFT getUITPictureStaticSuite() { return acquired(sUITPictureStaticSuite); }
inline HFT getUITPopupListSuite() { return acquired(sUITPopupListSuite); }
inline HFT getUITPushButtonSuite() { return acquired(sUITPushButtonSuite); }
inline HFT getUITRadioButtonGroupSuite() { return acquired(sUITRadioButtonGroupSuite); }
inline HFT getUITRadioButtonSuite() { return acquired(sUITRadioButtonSuite); }
inline HFT getUITScrollingViewSuite() { return acquired(sUITScrollingViewSuite); }
inline HFT getUITSliderSuite() { return acquired(sUITSliderSuite); }
inline HFT getUITTabGroupSuite() { return acquired(sUITTabGroupSuite); }
inline HFT getUITTabSuite() { return acquired(sUITTabSuite); }
inline HFT getUITTextControlSuite() { return acquired(sUITTextControlSuite); }
inline HFT getUITTextEditPopupSuite() { return acquired(sUITTextEditPopupSuite); }
inline HFT getUITVersionSuite() { return acquired(sUITVersionSuite); }
inline HFT getUITVisualObjectSuite() { return acquired(sUITVisualObjectSuite); }
inline HFT getUITWindowSuite() { return acquired(sUITWindowSuite); }
inline HFT getTDMUITConversionSuite() { return acquired(sTDMUITConversionSuite); }
inline HFT getTDMIcon() { return acquired(sTDMIcon); }
