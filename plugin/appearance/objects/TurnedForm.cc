/*
 * Copies the form within its own document and turns the /Matrix of the copy; the drawing operators
 * are not rewritten, and the given form keeps its matrix.
 */
#include "plugin/appearance/objects/TurnedForm.h"

#include "host/api/Mox.h"
#include "plugin/appearance/geometry/HFFixedMatrix.h"
#include "plugin/appearance/objects/PIMox.h"
#include "plugin/core/CLazyAtom.h"

MoxObj TurnedForm(MoxObj form, int32_t degrees) {
  const MoxObj copy = Mox::copyObject(form, Mox::documentOfObject(form), false);
  HSFixedMatrix matrix = PIMoxGetMatrix(Mox::streamDictionary(copy), Matrix_K);
  HFFixedMatrixRotate(matrix, degrees);
  PIMoxPutMatrix(Mox::streamDictionary(copy), Matrix_K, matrix);
  return copy;
}
