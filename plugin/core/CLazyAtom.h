// A word of the plug-in's vocabulary as a host atom, made when the word is first used.
//
// PDF keys, the properties of annotations, the names of tools and views are atoms at the border to
// the host. Each has a constant here, named after its word: type_K is "type", Rect_K is "Rect".
// Use it wherever an HSAtom is wanted:
//
//   Mox::entryValue(dictionary, Subtype_K)
#pragma once

#include "host/api/HostTypes.h"

class CLazyAtom {
 public:
  constexpr explicit CLazyAtom(const char* word) : word_(word) {}
  CLazyAtom(const CLazyAtom&) = delete;
  CLazyAtom& operator=(const CLazyAtom&) = delete;

  operator HSAtom() const { return atom_ != kNoAtom ? atom_ : lookUpAtom(); }
  const char* word() const { return word_; }

  HSAtom lookUpAtom() const;  // asks the host; everybody else uses the conversion

 private:
  mutable HSAtom atom_ = kNoAtom;
  const char* word_;
};

#define LAZY_ATOM(constant, word) extern const CLazyAtom constant;
#include "plugin/core/Vocabulary.inc"
#undef LAZY_ATOM
