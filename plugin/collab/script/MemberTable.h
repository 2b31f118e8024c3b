// Tables of members. Each family of members has one at the end of its file, which also says who may use them:
//
//   constexpr Member kMembers[] = {
//       method<getStoreFSBased>("getStoreFSBased"),
//       method<setDefaultReviewServer, Access::privileged>("setDefaultReviewServer"),
//       readOnly<reviewServers, Access::privileged>("reviewServers"),
//       property<defaultStore, setDefaultStore, Access::guarded>("defaultStore"),
//   };
//   Members StoreMembers() { return kMembers; }
//
// HQSCollab.cc lists the families of the two "Collab" objects.
#pragma once

#include <span>

#include "plugin/collab/script/MemberCall.h"

namespace collabscript {

enum class Access {
  anybody,
  privileged,  // the console, a batch and the viewer's own scripts; error 11 for the others
  guarded,     // the others too, when the person agrees: see PreferenceGuard.h
};

using Procedure = void(const MemberCall& call);

struct Member {
  const char* name;
  QSHFT::Method* method = nullptr;
  QSHFT::Property* getter = nullptr;
  QSHFT::Property* setter = nullptr;
};
using Members = std::span<const Member>;

void AddMembers(QSObject object, Members members);

// False when the script gets an error.
bool RunMember(Procedure* procedure, Access access, const MemberCall& call);

template <Procedure* Work, Access Who>
bool runMethod(QSObject object, const char* name, QSArguments arguments, QSValue result) {
  return RunMember(Work, Who, {object, name, arguments, result});
}

template <Procedure* Work, Access Who>
bool runProperty(QSObject object, const char* name, QSValue value) {
  return RunMember(Work, Who, {object, name, nullptr, value});
}

template <Procedure* Work, Access Who = Access::anybody>
constexpr Member method(const char* name) {
  return {name, &runMethod<Work, Who>};
}

template <Procedure* Get, Access Who = Access::anybody>
constexpr Member readOnly(const char* name) {
  return {name, nullptr, &runProperty<Get, Who>};
}

template <Procedure* Get, Procedure* Set, Access Who = Access::anybody>
constexpr Member property(const char* name) {
  return {name, nullptr, &runProperty<Get, Who>, &runProperty<Set, Who>};
}

}  // namespace collabscript
