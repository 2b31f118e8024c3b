/*
 * Defines the vocabulary constants and keeps a word's atom after the host answers.
 */
#include "plugin/core/CLazyAtom.h"

#include "host/api/Core.h"

HSAtom CLazyAtom::lookUpAtom() const { return atom_ = Core::atomFromText(word_); }

#define LAZY_ATOM(constant, word) constinit const CLazyAtom constant{word};
#include "plugin/core/Vocabulary.inc"
#undef LAZY_ATOM
