// The bridge from script values to CAgg trees: every script that hands data to the plug-in goes over it.
//
// Objects become maps, arrays vectors, strings texts, numbers doubles. Objects that carry something of ours or of the
// host (icons, PDF objects, streams, dates) become that. An object that lies in itself is void there, and so is
// what lies too deep.
#pragma once

#include "host/api/QSHFT.h"
#include "plugin/core/values/CAgg.h"

// With stringKeys, objects become string-keyed maps, but those in arrays atom-keyed ones. The value is changed in
// place: a map that it holds already takes up the new entries. False when something is void because of its place.
// Raises for what is too large, or has more new names than there is room for; what is in `out` then is good for
// nothing.
bool QSValToCAgg(CAgg& out, QSValue value, bool stringKeys = false);
CAgg QSValToCAgg(QSValue value);

// The word of a script that runs now as an atom. Raises when scripts have made too many.
HSAtom atomForScript(const char* word);
