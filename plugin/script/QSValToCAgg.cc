/*
 * Copies a script value into a CAgg tree in one recursive pass. QSValToCAgg enters the value's
 * context and starts a Conversion, whose convert chooses by type and is called again for the
 * elements of arrays and, through two enumeration callbacks, for the properties of objects. The
 * pass shares an allowance of memory, which raises once it is spent, and the set of objects that
 * are open, which catches cycles and depth. A cycle or too much depth leaves a void in its place
 * and makes the answer false, while the rest is still converted.
 */
#include "plugin/script/QSValToCAgg.h"

#include <functional>
#include <iterator>
#include <set>
#include <string_view>

#include "host/api/viewer/ScriptLimits.h"
#include "host/api/viewer/ScriptNumbers.h"
#include "plugin/core/ForeignWords.h"
#include "plugin/script/HQSUtil.h"
#include "plugin/script/HSStmQSObject.h"
#include "plugin/script/ScriptHandles.h"

namespace {

// An array may declare any length, and hold one long text any number of times.
constexpr std::size_t kMostMemory = 64 << 20;
// Flat charges for what has no text or length to count. At 256 bytes an object, the 64 MiB are
// gone after 262144 objects at the latest, even if all are empty.
constexpr std::size_t kForAnObject = 256, kForAnEntry = sizeof(CAgg) + 64;

// One conversion, from the outermost value to its last part.
class Conversion {
 public:
  void convert(CAgg& out, QSValue value, bool stringKeys) {
    switch (QSHFT::valueType(value)) {
      case kQSBoolean:
        out = QSHFT::valueToBoolean(value);
        break;
      case kQSNumber:
        out = QSHFT::valueToNumber(value);
        break;
      case kQSString:
        convertText(out, CHSText::adopt(QSHFT::valueToText(value)).units());
        break;
      case kQSObject: {
        // The set keeps a reference while the object is open. With a.self = a, the inner a is
        // already in it, so isNew is false and that place becomes void. The same object twice side
        // by side is converted twice, as it is closed in between.
        const auto [object, isNew] = open_.emplace(value);
        // The size counts the present object too, so kDeepest objects within each other are still
        // converted and the next one is not.
        const bool isTooDeep = !isNew || open_.size() > CAgg::kDeepest;
        wasTooDeep_ = wasTooDeep_ || isTooDeep;
        take(kForAnObject);
        if (isTooDeep)
          out = CAgg();
        else
          convertObject(out, *object, value, stringKeys);
        // Only the call that opened the object closes it. If the inner call of a cycle did so, the
        // outer object would count as closed while its parts are still being converted.
        if (isNew) open_.erase(object);
        break;
      }
      case kQSNull:
      case kQSUndefined:
        out = CAgg();
        break;
    }
  }

  bool isWhole() const { return !wasTooDeep_; }

 private:
  struct Entries {
    Conversion& conversion;
    CAgg& out;
  };

  // Whoever got a part of the value would take it for the whole, so there is none.
  void take(std::size_t memory) {
    // Compared before subtracting: left_ is unsigned and would wrap round to a huge allowance.
    if (memory > left_) raiseHostError(kErrorTooLargeForOneCall);
    left_ -= memory;
  }

  // Tries the narrow cases first. convertPlain takes any object, so it has to come last.
  void convertObject(CAgg& out, QSObject object, QSValue value, bool stringKeys) {
    if (convertNumbers(out, object)) return;
    if (QSHFT::isArray(object)) return convertArray(out, object);
    if (!convertNative(out, object, value)) convertPlain(out, object, stringKeys);
  }

  void convertText(CAgg& out, std::u16string_view units) {
    take(units.size() * sizeof(char16_t));
    out = CEStr(units);
  }

  // Objects with something of ours or of the host in them. What a script only calls so has no data, and is void.
  bool convertNative(CAgg& out, QSObject object, QSValue value) {
    const std::string_view name = QSHFT::className(object);
    if (name == "Icon" || name == "MoxObj") {
      const auto held = QSHFT::privateHandle<MoxObj>(object, "MoxObj");
      out = held ? CAgg(held) : CAgg();
    } else if (name == "MoxObjShadow") {
      const auto* shadow = static_cast<const CMoxObjShadow*>(QSHFT::getPrivateData(object, "*"));
      out = shadow ? CAgg(*shadow) : CAgg();
    } else if (name == "String") {
      // A text made with new String is an object to the engine, so it comes here and not to the
      // text case of convert.
      const std::string text = CHSText::adopt(QSHFT::valueToText(value)).utf8();
      take(text.size());
      out = CEStr(text, EStrEncoding::host);
    } else if (name == "Date") {
      HSTimeRec time = {};
      out = QSValGetTime(value, time) ? CAgg(time) : CAgg();
    } else if (name == "Stream" || isStreamLike(object)) {
      out = CAgg(QSObjectToRdHSStm(object), true);
    } else {
      return false;
    }
    return true;
  }

  static bool isStreamLike(QSObject object) {
    const ScriptValue method(QSHFT::contextOfObject(object));
    const auto hasMethod = [&](const char* name) {
      return QSHFT::getProperty(object, QSHFT::newStringValue(QSHFT::contextOfObject(object), kEngineOwns, name),
                                method) &&
             QSHFT::valueType(method) == kQSObject &&
             std::string_view(QSHFT::className(ScriptObject(method))) == "Function";
    };
    return hasMethod("read") || hasMethod("write");
  }

  void convertPlain(CAgg& out, QSObject object, bool stringKeys) {
    Entries entries{*this, out};
    if (stringKeys) {
      // Made before the enumeration, so that an object without properties becomes a map too.
      out.toMap();
      QSHFT::enumeratePropertiesUnicode(object, &addStringKeyed, &entries);
    } else {
      out.toHSAtomMap();
      QSHFT::enumerateProperties(object, &addAtomKeyed, &entries);
    }
  }

  // Most arrays in the properties of comments are short and hold numbers.
  bool convertNumbers(CAgg& out, QSObject array) {
    double numbers[16];
    const int32_t count = QSHFT::readNumbers(array, numbers, int32_t(std::size(numbers)));
    if (count < 0) return false;
    take(std::size_t(count) * sizeof(CAgg));
    out = CAgg::Vector(numbers, numbers + count);
    return true;
  }

  void convertArray(CAgg& out, QSObject array) {
    const uint32_t length = QSHFT::arrayLength(array);
    // Charged before resize, since the length is only what the array declares. A sparse array of
    // length 4294967295 raises here: even one byte for each element would exceed the 67108864 that
    // are allowed.
    take(length * sizeof(CAgg));
    CAgg::Vector& elements = out.toVector();
    elements.resize(length);
    QSContext context = QSHFT::contextOfObject(array);
    const ScriptValue index(context), element(context);
    for (uint32_t i = 0; i < length; ++i) {
      QSHFT::setValueUnsigned(index, i);
      // The same element serves all indexes, so a failed read must not leave the previous value in
      // it.
      if (!QSHFT::getProperty(array, index, element)) QSHFT::setValueUndefined(element);
      convert(elements[i], element, false);
    }
  }

  static bool addStringKeyed(QSObject, const char* name, QSValue value, void* clientData) {
    const Entries& entries = *static_cast<Entries*>(clientData);
    CEStr key = CEStr::adopt(EStrNewImpl(name, EStrEncoding::utf16));
    // Done before the charge, so that the bytes counted are those of the key as it is stored.
    key.setEncoding(EStrEncoding::choose);
    entries.conversion.take(kForAnEntry + key.bytes().size());
    entries.conversion.convert(entries.out.toMap()[key], value, true);
    return true;
  }

  static bool addAtomKeyed(QSObject object, const char* name, QSValue value, void* clientData) {
    const Entries& entries = *static_cast<Entries*>(clientData);
    const HSAtom key = atomOfForeignWord(name, QSHFT::contextOfObject(object));
    entries.conversion.take(kForAnEntry);
    entries.conversion.convert(entries.out.toHSAtomMap()[key], value, false);
    return true;
  }

  std::set<ScriptObject, std::less<QSObject>> open_;  // the objects that the present value lies in
  std::size_t left_ = kMostMemory;
  bool wasTooDeep_ = false;
};

}  // namespace

bool QSValToCAgg(CAgg& out, QSValue value, bool stringKeys) {
  const ScriptBracket bracket(QSHFT::contextOfValue(value));
  Conversion conversion;
  conversion.convert(out, value, stringKeys);
  return conversion.isWhole();
}

// Drops the answer of the other form, so a caller cannot tell a void left by a cycle or by depth
// from a real one.
CAgg QSValToCAgg(QSValue value) {
  CAgg out;
  QSValToCAgg(out, value);
  return out;
}

HSAtom atomForScript(const char* word) { return atomOfForeignWord(word, QSHFT::currentContext()); }
