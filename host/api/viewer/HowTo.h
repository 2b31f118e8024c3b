// Short pages of help that show in a panel beside the pages of a document. The viewer brings the files; plug-ins say
// which of them there are, and when to show one.
#pragma once

#include "host/api/HavrViewUserInterface.h"

namespace HavrViewUserInterface {

// Turns the panel of the document to that page. A closed panel stays closed, unless the page is one that shows by
// itself.
inline constexpr HostOperation<&gHavrViewUserInterfaceHFT, 1310, void(HVDoc document, HSAtom page)> showHowToPage{
    "showHowToPage"};
// The file lies in the folder; null for the viewer's own. The panel begins with the first page that is `onHomePage`,
// and lists all by their order. The title stays the caller's.
inline constexpr HostOperation<&gHavrViewUserInterfaceHFT, 1311,
                               void(HSAtom page, HSText title, const char* fileName, HVIconBundle icon, bool onHomePage,
                                    const char* folder, int32_t order)>
    registerHowToPage{"registerHowToPage"};
// The page shows by itself, until a person clears the check box of this label below it.
inline constexpr HostOperation<&gHavrViewUserInterfaceHFT, 1312, void(HSAtom page, HSText label)> setHowToAutoShow{
    "setHowToAutoShow"};
// The procedure is asked whenever the pages are listed. With null the page is always there.
inline constexpr HostOperation<&gHavrViewUserInterfaceHFT, 1313,
                               void(HSAtom page, HavrView::ConditionProcedure* isOffered, void* clientData)>
    setHowToVisible{"setHowToVisible"};
// After this the page shows by itself again.
inline constexpr HostOperation<&gHavrViewUserInterfaceHFT, 1314, void(HSAtom page)> resetHowToPage{"resetHowToPage"};
// Opens the panel of the active document at the first page of a subject: "Comment" is the page "CommentTask".
inline constexpr HostOperation<&gHavrViewUserInterfaceHFT, 1315, void(const char* subject)> openGettingStarted{
    "openGettingStarted"};
inline constexpr HostOperation<&gHavrViewUserInterfaceHFT, 1470, void(HVDoc document)> showHowToPanel{"showHowToPanel"};
inline constexpr HostOperation<&gHavrViewUserInterfaceHFT, 1471, bool(HVDoc document)> howToPanelIsShown{
    "howToPanelIsShown"};

}  // namespace HavrViewUserInterface
