// The members that native code gives to script objects. Each is a row of a table, and says who may call it:
//
//   constexpr MemberOf<AnyObject> kMembers[] = {
//       method<&getString, Access::anybody>("getString"),
//       readOnly<&getFeeds, Access::privileged>("feeds"),
//       property<&getWidth, &setWidth, Access::anybody>("width"),
//   };
//   addMembers(object, kMembers);
//
// A script can call each member on every object. So the table also says which objects its members take as `this`. Those
// that work with native data behind it take only objects that have them: MemberOf<ObjectWith<kReport, kQSDead>>.
//
// Nothing else adds members: tools/check-borders looks for it.
#pragma once

#include "host/api/QSHFT.h"

namespace members {

enum class Access : int32_t {
  anybody,
  // The scripts that came with a document: for that document only. All others, such as the Tracker's: for any. The
  // table sees to `this`; for what the arguments name, the member asks QSHFT::ownerOfRunningScript.
  ownDocument,
  noDocument,  // not for scripts without rights that run for a document
  guarded,     // not for scripts without rights, unless the person agrees: see QSHFT::setGuard
  trusted,     // the privileged ones, and the person's start-up scripts
  privileged,  // the console, a batch, and the viewer's own scripts
};

}  // namespace members

namespace QSHFT {

// Answers false after it has raised error 11 for the script.
HOST_OPERATION(gQSHFT, 1410, mayCall,
               bool(members::Access access, QSObject object, const char* name, QSArguments arguments));
// Sets the procedure that asks the person about members that are `guarded`. Until there is one, such members refuse.
HOST_OPERATION(gQSHFT, 1411, setGuard, void(bool (*ask)()));
// Answers the document that the running script came with. Null for all other scripts, and between scripts.
HOST_OPERATION(gQSHFT, 1412, ownerOfRunningScript, PDDoc());

}  // namespace QSHFT

namespace members {

// --- Whom members take as `this` -------------------------------------------------------------------

struct AnyObject {
  static bool accepts(QSObject) { return true; }
  static bool refuse(QSObject, const char*, QSArguments) { return false; }
};

// Takes objects with private data under the key, which is an array: constexpr char kReport[] = "Report". On all others
// the member raises that error. If the error is 0, the member does nothing, and its value is undefined.
template <const char* Key, int32_t ErrorOfMethods, int32_t ErrorOfProperties = ErrorOfMethods>
struct ObjectWith {
  static bool accepts(QSObject object) { return QSHFT::getPrivateData(object, Key); }
  static bool refuse(QSObject object, const char* name, QSArguments arguments) {
    const int32_t error = arguments ? ErrorOfMethods : ErrorOfProperties;
    return !error || QSHFT::raiseError(object, name, arguments, error, 0, "it is no member of this object");
  }
};
inline constexpr int32_t kNoError = 0;

// --- Calls -----------------------------------------------------------------------------------------

template <QSHFT::Method* Work, Access Who, class Self>
bool callMethod(QSObject object, const char* name, QSArguments arguments, QSValue result) {
  if (!Self::accepts(object)) return Self::refuse(object, name, arguments);
  return QSHFT::mayCall(Who, object, name, arguments) && Work(object, name, arguments, result);
}

template <QSHFT::Property* Work, Access Who, class Self>
bool callProperty(QSObject object, const char* name, QSValue value) {
  if (!Self::accepts(object)) return Self::refuse(object, name, nullptr);
  return QSHFT::mayCall(Who, object, name, nullptr) && Work(object, name, value);
}

// --- Rows ------------------------------------------------------------------------------------------

template <QSHFT::Method* Work, Access Who>
struct MethodRow {
  const char* name;
};
template <QSHFT::Property* Get, Access Who>
struct ReadOnlyRow {
  const char* name;
};
template <QSHFT::Property* Get, QSHFT::Property* Set, Access Who>
struct PropertyRow {
  const char* name;
};

template <QSHFT::Method* Work, Access Who>
constexpr MethodRow<Work, Who> method(const char* name) {
  return {name};
}
template <QSHFT::Property* Get, Access Who>
constexpr ReadOnlyRow<Get, Who> readOnly(const char* name) {
  return {name};
}
template <QSHFT::Property* Get, QSHFT::Property* Set, Access Who>
constexpr PropertyRow<Get, Set, Who> property(const char* name) {
  return {name};
}

// --- Tables ----------------------------------------------------------------------------------------

template <class Self>
class MemberOf {
 public:
  template <QSHFT::Method* Work, Access Who>
  constexpr MemberOf(MethodRow<Work, Who> row) : name_(row.name), method_(&callMethod<Work, Who, Self>) {}
  template <QSHFT::Property* Get, Access Who>
  constexpr MemberOf(ReadOnlyRow<Get, Who> row) : name_(row.name), getter_(&callProperty<Get, Who, Self>) {}
  template <QSHFT::Property* Get, QSHFT::Property* Set, Access Who>
  constexpr MemberOf(PropertyRow<Get, Set, Who> row)
      : name_(row.name), getter_(&callProperty<Get, Who, Self>), setter_(&callProperty<Set, Who, Self>) {}

  void addTo(QSObject object) const {
    method_ ? QSHFT::addMethod(object, name_, method_) : QSHFT::addProperty(object, name_, getter_, setter_);
  }

 private:
  const char* name_;
  QSHFT::Method* method_ = nullptr;
  QSHFT::Property *getter_ = nullptr, *setter_ = nullptr;
};

template <class Self>
void addMember(QSObject object, MemberOf<Self> member) {
  member.addTo(object);
}
template <class Table>
void addMembers(QSObject object, const Table& table) {
  for (const auto& member : table) addMember(object, member);
}

// Makes `new Name(...)` known to the scripts of a global object.
template <QSHFT::Method* Construct, Access Who>
void addClass(QSObject global, const char* name, QSHFT::Finalizer* finalizer) {
  QSHFT::registerClass(global, name, &callMethod<Construct, Who, AnyObject>, finalizer);
}

// Serves each name that the objects made from this prototype do not know.
template <class Self, QSHFT::Property* Get, QSHFT::Property* Set, Access Who>
void addCatchAll(QSObject prototype) {
  QSHFT::setCatchAll(prototype, &callProperty<Get, Who, Self>, &callProperty<Set, Who, Self>);
}

}  // namespace members
