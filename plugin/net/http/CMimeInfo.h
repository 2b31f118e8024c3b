// Extensions, MIME types and the classic four-character codes of files, each found by any of the others.
//
// It is for others who build on the plug-in. Nothing in Marqel looks anything up here.
#pragma once

#include <memory>
#include <vector>

#include "plugin/core/text/CEStr.h"

constexpr uint32_t FourCharCode(std::string_view code) {
  uint32_t number = 0;
  for (const unsigned char character : code) number = number << 8 | character;
  return number;
}
inline constexpr uint32_t kAnyFileCode = 0x3F3F3F3F;  // four question marks

class CMimeInfo {
 public:
  CMimeInfo(CEStr extension, uint32_t type, uint32_t creator, CEStr mimeType)
      : extension_(std::move(extension)), mimeType_(std::move(mimeType)), type_(type), creator_(creator) {}

  const CEStr& getExtension() const { return extension_; }
  const CEStr& getMimeType() const { return mimeType_; }
  uint32_t getType() const { return type_; }
  uint32_t getCreator() const { return creator_; }

 private:
  CEStr extension_, mimeType_;
  uint32_t type_, creator_;
};

// If several rows fit equally well, the last one counts. Null when none does.
class CMimeInfoMgr {
 public:
  CMimeInfoMgr();

  void addEntry(const CEStr& extension, uint32_t type, uint32_t creator, const CEStr& mimeType) {
    rows_.emplace_back(extension, type, creator, mimeType);
  }

  // A row in the same case is preferred to one that differs in capitals. The extension is all that follows the first
  // ".".
  const CMimeInfo* fromExtension(const CEStr& name) const;
  const CMimeInfo* fromMimeType(const CEStr& mimeType) const;
  // A row with both codes, else one with the type, else one with the creator.
  const CMimeInfo* fromTypeAndCreator(uint32_t type, uint32_t creator, bool* typeFound = nullptr,
                                      bool* creatorFound = nullptr) const;

 private:
  std::vector<CMimeInfo> rows_;
};

// Null until somebody who needs it calls CMimeInfoMgrInit.
inline std::unique_ptr<CMimeInfoMgr> gCMimeInfoMgr;
inline void CMimeInfoMgrInit() { gCMimeInfoMgr = std::make_unique<CMimeInfoMgr>(); }
inline void CMimeInfoMgrTerm() { gCMimeInfoMgr.reset(); }
