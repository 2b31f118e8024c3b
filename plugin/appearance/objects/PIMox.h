// Entries of PDF dictionaries: simple values, containers that have to be there, matrices and rectangles as
// arrays of numbers, values that pages and form fields inherit.
#pragma once

#include "host/api/HostTypes.h"

void PIMoxPutName(MoxObj dictionary, HSAtom key, HSAtom name);
void PIMoxPutInteger(MoxObj dictionary, HSAtom key, int32_t number);
void PIMoxPutBoolean(MoxObj dictionary, HSAtom key, bool value);

// The array or dictionary under the key. A new empty one takes the place of anything else.
MoxObj PIMoxArrayEnsure(MoxObj dictionary, HSAtom key, bool indirect = false);
MoxObj PIMoxDictEnsure(MoxObj dictionary, HSAtom key);
MoxObj PIMoxDictEnsureEx(MoxObj dictionary, HSAtom key, bool indirect);

// [a b c d h v]. All else gives the identity.
HSFixedMatrix PIMoxGetMatrix(MoxObj dictionary, HSAtom key);
void PIMoxPutMatrix(MoxObj dictionary, HSAtom key, const HSFixedMatrix& matrix);

// [left bottom right top], in whatever order the numbers are. Anything broken gives zeros; never raises.
HSFixedRect PIMoxGetRect(MoxObj dictionary, HSAtom key);
HSFixedRect PIMoxMakeRect(MoxObj array);
void PIMoxPutRect(MoxObj dictionary, HSAtom key, const HSFixedRect& rect);

// The value of the object, or of its nearest ancestor that has one; else, where wanted, that of the document's
// interactive form. Raises when the ancestors form a cycle.
MoxObj PIMoxObjInheritedValue(MoxObj object, HSAtom key, bool formFallBack = false);
HSFixedRect HFMoxGetCropBox(MoxObj page);  // else the media box
int32_t HFMoxGetGetRotate(MoxObj page);    // as it is stored, whole turns and all

// Takes the entry out of all descendants in "children", but not out of the dictionary itself.
void HFRecursiveMoxDictRemove(MoxObj dictionary, HSAtom key);
