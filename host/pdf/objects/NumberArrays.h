// New arrays of numbers, such as rectangles, matrices and colours: each comment has some ten of them.
//
// Equal numbers in the arrays of one document are one object, as SharedValues has it for everything else. Here they are
// found without writing them as texts.
#pragma once

#include <qpdf/QPDFObjectHandle.hh>
#include <span>

#include "host/api/HostTypes.h"

namespace viewer {

class ObjectStore;

// A direct array. Reads back with the same numbers.
QPDFObjectHandle newNumbers(ObjectStore& store, std::span<const HSFixed> numbers);
QPDFObjectHandle newNumbers(ObjectStore& store, const HSFixedRect& rect);
QPDFObjectHandle newNumbers(ObjectStore& store, const HSFixedMatrix& matrix);

}  // namespace viewer
