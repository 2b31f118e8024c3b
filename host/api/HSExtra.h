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
inline constexpr HostOperation<&gHSExtraHFT, 3, HSText()> newText{"newText"};
inline constexpr HostOperation<&gHSExtraHFT, 5, HSText(const void* units, int32_t length, int32_t format)>
    textFromUnicodeBytes{"textFromUnicodeBytes"};
inline constexpr HostOperation<&gHSExtraHFT, 7, HSText(const char* bytes, int32_t length, HSEncoding encoding)>
    textFromEncodedBytes{"textFromEncodedBytes"};
inline constexpr HostOperation<&gHSExtraHFT, 9, HSText(const char* bytes, int32_t length, int32_t script)>
    textFromScriptBytes{"textFromScriptBytes"};
// PDF text: PDFDocEncoding, or FE FF and UTF-16, whose language escape goes into the text's codes.
inline constexpr HostOperation<&gHSExtraHFT, 11, HSText(const char* bytes, int32_t length)> textFromPDTextBytes{
    "textFromPDTextBytes"};
inline constexpr HostOperation<&gHSExtraHFT, 12, void(HSText text)> destroyText{"destroyText"};
inline constexpr HostOperation<&gHSExtraHFT, 14, void(HSText text, const void* units, int32_t format, int32_t length)>
    setUnicodeBytes{"setUnicodeBytes"};

// --- Reading texts -------------------------------------------------------------------------------
// const results belong to the text and last until it changes; others are copies on the host heap.
inline constexpr HostOperation<&gHSExtraHFT, 21, const char16_t*(HSText text)> textUnits{"textUnits"};
inline constexpr HostOperation<&gHSExtraHFT, 22, void*(HSText text, int32_t format)> copyUnicode{"copyUnicode"};
// Characters that the encoding lacks become "?".
inline constexpr HostOperation<&gHSExtraHFT, 23, const char*(HSText text, HSEncoding encoding)> encodedBytes{
    "encodedBytes"};
inline constexpr HostOperation<&gHSExtraHFT, 25, const char*(HSText text, int32_t script)> scriptBytes{"scriptBytes"};
// Answers PDFDocEncoding when every character fits, else FE FF and UTF-16, ended by two zero bytes.
inline constexpr HostOperation<&gHSExtraHFT, 27, char*(HSText text, int32_t* length)> copyPDText{"copyPDText"};
inline constexpr HostOperation<&gHSExtraHFT, 28, HSEncoding(HSText text, HSEncoding preferred)> bestEncoding{
    "bestEncoding"};
// A country is two letters, the first in the high byte; 0 for none.
inline constexpr HostOperation<&gHSExtraHFT, 31, void(HSText text, uint16_t country)> setCountry{"setCountry"};
inline constexpr HostOperation<&gHSExtraHFT, 33, void(HSText text, uint16_t language)> setLanguage{"setLanguage"};

// --- Changing and comparing texts ----------------------------------------------------------------
inline constexpr HostOperation<&gHSExtraHFT, 34, void(HSText text, HSText other)> appendText{"appendText"};
inline constexpr HostOperation<&gHSExtraHFT, 36, void(HSText text, HSText source)> assignText{"assignText"};
inline constexpr HostOperation<&gHSExtraHFT, 37, HSText(HSText text)> copyText{"copyText"};
// Compares in the order of the user's language; 0 only for equal texts.
inline constexpr HostOperation<&gHSExtraHFT, 38, int32_t(HSText a, HSText b)> compareTexts{"compareTexts"};
// Replaces every occurrence from left to right. The replacement is not searched again.
inline constexpr HostOperation<&gHSExtraHFT, 39, void(HSText text, HSText pattern, HSText replacement)> replaceText{
    "replaceText"};

// --- Cabinets ------------------------------------------------------------------------------------
inline constexpr HostOperation<&gHSExtraHFT, 41, HSCabinet()> newCabinet{"newCabinet"};
inline constexpr HostOperation<&gHSExtraHFT, 43, void(HSCabinet cabinet)> destroyCabinet{"destroyCabinet"};
inline constexpr HostOperation<&gHSExtraHFT, 44, int32_t(HSCabinet cabinet)> countEntries{"countEntries"};
// Entries are visited in order of insertion, until the visitor answers false. It may change entries and remove the one
// it is at.
using EntryVisitor = bool(const char* key, HSEntryKind kind, void* clientData);
inline constexpr HostOperation<&gHSExtraHFT, 47, void(HSCabinet cabinet, EntryVisitor* visit, void* clientData)>
    enumerateEntries{"enumerateEntries"};

// Getters answer the default for a missing entry and for one of another kind.
inline constexpr HostOperation<&gHSExtraHFT, 49, bool(HSCabinet cabinet, const char* key, bool fallback)> booleanEntry{
    "booleanEntry"};
inline constexpr HostOperation<&gHSExtraHFT, 50, void(HSCabinet cabinet, const char* key, bool value)> putBoolean{
    "putBoolean"};
inline constexpr HostOperation<&gHSExtraHFT, 51, int32_t(HSCabinet cabinet, const char* key, int32_t fallback)>
    integerEntry{"integerEntry"};
inline constexpr HostOperation<&gHSExtraHFT, 52, void(HSCabinet cabinet, const char* key, int32_t value)> putInteger{
    "putInteger"};
inline constexpr HostOperation<&gHSExtraHFT, 53, HSAtom(HSCabinet cabinet, const char* key, HSAtom fallback)> atomEntry{
    "atomEntry"};
inline constexpr HostOperation<&gHSExtraHFT, 54, void(HSCabinet cabinet, const char* key, HSAtom value)> putAtom{
    "putAtom"};
inline constexpr HostOperation<&gHSExtraHFT, 55, double(HSCabinet cabinet, const char* key, double fallback)>
    doubleEntry{"doubleEntry"};
inline constexpr HostOperation<&gHSExtraHFT, 56, void(HSCabinet cabinet, const char* key, double value)> putDouble{
    "putDouble"};
// Answers null also when the entry has another type name.
inline constexpr HostOperation<&gHSExtraHFT, 57, void*(HSCabinet cabinet, const char* key, const char* typeName)>
    pointerEntry{"pointerEntry"};
// Pointers are never written to files. The destroy procedure (or null) runs when the entry goes; entries that have one
// are left out of copies.
using PointerDestroyer = void(void* pointer);
inline constexpr HostOperation<&gHSExtraHFT, 59,
                               void(HSCabinet cabinet, const char* key, const char* typeName, void* pointer,
                                    PointerDestroyer* destroy)>
    putPointer{"putPointer"};
inline constexpr HostOperation<&gHSExtraHFT, 62, void(HSCabinet cabinet, const char* key, HSCabinet value)> putCabinet{
    "putCabinet"};
inline constexpr HostOperation<&gHSExtraHFT, 63, HSCabinet(HSCabinet cabinet, const char* key)> cabinetEntry{
    "cabinetEntry"};
inline constexpr HostOperation<&gHSExtraHFT, 65, const char*(HSCabinet cabinet, const char* key)> stringEntry{
    "stringEntry"};
inline constexpr HostOperation<&gHSExtraHFT, 69, HSText(HSCabinet cabinet, const char* key)> textEntry{"textEntry"};
inline constexpr HostOperation<&gHSExtraHFT, 71, void(HSCabinet cabinet, const char* key, HSText text)> putText{
    "putText"};
inline constexpr HostOperation<&gHSExtraHFT, 76, void(HSCabinet cabinet, const char* key)> putNull{"putNull"};
// Compares nested cabinets too; the order of the keys counts.
inline constexpr HostOperation<&gHSExtraHFT, 82, bool(HSCabinet a, HSCabinet b)> isEqualCabinet{"isEqualCabinet"};
inline constexpr HostOperation<&gHSExtraHFT, 87, void(HSCabinet cabinet, HSStream stream)> writeCabinet{"writeCabinet"};
// Replaces what is in the cabinet; false, with the cabinet as it was, for data that writeCabinet did not write.
inline constexpr HostOperation<&gHSExtraHFT, 88, bool(HSStream stream, HSCabinet cabinet)> readCabinet{"readCabinet"};

// --- More about texts ----------------------------------------------------------------------------
inline constexpr HostOperation<&gHSExtraHFT, 90, bool(HSText text)> isEmptyText{"isEmptyText"};
inline constexpr HostOperation<&gHSExtraHFT, 96, uint32_t(HSCabinet cabinet, const char* key, uint32_t fallback)>
    unsignedEntry{"unsignedEntry"};

// --- Dates ---------------------------------------------------------------------------------------
inline constexpr HostOperation<&gHSExtraHFT, 98, HSDate()> newDate{"newDate"};
inline constexpr HostOperation<&gHSExtraHFT, 102, void(HSDate date)> destroyDate{"destroyDate"};
inline constexpr HostOperation<&gHSExtraHFT, 109, void(HSDate date)> convertDateToLocal{"convertDateToLocal"};
inline constexpr HostOperation<&gHSExtraHFT, 111, void(HSDate date, const HSTimeRec* record)> setDate{"setDate"};
inline constexpr HostOperation<&gHSExtraHFT, 120, void(HSDate date, HSTimeRec* record)> dateRecord{"dateRecord"};

// Prepares a text for a label. Flag 1 removes the "&" before an access key, 2 a trailing "|x" with the shortcut key, 4
// trailing "..." and white space, 8 control characters.
inline constexpr HostOperation<&gHSExtraHFT, 141, void(HSText text, int32_t flags)> filterText{"filterText"};

inline constexpr HostOperation<&gHSExtraHFT, 1020, int32_t(HSText text, int32_t hint)> bestScript{"bestScript"};
// Each %key% becomes the text or string of that key; a key that the cabinet lacks stays as it is.
inline constexpr HostOperation<&gHSExtraHFT, 1025, void(HSText text, HSCabinet values)> fillPlaceholders{
    "fillPlaceholders"};

inline constexpr HostOperation<&gHSExtraHFT, 1120, char16_t(char16_t unit)> foldCase{"foldCase"};

// --- More about cabinets -------------------------------------------------------------------------
inline constexpr HostOperation<&gHSExtraHFT, 1200, HSCabinet(HSCabinet cabinet)> copyCabinet{"copyCabinet"};
inline constexpr HostOperation<&gHSExtraHFT, 1205, void(HSCabinet cabinet)> makeCabinetEmpty{"makeCabinetEmpty"};
inline constexpr HostOperation<&gHSExtraHFT, 1210, bool(HSCabinet cabinet)> isEmptyCabinet{"isEmptyCabinet"};
inline constexpr HostOperation<&gHSExtraHFT, 1215, bool(HSCabinet cabinet, const char* key)> hasEntry{"hasEntry"};
inline constexpr HostOperation<&gHSExtraHFT, 1220, void(HSCabinet cabinet, const char* key)> removeEntry{"removeEntry"};
// Removes a pointer entry without its destroy procedure; answers the pointer.
inline constexpr HostOperation<&gHSExtraHFT, 1225, void*(HSCabinet cabinet, const char* key)> detachPointer{
    "detachPointer"};
inline constexpr HostOperation<&gHSExtraHFT, 1230, HSCabinet(HSCabinet cabinet, const char* key, bool create)>
    makeCabinetEntry{"makeCabinetEntry"};
// Copies every entry of the source. Mode 4 replaces entries of the same name; 0 keeps them.
inline constexpr int32_t kMergeKeep = 0;
inline constexpr int32_t kMergeReplace = 4;
inline constexpr HostOperation<&gHSExtraHFT, 1235, void(HSCabinet cabinet, HSCabinet source, int32_t mode)>
    mergeCabinet{"mergeCabinet"};
inline constexpr HostOperation<&gHSExtraHFT, 1240, void(HSCabinet cabinet, HSCabinet defaults)> fillMissingEntries{
    "fillMissingEntries"};
inline constexpr HostOperation<&gHSExtraHFT, 1245, void(HSCabinet cabinet, HSCabinet defaults)> removeUnknownEntries{
    "removeUnknownEntries"};
// Puts the entries into the cabinet, or into a new one when it is null, and answers the cabinet.
inline constexpr HostOperation<&gHSExtraHFT, 1250, HSCabinet(HSCabinet cabinet, const HSListEntry* entries)>
    putEntryList{"putEntryList"};

// The string comes from the host heap and belongs to the cabinet afterwards.
inline constexpr HostOperation<&gHSExtraHFT, 1300, void(HSCabinet cabinet, const char* key, char* string)> putString{
    "putString"};
inline constexpr HostOperation<&gHSExtraHFT, 1305,
                               void(HSCabinet cabinet, const char* key, const void* bytes, int32_t length)>
    putBytes{"putBytes"};
inline constexpr HostOperation<&gHSExtraHFT, 1310, const void*(HSCabinet cabinet, const char* key, int32_t* length)>
    bytesEntry{"bytesEntry"};
inline constexpr HostOperation<&gHSExtraHFT, 1315, void(HSCabinet cabinet, const char* key, uint32_t value)>
    putUnsigned{"putUnsigned"};
inline constexpr HostOperation<&gHSExtraHFT, 1320,
                               void(HSCabinet cabinet, const char* key, HSFileSystem fileSystem, HSPath path)>
    putPath{"putPath"};
// Answers a new reference, which the caller releases.
inline constexpr HostOperation<&gHSExtraHFT, 1325, HSPath(HSCabinet cabinet, const char* key, HSFileSystem* fileSystem)>
    pathEntry{"pathEntry"};
inline constexpr HostOperation<&gHSExtraHFT, 1330, int32_t(HSCabinet cabinet, const HSItemProperties* properties)>
    putItemProperties{"putItemProperties"};

}  // namespace HSExtra
