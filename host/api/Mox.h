// Table "Mox": PDF objects.
//
// A MoxObj names one object: an indirect object by its document and number, a direct one by the
// place that holds it, so that asking twice gives equal handles. References are followed automatically; a missing entry
// and a reference to nothing give the null object, which is all zero.
// Handles are ordered, and the order stays. A handle of a closed document raises.
//
// A direct value has one place. Put into a second one, it is copied there; taken out of its place,
// it can be put elsewhere as it is. New objects belong to the document named at their making, and
// only that document takes them: others want a copy (copyObject).
#pragma once

#include "host/api/HostTable.h"
#include "host/api/HostTypes.h"

inline HFT gMoxHFT = nullptr;

enum MoxType : int32_t {
  kMoxNull = 0,
  kMoxInteger = 1,
  kMoxReal = 2,
  kMoxBoolean = 3,
  kMoxName = 4,
  kMoxString = 5,
  kMoxDictionary = 6,
  kMoxArray = 7,
  kMoxStream = 8,
};

// The index with which putElement and insertElement append.
inline constexpr int32_t kMoxArrayEnd = 0x7FFFFFFF;

// Flags for openStream: it gives the bytes as they are stored, or with all filters undone.
inline constexpr int32_t kMoxStreamStored = 1;
inline constexpr int32_t kMoxStreamDecoded = 2;

// Which file openObjectDocument reads, and how its first line must begin ("%CSO-", "%FDF-1").
struct MoxOpenRecord {
  uint32_t size = sizeof(MoxOpenRecord);
  int32_t version = 1;
  HSFileSystem fileSystem = nullptr;
  HSPath path = nullptr;
  const char* header = nullptr;
};

// The first line that saveObjectDocument writes ("%CSO-1.0", "%FDF-1.2").
struct MoxSaveRecord {
  uint32_t size = sizeof(MoxSaveRecord);
  const char* header = nullptr;
  int32_t reserved[5] = {};
};

namespace Mox {

// --- Any object --------------------------------------------------------------------------------
HOST_OPERATION(gMoxHFT, 1, isSameObject, bool(MoxObj a, MoxObj b));
HOST_OPERATION(gMoxHFT, 2, objectType, int32_t(MoxObj object));
HOST_OPERATION(gMoxHFT, 3, isIndirect, bool(MoxObj object));

// Visits each entry once, in a stable order, while the visitor answers true. The key is a name
// object, and the null object for the elements of an array.
using EntryVisitor = bool(MoxObj key, MoxObj value, void* clientData);
HOST_OPERATION(gMoxHFT, 4, enumerateEntries, void(MoxObj container, EntryVisitor* visit, void* clientData));

// Answers null for the null object.
HOST_OPERATION(gMoxHFT, 5, documentOfObject, MoxDoc(MoxObj object));

// --- New objects: direct, or with a number of their own ------------------------------------------
HOST_OPERATION(gMoxHFT, 6, newNull, MoxObj());
HOST_OPERATION(gMoxHFT, 7, newInteger, MoxObj(MoxDoc document, bool indirect, int32_t value));
HOST_OPERATION(gMoxHFT, 8, newFixed, MoxObj(MoxDoc document, bool indirect, HSFixed value));
HOST_OPERATION(gMoxHFT, 9, newBoolean, MoxObj(MoxDoc document, bool indirect, bool value));
HOST_OPERATION(gMoxHFT, 10, newName, MoxObj(MoxDoc document, bool indirect, HSAtom name));
HOST_OPERATION(gMoxHFT, 11, newString, MoxObj(MoxDoc document, bool indirect, const char* bytes, int32_t length));
HOST_OPERATION(gMoxHFT, 12, newArray, MoxObj(MoxDoc document, bool indirect, int32_t capacity));
HOST_OPERATION(gMoxHFT, 13, newDictionary, MoxObj(MoxDoc document, bool indirect, int32_t capacity));

// Reads the source from `start` (0 or -1: from where it stands) for `length` bytes (-1: to its end)
// before it returns; the source stays open. Decoded data are encoded as the /Filter of the
// attributes says, others are stored as they come. The attributes become the stream's dictionary.
HOST_OPERATION(gMoxHFT, 14, newStream,
               MoxObj(MoxDoc document, bool indirect, HSStream source, int32_t start, bool dataIsDecoded,
                      MoxObj attributes, MoxObj encodeParameters, int32_t length));
// Empties an indirect object; nothing for a direct one.
HOST_OPERATION(gMoxHFT, 15, destroyObject, void(MoxObj object));

// --- Values: another type raises -----------------------------------------------------------------
HOST_OPERATION(gMoxHFT, 16, integerValue, int32_t(MoxObj object));
// Answers the value of an integer or a real, kept within the range of HSFixed.
HOST_OPERATION(gMoxHFT, 17, fixedValue, HSFixed(MoxObj object));
HOST_OPERATION(gMoxHFT, 18, booleanValue, bool(MoxObj object));
HOST_OPERATION(gMoxHFT, 19, nameValue, HSAtom(MoxObj object));
// The bytes are the host's and last as long as the object; a zero byte follows them.
HOST_OPERATION(gMoxHFT, 20, stringValue, const char*(MoxObj object, int32_t* length));

// --- Dictionaries; those of streams too ------------------------------------------------------------
// The null object when absent, and when the dictionary itself is the null object.
HOST_OPERATION(gMoxHFT, 21, entryValue, MoxObj(MoxObj dictionary, HSAtom key));
// A null value removes the entry.
HOST_OPERATION(gMoxHFT, 22, putEntry, void(MoxObj dictionary, HSAtom key, MoxObj value));
HOST_OPERATION(gMoxHFT, 23, removeEntry, void(MoxObj dictionary, HSAtom key));
// False for an entry that holds null.
HOST_OPERATION(gMoxHFT, 24, hasEntry, bool(MoxObj dictionary, HSAtom key));

// --- Arrays ----------------------------------------------------------------------------------------
// Raises outside the array.
HOST_OPERATION(gMoxHFT, 25, elementValue, MoxObj(MoxObj array, int32_t index));
// Replaces, or grows the array up to that index with nulls.
HOST_OPERATION(gMoxHFT, 26, putElement, void(MoxObj array, int32_t index, MoxObj value));
HOST_OPERATION(gMoxHFT, 27, insertElement, void(MoxObj array, int32_t index, MoxObj value));
HOST_OPERATION(gMoxHFT, 29, arrayLength, int32_t(MoxObj array));

// --- Streams ---------------------------------------------------------------------------------------
// The dictionary itself, not a copy.
HOST_OPERATION(gMoxHFT, 31, streamDictionary, MoxObj(MoxObj stream));
HOST_OPERATION(gMoxHFT, 32, openStream, HSStream(MoxObj stream, int32_t mode));

// --- Object documents: objects without pages ---------------------------------------------------------
HOST_OPERATION(gMoxHFT, 39, closeObjectDocument, void(MoxDoc document));
HOST_OPERATION(gMoxHFT, 40, newObjectDocument, MoxDoc());

// A deep copy with all that the object refers to; what is shared or goes in circles stays so. The
// outermost copy is indirect when the object is. Without withIndirect, references within one
// document are kept instead of copied. Pages that the object refers to are not copied: within one
// document the copy names the same page, in another one it names none.
HOST_OPERATION(gMoxHFT, 51, copyObject, MoxObj(MoxObj object, MoxDoc target, bool withIndirect));

HOST_OPERATION(gMoxHFT, 79, newReal, MoxObj(MoxDoc document, bool indirect, float value));
HOST_OPERATION(gMoxHFT, 80, realValue, float(MoxObj object));

HOST_OPERATION(gMoxHFT, 1000, documentCatalog, MoxObj(MoxDoc document));
HOST_OPERATION(gMoxHFT, 1005, openObjectDocument, MoxDoc(const MoxOpenRecord* record));
HOST_OPERATION(gMoxHFT, 1010, saveObjectDocument,
               void(MoxDoc document, HSFile file, int32_t flags, const MoxSaveRecord* record));

HOST_OPERATION(gMoxHFT, 1100, entryCount, int32_t(MoxObj dictionary));
HOST_OPERATION(gMoxHFT, 1105, removeElement, void(MoxObj array, int32_t index));
HOST_OPERATION(gMoxHFT, 1110, streamLength, int32_t(MoxObj stream));

}  // namespace Mox
