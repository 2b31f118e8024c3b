/*
 * Holds a single procedure with its client data; registering fails while one is held, and
 * unregistering needs the same pair, so one plug-in cannot remove another's.
 */
#include "plugin/tools/lines/MeasureUpdater.h"

namespace {

CommentMeasureUpdater gUpdater = nullptr;
void* gUpdaterData = nullptr;

}  // namespace

bool CommentRegisterMeasureUpdater(CommentMeasureUpdater procedure, void* clientData) {
  if (gUpdater) return false;
  gUpdater = procedure;
  gUpdaterData = clientData;
  return true;
}

bool CommentUnregisterMeasureUpdater(CommentMeasureUpdater procedure, void* clientData) {
  if (gUpdater != procedure || gUpdaterData != clientData) return false;
  gUpdater = nullptr;
  gUpdaterData = nullptr;
  return true;
}
