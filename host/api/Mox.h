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
inline constexpr HostOperation<&gMoxHFT, 1, bool(MoxObj a, MoxObj b)> isSameObject{"isSameObject"};
inline constexpr HostOperation<&gMoxHFT, 2, int32_t(MoxObj object)> objectType{"objectType"};
inline constexpr HostOperation<&gMoxHFT, 3, bool(MoxObj object)> isIndirect{"isIndirect"};

// Visits each entry once, in a stable order, while the visitor answers true. The key is a name
// object, and the null object for the elements of an array.
using EntryVisitor = bool(MoxObj key, MoxObj value, void* clientData);
inline constexpr HostOperation<&gMoxHFT, 4, void(MoxObj container, EntryVisitor* visit, void* clientData)>
    enumerateEntries{"enumerateEntries"};

// Answers null for the null object.
inline constexpr HostOperation<&gMoxHFT, 5, MoxDoc(MoxObj object)> documentOfObject{"documentOfObject"};

// --- New objects: direct, or with a number of their own ------------------------------------------
inline constexpr HostOperation<&gMoxHFT, 6, MoxObj()> newNull{"newNull"};
inline constexpr HostOperation<&gMoxHFT, 7, MoxObj(MoxDoc document, bool indirect, int32_t value)> newInteger{
    "newInteger"};
inline constexpr HostOperation<&gMoxHFT, 8, MoxObj(MoxDoc document, bool indirect, HSFixed value)> newFixed{"newFixed"};
inline constexpr HostOperation<&gMoxHFT, 9, MoxObj(MoxDoc document, bool indirect, bool value)> newBoolean{
    "newBoolean"};
inline constexpr HostOperation<&gMoxHFT, 10, MoxObj(MoxDoc document, bool indirect, HSAtom name)> newName{"newName"};
inline constexpr HostOperation<&gMoxHFT, 11, MoxObj(MoxDoc document, bool indirect, const char* bytes, int32_t length)>
    newString{"newString"};
inline constexpr HostOperation<&gMoxHFT, 12, MoxObj(MoxDoc document, bool indirect, int32_t capacity)> newArray{
    "newArray"};
inline constexpr HostOperation<&gMoxHFT, 13, MoxObj(MoxDoc document, bool indirect, int32_t capacity)> newDictionary{
    "newDictionary"};

// Reads the source from `start` (0 or -1: from where it stands) for `length` bytes (-1: to its end)
// before it returns; the source stays open. Decoded data are encoded as the /Filter of the
// attributes says, others are stored as they come. The attributes become the stream's dictionary.
inline constexpr HostOperation<&gMoxHFT, 14,
                               MoxObj(MoxDoc document, bool indirect, HSStream source, int32_t start,
                                      bool dataIsDecoded, MoxObj attributes, MoxObj encodeParameters, int32_t length)>
    newStream{"newStream"};
// Empties an indirect object; nothing for a direct one.
inline constexpr HostOperation<&gMoxHFT, 15, void(MoxObj object)> destroyObject{"destroyObject"};

// --- Values: another type raises -----------------------------------------------------------------
inline constexpr HostOperation<&gMoxHFT, 16, int32_t(MoxObj object)> integerValue{"integerValue"};
// Answers the value of an integer or a real, kept within the range of HSFixed.
inline constexpr HostOperation<&gMoxHFT, 17, HSFixed(MoxObj object)> fixedValue{"fixedValue"};
inline constexpr HostOperation<&gMoxHFT, 18, bool(MoxObj object)> booleanValue{"booleanValue"};
inline constexpr HostOperation<&gMoxHFT, 19, HSAtom(MoxObj object)> nameValue{"nameValue"};
// The bytes are the host's and last as long as the object; a zero byte follows them.
inline constexpr HostOperation<&gMoxHFT, 20, const char*(MoxObj object, int32_t* length)> stringValue{"stringValue"};

// --- Dictionaries; those of streams too ------------------------------------------------------------
// The null object when absent, and when the dictionary itself is the null object.
inline constexpr HostOperation<&gMoxHFT, 21, MoxObj(MoxObj dictionary, HSAtom key)> entryValue{"entryValue"};
// A null value removes the entry.
inline constexpr HostOperation<&gMoxHFT, 22, void(MoxObj dictionary, HSAtom key, MoxObj value)> putEntry{"putEntry"};
inline constexpr HostOperation<&gMoxHFT, 23, void(MoxObj dictionary, HSAtom key)> removeEntry{"removeEntry"};
// False for an entry that holds null.
inline constexpr HostOperation<&gMoxHFT, 24, bool(MoxObj dictionary, HSAtom key)> hasEntry{"hasEntry"};

// --- Arrays ----------------------------------------------------------------------------------------
// Raises outside the array.
inline constexpr HostOperation<&gMoxHFT, 25, MoxObj(MoxObj array, int32_t index)> elementValue{"elementValue"};
// Replaces, or grows the array up to that index with nulls.
inline constexpr HostOperation<&gMoxHFT, 26, void(MoxObj array, int32_t index, MoxObj value)> putElement{"putElement"};
inline constexpr HostOperation<&gMoxHFT, 27, void(MoxObj array, int32_t index, MoxObj value)> insertElement{
    "insertElement"};
inline constexpr HostOperation<&gMoxHFT, 29, int32_t(MoxObj array)> arrayLength{"arrayLength"};

// --- Streams ---------------------------------------------------------------------------------------
// The dictionary itself, not a copy.
inline constexpr HostOperation<&gMoxHFT, 31, MoxObj(MoxObj stream)> streamDictionary{"streamDictionary"};
inline constexpr HostOperation<&gMoxHFT, 32, HSStream(MoxObj stream, int32_t mode)> openStream{"openStream"};

// --- Object documents: objects without pages ---------------------------------------------------------
inline constexpr HostOperation<&gMoxHFT, 39, void(MoxDoc document)> closeObjectDocument{"closeObjectDocument"};
inline constexpr HostOperation<&gMoxHFT, 40, MoxDoc()> newObjectDocument{"newObjectDocument"};

// A deep copy with all that the object refers to; what is shared or goes in circles stays so. The
// outermost copy is indirect when the object is. Without withIndirect, references within one
// document are kept instead of copied. Pages that the object refers to are not copied: within one
// document the copy names the same page, in another one it names none.
inline constexpr HostOperation<&gMoxHFT, 51, MoxObj(MoxObj object, MoxDoc target, bool withIndirect)> copyObject{
    "copyObject"};

inline constexpr HostOperation<&gMoxHFT, 79, MoxObj(MoxDoc document, bool indirect, float value)> newReal{"newReal"};
inline constexpr HostOperation<&gMoxHFT, 80, float(MoxObj object)> realValue{"realValue"};

inline constexpr HostOperation<&gMoxHFT, 1000, MoxObj(MoxDoc document)> documentCatalog{"documentCatalog"};
inline constexpr HostOperation<&gMoxHFT, 1005, MoxDoc(const MoxOpenRecord* record)> openObjectDocument{
    "openObjectDocument"};
inline constexpr HostOperation<&gMoxHFT, 1010,
                               void(MoxDoc document, HSFile file, int32_t flags, const MoxSaveRecord* record)>
    saveObjectDocument{"saveObjectDocument"};

inline constexpr HostOperation<&gMoxHFT, 1100, int32_t(MoxObj dictionary)> entryCount{"entryCount"};
inline constexpr HostOperation<&gMoxHFT, 1105, void(MoxObj array, int32_t index)> removeElement{"removeElement"};
inline constexpr HostOperation<&gMoxHFT, 1110, int32_t(MoxObj stream)> streamLength{"streamLength"};

}  // namespace Mox
