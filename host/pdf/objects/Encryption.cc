/*
 * Writes an object with its strings and its stream data encrypted, under a key made from the
 * file's key and the number that the object is written under. The constructor reads the key and
 * the methods once from the open file. Ask canEncrypt() before addObject(), because encrypted()
 * takes any method but none and RC4 for AES. Strings are encrypted in a copy, so the document
 * itself stays as it is.
 */
#include "host/pdf/objects/Encryption.h"

#include <array>
#include <qpdf/QPDFCryptoProvider.hh>
#include <qpdf/QUtil.hh>

#include "host/pdf/objects/StreamData.h"

namespace viewer {
namespace {

unsigned char* bytesOf(std::string& text) { return reinterpret_cast<unsigned char*>(text.data()); }

std::string withRC4(std::string data, std::string key) {
  const auto cipher = QPDFCryptoProvider::getImpl();
  cipher->RC4_init(bytesOf(key), int(key.size()));
  cipher->RC4_process(bytesOf(data), data.size(), bytesOf(data));
  cipher->RC4_finalize();
  return data;
}

// A random first block, then the data in chained blocks, filled up with the number of bytes that were missing.
std::string withAES(std::string data, std::string key) {
  constexpr size_t kBlock = QPDFCryptoImpl::rijndael_buf_size;
  // From 1 to 16 bytes are added, even when the data fills its blocks, so that a reader can take
  // off as many as the last byte says: 20 bytes get 12 bytes of value 12, and 32 bytes get 16 of
  // value 16.
  const size_t missing = kBlock - data.size() % kBlock;
  data.append(missing, char(missing));
  std::string result(kBlock + data.size(), '\0');
  QUtil::initializeWithRandomBytes(bytesOf(result), kBlock);
  // The cipher gets a copy to chain with, so that the first block of the result stays the one that
  // a reader starts from.
  std::string chain = result.substr(0, kBlock);
  const auto cipher = QPDFCryptoProvider::getImpl();
  cipher->rijndael_init(true, bytesOf(key), key.size(), true, bytesOf(chain));
  for (size_t at = 0; at < data.size(); at += kBlock)
    cipher->rijndael_process(bytesOf(data) + at, bytesOf(result) + kBlock + at);
  cipher->rijndael_finalize();
  return result;
}

}  // namespace

Encryption::Encryption(QPDF& pdf) : key_(pdf.getEncryptionKey()) {
  int permissions = 0;
  pdf.isEncrypted(revision_, permissions, version_, streams_, strings_, files_);
  if (version_ < 4) {  // such files name no methods
    streams_ = strings_ = files_ = QPDF::e_rc4;
  } else if (QPDFObjectHandle flag = pdf.getTrailer().getKey("/Encrypt").getKey("/EncryptMetadata"); flag.isBool()) {
    encryptsMetadata_ = flag.getBoolValue();
  }
}

bool Encryption::canEncrypt(QPDFObjectHandle object) const {
  if (strings_ == QPDF::e_unknown || streams_ == QPDF::e_unknown) return false;
  if (!object.isStream()) return true;
  // Attachments would get the method of the other streams here, so they are refused where the file
  // has a different one for them.
  return !object.getDict().getKey("/Filter").isOrHasName("/Crypt") &&
         (files_ == streams_ || !object.isStreamOfType("/EmbeddedFile"));
}

void Encryption::addObject(FileText& file, FileReference place, QPDFObjectHandle object,
                           const ReferenceNumber& numberOf) const {
  if (!object.isStream()) return file.addObject(place, withEncryptedStrings(object, place), numberOf);
  // Only the data stays readable: strings in the dictionary of the metadata are encrypted like
  // others.
  const bool staysReadable = !encryptsMetadata_ && object.isStreamOfType("/Metadata");
  file.addStream(place, withEncryptedStrings(object.getDict(), place),
                 encrypted(availableData(object), staysReadable ? QPDF::e_none : streams_, place), numberOf);
}

std::string Encryption::encrypted(std::string data, Method method, FileReference place) const {
  if (method == QPDF::e_none) return data;
  const bool isAES = method != QPDF::e_rc4;
  // Below version 5 the number and generation go into the key, so the place must be the one that
  // the object is written at.
  std::string key = QPDF::compute_data_key(key_, place.number, place.generation, isAES, version_, revision_);
  return isAES ? withAES(std::move(data), std::move(key)) : withRC4(std::move(data), std::move(key));
}

// A copy; other objects that it refers to stay references.
QPDFObjectHandle Encryption::withEncryptedStrings(QPDFObjectHandle value, FileReference place) const {
  // What is referred to gets encrypted under its own number when it is added itself. Following
  // references here would use the wrong key, and would not end where they go in a circle.
  const auto inner = [&](const QPDFObjectHandle& entry) {
    return entry.isIndirect() ? entry : withEncryptedStrings(entry, place);
  };
  if (value.isString()) return QPDFObjectHandle::newString(encrypted(value.getStringValue(), strings_, place));
  if (value.isArray()) {
    std::vector<QPDFObjectHandle> elements = value.getArrayAsVector();
    for (QPDFObjectHandle& element : elements) element = inner(element);
    return QPDFObjectHandle::newArray(elements);
  }
  if (!value.isDictionary()) return value;
  const bool isSignature = value.isDictionaryOfType("/Sig") && value.hasKey("/ByteRange");
  DictionaryEntries entries = value.getDictAsMap();
  for (auto& [key, entry] : entries)
    if (!isSignature || key != "/Contents") entry = inner(entry);  // the signature itself is never encrypted
  return QPDFObjectHandle::newDictionary(entries);
}

}  // namespace viewer
