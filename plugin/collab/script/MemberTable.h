// Tables of members. Each family of members has one at the end of its file, which also says who may use them:
//
//   constexpr Member kMembers[] = {
//       method<getStoreFSBased, Access::anybody>("getStoreFSBased"),
//       readOnly<reviewServers, Access::privileged>("reviewServers"),
//       property<defaultStore, setDefaultStore, Access::guarded>("defaultStore"),
//   };
//   Members StoreMembers() { return kMembers; }
//
// HQSCollab.cc lists the families of the two "Collab" objects. host/api/ScriptMembers.h explains the words.
#pragma once

#include <span>

#include "host/api/ScriptMembers.h"
#include "plugin/collab/script/MemberCall.h"

namespace collabscript {

using members::Access;
using members::addMembers;
using members::kNoError;
using members::MemberOf;
using members::ObjectWith;

// A document's "Collab" outlives its document, and serves as any other object then.
using Member = MemberOf<members::AnyObject>;
using Members = std::span<const Member>;

using Procedure = void(const MemberCall& call);

// False when the script gets an error.
bool RunMember(Procedure* procedure, const MemberCall& call);

template <Procedure* Work>
bool runMethod(QSObject object, const char* name, QSArguments arguments, QSValue result) {
  return RunMember(Work, {object, name, arguments, result});
}
template <Procedure* Work>
bool runProperty(QSObject object, const char* name, QSValue value) {
  return RunMember(Work, {object, name, nullptr, value});
}

template <Procedure* Work, Access Who>
constexpr auto method(const char* name) {
  return members::method<&runMethod<Work>, Who>(name);
}
template <Procedure* Get, Access Who>
constexpr auto readOnly(const char* name) {
  return members::readOnly<&runProperty<Get>, Who>(name);
}
template <Procedure* Get, Procedure* Set, Access Who>
constexpr auto property(const char* name) {
  return members::property<&runProperty<Get>, &runProperty<Set>, Who>(name);
}

}  // namespace collabscript
