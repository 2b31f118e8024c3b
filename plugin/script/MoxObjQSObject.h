// PDF objects as streams for scripts: a script can keep one, send it, and give it back to another document.
//
// The stream is an ObjectFile.
#pragma once

#include "host/api/QSHFT.h"

QSObject MoxObjToStreamQSObject(QSContext context, QSKeep keep, MoxObj object);
// An empty stream for a script to write such a file into. Its method getMoxObj then gives the object, once.
QSObject WrStreamToMoxObjQSObjectCreate(QSContext context, QSKeep keep);
// A copy in the document; the null object when the file has none. Raises for a stream that is no such file.
MoxObj StreamQSObjectToMoxObj(QSObject stream, MoxDoc document);
