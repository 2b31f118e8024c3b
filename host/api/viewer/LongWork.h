// Work that takes longer than people like to wait, for the viewer and its plug-ins.
//
//   LongWork work(document, "Exporting the comments");
//   for (int32_t i = 0; i < count && work.goesOn(i, count); ++i) exportComment(i);
//
// The window of its document shows how far it is, and takes nothing but Escape, which stops it. From time to time
// goesOn() lets all other windows live, as a dialog would in its place. So it has to be called a few times a second,
// and where no list is half written and no iterator is held that somebody else's work could spoil. What the work itself
// changes is its own affair: once it was stopped, it puts that back, and the document is as it was.
//
// Meanwhile nobody else can change, save or close the document: all that raises. What can wait asks isAtWork() first.
// Closing its window, or ending the viewer, stops the work and then goes on.
//
// Work may be part of other work, and may begin in another window while this one goes on: then the newer one comes
// first. While the person is in a dialog, all of it waits. Without a screen, or when it takes but a moment, it runs
// through at once; in any case the caller has the result when it goes on.
#pragma once

#include "host/api/HavrViewUserInterface.h"
#include "host/api/ProgressMonitor.h"

namespace HavrViewUserInterface {

// A document without a window shows the progress in the front one. Raises when others are at work on it.
HOST_OPERATION(gHavrViewUserInterfaceHFT, 1926, beginLongWork, void(HVDoc document, const char* text));
// Holds one more document, which the work needs as it is.
HOST_OPERATION(gHavrViewUserInterfaceHFT, 1927, holdForLongWork, void(HVDoc document));
// Tells how far the work is that began last. With 0 steps it is no further than before, which suits callers that cannot
// tell. Without any work, answers whether Escape was not pressed.
HOST_OPERATION(gHavrViewUserInterfaceHFT, 1928, longWorkGoesOn, bool(int32_t done, int32_t steps));
HOST_OPERATION(gHavrViewUserInterfaceHFT, 1929, endLongWork, void());
// True when long work of which the caller is no part holds the document, or with a null document any.
HOST_OPERATION(gHavrViewUserInterfaceHFT, 1930, isAtWork, bool(HVDoc document));
// Answers a monitor for operations that tell one how far they are; its data are null. The work that began last hears
// it. Once that is to stop, the operation fails, with an error that nobody needs a message for.
HOST_OPERATION(gHavrViewUserInterfaceHFT, 1935, longWorkMonitor, const HSProgressMonitor*());

class LongWork {
 public:
  LongWork(HVDoc document, const char* text) { beginLongWork(document, text); }
  ~LongWork() { endLongWork(); }
  LongWork(const LongWork&) = delete;
  LongWork& operator=(const LongWork&) = delete;

  void hold(HVDoc document) { holdForLongWork(document); }
  // So many steps are done. False from the moment when the person has asked to stop.
  bool goesOn(int32_t done, int32_t steps) { return longWorkGoesOn(done, steps); }
  // Asks only whether to stop. This is for code deep inside the work of others, and for operations that take a
  // CancelProcedure.
  static bool isToStop(void* = nullptr) { return !longWorkGoesOn(0, 0); }
};

}  // namespace HavrViewUserInterface
