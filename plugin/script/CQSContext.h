// Scripts for native code that wants plain C++: a context, values (CQSVal.h) and their properties (CQSProxy.h).
//
//   CQS::Val document = CQS::docObject(pdDoc);
//   const std::string answer = document["collabStore"]["describe"](CQS::Val(3, document.context())).text().utf8();
//
// All failures are host errors: a script error has the code that its exception carries, or 1; a failure of the engine
// has 1. Catch them with guarded().
#pragma once

#include <cstdint>
#include <memory>

#include "host/api/QSHFT.h"
#include "plugin/core/HostExceptions.h"

namespace CQS {

class Val;
class ExceptionHandler;

class Context {
 public:
  Context(QSContext context);  // somebody else's
  // One with the language alone, which ends with its last copy. Its objects cannot pass to others.
  static Context CreateTempContext();

  operator QSContext() const { return context_; }
  Val globalObject() const;

  // The last script error of the context that nobody has taken yet. All that work with the context share it.
  bool hasException() const;
  Val popException() const;

 private:
  QSContext context_;
  std::shared_ptr<QSContextRec> own_;  // null for somebody else's
  std::shared_ptr<ExceptionHandler> handler_;
};

Val docObject(PDDoc document);
Val newObject(const Context& context, const char* className);
Val newObject(const Context& context, const char* className, const Val& argument);
Val newArray(const Context& context);
Val errorObject(QSObject object, const char* name, const char* kind, const char* message);

int32_t GetHavrelaErrorCodeFromVal(const Val& exception);
[[noreturn]] void raiseInternalException();
[[noreturn]] void raiseException(const Val& exception);

// Every call into the engine goes through here. Whatever it raises becomes the internal exception.
template <class Work>
auto engine(Work work) {
  try {
    const HostFrame frame;
    return work();
  } catch (const _miExceptionInfo&) {
  }
  raiseInternalException();
}

}  // namespace CQS
