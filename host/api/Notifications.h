// The notifications of the host to everybody who asked for them: one typed entry a notification.
//
//   static void wasAdded(PDPage page, PDAnnot annotation, int32_t error, void* clientData);
//   Notifications::annotationWasAdded.listen(extension, &wasAdded, this);
//   Notifications::annotationWasAdded.stopListening(extension, &wasAdded, this);
//
// A registration is the triple (notification, procedure, client data); each is called once for
// every event, those of lower priority first, equals in order of registration. Registering and
// withdrawing are allowed inside a call: a withdrawn procedure is not called any more, a new one
// hears from the next event on. A listener's failure ends there; the others are still called.
//
// The second half of a pair always comes, with an error code when the work failed. Pairs of
// annotationWillChange and annotationDidChange never nest.
#pragma once

#include "host/api/HavrView.h"
#include "host/api/HostTypes.h"

struct HVTool;
struct PDSaveParameters;

enum PDPageOperation : int32_t { kPagesInserted = 1, kPagesDeleted = 2, kPageContentsChanged = 3 };

template <int Number, class Signature>
struct HostNotification;

template <int Number, class... Arguments>
struct HostNotification<Number, void(Arguments...)> {
  using Listener = void(Arguments... arguments, void* clientData);
  static constexpr int number = Number;

  void listen(HSExtension owner, Listener* listener, void* clientData, int32_t priority = 0) const {
    HavrView::registerNotificationWithPriority(Number, priority, owner, reinterpret_cast<HostProcedure>(listener),
                                               clientData);
  }
  void stopListening(HSExtension owner, Listener* listener, void* clientData) const {
    HavrView::unregisterNotification(Number, owner, reinterpret_cast<HostProcedure>(listener), clientData);
  }
};

namespace Notifications {

// --- The application ---

// The host sends this before all others, right before applicationDidInitialise.
inline constexpr HostNotification<115, void()> interfaceIsReady;
// The host sends this once, after every plug-in was initialised.
inline constexpr HostNotification<0, void()> applicationDidInitialise;
// The host sends this once, when quitting can no longer be cancelled and before any document closes.
inline constexpr HostNotification<1, void()> applicationWillQuit;
// The host sends this after the documents closed, before plug-ins unload.
inline constexpr HostNotification<116, void()> extensionsWillEnd;
inline constexpr HostNotification<1000, void(const char* section, const char* key)> preferenceDidChange;
// Either tool may be null.
inline constexpr HostNotification<117, void(HVDoc document, HVTool* oldTool, HVTool* newTool)> activeToolDidChange;

// --- Documents in the viewer ---

inline constexpr HostNotification<4, void(HVDoc document, int32_t error)> documentDidOpen;
inline constexpr HostNotification<7, void(HVDoc document)> documentWillClose;
inline constexpr HostNotification<8, void(HVDoc document)> documentDidClose;
inline constexpr HostNotification<57, void(HVDoc document)> documentWillPrint;
inline constexpr HostNotification<58, void(HVDoc document)> documentDidPrint;

inline constexpr HostNotification<9, void(HVDoc document, HSAtom type, void* data)> selectionWillBeCleared;
inline constexpr HostNotification<114, void(HVDoc document)> selectionWasCleared;
inline constexpr HostNotification<10, void(HVDoc document, HSAtom type, void* data)> selectionWasSet;
inline constexpr HostNotification<52, void(HVDoc document, HSAtom type, void* data, void* item)>
    itemWasAddedToSelection;
inline constexpr HostNotification<53, void(HVDoc document, HSAtom type, void* data, void* item)>
    itemWasRemovedFromSelection;

// Flags 0x02 and 0x08: the size of pictures on the page may differ.
inline constexpr HostNotification<14, void(HVPageView pageView, int32_t flags)> pageViewDidChange;
inline constexpr HostNotification<95, void(HVPageView pageView, int32_t value)> shownPagesDidChange;
inline constexpr HostNotification<102, void(HVPageView pageView)> pageViewWillBeDestroyed;
// A person is about to edit the text in a pop-up of this document.
inline constexpr HostNotification<124, void(HVDoc document)> popupContentsWillChange;

// --- PDF documents ---

inline constexpr HostNotification<89, void(PDDoc document)> modelDocumentDidOpen;
// Nothing has been written yet, so listeners can read and copy objects.
inline constexpr HostNotification<56, void(PDDoc document, const PDSaveParameters* parameters)>
    modelDocumentWillBeSaved;
inline constexpr HostNotification<33, void(PDDoc document, int32_t error)> modelDocumentWasSaved;
// Nothing has been freed yet, so listeners can read and copy objects.
inline constexpr HostNotification<59, void(PDDoc document)> modelDocumentWillClose;
inline constexpr HostNotification<77, void(PDDoc document)> modelDocumentCloses;
inline constexpr HostNotification<112, void(PDDoc document)> modelDocumentWillPrintInMode;
inline constexpr HostNotification<62, void(PDDoc document)> commentsWillBeImported;
inline constexpr HostNotification<73, void(PDDoc document)> commentsWereImported;

// --- Pages. The numbers count from 0 and include both ends ---

inline constexpr HostNotification<21, void(PDDoc document, int32_t first, int32_t last)> pagesWillBeDeleted;
inline constexpr HostNotification<1002, void(PDDoc document, int32_t first, int32_t last, int32_t error)>
    pagesWereDeleted;
inline constexpr HostNotification<1001, void(PDDoc document, int32_t after, PDDoc source, int32_t sourceFirst,
                                             int32_t sourceLast, int32_t error)>
    pagesWereInserted;
// A first page of -1 means the first, a last page of -2 or -3 the last.
inline constexpr HostNotification<1003,
                                  void(PDDoc document, int32_t operation, int32_t first, int32_t last, int32_t error)>
    pagesDidChange;
// A last page of -1 means all pages.
inline constexpr HostNotification<26, void(PDDoc document, int32_t first, int32_t last, int32_t value1, int32_t value2)>
    pagesWillPrint;

// --- Annotations ---

// The annotation has been created, and is on no page yet.
inline constexpr HostNotification<1004, void(PDAnnot annotation)> annotationWasCreated;
inline constexpr HostNotification<35, void(PDPage page, int32_t index, PDAnnot annotation)> annotationWillBeAdded;
inline constexpr HostNotification<36, void(PDPage page, PDAnnot annotation, int32_t error)> annotationWasAdded;
// The annotation is still there.
inline constexpr HostNotification<37, void(PDPage page, int32_t index)> annotationWillBeRemoved;
inline constexpr HostNotification<40, void(PDAnnot annotation, HSAtom key)> annotationWillChange;
inline constexpr HostNotification<41, void(PDAnnot annotation, HSAtom key, int32_t error)> annotationDidChange;

}  // namespace Notifications
