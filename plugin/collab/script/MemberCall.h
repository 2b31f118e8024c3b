// A call of a script to a member of "Collab", or of an object that "Collab" has made: a method, a getter or a setter.
//
//   void getStoreFSBased(const MemberCall& call) {
//     const char* name = "";
//     call.parse({{"cName", &name}});
//     call.answer(...);
//   }
//
// What refuses raises the script's error and leaves the member at once.
#pragma once

#include <initializer_list>
#include <string>

#include "host/api/QSHFT.h"
#include "plugin/core/text/CHSText.h"

class CAgg;
class CEStr;

inline constexpr QSParameter::Need kOptional = QSParameter::kOptional;

struct MemberCall {
  QSObject object;
  const char* name;
  QSArguments arguments;  // null for a property
  QSValue value;          // the result; for a setter the new value

  struct Refused {};  // carries a refusal to the table of members

  QSContext context() const { return QSHFT::contextOfValue(value); }
  void parse(std::initializer_list<QSParameter> parameters) const;  // without the empty last row
  [[noreturn]] void refuse(QSErrorNumber number, const char* why = nullptr) const;

  void answer(bool boolean) const { QSHFT::setValueBoolean(value, boolean); }
  void answer(int32_t number) const { QSHFT::setValueInteger(value, number); }
  void answer(const CHSText& text) const;  // no text leaves the result undefined
  void answer(const CEStr& text) const;    // the same
  void answer(const std::string& utf8) const { answer(CHSText(utf8)); }
  void answer(const char* utf8) const { answer(CHSText(utf8)); }
  void answer(QSObject result) const;  // null leaves the result undefined
  void answer(const CAgg& result) const;
};

// The open document behind the script object of a document or its "Collab"; null for every other object, and for null.
PDDoc DocumentOfScriptObject(QSObject object);
