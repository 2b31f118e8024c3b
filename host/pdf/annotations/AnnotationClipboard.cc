/*
 * Keeps the last copied annotation as opaque data that the handler of its subtype made, and asks
 * that same handler to judge, paste and destroy it. Handler and data are set and cleared together.
 */
#include "host/pdf/annotations/AnnotationClipboard.h"

#include <utility>

#include "host/core/Errors.h"
#include "host/pdf/annotations/AnnotationHandlers.h"

namespace viewer {
namespace {

struct Copied {
  PDAnnotHandler* handler = nullptr;
  void* data = nullptr;
};
Copied copied;

}  // namespace

bool canCopyAnnotation(PDPage page, PDAnnot annotation) { return handlerOf(annotation).canCopy(page, annotation); }

void copyAnnotation(PDPage page, PDAnnot annotation) {
  if (!canCopyAnnotation(page, annotation)) raise(kErrorBadParameter, "this comment cannot be copied");
  PDAnnotHandler* handler = handlerOf(annotation).record();
  void* data = handler->copy(handler, page, annotation);
  // The old data goes only once the new exists, so a copy that raises leaves the earlier one in
  // place.
  clearAnnotationClipboard();
  copied = {handler, data};
}

bool canPasteAnnotation(PDPage page, const HSFixedPoint& point) {
  return copied.data && AnnotationHandler(copied.handler).canPaste(page, point, copied.data);
}

PDAnnot pasteAnnotation(PDPage page, const HSFixedPoint& point) {
  if (!canPasteAnnotation(page, point)) raise(kErrorBadState, "there is no comment to paste here");
  return copied.handler->paste(copied.handler, page, &point, copied.data);
}

void clearAnnotationClipboard() {
  // Emptied first, so that a destroyData that fails or comes back here finds nothing to destroy
  // twice.
  const auto [handler, data] = std::exchange(copied, {});
  if (data && handler->destroyData) shielded([&] { handler->destroyData(handler, data); });
}

}  // namespace viewer
