// Table "HSExtra": texts in any language, cabinets, dates.
//
// A cabinet is an ordered map from short keys to typed values. What is put without a key gets the
// next number as its key, so a list has the keys "0", "1", "2". A cabinet owns all that is in it.
#pragma once

#include "host/api/FileSystemRecord.h"
#include "host/api/HostTable.h"
#include "host/api/HostTypes.h"

inline HFT gHSExtraHFT = nullptr;

// Formats of Unicode text. Lengths are always in bytes; there is never a byte-order mark.
inline constexpr int32_t kUTF16BigEndian = 0;
inline constexpr int32_t kUTF16Host = 1;
inline constexpr int32_t kUTF8 = 2;

// Scripts of fonts and keyboards.
enum HSScript : int32_t {
  kScriptUnknown = -1,
  kScriptRoman = 0,
  kScriptJapanese = 1,
  kScriptTraditionalChinese = 2,
  kScriptKorean = 3,
  kScriptArabic = 4,
  kScriptHebrew = 5,
  kScriptThai = 21,
  kScriptSimplifiedChinese = 25,
  kScriptUnicode = 32,
};

enum HSEntryKind : int32_t {
  kNoEntry = -1,
  kBooleanEntry = 0,
  kIntegerEntry = 1,
  kAtomEntry = 2,
  kDoubleEntry = 3,
  kStringEntry = 4,  // bytes up to a zero
  kTextEntry = 5,
  kBytesEntry = 6,
  kPointerEntry = 7,
  kCabinetEntry = 8,
  kNullEntry = 9,
  kUnsignedEntry = 10,
};

// One line of a constant list for putEntryList, which an empty line ends:
//   constexpr HSListEntry defaults[] = {{"Sticky", false}, {"Width", 2.0}, {"AssocColor:0", "G"}, {}};
// "AssocColor:0" means the entry "0" of the nested cabinet "AssocColor".
struct HSListEntry {
  const char* key = nullptr;
  HSEntryKind kind = kNoEntry;
  int32_t integer = 0;
  double real = 0;
  const char* string = nullptr;

  constexpr HSListEntry() = default;
  constexpr HSListEntry(const char* key, HSEntryKind kind) : key(key), kind(kind) {}
  constexpr HSListEntry(const char* key, bool value) : key(key), kind(kBooleanEntry), integer(value) {}
  constexpr HSListEntry(const char* key, int32_t value) : key(key), kind(kIntegerEntry), integer(value) {}
  constexpr HSListEntry(const char* key, double value) : key(key), kind(kDoubleEntry), real(value) {}
  // The value is a string, or, with another kind, a text or the name of an atom.
  constexpr HSListEntry(const char* key, const char* value, HSEntryKind kind = kStringEntry)
      : key(key), kind(kind), string(value) {}
};

using HSDate = struct HSDateRec*;

namespace HSExtra {

// --- Making texts --------------------------------------------------------------------------------
// New texts belong to the caller, who ends them with destroyText. Damaged input never fails: what
// cannot be read becomes U+FFFD. Null input gives an empty text.
HOST_OPERATION(gHSExtraHFT, 3, newText, HSText());
HOST_OPERATION(gHSExtraHFT, 5, textFromUnicodeBytes, HSText(const void* units, int32_t length, int32_t format));
HOST_OPERATION(gHSExtraHFT, 7, textFromEncodedBytes, HSText(const char* bytes, int32_t length, HSEncoding encoding));
HOST_OPERATION(gHSExtraHFT, 9, textFromScriptBytes, HSText(const char* bytes, int32_t length, int32_t script));
// PDF text: PDFDocEncoding, or FE FF and UTF-16, whose language escape goes into the text's codes.
HOST_OPERATION(gHSExtraHFT, 11, textFromPDTextBytes, HSText(const char* bytes, int32_t length));
HOST_OPERATION(gHSExtraHFT, 12, destroyText, void(HSText text));
HOST_OPERATION(gHSExtraHFT, 14, setUnicodeBytes, void(HSText text, const void* units, int32_t format, int32_t length));

// --- Reading texts -------------------------------------------------------------------------------
// const results belong to the text and last until it changes; others are copies on the host heap.
HOST_OPERATION(gHSExtraHFT, 21, textUnits, const char16_t*(HSText text));
HOST_OPERATION(gHSExtraHFT, 22, copyUnicode, void*(HSText text, int32_t format));
// Characters that the encoding lacks become "?".
HOST_OPERATION(gHSExtraHFT, 23, encodedBytes, const char*(HSText text, HSEncoding encoding));
HOST_OPERATION(gHSExtraHFT, 25, scriptBytes, const char*(HSText text, int32_t script));
// Answers PDFDocEncoding when every character fits, else FE FF and UTF-16, ended by two zero bytes.
HOST_OPERATION(gHSExtraHFT, 27, copyPDText, char*(HSText text, int32_t* length));
HOST_OPERATION(gHSExtraHFT, 28, bestEncoding, HSEncoding(HSText text, HSEncoding preferred));
// A country is two letters, the first in the high byte; 0 for none.
HOST_OPERATION(gHSExtraHFT, 31, setCountry, void(HSText text, uint16_t country));
HOST_OPERATION(gHSExtraHFT, 33, setLanguage, void(HSText text, uint16_t language));

// --- Changing and comparing texts ----------------------------------------------------------------
HOST_OPERATION(gHSExtraHFT, 34, appendText, void(HSText text, HSText other));
HOST_OPERATION(gHSExtraHFT, 36, assignText, void(HSText text, HSText source));
HOST_OPERATION(gHSExtraHFT, 37, copyText, HSText(HSText text));
// Compares in the order of the user's language; 0 only for equal texts.
HOST_OPERATION(gHSExtraHFT, 38, compareTexts, int32_t(HSText a, HSText b));
// Replaces every occurrence from left to right. The replacement is not searched again.
HOST_OPERATION(gHSExtraHFT, 39, replaceText, void(HSText text, HSText pattern, HSText replacement));

// --- Cabinets ------------------------------------------------------------------------------------
HOST_OPERATION(gHSExtraHFT, 41, newCabinet, HSCabinet());
HOST_OPERATION(gHSExtraHFT, 43, destroyCabinet, void(HSCabinet cabinet));
HOST_OPERATION(gHSExtraHFT, 44, countEntries, int32_t(HSCabinet cabinet));
// Entries are visited in order of insertion, until the visitor answers false. It may change entries and remove the one
// it is at.
using EntryVisitor = bool(const char* key, HSEntryKind kind, void* clientData);
HOST_OPERATION(gHSExtraHFT, 47, enumerateEntries, void(HSCabinet cabinet, EntryVisitor* visit, void* clientData));

// Getters answer the default for a missing entry and for one of another kind.
HOST_OPERATION(gHSExtraHFT, 49, booleanEntry, bool(HSCabinet cabinet, const char* key, bool fallback));
HOST_OPERATION(gHSExtraHFT, 50, putBoolean, void(HSCabinet cabinet, const char* key, bool value));
HOST_OPERATION(gHSExtraHFT, 51, integerEntry, int32_t(HSCabinet cabinet, const char* key, int32_t fallback));
HOST_OPERATION(gHSExtraHFT, 52, putInteger, void(HSCabinet cabinet, const char* key, int32_t value));
HOST_OPERATION(gHSExtraHFT, 53, atomEntry, HSAtom(HSCabinet cabinet, const char* key, HSAtom fallback));
HOST_OPERATION(gHSExtraHFT, 54, putAtom, void(HSCabinet cabinet, const char* key, HSAtom value));
HOST_OPERATION(gHSExtraHFT, 55, doubleEntry, double(HSCabinet cabinet, const char* key, double fallback));
HOST_OPERATION(gHSExtraHFT, 56, putDouble, void(HSCabinet cabinet, const char* key, double value));
// Answers null also when the entry has another type name.
HOST_OPERATION(gHSExtraHFT, 57, pointerEntry, void*(HSCabinet cabinet, const char* key, const char* typeName));
// Pointers are never written to files. The destroy procedure (or null) runs when the entry goes; entries that have one
// are left out of copies.
using PointerDestroyer = void(void* pointer);
HOST_OPERATION(gHSExtraHFT, 59, putPointer,
               void(HSCabinet cabinet, const char* key, const char* typeName, void* pointer,
                    PointerDestroyer* destroy));
HOST_OPERATION(gHSExtraHFT, 62, putCabinet, void(HSCabinet cabinet, const char* key, HSCabinet value));
HOST_OPERATION(gHSExtraHFT, 63, cabinetEntry, HSCabinet(HSCabinet cabinet, const char* key));
HOST_OPERATION(gHSExtraHFT, 65, stringEntry, const char*(HSCabinet cabinet, const char* key));
HOST_OPERATION(gHSExtraHFT, 69, textEntry, HSText(HSCabinet cabinet, const char* key));
HOST_OPERATION(gHSExtraHFT, 71, putText, void(HSCabinet cabinet, const char* key, HSText text));
HOST_OPERATION(gHSExtraHFT, 76, putNull, void(HSCabinet cabinet, const char* key));
// Compares nested cabinets too; the order of the keys counts.
HOST_OPERATION(gHSExtraHFT, 82, isEqualCabinet, bool(HSCabinet a, HSCabinet b));
HOST_OPERATION(gHSExtraHFT, 87, writeCabinet, void(HSCabinet cabinet, HSStream stream));
// Replaces what is in the cabinet; false, with the cabinet as it was, for data that writeCabinet did not write.
HOST_OPERATION(gHSExtraHFT, 88, readCabinet, bool(HSStream stream, HSCabinet cabinet));

// --- More about texts ----------------------------------------------------------------------------
HOST_OPERATION(gHSExtraHFT, 90, isEmptyText, bool(HSText text));
HOST_OPERATION(gHSExtraHFT, 96, unsignedEntry, uint32_t(HSCabinet cabinet, const char* key, uint32_t fallback));

// --- Dates ---------------------------------------------------------------------------------------
HOST_OPERATION(gHSExtraHFT, 98, newDate, HSDate());
HOST_OPERATION(gHSExtraHFT, 102, destroyDate, void(HSDate date));
HOST_OPERATION(gHSExtraHFT, 109, convertDateToLocal, void(HSDate date));
HOST_OPERATION(gHSExtraHFT, 111, setDate, void(HSDate date, const HSTimeRec* record));
HOST_OPERATION(gHSExtraHFT, 120, dateRecord, void(HSDate date, HSTimeRec* record));

// Prepares a text for a label. Flag 1 removes the "&" before an access key, 2 a trailing "|x" with the shortcut key, 4
// trailing "..." and white space, 8 control characters.
HOST_OPERATION(gHSExtraHFT, 141, filterText, void(HSText text, int32_t flags));

HOST_OPERATION(gHSExtraHFT, 1020, bestScript, int32_t(HSText text, int32_t hint));
// Each %key% becomes the text or string of that key; a key that the cabinet lacks stays as it is.
HOST_OPERATION(gHSExtraHFT, 1025, fillPlaceholders, void(HSText text, HSCabinet values));

HOST_OPERATION(gHSExtraHFT, 1120, foldCase, char16_t(char16_t unit));

// --- More about cabinets -------------------------------------------------------------------------
HOST_OPERATION(gHSExtraHFT, 1200, copyCabinet, HSCabinet(HSCabinet cabinet));
HOST_OPERATION(gHSExtraHFT, 1205, makeCabinetEmpty, void(HSCabinet cabinet));
HOST_OPERATION(gHSExtraHFT, 1210, isEmptyCabinet, bool(HSCabinet cabinet));
HOST_OPERATION(gHSExtraHFT, 1215, hasEntry, bool(HSCabinet cabinet, const char* key));
HOST_OPERATION(gHSExtraHFT, 1220, removeEntry, void(HSCabinet cabinet, const char* key));
// Removes a pointer entry without its destroy procedure; answers the pointer.
HOST_OPERATION(gHSExtraHFT, 1225, detachPointer, void*(HSCabinet cabinet, const char* key));
HOST_OPERATION(gHSExtraHFT, 1230, makeCabinetEntry, HSCabinet(HSCabinet cabinet, const char* key, bool create));
// Copies every entry of the source. Mode 4 replaces entries of the same name; 0 keeps them.
inline constexpr int32_t kMergeKeep = 0;
inline constexpr int32_t kMergeReplace = 4;
HOST_OPERATION(gHSExtraHFT, 1235, mergeCabinet, void(HSCabinet cabinet, HSCabinet source, int32_t mode));
HOST_OPERATION(gHSExtraHFT, 1240, fillMissingEntries, void(HSCabinet cabinet, HSCabinet defaults));
HOST_OPERATION(gHSExtraHFT, 1245, removeUnknownEntries, void(HSCabinet cabinet, HSCabinet defaults));
// Puts the entries into the cabinet, or into a new one when it is null, and answers the cabinet.
HOST_OPERATION(gHSExtraHFT, 1250, putEntryList, HSCabinet(HSCabinet cabinet, const HSListEntry* entries));

// The string comes from the host heap and belongs to the cabinet afterwards.
HOST_OPERATION(gHSExtraHFT, 1300, putString, void(HSCabinet cabinet, const char* key, char* string));
HOST_OPERATION(gHSExtraHFT, 1305, putBytes,
               void(HSCabinet cabinet, const char* key, const void* bytes, int32_t length));
HOST_OPERATION(gHSExtraHFT, 1310, bytesEntry, const void*(HSCabinet cabinet, const char* key, int32_t* length));
HOST_OPERATION(gHSExtraHFT, 1315, putUnsigned, void(HSCabinet cabinet, const char* key, uint32_t value));
HOST_OPERATION(gHSExtraHFT, 1320, putPath,
               void(HSCabinet cabinet, const char* key, HSFileSystem fileSystem, HSPath path));
// Answers a new reference, which the caller releases.
HOST_OPERATION(gHSExtraHFT, 1325, pathEntry, HSPath(HSCabinet cabinet, const char* key, HSFileSystem* fileSystem));
HOST_OPERATION(gHSExtraHFT, 1330, putItemProperties, int32_t(HSCabinet cabinet, const HSItemProperties* properties));

}  // namespace HSExtra
