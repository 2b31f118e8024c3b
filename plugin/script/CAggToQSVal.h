// The bridge from CAgg trees to script values, and the properties of script objects written with it.
#pragma once

#include "host/api/QSHFT.h"
#include "plugin/core/values/CAgg.h"

// Sets the script value in place. Maps become objects of the class "Aggregate", streams and icons "Stream" objects, PDF
// objects "MoxObjShadow" objects that outlive their document. The value itself may change its kind.
void CAggToQSVal(QSValue out, CAgg& value);
inline void CAggToQSVal(QSValue out, CAgg&& value) { CAggToQSVal(out, value); }

// Turns the value into a kind that scripts get: a text, number, boolean, date, map, vector, stream, icon or
// shadow.
void CAggConvertToQSValType(CAgg& value);

void QSSetObjectProps(QSObject object, CAgg& props);  // props is a string-keyed map afterwards
void QSClearObjectProps(QSObject object);
// A new object of the class, hung under a name that scripts can neither replace nor delete. Null when it cannot be
// made.
QSObject QSAddObjectProperty(QSObject parent, const char* className, const char* propName);
