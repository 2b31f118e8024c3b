/*
 * Turns each store operation into a call of a script object's method, and the answer back into
 * records or a yes or no. The calls go through MethodCall, which converts the arguments, catches
 * what is thrown and holds the result while it is read. When "init" or "sync" is missing or
 * throws, the work of CAnnotStore is done instead; the other operations then report failure,
 * except that "complete" may be missing.
 */
#include "plugin/collab/stores/CJSAnnotStore.h"

#include <algorithm>
#include <deque>
#include <optional>

#include "host/api/HavrView.h"
#include "plugin/script/CAggToQSVal.h"
#include "plugin/script/HQSUtil.h"
#include "plugin/script/QSValToCAgg.h"
#include "plugin/ui/comments/CAlert.h"
#include "resources/strings/collab-manager.h"

namespace {

// The records are converted one by one: together they may be more than fits into one call. A script that returns more
// than it got gets no more.
CAnnotStore::Records recordsIn(QSValue value, std::size_t most) {
  const ScriptObject array(value);
  const QSContext context = QSHFT::contextOfValue(value);
  const ScriptValue index(context), element(context);
  // The smaller count wins: after 3 records were sent, an array of 5 gives 3 back, and one of 2
  // gives 2.
  CAnnotStore::Records records(std::min<std::size_t>(QSHFT::arrayLength(array), most));
  for (std::size_t i = 0; i < records.size(); ++i) {
    QSHFT::setValueUnsigned(index, uint32_t(i));
    QSHFT::getProperty(array, index, element);
    records[i] = QSValToCAgg(element);
  }
  return records;
}

bool hasMethod(QSObject object, const char* name) {
  const ScriptBracket bracket(QSHFT::contextOfObject(object));
  return QSHFT::valueType(scriptProperty(object, name)) == kQSObject;
}

// One call of a script's method, with what it has answered and left in its arguments.
class MethodCall {
 public:
  template <class... Values>
  MethodCall(QSObject object, const char* method, Values&&... values)
      : context_(QSHFT::contextOfObject(object)), bracket_(context_), result_(context_) {
    // When an argument cannot be converted, the method is not called and hasRun_ stays false, as
    // after a failed call.
    guarded([&] {
      const ScriptArguments list(context_, {});
      (add(list, CAgg(std::forward<Values>(values))), ...);
      hasRun_ = QSObjectSafeCall(object, method, list, result_);
    });
  }

  bool hasRun() const { return hasRun_; }
  bool saysYes() const { return hasRun_ && QSHFT::valueToBoolean(result_); }
  bool answersObject() const { return hasRun_ && QSHFT::valueType(result_) == kQSObject; }
  QSValue result() const { return result_; }
  QSValue firstArgument() const { return arguments_.empty() ? nullptr : QSValue(arguments_.front()); }

 private:
  void add(QSArguments list, CAgg value) {
    CAggToQSVal(arguments_.emplace_back(context_), value);
    QSHFT::addArgument(list, arguments_.back());
  }

  QSContext context_;
  ScriptBracket bracket_;
  ScriptValue result_;
  // A deque, since growing at its end does not move the values already on the argument list.
  // Declared after bracket_, they are destroyed before it.
  std::deque<ScriptValue> arguments_;
  bool hasRun_ = false;
};

// No result when the object has no such method, or that throws.
template <class... Flags>
std::optional<bool> callIfPresent(QSObject object, const char* method, Flags... flags) {
  if (!hasMethod(object, method)) return {};
  const MethodCall call(object, method, flags...);
  // A method that runs but answers nothing gives false, not "no result", so the caller does not
  // fall back.
  return call.hasRun() ? std::optional(call.saysYes()) : std::nullopt;
}

class CJSAnnotEnum : public CAnnotEnum {
 public:
  explicit CJSAnnotEnum(QSValue object) : object_(object) {}

  bool next(CAgg& record) override {
    const MethodCall call(object_, "next");
    // An answer that is no object ends the list normally. A failed call, or an object that cannot
    // be converted, ends it too, and only hasFailed() tells the two apart.
    hasFailed_ = !call.hasRun() || (call.answersObject() && !guarded([&] { record = QSValToCAgg(call.result()); }));
    return !hasFailed_ && call.answersObject();
  }
  bool hasFailed() const override { return hasFailed_; }

 private:
  const ScriptObject object_;
  bool hasFailed_ = false;
};

}  // namespace

CJSAnnotStore::CJSAnnotStore(PDDoc document, CEStr userName, QSObject object)
    : CAnnotStore(document, std::move(userName)), object_(ScriptObject::hold(object)) {}

bool CJSAnnotStore::init(bool skipOwn) {
  const std::optional<bool> answer = object_ ? callIfPresent(object_, "init", skipOwn) : std::nullopt;
  return answer ? *answer : CAnnotStore::init(skipOwn);
}

bool CJSAnnotStore::sync(bool send, bool receive) {
  const std::optional<bool> answer = object_ ? callIfPresent(object_, "sync", send, receive) : std::nullopt;
  return answer ? *answer : CAnnotStore::sync(send, receive);
}

std::unique_ptr<CAnnotEnum> CJSAnnotStore::enumerate(bool forSync) {
  if (!object_) return nullptr;
  const MethodCall call(object_, "enumerate", forSync);
  return call.answersObject() ? std::make_unique<CJSAnnotEnum>(call.result()) : nullptr;
}

bool CJSAnnotStore::update(const Refs& deleted, const Records& added, const Records& changed) {
  if (!object_) return false;
  Records gone;
  for (const CAnnotRef& ref : deleted) gone.emplace_back(CAgg::HSAtomMap{{name_K, ref.name}, {page_K, ref.page}});
  // Here a script that answers nothing has failed, unlike in "complete". The call is a temporary
  // of this condition, so its bracket is closed before the alert opens.
  if (MethodCall(object_, "update", std::move(gone), added, changed).saysYes()) return true;
  CAlert::Message(HavrView::documentShowing(document_), IDS_COLLAB_COULD_NOT_EXPORT, nullptr, kAlertCaution, true);
  return false;
}

// Has the script complete the records. The method's answer does not matter, since many a script answers nothing.
bool CJSAnnotStore::complete(Records& records) {
  if (!object_ || !hasMethod(object_, "complete")) return true;
  const MethodCall call(object_, "complete", records);
  // The script changes the array it was given, so that argument is read back. A conversion that
  // throws leaves records as they were.
  return call.hasRun() && guarded([&] { records = recordsIn(call.firstArgument(), records.size()); });
}

bool CJSAnnotStore::getDocInfo(CAgg& info) {
  if (!object_) return false;
  const MethodCall call(object_, "getDocInfo");
  // An array is an object too, hence the check of the converted type. When this gives false, info
  // may already be changed.
  return call.answersObject() && guarded([&] { QSValToCAgg(info, call.result(), true); }) &&
         (info.getType() == CAgg::kMap || info.getType() == CAgg::kHSAtomMap);
}
