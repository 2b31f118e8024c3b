// More of the table "QSHFT": arrays of numbers, such as rectangles and points, in one call.
#pragma once

#include "host/api/QSHFT.h"

namespace QSHFT {

// Copies the elements, and answers how many there are; -1 for anything but an array of at most so many numbers.
HOST_OPERATION(gQSHFT, 1403, readNumbers, int32_t(QSObject array, double* numbers, int32_t most));

}  // namespace QSHFT
