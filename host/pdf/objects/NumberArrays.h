// New arrays of numbers, such as rectangles, matrices and colours: each comment has some ten of them.
//
// Equal numbers in the arrays of one document are one object, as SharedValues has it for everything else. Here they are
// found without writing them as texts.
//
// A saturated number raises: what would be written is another place than the one that was meant.
#pragma once

#include <qpdf/QPDFObjectHandle.hh>
#include <span>

#include "host/api/HostTypes.h"

namespace viewer {

class ObjectStore;

// Makes a direct array, which reads back with the same numbers.
QPDFObjectHandle newNumbers(ObjectStore& store, std::span<const HSFixed> numbers);

inline constexpr int kMostSharedNumbers = 6;  // as many as a rectangle, a colour or a matrix has
// Answers an array for an entry of a dictionary. Equal ones may be the same array, such as the /Rect of a comment and
// the /BBox of its drawing. Nobody may write into it: whoever asks for its handle gets that of a copy
// (ObjectStore::handleOf).
QPDFObjectHandle sharedNumbers(ObjectStore& store, std::span<const HSFixed> numbers);
QPDFObjectHandle sharedNumbers(ObjectStore& store, const HSFixedRect& rect);
QPDFObjectHandle sharedNumbers(ObjectStore& store, const HSFixedMatrix& matrix);

}  // namespace viewer
