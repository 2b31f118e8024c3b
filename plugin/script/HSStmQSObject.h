// Streams between scripts and native code. A script reads and writes a "Stream" object in hexadecimal text:
//
//   var bytes = stream.read(16);   // "25504446..."; "" at the end
//   stream.write("48 69");
//
// The other way round, every script object with the methods read and write can serve as a stream of the host.
#pragma once

#include "host/api/QSHFT.h"

class CAgg;
class CHSFile;

// The object shares the stream with all copies of the value: when the last of them has gone, it is closed.
QSObject HSStmToQSObject(QSContext context, QSKeep keep, CAgg stream);
// With closeOnFinalize the stream is closed when scripts have dropped the object.
QSObject HSStmToQSObject(QSContext context, QSKeep keep, HSStream stream, bool closeOnFinalize);
// The icon's pixels, as a stream with the properties width and height; null when the icon has no picture.
QSObject HVIconToQSObject(QSContext context, HVIconBundle icon);

// A new stream, which may be read when the script has long dropped the object. The caller closes it.
HSStream QSObjectToRdHSStm(QSObject object);
// The stream behind the object, or a new one that calls its method: then shouldClose becomes true, and the caller
// closes it. The object lives at least as long as a new stream.
HSStream QSObjectToWrHSStm(QSObject object, bool* shouldClose);
// Copies all that is left to read. Raises when a read or a write fails.
void QSObjectCopyToFile(QSObject object, CHSFile& file);
// The stream behind the object; null when there is none.
HSStream QSObjectGetHSStm(QSObject object);
// The object lets go of its stream.
void QSObjectHSStmGotClosed(QSObject object);
