/*
 * Reads and writes two entries of the trailer, /Info and /ID, and offers this to the host's table.
 * The table's functions turn handles, buffers and lengths into documents and strings, and the
 * helpers do the work on the objects. Texts pass as raw bytes, without a change of encoding. What
 * is missing reads as empty, and writing an empty value removes the entry.
 */
#include "host/pdf/documents/DocumentInfo.h"

#include <algorithm>
#include <cstring>

#include "host/api/HavrSupport.h"
#include "host/core/Errors.h"

namespace viewer {
namespace {

// qpdf writes names with their slash: "Title" becomes "/Title", and null becomes "/".
std::string keyOf(const char* name) { return std::string("/") + (name ? name : ""); }

// Cuts what does not fit and adds no zero at the end: 12 bytes into a buffer of 5 give 5, and 5 is
// the answer. A negative size counts as 0, and then the buffer is not touched.
int32_t copied(const std::string& bytes, void* buffer, int32_t size) {
  const size_t count = std::min(bytes.size(), size_t(std::max(size, 0)));
  if (count) std::memcpy(buffer, bytes.data(), count);
  return int32_t(count);
}

std::string infoOf(Document& document, const char* key) {
  QPDFObjectHandle info = document.pdf().getTrailer().getKey("/Info");
  QPDFObjectHandle value = info.isDictionary() ? info.getKey(keyOf(key)) : QPDFObjectHandle::newNull();
  return value.isString() ? value.getStringValue() : std::string();
}

void setInfo(Document& document, const char* key, const char* value, int32_t length) {
  QPDFObjectHandle trailer = document.pdf().getTrailer();
  QPDFObjectHandle info = trailer.getKey("/Info");
  // The dictionary needs an object of its own before it is changed and reported to the store. One
  // that lies directly in the trailer moves there with its entries; anything else is replaced by
  // an empty one.
  if (!info.isDictionary() || !info.isIndirect()) {
    info = document.pdf().makeIndirectObject(info.isDictionary() ? info : QPDFObjectHandle::newDictionary());
    trailer.replaceKey("/Info", info);
  }
  if (value && length > 0) {
    info.replaceKey(keyOf(key), QPDFObjectHandle::newString(std::string(value, size_t(length))));
  } else {
    info.removeKey(keyOf(key));
  }
  document.store().changed(info);
}

}  // namespace

DocumentIdentifiers identifiersOf(Document& document) {
  // Only an array of exactly two counts as a pair. A part of it that is no string reads as empty,
  // while the other part is still answered.
  const auto part = [&](int index) {
    QPDFObjectHandle pair = document.pdf().getTrailer().getKey("/ID");
    if (!pair.isArray() || pair.getArrayNItems() != 2 || !pair.getArrayItem(index).isString()) return std::string();
    return pair.getArrayItem(index).getStringValue();
  };
  return {part(0), part(1)};
}

void setIdentifiers(Document& document, const DocumentIdentifiers& identifiers) {
  QPDFObjectHandle trailer = document.pdf().getTrailer();
  // With this, what identifiersOf answered for a document without identifiers can be written back
  // and leaves it without them. When just one is empty, it is written as an empty string.
  if (identifiers.permanent.empty() && identifiers.instance.empty()) {
    trailer.removeKey("/ID");
  } else {
    trailer.replaceKey("/ID", QPDFObjectHandle::newArray({QPDFObjectHandle::newString(identifiers.permanent),
                                                          QPDFObjectHandle::newString(identifiers.instance)}));
  }
}

std::string newIdentifier() {
  HSUniqueId id;
  HavrSupport::newUniqueId(&id);
  // Takes the bytes as they lie in memory, with a given length, so a zero byte among them does not
  // end the string.
  return {reinterpret_cast<const char*>(&id), sizeof id};
}

void provideDocumentInfo() {
  HostTable& table = *gPDModelHFT;
  table.provide<PDModel::documentInfo, [](PDDoc document, const char* key, char* buffer, int32_t size) {
    return copied(infoOf(documentOf(document), key), buffer, size);
  }>();
  table.provide<PDModel::setDocumentInfo, [](PDDoc document, const char* key, const char* value, int32_t length) {
    setInfo(documentOf(document), key, value, length);
  }>();
  table.provide<PDModel::documentIdentifier, [](PDDoc document, int32_t element, uint8_t* buffer, int32_t size) {
    const DocumentIdentifiers identifiers = identifiersOf(documentOf(document));
    if (element != 0 && element != 1) raise(kErrorBadParameter);
    return copied(element == 0 ? identifiers.permanent : identifiers.instance, buffer, size);
  }>();
  table.provide<PDModel::setDocumentIdentifiers, [](PDDoc document, const uint8_t* permanent, int32_t permanentLength,
                                                    const uint8_t* instance, int32_t instanceLength) {
    // Null or a length below 1 gives an empty string, so a call with neither identifier removes
    // both.
    const auto text = [](const uint8_t* bytes, int32_t length) {
      return bytes && 0 < length ? std::string(reinterpret_cast<const char*>(bytes), size_t(length)) : std::string();
    };
    setIdentifiers(documentOf(document), {text(permanent, permanentLength), text(instance, instanceLength)});
  }>();
}

}  // namespace viewer
