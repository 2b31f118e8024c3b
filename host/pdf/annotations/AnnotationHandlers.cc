/*
 * Keeps two tables from subtype to handler record, one for annotations themselves and one for
 * their display on page views, and puts questions to the records of the first. A missing record, a
 * missing procedure or a failure leads to a fallback answer. The host's records for three subtypes
 * stand in the same table as those of plug-ins, so a later registration for one of them takes its
 * place. When the plug-ins end, both tables are emptied and the host's records put back.
 */
#include "host/pdf/annotations/AnnotationHandlers.h"

#include <limits>
#include <string>
#include <unordered_map>

#include "host/api/HavrView.h"
#include "host/api/Notifications.h"
#include "host/core/Errors.h"
#include "host/core/HostStart.h"
#include "host/pdf/annotations/Annotations.h"

namespace viewer {
namespace {

std::unordered_map<HSAtom, PDAnnotHandler*>& handlers() {
  // Never destroyed, so the table can still be asked while other statics are being destroyed at
  // exit.
  static auto& all = *new std::unordered_map<HSAtom, PDAnnotHandler*>;
  return all;
}

// The handlers that draw and drive annotations on a page view.
std::unordered_map<HSAtom, HVAnnotHandler*>& viewHandlers() {
  static auto& all = *new std::unordered_map<HSAtom, HVAnnotHandler*>;
  return all;
}

// --- The host's own handlers, for subtypes that belong to no plug-in ---------------------------------

struct OwnHandler {
  const char* subtype;
  HSFixed layer;
  uint32_t infoFlags;
  bool prints;
  // Its owner points back to the struct around it, so an OwnHandler must not move once it is
  // registered.
  PDAnnotHandler record;
};

// Only for the host's own records: in a plug-in's record, owner does not point to an OwnHandler.
OwnHandler& own(PDAnnotHandler* record) { return *static_cast<OwnHandler*>(record->owner); }

// Holds the texts that the pointers of the base point into, so they live until deleteInfo.
struct OwnInfo : PDAnnotInfo {
  std::string texts[3];
};

std::string textEntry(PDAnnot annotation, const char* key) {
  QPDFObjectHandle text = annotationDictionary(annotation).getKey(key);
  return text.isString() ? text.getUTF8Value() : "";
}

PDAnnotInfo* getInfo(PDAnnotHandler* self, PDAnnot annotation, PDPage) {
  auto* info = new OwnInfo;
  info->flags = own(self).infoFlags;
  info->layer = own(self).layer;
  const std::pair<const char*, const char**> entries[] = {
      {"/T", &info->author}, {"/Contents", &info->contents}, {"/M", &info->date}};
  for (size_t i = 0; i < std::size(entries); ++i) {
    // The text must be stored before its pointer is taken; the string that textEntry() answers
    // would be gone after this line.
    info->texts[i] = textEntry(annotation, entries[i].first);
    *entries[i].second = info->texts[i].c_str();
  }
  return info;
}

void getHeelPoint(PDAnnotHandler*, PDAnnot annotation, HSFixedPoint* point) {
  const HSFixedRect rect = annotationRectOf(annotation);
  *point = {rect.right, rect.top};
}

// The layer of pop-ups is the smallest step above 3, which keeps them apart from anything on layer
// 3 itself. They neither print nor can be flattened.
OwnHandler ownHandlers[] = {
    {"Popup", 3 * kFixedOne + 1, 0, false, {}},
    {"Link", 0, kAnnotInfoCanFlatten, true, {}},
    {"Widget", kFixedOne, kAnnotInfoCanFlatten, true, {}},
};

void registerOwnHandlers() {
  // By reference, because the table and owner keep addresses into ownHandlers. Procedures that are
  // not set here stay null, so a link, for instance, gets the fallback of willExport().
  for (OwnHandler& handler : ownHandlers) {
    PDAnnotHandler& record = handler.record;
    record.owner = &handler;
    record.getType = [](PDAnnotHandler* self) { return atom(own(self).subtype); };
    record.getInfo = &getInfo;
    // Deleted as the type that getInfo() made, so that its strings go too.
    record.deleteInfo = [](PDAnnotHandler*, PDAnnotInfo* info) { delete static_cast<OwnInfo*>(info); };
    record.getInfoFlags = [](PDAnnotHandler* self, PDAnnot) { return own(self).infoFlags; };
    record.willPrint = [](PDAnnotHandler* self, PDAnnot) { return own(self).prints; };
    record.getHeelPoint = &getHeelPoint;
    handlers()[atom(handler.subtype)] = &record;
  }
}

// Answers what the handler answers, or the fallback when it has no such procedure or fails.
template <class Answer, class Question>
Answer answerOr(Answer fallback, bool canAnswer, Question&& question) {
  Answer answer = fallback;
  // canAnswer comes first because the question calls through the record, which may be null.
  if (canAnswer && !shielded([&] { answer = question(); })) return fallback;
  return answer;
}

// Plug-ins never withdraw their records, and the records die with them.
void forgetRegisteredHandlers(void*) {
  // The pointers lead into plug-ins that are about to leave; a later lookup must not find them.
  handlers().clear();
  viewHandlers().clear();
  registerOwnHandlers();
}

}  // namespace

HSFixed AnnotationHandler::layer(PDAnnot annotation, PDPage page) const {
  return answerOr(HSFixed(0), record_ && record_->getInfo, [&] {
    PDAnnotInfo* info = record_->getInfo(record_, annotation, page);
    // The layer is read before the info goes back to the handler that made it. No info means layer
    // 0.
    const HSFixed layer = info ? info->layer : 0;
    if (info && record_->deleteInfo) record_->deleteInfo(record_, info);
    return layer;
  });
}

bool AnnotationHandler::willPrint(PDAnnot annotation) const {
  // Without a handler an annotation prints; the host's record for pop-ups says no.
  return answerOr(true, record_ && record_->willPrint, [&] { return record_->willPrint(record_, annotation); });
}

MoxObj AnnotationHandler::printAppearance(PDAnnot annotation, HSFixedRect& rect) const {
  return answerOr(MoxObj(), record_ && record_->getPrintAppearance,
                  [&] { return record_->getPrintAppearance(record_, annotation, &rect, false); });
}

bool AnnotationHandler::willExport(PDAnnot source, PDAnnot copy) const {
  // Only a clear no holds a comment back, here and in willImport().
  return answerOr(true, record_ && record_->willExport, [&] { return record_->willExport(record_, source, copy); });
}

bool AnnotationHandler::willImport(PDDoc document, PDPage page, PDAnnot annotation) const {
  return answerOr(true, record_ && record_->willImport,
                  [&] { return record_->willImport(record_, document, page, annotation); });
}

AnnotationHandler handlerOfSubtype(HSAtom subtype) {
  auto found = handlers().find(subtype);
  // An unknown subtype gives a handler without a record, whose questions above end in their
  // fallbacks.
  return AnnotationHandler(found == handlers().end() ? nullptr : found->second);
}

AnnotationHandler handlerOf(PDAnnot annotation) { return handlerOfSubtype(subtypeOf(annotation)); }

void provideAnnotationHandlers() {
  registerOwnHandlers();
  Notifications::extensionsWillEnd.listen(nullptr, &forgetRegisteredHandlers, nullptr,
                                          std::numeric_limits<int32_t>::max());
  // The table keeps the pointer, not a copy, so the record must outlive its entry. The type is
  // asked once, here, and the last to register for a subtype wins.
  gPDModelHFT->provide<PDModel::registerAnnotationHandler,
                       [](PDAnnotHandler* handler) { handlers()[handler->getType(handler)] = handler; }>();
  gPDModelHFT->provide<PDModel::annotationHandler, [](HSAtom subtype) { return handlerOfSubtype(subtype).record(); }>();
  gHavrViewHFT->provide<HavrView::registerAnnotationHandler,
                        [](HVAnnotHandler* handler) { viewHandlers()[handler->getType(handler)] = handler; }>();
  gHavrViewHFT->provide<HavrView::annotationHandlerOfSubtype, [](HSAtom subtype) -> HVAnnotHandler* {
    auto found = viewHandlers().find(subtype);
    return found == viewHandlers().end() ? nullptr : found->second;
  }>();
}

}  // namespace viewer
