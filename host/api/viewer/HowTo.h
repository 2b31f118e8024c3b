// Short pages of help that show in a panel beside the pages of a document. The viewer brings the files; plug-ins say
// which of them there are, and when to show one.
#pragma once

#include "host/api/HavrViewUserInterface.h"

namespace HavrViewUserInterface {

// Turns the panel of the document to that page. A closed panel stays closed, unless the page is one that shows by
// itself.
HOST_OPERATION(gHavrViewUserInterfaceHFT, 1310, showHowToPage, void(HVDoc document, HSAtom page));
// The file lies in the folder; null for the viewer's own. The panel begins with the first page that is `onHomePage`,
// and lists all by their order. The title stays the caller's.
HOST_OPERATION(gHavrViewUserInterfaceHFT, 1311, registerHowToPage,
               void(HSAtom page, HSText title, const char* fileName, HVIconBundle icon, bool onHomePage,
                    const char* folder, int32_t order));
// The page shows by itself, until a person clears the check box of this label below it.
HOST_OPERATION(gHavrViewUserInterfaceHFT, 1312, setHowToAutoShow, void(HSAtom page, HSText label));
// The procedure is asked whenever the pages are listed. With null the page is always there.
HOST_OPERATION(gHavrViewUserInterfaceHFT, 1313, setHowToVisible,
               void(HSAtom page, HavrView::ConditionProcedure* isOffered, void* clientData));
// After this the page shows by itself again.
HOST_OPERATION(gHavrViewUserInterfaceHFT, 1314, resetHowToPage, void(HSAtom page));
// Opens the panel of the active document at the first page of a subject: "Comment" is the page "CommentTask".
HOST_OPERATION(gHavrViewUserInterfaceHFT, 1315, openGettingStarted, void(const char* subject));
HOST_OPERATION(gHavrViewUserInterfaceHFT, 1470, showHowToPanel, void(HVDoc document));
HOST_OPERATION(gHavrViewUserInterfaceHFT, 1471, howToPanelIsShown, bool(HVDoc document));

}  // namespace HavrViewUserInterface
