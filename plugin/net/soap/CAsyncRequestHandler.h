// A call of a web service that nobody waits for (see CSOAPExchange.h). It tells its outcome exactly once, unless the
// viewer quits first, and then deletes itself.
//
//   CUnderWay::make<CProcRequestHandler>(record, procedure, data).startRequest();
#pragma once

#include "host/api/SOAP.h"
#include "plugin/net/http/CUnderWay.h"
#include "plugin/net/soap/CSOAPExchange.h"
#include "plugin/script/ScriptHandles.h"

class CAsyncRequestHandler : public CUnderWay {
 public:
  explicit CAsyncRequestHandler(CAgg record) : record_(std::move(record)) {}
  ~CAsyncRequestHandler() override;

  void startRequest();  // one that cannot start is told at once

 protected:
  // After a failure the response is the error record.
  virtual void notify(CAgg& response, bool hasFailed, CAgg& header) = 0;
  int64_t getReadingTime() const { return exchange_.getReadingTime(); }

 private:
  static void CompleteIdleTask(void* handler);
  void complete(bool hasFailed);

  CAgg record_;
  CSOAPExchange exchange_{record_};
};

// Tells another plug-in.
class CProcRequestHandler : public CAsyncRequestHandler {
 public:
  CProcRequestHandler(CAgg record, SOAP::ResponseProcedure* procedure, void* clientData)
      : CAsyncRequestHandler(std::move(record)), procedure_(procedure), clientData_(clientData) {}

 private:
  void notify(CAgg& response, bool hasFailed, CAgg& header) override;

  SOAP::ResponseProcedure* const procedure_;
  void* const clientData_;
};

// Calls handler.response(response, "", error, header), on behalf of the document if there is one. The error is an empty
// object after a success.
class CJSAsyncRequestHandler : public CAsyncRequestHandler {
 public:
  // What the script gets of the response. After a failure it gets the error record.
  using Answer = std::function<CAgg(CAgg response)>;
  CJSAsyncRequestHandler(CAgg record, QSObject handler, PDDoc document, Answer answer)
      : CAsyncRequestHandler(std::move(record)),
        handler_(ScriptObject::hold(handler)),
        document_(document),
        answer_(std::move(answer)) {}
  ~CJSAsyncRequestHandler() override;

  // Starts the request of a document's script. A document has a few requests under way at a time, and a few that wait
  // for their turn. They end with the document.
  void startInTurn();
  static bool hasRoomFor(PDDoc document);
  static void endAllOf(PDDoc document);

 private:
  enum class State { kWaits, kIsUnderWay, kHasEnded };
  static std::vector<CJSAsyncRequestHandler*>& queue();
  static void startNext(PDDoc document);

  void notify(CAgg& response, bool hasFailed, CAgg& header) override;

  const ScriptObject handler_;  // may be null
  const PDDoc document_;
  const Answer answer_;
  State state_ = State::kWaits;
};
