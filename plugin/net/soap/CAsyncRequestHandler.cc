#include "plugin/net/soap/CAsyncRequestHandler.h"

#include "host/api/HavrViewUserInterface.h"
#include "host/api/ScriptReports.h"
#include "plugin/core/CLazyAtom.h"
#include "plugin/core/values/HSCab.h"
#include "plugin/script/CAggToQSVal.h"
#include "plugin/script/HQSUtil.h"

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
  guarded([&] { notify(record_[response_K], hasFailed, record_[header_K]); });
  end();
}

void CProcRequestHandler::notify(CAgg& response, bool, CAgg&) {
  if (procedure_) procedure_(CAgg2HSCab(response).get(), clientData_);
}

void CJSAsyncRequestHandler::notify(CAgg& response, bool hasFailed, CAgg& header) {
  if (!handler_) return;
  const QSContext context = QSHFT::contextOfObject(handler_);
  const ScriptBracket bracket(context);
  const ScriptValue result(context), error(context), headerValue(context), ignored(context);
  CAgg answer = answer_(response, hasFailed);
  if (hasFailed) QSHFT::setValueNull(result);
  if (answer.getType() != CAgg::kVoid) CAggToQSVal(result, answer);
  CAggToQSVal(error, hasFailed ? response : CAgg(CAgg::Map()));
  CAggToQSVal(headerValue, header);
  const ScriptArguments arguments(context,
                                  {result, QSHFT::newStringValue(context, kEngineOwns, ""), error, headerValue});
  if (!QSObjectSafeCallWithPDDoc(handler_, document_, "response", arguments, ignored)) QSHFT::reportException(context);
}
