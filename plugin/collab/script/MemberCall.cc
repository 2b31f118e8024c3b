#include "plugin/collab/script/MemberCall.h"

#include <vector>

#include "plugin/core/text/CEStr.h"
#include "plugin/script/CAggToQSVal.h"
#include "plugin/script/MethodChecks.h"

void MemberCall::parse(std::initializer_list<QSParameter> parameters) const {
  std::vector<QSParameter> rows(parameters);
  rows.emplace_back();
  if (!ParseScriptArguments(object, name, arguments, rows.data())) throw Refused();
}

void MemberCall::refuse(QSErrorNumber number, const char* why) const {
  QSHFT::raiseError(object, name, arguments, number, 0, why);
  throw Refused();
}

void MemberCall::answer(const CHSText& text) const {
  if (text.get()) QSHFT::setValueText(value, text.get());
}

void MemberCall::answer(const CEStr& text) const {
  if (!text.isNull()) answer(CHSText(text.utf16()));
}

void MemberCall::answer(QSObject result) const {
  if (result) QSHFT::setValueObject(value, result);
}

void MemberCall::answer(const CAgg& result) const { CAggToQSVal(value, CAgg(result)); }

PDDoc DocumentOfScriptObject(QSObject object) {
  return object ? QSHFT::privateHandle<PDDoc>(object, "PDDoc") : PDDoc();
}
