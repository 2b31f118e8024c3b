#include "plugin/net/soap/CAsyncRequestHandler.h"

#include <algorithm>

#include "host/api/HavrViewUserInterface.h"
#include "host/api/ScriptReports.h"
#include "host/api/ScriptSandboxes.h"
#include "host/api/viewer/ScriptLimits.h"
#include "plugin/core/CLazyAtom.h"
#include "plugin/core/values/HSCab.h"
#include "plugin/script/CAggToQSVal.h"
#include "plugin/script/HQSUtil.h"
#include "plugin/script/ScriptFace.h"

CAsyncRequestHandler::~CAsyncRequestHandler() {
  guarded([this] { HavrView::unregisterIdle(&CompleteIdleTask, this); });
}

void CAsyncRequestHandler::startRequest() {
  if (!exchange_.start([this] { HavrViewUserInterface::callDeferred(&CompleteIdleTask, this); })) complete(true);
}

void CAsyncRequestHandler::CompleteIdleTask(void* handler) {
  auto& self = *static_cast<CAsyncRequestHandler*>(handler);
  bool isDone = false;
  guarded([&] { isDone = self.exchange_.finish(); });
  self.complete(!isDone);
}

void CAsyncRequestHandler::complete(bool hasFailed) {
  if (!guarded([&] { notify(record_[response_K], hasFailed, record_[header_K]); })) printLastHostError();
  end();
}

void CProcRequestHandler::notify(CAgg& response, bool, CAgg&) {
  if (procedure_) procedure_(CAgg2HSCab(response).get(), clientData_);
}

// --- Those of documents ------------------------------------------------------------------------------------

// The requests of documents' scripts, in the order in which they were asked for.
std::vector<CJSAsyncRequestHandler*>& CJSAsyncRequestHandler::queue() {
  static auto& instance = *new std::vector<CJSAsyncRequestHandler*>;
  return instance;
}

CJSAsyncRequestHandler::~CJSAsyncRequestHandler() { std::erase(queue(), this); }

bool CJSAsyncRequestHandler::hasRoomFor(PDDoc document) {
  constexpr std::ptrdiff_t kMost = 40;
  return std::ranges::count(queue(), document, &CJSAsyncRequestHandler::document_) < kMost;
}

void CJSAsyncRequestHandler::startInTurn() {
  queue().push_back(this);
  startNext(document_);
}

// A request that cannot start has told so, and is gone, when startRequest() comes back.
void CJSAsyncRequestHandler::startNext(PDDoc document) {
  constexpr int kMostAtATime = 6;
  for (;;) {
    int underWay = 0;
    CJSAsyncRequestHandler* next = nullptr;
    for (CJSAsyncRequestHandler* const each : queue()) {
      if (each->document_ != document) continue;
      if (each->state_ == State::kIsUnderWay) ++underWay;
      if (each->state_ == State::kWaits && !next) next = each;
    }
    if (!next || underWay >= kMostAtATime) return;
    next->state_ = State::kIsUnderWay;
    next->startRequest();
  }
}

// A request whose handler closes the document ends by itself.
void CJSAsyncRequestHandler::endAllOf(PDDoc document) {
  const std::vector<CJSAsyncRequestHandler*> all = queue();
  for (CJSAsyncRequestHandler* const each : all)
    if (each->document_ == document && each->state_ != State::kHasEnded) each->end();
}

// The next one starts before this one is gone: a run without a window lasts until no request is under way.
void CJSAsyncRequestHandler::notify(CAgg& response, bool hasFailed, CAgg& header) {
  if (std::exchange(state_, State::kHasEnded) == State::kIsUnderWay) startNext(document_);
  if (!handler_ || !QSHFT::isAlive(handler_)) return;
  const QSContext context = QSHFT::contextOfObject(handler_);
  QSHFT::addScriptTime(context, getReadingTime());  // a document could ask for long answers without end
  const ScriptBracket bracket(context);
  const ScriptValue result(context), error(context), headerValue(context), ignored(context);
  CAgg answer = hasFailed ? response : answer_(response);
  if (answer.getType() != CAgg::kVoid) CAggToQSVal(result, answer);
  if (hasFailed) {  // the members of the record, and a text for those who print it
    QSHFT::newError(handler_, Core::atomText(response[type_K].toHSAtom()), "error",
                    response[text_K].toEStr().utf8().c_str(), error);
    QSSetObjectProps(ScriptObject(error), response);
  } else {
    CAggToQSVal(error, CAgg(CAgg::Map()));
  }
  CAggToQSVal(headerValue, header);
  const ScriptArguments arguments(context,
                                  {result, QSHFT::newStringValue(context, kEngineOwns, ""), error, headerValue});
  if (!QSObjectSafeCallWithPDDoc(handler_, document_, "response", arguments, ignored)) QSHFT::reportException(context);
}
