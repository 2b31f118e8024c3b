#include "plugin/core/values/HSCab.h"

#include <algorithm>
#include <cstdio>
#include <optional>

#include "plugin/core/text/miText.h"
#include "plugin/core/values/CAggEntries.h"

// --- Names -----------------------------------------------------------------------------------------------

namespace {

constexpr std::string_view kEmptyName = "_sSs_";

bool isPlain(char16_t unit) {
  return (unit >= '0' && unit <= '9') || (unit >= 'A' && unit <= 'Z') || (unit >= 'a' && unit <= 'z');
}

// A damaged escape may have any character here: it stands for some digit then.
unsigned hexDigit(char character) {
  if (character >= 'a' && character <= 'f') return unsigned(character - 'a' + 10);
  if (character >= 'A' && character <= 'F') return unsigned(character - 'A' + 10);
  return unsigned(character) & 0xF;
}

}  // namespace

std::string HSCabEncodeName(const CEStr& name) {
  if (name.isEmpty()) return std::string(kEmptyName);
  std::string key;
  for (char16_t unit : name.utf16()) {
    if (isPlain(unit)) {
      key += char(unit);
    } else {
      char escape[6];
      std::snprintf(escape, sizeof escape, "_%04x", unsigned(unit));
      key += escape;
    }
  }
  return key;
}

CEStr HSCabDecodeName(std::string_view key) {
  if (key == kEmptyName) return "";
  if (key.find('_') == std::string_view::npos) return key;
  std::u16string name;
  for (std::size_t i = 0; i < key.size(); i++) {
    if (key[i] != '_') {
      name += char16_t(static_cast<unsigned char>(key[i]));
      continue;
    }
    unsigned unit = 0;
    for (int digit = 0; digit < 4; digit++) unit = unit << 4 | (++i < key.size() ? hexDigit(key[i]) : 0);
    name += char16_t(unit);
  }
  return std::u16string_view(name);
}

// --- To a cabinet ------------------------------------------------------------------------------------------

namespace {

constexpr char kStreamType[] = "HSStm";
constexpr char kIconType[] = "HVIcon";

// What lies behind a stream entry: first the handle, for all who read the entry, then the value that shares the
// stream.
struct StreamEntry {
  HSStream stream;
  CAgg owner;
};

HSCabinetOwner cabinetOf(CAgg& container, int depth);

void put(HSCabinet cabinet, const std::string& name, CAgg& value, int depth) {
  const char* key = name.c_str();
  value.convert({CAgg::kVoid, CAgg::kVector, CAgg::kMap, CAgg::kEStr, CAgg::kHSAtom, CAgg::kHSBool, CAgg::kHSInt32,
                 CAgg::kDouble, CAgg::kHSStm, CAgg::kHVIcon});
  switch (value.getType()) {
    case CAgg::kVoid:
      return HSExtra::putNull(cabinet, key);
    case CAgg::kEStr:
      return HSExtra::putText(cabinet, key, HSTextFromEStr(value.toEStr().get()));
    case CAgg::kHSAtom:
      return HSExtra::putAtom(cabinet, key, value.toHSAtom());
    case CAgg::kHSInt32:
      return HSExtra::putInteger(cabinet, key, value.toHSInt32());
    case CAgg::kHSBool:
      return HSExtra::putBoolean(cabinet, key, value.toHSBool());
    case CAgg::kDouble:
      return HSExtra::putDouble(cabinet, key, value.todouble());
    case CAgg::kVector:
    case CAgg::kMap:
      if (depth < CAgg::kDeepest) HSExtra::putCabinet(cabinet, key, cabinetOf(value, depth + 1).release());
      return;
    case CAgg::kHSStm:
      return HSExtra::putPointer(cabinet, key, kStreamType, new StreamEntry{value.toHSStm(), value},
                                 [](void* entry) { delete static_cast<StreamEntry*>(entry); });
    case CAgg::kHVIcon:
      return HSExtra::putPointer(cabinet, key, kIconType, value.toHVIcon(), nullptr);
    default:
      return;
  }
}

HSCabinetOwner cabinetOf(CAgg& container, int depth) {
  HSCabinetOwner cabinet(HSExtra::newCabinet());
  container.convert({CAgg::kVector, CAgg::kMap});
  if (CAgg::Map* entries = container.getIf<CAgg::kMap>()) {
    for (auto& [key, value] : *entries) put(cabinet.get(), HSCabEncodeName(key), value, depth);
  } else {
    CAgg::Vector& elements = container.toVector();
    for (std::size_t i = 0; i < elements.size(); i++) put(cabinet.get(), std::to_string(i), elements[i], depth);
  }
  return cabinet;
}

}  // namespace

HSCabinetOwner CAgg2HSCab(CAgg value) { return cabinetOf(value, 0); }

HSCabinetOwner HSCabFromPDColorValue(const PDColorValue& color) { return CAgg2HSCab(color); }

// --- From a cabinet ----------------------------------------------------------------------------------------

namespace {

struct Reading {
  HSCabinet cabinet;
  bool withAtoms;
  int depth;
  CAgg result;
  int32_t nextIndex;  // while the keys are 0, 1, 2 ...; then -1
};

CAgg read(HSCabinet cabinet, bool withAtoms, int depth);

CEStr textOfString(const char* bytes) {
  const std::string_view text(bytes, miStrlen(bytes));
  return text.starts_with("\xFE\xFF") ? CEStr(text, EStrEncoding::utf16) : CEStr(text);
}

// No value for what CAgg has no kind for.
std::optional<CAgg> valueOfEntry(const Reading& reading, const char* key, HSEntryKind kind) {
  const HSCabinet cabinet = reading.cabinet;
  switch (kind) {
    case kBooleanEntry:
      return HSExtra::booleanEntry(cabinet, key, false);
    case kIntegerEntry:
      return HSExtra::integerEntry(cabinet, key, 0);
    case kUnsignedEntry:
      return int32_t(HSExtra::unsignedEntry(cabinet, key, 0));
    case kAtomEntry:
      return HSExtra::atomEntry(cabinet, key, kNoAtom);
    case kDoubleEntry:
      return HSExtra::doubleEntry(cabinet, key, 0.0);
    case kStringEntry:
      return textOfString(HSExtra::stringEntry(cabinet, key));
    case kTextEntry:
      return CEStr(HSExtra::textEntry(cabinet, key));
    case kCabinetEntry:
      return read(HSExtra::cabinetEntry(cabinet, key), reading.withAtoms, reading.depth + 1);
    case kNullEntry:
      return CAgg();
    case kPointerEntry:
      if (void* entry = HSExtra::pointerEntry(cabinet, key, kStreamType)) {
        return static_cast<StreamEntry*>(entry)->owner;
      }
      return {};
    default:
      return {};
  }
}

bool readEntry(const char* key, HSEntryKind kind, void* clientData) {
  Reading& reading = *static_cast<Reading*>(clientData);
  const CEStr name = HSCabDecodeName(key);
  const bool isNumber = std::ranges::all_of(name.bytes(), [](char digit) { return digit >= '0' && digit <= '9'; });
  reading.nextIndex = isNumber && miAtoi(name.c_str()) == reading.nextIndex ? reading.nextIndex + 1 : -1;
  if (std::optional<CAgg> value = valueOfEntry(reading, key, kind)) reading.result[name] = std::move(*value);
  return true;
}

CAgg read(HSCabinet cabinet, bool withAtoms, int depth) {
  if (!cabinet || HSExtra::countEntries(cabinet) == 0 || depth > CAgg::kDeepest) return CAgg::Vector();
  Reading reading{cabinet, withAtoms, depth, withAtoms ? CAgg(CAgg::HSAtomMap()) : CAgg(CAgg::Map()), 0};
  HSExtra::enumerateEntries(cabinet, &readEntry, &reading);
  if (reading.nextIndex >= 0) reading.result.toVector();
  return std::move(reading.result);
}

}  // namespace

CAgg HSCab2CAgg(HSCabinet cabinet) { return read(cabinet, false, 0); }

CAgg HSCabToCAggWithAtomMap(HSCabinet cabinet) { return read(cabinet, true, 0); }
