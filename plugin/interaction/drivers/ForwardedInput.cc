/*
 * Passes clicks, cursor moves and keys from a driver's own view to the code that handles them on
 * an ordinary page. Each entry point supplies two small functions, one for a tool and one for a
 * handler, and forward picks one by whether the annotation is valid. The mouse functions go
 * through forwardGuarded, which turns a host error into false.
 */
#include "plugin/interaction/drivers/ForwardedInput.h"

#include "plugin/interaction/CHVMgr.h"
#include "plugin/interaction/drivers/AnnotDriverTable.h"
#include "plugin/interaction/handlers/CHVAnnotAnnotHandler.h"
#include "plugin/interaction/tools/CHVTool.h"
#include "plugin/viewer/CHVPageViewPageSwitch.h"

namespace {

HSAtom activeToolType() { return HavrView::toolType(HavrView::activeTool()); }

template <class ToTool, class ToHandler>
bool forward(HSAtom driver, PDAnnot annot, HVPageView pageView, ToTool toTool, ToHandler toHandler) {
  // A valid annotation settles the choice: if it has no handler the answer is false, and the
  // active tool is not tried in its place.
  if (PDModel::isAnnotationValid(annot)) {
    CHVAnnotHandler* const handler = CHVAnnotHandler::fromAnnot(annot);
    if (!handler) return false;
    // Must outlive the call of the handler, which runs while this object is in scope; the same
    // holds for forDriver and the tool below.
    const CHVPageViewPageSwitch onItsPage(pageView, PDModel::annotationPageNumber(annot));
    return toHandler(*handler);
  }
  // Without a manager, or when it has no tool of ours for the active one, the event is not
  // handled.
  CHVTool* const tool = gCHVMgr ? gCHVMgr->getCHVTool(HavrView::activeTool()) : nullptr;
  if (!tool) return false;
  const CHVToolDriverScope forDriver(*tool, driver);
  return toTool(*tool);
}

template <class... Arguments>
bool forwardGuarded(Arguments... arguments) {
  bool handled = false;
  // The result is assigned only after forward has returned, so an error on the way leaves it
  // false. The lambdas among the arguments refer to the caller's parameters, which is sound
  // because everything runs before the caller returns.
  guarded([&] { handled = forward(arguments...); });
  return handled;
}

HVClickParams clickOf(int32_t x, int32_t y, int16_t modifiers, int16_t clicks) {
  // The tool type is read at the time of the event, since the driver does not pass one.
  return {.x = x, .y = y, .modifiers = modifiers, .clicks = clicks, .toolType = activeToolType()};
}

}  // namespace

bool CommentDoClick(HSAtom driver, PDAnnot annot, HVPageView pageView, int32_t x, int32_t y, int16_t modifiers,
                    int16_t clicks) {
  return forwardGuarded(
      driver, annot, pageView, [&](CHVTool& tool) { return tool.runClick(pageView, x, y, modifiers, clicks); },
      [&](CHVAnnotHandler& handler) { return handler.doClickEx(annot, pageView, clickOf(x, y, modifiers, clicks)); });
}

bool CommentDoRightClick(HSAtom driver, PDAnnot annot, HVPageView pageView, int32_t x, int32_t y, int16_t modifiers,
                         int16_t clicks) {
  return forwardGuarded(
      driver, annot, pageView, [&](CHVTool& tool) { return tool.doRightClick(pageView, x, y, modifiers, clicks); },
      [&](CHVAnnotHandler& handler) {
        return handler.doRightClickEx(annot, pageView, clickOf(x, y, modifiers, clicks));
      });
}

bool CommentAdjustCursor(HSAtom driver, PDAnnot annot, HVPageView pageView, int32_t x, int32_t y) {
  return forwardGuarded(
      driver, annot, pageView, [&](CHVTool& tool) { return tool.adjustCursor(pageView, x, y); },
      [&](CHVAnnotHandler& handler) {
        return handler.adjustCursorEx(annot, pageView, {.x = x, .y = y, .toolType = activeToolType()});
      });
}

bool CommentToolIsActive() {
  bool isActive = false;
  guarded([&] { isActive = CHVAnnotAnnotHandler::shouldRespondToToolType(activeToolType()); });
  return isActive;
}

bool CommentDoKeyDown(HSAtom driver, PDAnnot annot, HVPageView pageView, uint16_t key, int16_t modifiers) {
  // Keys need a registered driver, so kNoAtom is answered with false even when the annotation has
  // a driver. There is no guard here: a host error goes on to the caller.
  return DriverGetHandlerData(driver) &&
         forward(
             driver, annot, pageView, [&](CHVTool& tool) { return tool.doKeyDown(key, modifiers); },
             [&](CHVAnnotHandler& handler) { return handler.doKeyDownEx(annot, pageView, key, modifiers); });
}
