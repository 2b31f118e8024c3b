// The suites of the dialog manager. All are acquired together when the first is needed, and given back when the viewer
// is about to end its plug-ins. A getter answers null for a suite that the viewer lacks, and for all after that.
#pragma once

#include "host/api/dialogs/TDMDialogSuite.h"
#include "host/api/dialogs/TDMDrawingSuites.h"
#include "host/api/dialogs/TDMItemSuite.h"
#include "host/api/dialogs/TDMListSuites.h"
#include "host/api/dialogs/UITSuites.h"

// Acquires the suites once; later calls do nothing.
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

inline HFT getTDMDialog() { return acquired(sTDMDialog); }
inline HFT getTDMItem() { return acquired(sTDMItem); }
inline HFT getTDMImage() { return acquired(sTDMImage); }
inline HFT getUITEventTranslatorSuite() { return acquired(sUITEventTranslatorSuite); }
inline HFT getUITItemSuite() { return acquired(sUITItemSuite); }
inline HFT getUITPaneSuite() { return acquired(sUITPaneSuite); }
inline HFT getUITPicturePushButtonSuite() { return acquired(sUITPicturePushButtonSuite); }
inline HFT getUITPictureStaticSuite() { return acquired(sUITPictureStaticSuite); }
inline HFT getTDMUITConversionSuite() { return acquired(sTDMUITConversionSuite); }
