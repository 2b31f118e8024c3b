// Texts of the host, localized strings and PDF objects as EStr, and the way back.
#include <memory>

#include "host/api/HSExtra.h"
#include "host/api/HavrSupport.h"
#include "host/api/Mox.h"
#include "host/api/MoxTexts.h"
#include "plugin/core/HostExceptions.h"
#include "plugin/core/HostMemory.h"
#include "plugin/core/HostStream.h"
#include "plugin/core/text/CEStr.h"
#include "plugin/core/text/CHSText.h"
#include "plugin/core/text/EStr.h"
#include "resources/StrIDS.h"

namespace {

std::string_view stringOf(MoxObj object) {
  int32_t length = 0;
  const char* bytes = Mox::stringValue(object, &length);
  return {bytes, std::size_t(length)};
}

std::string fixedNumber(MoxObj object) {
  char digits[34];
  HavrSupport::fixedToText(Mox::fixedValue(object), digits, sizeof digits, 4);
  return digits;
}

// UTF-8 behind its mark, and UTF-16 with its bytes exchanged: other programs write them, and the host reads them.
bool hasForeignMark(std::string_view bytes) {
  return bytes.starts_with("\xEF\xBB\xBF") || bytes.starts_with("\xFF\xFE");
}

EStr setPDFText(EStr text, std::string_view bytes) {
  if (hasForeignMark(bytes)) return EStrAssign(text, CEStr(CHSText(bytes, CHSText::kPDText).get()).get());
  return EStrSetBytesWithSize(text, bytes.data(), EStrEncoding::choose, int32_t(bytes.size()));
}

}  // namespace

EStr EStrNewFromIDImpl(StrIDS id) {
  auto text = std::make_unique<_EStrRec>();
  EStrSetBytesFromID(text.get(), id);
  return text.release();
}

EStr EStrSetBytesFromID(EStr text, StrIDS id) {
  CHSText localized;
  localized.set(id);
  text->set(localized.utf8(), EStrEncoding::host);
  return text;
}

// --- Texts of the host -----------------------------------------------------------------------------

EStr EStrNewFromHSText(HSText text) {
  auto result = std::make_unique<_EStrRec>();
  if (text) {
    int32_t length = 0;
    const HostBlock<char> bytes(HSExtra::copyPDText(text, &length));
    EStrSetBytesWithSize(result.get(), bytes.get(), EStrEncoding::choose, length);
  }
  return result.release();
}

HSText HSTextFromEStr(ConstEStr text) {
  if (EStrIsNull(text)) return HSExtra::newText();
  _EStrRec converted = *text;
  if (!converted.isUTF16()) EStrSetEncoding(&converted, EStrEncoding::choose);
  const std::string_view bytes = converted.bytes();
  const HSText result = HSExtra::textFromPDTextBytes(bytes.data(), int32_t(bytes.size()));
  if (result) {
    HSExtra::setLanguage(result, text->language);
    HSExtra::setCountry(result, text->country);
  }
  return result;
}

// --- PDF objects -----------------------------------------------------------------------------------

EStr EStrNewFromMoxObjImpl(MoxObj object) {
  auto text = std::make_unique<_EStrRec>();
  EStrSetBytesFromMoxObj(text.get(), object);
  return text.release();
}

EStr EStrSetBytesFromMoxObj(EStr text, MoxObj object) {
  switch (Mox::objectType(object)) {
    case kMoxNull:
      return setPDFText(text, "");
    case kMoxInteger:
      return EStrPrintf(text, "%d", Mox::integerValue(object));
    case kMoxReal:
      return setPDFText(text, fixedNumber(object));
    case kMoxBoolean:
      return setPDFText(text, Mox::booleanValue(object) ? "true" : "false");
    case kMoxName:
      return EStrAssign(text, CEStr(Core::atomText(Mox::nameValue(object))).get());
    case kMoxString:
      return setPDFText(text, stringOf(object));
    case kMoxDictionary:
      return setPDFText(text, "<<dict>>");
    case kMoxArray:
      return setPDFText(text, "[array]");
    case kMoxStream:
      // The text ends at its first zero, wherever the stream's blocks ended.
      return EStrSetBytes(text, HostStream(Mox::openStream(object, kMoxStreamText)).readToEnd().c_str(),
                          EStrEncoding::choose);
    default:
      return text;
  }
}

void EStrMoxDictPut(MoxObj dictionary, HSAtom key, ConstEStr text) {
  if (!text || key == kNoAtom) return;
  const MoxDoc document = Mox::documentOfObject(dictionary);
  // Callers know this failure by the code of a full memory.
  if (!document || Mox::objectType(dictionary) != kMoxDictionary) raiseHostError(kErrorNoMemory);
  _EStrRec converted = *text;
  EStrSetEncoding(&converted, EStrEncoding::choose);
  const std::string_view bytes = converted.bytes();
  Mox::putEntry(dictionary, key, Mox::newString(document, false, bytes.data(), int32_t(bytes.size())));
}

EStr EStrMoxDictGet(MoxObj dictionary, HSAtom key) {
  std::unique_ptr<_EStrRec> text;
  const auto take = [](const char* bytes, int32_t length, void* text) {
    auto& result = *static_cast<std::unique_ptr<_EStrRec>*>(text);
    result = std::make_unique<_EStrRec>();
    setPDFText(result.get(), {bytes, std::size_t(length)});
  };
  const bool isRead = dictionary && guarded([&] { Mox::entryString(dictionary, key, take, &text); });
  return isRead ? text.release() : nullptr;
}
