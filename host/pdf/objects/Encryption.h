// Encrypts objects that are added to a protected file, with the key and the methods that the file has.
#pragma once

#include <qpdf/QPDF.hh>
#include <string>

#include "host/pdf/objects/FileSyntax.h"

namespace viewer {

class Encryption {
 public:
  explicit Encryption(QPDF& pdf);

  // Answers false for what only a whole new file can take: unknown methods, and streams that name a method of their
  // own.
  bool canEncrypt(QPDFObjectHandle object) const;
  // Adds the object to the file, with its strings and its data encrypted.
  void addObject(FileText& file, FileReference place, QPDFObjectHandle object, const ReferenceNumber& numberOf) const;

 private:
  using Method = QPDF::encryption_method_e;
  std::string encrypted(std::string data, Method method, FileReference place) const;
  QPDFObjectHandle withEncryptedStrings(QPDFObjectHandle value, FileReference place) const;

  std::string key_;
  int revision_ = 0, version_ = 0;
  Method streams_ = QPDF::e_none, strings_ = QPDF::e_none, files_ = QPDF::e_none;
  bool encryptsMetadata_ = true;
};

}  // namespace viewer
