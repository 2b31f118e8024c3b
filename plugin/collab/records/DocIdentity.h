// What a document is known again by: the ID of the place where it lies, and the two identifiers in its file.
#pragma once

#include <cstdint>
#include <string>

#include "host/api/HostTypes.h"

// Each part may be empty: such a part matches nothing.
struct DocIdentity {
  std::string docID{};
  std::string permanentID{};  // bytes; the same in all versions of a document
  std::string instanceID{};   // bytes; new with each save

  static DocIdentity of(PDDoc document);
};

enum class FileIdentifier : int32_t { permanent = 0, instance = 1 };
std::string fileIdentifierOf(PDDoc document, FileIdentifier which);  // whole; empty when the file has none
void setFileIdentifiers(PDDoc document, const std::string& permanentID, const std::string& instanceID);

// Gives the document back the identifiers that it has now, whatever is saved meanwhile.
class CKeepFileIdentifiers {
 public:
  explicit CKeepFileIdentifiers(PDDoc document);
  ~CKeepFileIdentifiers();
  CKeepFileIdentifiers(const CKeepFileIdentifiers&) = delete;
  CKeepFileIdentifiers& operator=(const CKeepFileIdentifiers&) = delete;

 private:
  PDDoc document_;
  std::string permanentID_, instanceID_;
};
