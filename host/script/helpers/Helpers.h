// The native members of `viewer` that the scripts for reviews need. ../library/README.md lists them.
#pragma once

#include <optional>
#include <string>

#include "host/script/ScriptLibrary.h"

namespace viewer {

void addPersonHelpers();  // identity, questions, waiting, commands
void addFileHelpers();    // documents, copies, folders, mail

// A call of a helper. Texts are UTF-8.
struct HelperCall {
  QSArguments arguments;
  QSValue result;

  QSValue at(int32_t index) const { return QSHFT::getArgument(arguments, index); }
  std::string text(int32_t index) const;
  PDDoc document(int32_t index) const;  // raises for what is none
  // Answers a member of an object among the arguments; undefined, and empty, where there is none.
  QSValue member(int32_t index, const char* name) const;
  std::string memberText(int32_t index, const char* name) const;

  void answer(const std::string& text) const;
};

template <void (*Work)(const HelperCall&)>
bool callHelper(QSObject, const char*, QSArguments arguments, QSValue result) {
  Work({arguments, result});
  return true;
}

// A row for addLibraryHelpers. Whoever has rights may call it.
template <void (*Work)(const HelperCall&)>
constexpr LibraryHelper helper(const char* name) {
  return members::method<&callHelper<Work>, members::Access::trusted>(name);
}

}  // namespace viewer
