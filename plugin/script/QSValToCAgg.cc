#include "plugin/script/QSValToCAgg.h"

#include <set>
#include <string_view>

#include "plugin/script/HQSUtil.h"
#include "plugin/script/HSStmQSObject.h"
#include "plugin/script/ScriptHandles.h"

namespace {

// A script may declare any length; this many elements no script has.
constexpr uint32_t kLongestArray = 10'000'000;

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
        out = CEStr(CHSText::adopt(QSHFT::valueToText(value)).units());
        break;
      case kQSObject:
        ++depth_;
        if (const ScriptObject object(value); depth_ > CAgg::kDeepest || !seen_.insert(object).second)
          out = CAgg();
        else if (!convertNative(out, object, value))
          convertPlain(out, object, stringKeys);
        --depth_;
        break;
      case kQSNull:
      case kQSUndefined:
        out = CAgg();
        break;
    }
  }

 private:
  struct Entries {
    Conversion& conversion;
    CAgg& out;
  };

  // Objects with something of ours or of the host in them. What a script only calls so has no data, and is void.
  static bool convertNative(CAgg& out, QSObject object, QSValue value) {
    const std::string_view name = QSHFT::className(object);
    if (name == "Icon" || name == "MoxObj") {
      const auto held = QSHFT::privateHandle<MoxObj>(object, "MoxObj");
      out = held ? CAgg(held) : CAgg();
    } else if (name == "MoxObjShadow") {
      const auto* shadow = static_cast<const CMoxObjShadow*>(QSHFT::getPrivateData(object, "*"));
      out = shadow ? CAgg(*shadow) : CAgg();
    } else if (name == "String") {
      out = CEStr(CHSText::adopt(QSHFT::valueToText(value)).utf8(), EStrEncoding::host);
    } else if (name == "Date") {
      HSTimeRec time = {};
      out = QSValGetTime(value, time) ? CAgg(time) : CAgg();
    } else if (name == "Stream" || isStreamLike(object)) {
      out = CAgg(QSObjectToHeldRdHSStm(object), true);
    } else {
      return false;
    }
    return true;
  }

  static bool isStreamLike(QSObject object) {
    const auto hasMethod = [object](const char* name) {
      QSValue method = scriptProperty(object, name);
      return QSHFT::valueType(method) == kQSObject &&
             std::string_view(QSHFT::className(ScriptObject(method))) == "Function";
    };
    return hasMethod("read") || hasMethod("write");
  }

  void convertPlain(CAgg& out, QSObject object, bool stringKeys) {
    if (QSHFT::isArray(object)) return convertArray(out, object);
    Entries entries{*this, out};
    if (stringKeys) {
      out.toMap();
      QSHFT::enumeratePropertiesUnicode(object, &addStringKeyed, &entries);
    } else {
      out.toHSAtomMap();
      QSHFT::enumerateProperties(object, &addAtomKeyed, &entries);
    }
  }

  void convertArray(CAgg& out, QSObject array) {
    const uint32_t length = QSHFT::arrayLength(array);
    if (length > kLongestArray) {
      out = CAgg();
      return;
    }
    CAgg::Vector& elements = out.toVector();
    elements.resize(length);
    QSContext context = QSHFT::contextOfObject(array);
    const ScriptValue index(context), element(context);
    for (uint32_t i = 0; i < length; ++i) {
      QSHFT::setValueUnsigned(index, i);
      if (!QSHFT::getProperty(array, index, element)) QSHFT::setValueUndefined(element);
      convert(elements[i], element, false);
    }
  }

  static bool addStringKeyed(QSObject, const char* name, QSValue value, void* clientData) {
    const Entries& entries = *static_cast<Entries*>(clientData);
    CEStr key = CEStr::adopt(EStrNewImpl(name, EStrEncoding::utf16));
    key.setEncoding(EStrEncoding::choose);
    entries.conversion.convert(entries.out.toMap()[key], value, true);
    return true;
  }

  static bool addAtomKeyed(QSObject, const char* name, QSValue value, void* clientData) {
    const Entries& entries = *static_cast<Entries*>(clientData);
    if (const HSAtom key = atomForScript(name); key != kNoAtom)
      entries.conversion.convert(entries.out.toHSAtomMap()[key], value, false);
    return true;
  }

  std::set<QSObject> seen_;
  int depth_ = 0;
};

}  // namespace

void QSValToCAgg(CAgg& out, QSValue value, bool stringKeys) {
  const ScriptBracket bracket(QSHFT::contextOfValue(value));
  Conversion().convert(out, value, stringKeys);
}

CAgg QSValToCAgg(QSValue value) {
  CAgg out;
  QSValToCAgg(out, value);
  return out;
}

HSAtom atomForScript(const char* word) {
  constexpr HSAtom kMostWords = 0xE000;  // the rest is for the viewer itself
  static HSAtom newest = 0;
  HSAtom atom = kNoAtom;
  if (Core::existingAtom(word, &atom)) return atom;
  if (newest >= kMostWords) return kNoAtom;
  newest = Core::atomFromText(word);
  return newest;
}
