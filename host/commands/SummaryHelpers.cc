#include "host/commands/SummaryHelpers.h"

#include <ctime>
#include <optional>

#include "host/api/CoreTool.h"
#include "host/api/HavrSupport.h"
#include "host/api/viewer/LongWork.h"
#include "host/core/Clock.h"
#include "host/core/Console.h"
#include "host/core/Errors.h"
#include "host/core/FixedNumbers.h"
#include "host/core/Texts.h"
#include "host/pdf/annotations/Annotations.h"
#include "host/pdf/documents/Documents.h"
#include "host/pdf/pages/Pages.h"
#include "host/script/ScriptObjects.h"
#include "host/script/helpers/Helpers.h"

namespace viewer {
namespace {

PDAnnot annotationBehind(QSValue value) {
  QSObject object = value->object();
  auto* const provider =
      reinterpret_cast<PDAnnot (*)(QSObject)>(object ? getPrivateData(object, "getPDAnnot") : nullptr);
  if (!provider) raise(kErrorBadParameter, "that is no comment");
  return provider(object);
}

// Answers the rectangle as the page is shown. A comment that keeps upright on a turned page hangs from its top left
// corner.
HSFixedRect shownRect(PDAnnot annotation, const HSFixedMatrix& toShown) {
  HSFixedRect rect = annotationRectOf(annotation);
  if (PDModel::annotationFlags(annotation) & kAnnotNoRotate) {
    HSFixedPoint corner{rect.left, rect.top};
    HavrSupport::transformPoint(&corner, &toShown, &corner);
    return {corner.h, corner.v, toFixed(toDouble(corner.h) + toDouble(rect.right) - toDouble(rect.left)),
            toFixed(toDouble(corner.v) - toDouble(rect.top) + toDouble(rect.bottom))};
  }
  HavrSupport::transformRect(&rect, &toShown, &rect);
  return rect;
}

QSValueRec arrayOf(QSContext context, std::initializer_list<HSFixed> numbers) {
  std::vector<QSValue> values;
  for (HSFixed number : numbers) values.push_back(QSHFT::newNumberValue(context, kEngineOwns, toDouble(number)));
  return {context, ObjectReference(QSHFT::newArray(context, kEngineOwns, values.data(), int32_t(values.size())))};
}

// viewer.placeOf(doc, comment): {id, parent, rect, corner}. `parent` is the id of the comment that it names, also when
// that has no name; `rect` is what it covers, and `corner` the point of it that is seen at the top right.
void placeOf(const HelperCall& call) {
  const PDDoc document = call.document(0);
  const PDAnnot annotation = annotationBehind(call.at(1));
  const PageReference page(documentOf(document), PDModel::annotationPageNumber(annotation));
  HSFixedMatrix toShown, toPage;
  PDModel::pageDefaultMatrix(page, &toShown);
  HavrSupport::invertMatrix(&toPage, &toShown);
  HSFixedRect rect = shownRect(annotation, toShown);
  HSFixedPoint corner{rect.right, rect.top};
  HavrSupport::transformRect(&rect, &toPage, &rect);
  HavrSupport::transformPoint(&corner, &toPage, &corner);

  QSContext context = call.result->context;
  const ObjectReference place = newObject(context, "Object");
  setProperty(place.get(), "id", {context, double(annotation.index)});
  if (const PDAnnot parent = CoreTool::repliedTo(page, annotation))
    setProperty(place.get(), "parent", {context, double(parent.index)});
  setProperty(place.get(), "rect", arrayOf(context, {rect.left, rect.bottom, rect.right, rect.top}));
  setProperty(place.get(), "corner", arrayOf(context, {corner.h, corner.v}));
  call.result->content = place;
}

// viewer.dateText(milliseconds): local time, as people here write it.
bool dateText(QSObject, const char*, QSArguments arguments, QSValue result) {
  const auto seconds = std::time_t(QSHFT::valueToNumber(QSHFT::getArgument(arguments, 0)) / 1000);
  const HSTimeRec time = localClock(seconds);
  HSTextRec text;
  HavrView::writeDateText(&time, &text);
  QSHFT::setValueText(result, &text);
  return true;
}

// viewer.beginWork(doc, text), viewer.workGoesOn(done, steps) and viewer.endWork(): see LongWork.
void beginWork(const HelperCall& call) {
  HavrViewUserInterface::beginLongWork(HavrView::documentShowing(call.document(0)), call.text(1).c_str());
}

bool workGoesOn(QSObject, const char*, QSArguments arguments, QSValue result) {
  const auto number = [&](int32_t index) { return QSHFT::valueToInteger(QSHFT::getArgument(arguments, index)); };
  result->content = HavrViewUserInterface::longWorkGoesOn(number(0), number(1));
  return true;
}

bool endWork(QSObject, const char*, QSArguments, QSValue) {
  HavrViewUserInterface::endLongWork();
  return true;
}

// viewer.notice(text): on the console; without one on standard error.
bool notice(QSObject, const char*, QSArguments arguments, QSValue) {
  printNotice(utf8Of(OwnedText(QSHFT::valueToText(QSHFT::getArgument(arguments, 0))).get()));
  return true;
}

using members::Access;

constexpr LibraryHelper kHelpers[] = {
    helper<placeOf>("placeOf"),
    members::method<&dateText, Access::trusted>("dateText"),
    members::method<&notice, Access::trusted>("notice"),
    helper<beginWork>("beginWork"),
    members::method<&workGoesOn, Access::trusted>("workGoesOn"),
    members::method<&endWork, Access::trusted>("endWork"),
};

}  // namespace

void addSummaryHelpers() { addLibraryHelpers(kHelpers); }

}  // namespace viewer
