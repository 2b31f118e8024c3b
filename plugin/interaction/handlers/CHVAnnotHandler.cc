#include "plugin/interaction/handlers/CHVAnnotHandler.h"

#include <algorithm>
#include <string>
#include <type_traits>

#include "host/api/HSExtra.h"
#include "host/api/Mox.h"
#include "host/api/viewer/CommentsOnPage.h"
#include "plugin/core/CLazyAtom.h"
#include "plugin/core/HostMemory.h"
#include "plugin/interaction/CHVMgr.h"
#include "plugin/interaction/drivers/AnnotDriverTable.h"
#include "plugin/interaction/drivers/PageViewDrawing.h"
#include "plugin/model/CPDAnnotFactory.h"
#include "plugin/platform/unix/ZStrings.h"
#include "plugin/viewer/HFHVAnnot.h"
#include "plugin/viewer/HVAlertError.h"
#include "plugin/viewer/IconBundles.h"
#include "resources/strings/comments-on-page.h"

namespace {

using Self = HVAnnotHandler*;

CHVAnnotHandler* handlerOf(Self record) { return gCHVMgr && record ? gCHVMgr->getCHVAnnotHandler(record) : nullptr; }

// What is asked at every painting or move of the pointer fails quietly: closing an alert would bring the next one.
enum Failure { kAlerted, kQuiet };

// The host keeps a record after its handler has ended: then nothing is done.
template <class Work>
void callHandler(Self record, Work work, Failure failure = kAlerted) {
  CHVAnnotHandler* const handler = handlerOf(record);
  if (handler && !guarded([&] { work(*handler); }) && failure == kAlerted)
    HVAlertError(HavrView::activeDocument(), Core::errorCode());
}

template <class Result, class Question>
Result askHandler(Self record, Result onFailure, Question question, Failure failure = kAlerted) {
  callHandler(
      record, [&](CHVAnnotHandler& handler) { onFailure = question(handler); }, failure);
  return onFailure;
}

// The procedure of the record for a virtual function that takes the same arguments.
template <auto Member, Failure failure = kAlerted>
struct Forward;
template <class Result, class... Arguments, Result (CHVAnnotHandler::*Member)(Arguments...), Failure failure>
struct Forward<Member, failure> {
  static Result call(Self record, Arguments... arguments) {
    const auto work = [&](CHVAnnotHandler& handler) { return (handler.*Member)(arguments...); };
    if constexpr (std::is_void_v<Result>)
      callHandler(record, work, failure);
    else
      return askHandler(record, Result{}, work, failure);
  }
};

template <auto Member>
bool forwardClick(Self record, PDAnnot annot, HVPageView pageView, HVClickParams* click) {
  HavrViewUserInterface::hideTooltip(pageView);
  return askHandler(record, false,
                    [&](CHVAnnotHandler& handler) { return (handler.*Member)(annot, pageView, *click); });
}

template <auto Member>
void forwardDrawing(Self record, PDAnnot annot, HVPageView pageView, const HVRect* rect, const HVRect* update) {
  Forward<Member, kQuiet>::call(record, annot, pageView, *rect, *update);
}

struct Info : HVAnnotHandlerInfo {
  std::string ownName;
};

HVAnnotHandlerInfo* doGetInfo(Self record) {
  return askHandler<HVAnnotHandlerInfo*>(record, nullptr, [](CHVAnnotHandler& handler) {
    auto info = std::make_unique<Info>();
    info->ownName = miGetZString(handler.getUINameID());
    info->name = info->ownName.c_str();
    info->icon = handler.getIcon(CHVAnnotHandler::kLargeIcon);
    return info.release();
  });
}

HVIconBundle* doGetAuxIcons(Self record, PDAnnot annot, HVPageView pageView) {
  return askHandler<HVIconBundle*>(record, nullptr, [&](CHVAnnotHandler& handler) -> HVIconBundle* {
    const std::vector<HVIconBundle> icons = handler.getAuxIcons(annot, pageView);
    if (icons.empty()) return nullptr;
    auto* const array = static_cast<HVIconBundle*>(HSSureCalloc(icons.size() + 1, sizeof(HVIconBundle)));
    std::ranges::copy(icons, array);
    return array;
  });
}

bool doGetAccessibilityString(Self record, PDAnnot annotation, int32_t page, int8_t selector, HSText text) {
  constexpr std::array kTexts = {&CHVAnnotHandler::getAccessibilityName, &CHVAnnotHandler::getAccessibilityValue,
                                 &CHVAnnotHandler::getAccessibilityDefaultAction};
  return askHandler(record, false, [&](CHVAnnotHandler& handler) {
    CHSText answer;
    if (const CPDAnnot* annot = gCPDAnnotFactory->fromPDAnnot(page, annotation)) {
      if (std::size_t(selector) >= kTexts.size()) return false;
      answer = (handler.*kTexts[std::size_t(selector)])(*annot);
    } else if (selector == 0) {
      answer.set(IDS_ACCESS_LABEL_UNKNOWN);
    }
    HSExtra::assignText(text, answer.ensure());
    return true;
  });
}

HVAnnotHandler filledRecord(uint32_t staticFlags) {
  using Handler = CHVAnnotHandler;
  return {
      .staticFlags = staticFlags,
      .notifyRemovedFromSelection = &Forward<&Handler::notifyAnnotRemovedFromSelection>::call,
      .notifyAddedToSelection = &Forward<&Handler::notifyAnnotAddedToSelection>::call,
      .newAnnotation = &Forward<&Handler::newProc>::call,
      .getType = [](Self self) { return askHandler(self, kNoAtom, std::mem_fn(&Handler::handlesSubtype)); },
      .notifyDestroy = &Forward<&Handler::notifyDestroy>::call,
      .doProperties = &Forward<&Handler::doProperties>::call,
      .cursorEnter = &Forward<&Handler::cursorEnter, kQuiet>::call,
      .cursorExit = &Forward<&Handler::cursorExit, kQuiet>::call,
      .copy = &Forward<&Handler::copy>::call,
      .getInfo = &doGetInfo,
      .deleteInfo = [](Self, HVAnnotHandlerInfo* info) { delete static_cast<Info*>(info); },
      .canPerformOp = &Forward<&Handler::canPerformOp>::call,
      .performOp = &Forward<&Handler::performOp>::call,
      .doKeyDownEx = &Forward<&Handler::doKeyDownEx>::call,
      .getFlags = &Forward<&Handler::getFlags>::call,
      .ptInAnnotViewBBox = &Forward<&Handler::ptInAnnotViewBBox, kQuiet>::call,
      .getAnnotViewBBox =
          [](Self self, HVPageView pageView, PDAnnot annot, HVRect* rect) {
            *rect = Forward<&Handler::getAnnotViewBBox, kQuiet>::call(self, pageView, annot);
          },
      .drawEx = [](Self self, PDAnnot annot, HVPageView pageView,
                   const HVRect* update) { Forward<&Handler::drawEx, kQuiet>::call(self, annot, pageView, *update); },
      .beginAppearanceDrawing = &forwardDrawing<&Handler::beginAppearanceDrawing>,
      .finishAppearanceDrawing = &forwardDrawing<&Handler::finishAppearanceDrawing>,
      .getLayerEx = &Forward<&Handler::getLayerEx, kQuiet>::call,
      .doClickEx = &forwardClick<&Handler::doClickEx>,
      .doRightClickEx = &forwardClick<&Handler::doRightClickEx>,
      .adjustCursorEx =
          [](Self self, PDAnnot annot, HVPageView pageView, HVAdjustCursorParams* cursor) {
            return Forward<&Handler::adjustCursorEx, kQuiet>::call(self, annot, pageView, *cursor);
          },
      .getAccessibilityString = &doGetAccessibilityString,
      .getAuxIconCount = &Forward<&Handler::getAuxIconCount>::call,
      .getAuxIcons = &doGetAuxIcons,
      .getAppearanceEx =
          [](Self self, PDAnnot annot, uint32_t* flags, HVPageView pageView, HVAnnotAppearance* data) {
            return Forward<&Handler::getAppearance, kQuiet>::call(self, annot, *flags, pageView, data->appearance,
                                                                  data->selectionAppearance);
          },
  };
}

}  // namespace

CHVAnnotHandler::~CHVAnnotHandler() {
  if (isRegistered_ && gCHVMgr) gCHVMgr->removeCHVAnnotHandler(&record_);
}

void CHVAnnotHandler::registerHandler() {
  record_ = filledRecord(getStaticFlags());
  HVMgrInit().addCHVAnnotHandler(&record_, this);
  isRegistered_ = true;
  HavrView::registerAnnotationHandler(&record_);
}

CHVAnnotHandler* CHVAnnotHandler::fromSubtype(HSAtom subtype) {
  return handlerOf(HavrView::annotationHandlerOfSubtype(subtype));
}

CHVAnnotHandler* CHVAnnotHandler::fromAnnot(PDAnnot annot) {
  return PDModel::isAnnotationValid(annot) ? fromSubtype(PDModel::annotationSubtype(annot)) : nullptr;
}

// The size stands between the last two underscores of a name.
HVIconBundle CHVAnnotHandler::getIcon(IconType type, const char* name) const {
  if (!name) name = getIconName();
  if (!name) return nullptr;
  std::string sized = name;
  const std::size_t end = sized.rfind('_');
  const std::size_t start = end == 0 || end == std::string::npos ? std::string::npos : sized.rfind('_', end - 1);
  if (start != std::string::npos)
    sized.replace(start + 1, end - start - 1, type == kMediumIcon ? "Md" : type == kIcon83x83 ? "83x83" : "Lg");
  return miGetIconBundle6FromName(sized);
}

HVRect CHVAnnotHandler::getRect(HVPageView pageView, PDAnnot annot) {
  HVRect rect;
  if (!DriverGetHVPageViewRect(kNoAtom, annot, pageView, rect)) HavrView::annotationToDevice(pageView, annot, &rect);
  return rect;
}

HVRect CHVAnnotHandler::getAnnotViewBBox(HVPageView pageView, PDAnnot annot) {
  HVRect rect;
  HFHVPageViewGetAnnotRect(pageView, annot, rect);
  return rect;
}

bool CHVAnnotHandler::ptInAnnotViewBBox(HVPageView pageView, PDAnnot annot, int32_t x, int32_t y) {
  if (PDModel::annotationFlags(annot) & kAnnotReadOnly) return false;
  const HVRect rect = CHVAnnotHandler::getAnnotViewBBox(pageView, annot);
  return rect.left < x && x < rect.right && rect.top < y && y < rect.bottom;
}

void CHVAnnotHandler::drawEx(PDAnnot annot, HVPageView pageView, const HVRect&) {
  HVRect rect;
  HSFixedMatrix matrix;
  if (!HFHVPageViewGetAnnotRect(pageView, annot, rect, &matrix)) return;
  const MoxObj faces = Mox::entryValue(PDModel::annotationObject(annot), AP_K);
  if (Mox::objectType(faces) == kMoxDictionary && Mox::hasEntry(faces, N_K))
    HavrView::drawAppearance(pageView, Mox::entryValue(faces, N_K), &rect, &matrix);
}

void CHVAnnotHandler::drawFocus(PDAnnot annot, HVPageView pageView) {
  if (HavrView::annotationHasFocus(pageView, annot))
    miDrawRect(kNoAtom, annot, pageView, getRect(pageView, annot), kCanvasInverts);
}

bool CHVAnnotHandler::adjustCursorEx(PDAnnot annot, HVPageView pageView, const HVAdjustCursorParams& cursor) {
  constexpr std::array kCursorOfPart = {kCursorPointAtComment,  kCursorFallingDiagonal, kCursorRisingDiagonal,
                                        kCursorFallingDiagonal, kCursorRisingDiagonal,  kCursorUpDown,
                                        kCursorLeftRight,       kCursorUpDown,          kCursorLeftRight};
  constexpr std::size_t kLastCorner = 4;
  const HVRect rect = getRect(pageView, annot);
  auto part =
      std::size_t(HavrViewUserInterface::rectHandleAtPoint(&rect, cursor.x, cursor.y, getCornerThreshold(rect)));
  if (part >= kCursorOfPart.size() || (part > kLastCorner && getMaintainAspectRatio())) part = 0;
  DriverSetCursor(kNoAtom, annot, kCursorOfPart[part], HavrView::standardCursor(kCursorOfPart[part]));
  return true;
}

bool CHVAnnotHandler::canPerformOp(PDAnnot, HVPageView, int16_t operation, void*) {
  return operation >= kAnnotScrollTo && operation <= kAnnotContextMenu;
}

bool CHVAnnotHandler::performOp(PDAnnot annot, HVPageView pageView, int16_t operation, void* data) {
  switch (operation) {
    case kAnnotScrollTo:
      HFHVAnnotScrollIntoView(pageView, PDModel::annotationPageNumber(annot), annot);
      [[fallthrough]];
    case kAnnotRedraw:
      miInvalidateRect(kNoAtom, annot, pageView, getRect(pageView, annot));
      return true;
    case kAnnotDefaultAction:
      defaultAction(annot, pageView);
      return true;
    case kAnnotContextMenu:
      if (const auto* point = static_cast<const HVAnnotPoint*>(data))
        doContextMenuAtPoint(annot, pageView, point->x, point->y);
      return true;
    default:
      return false;
  }
}
