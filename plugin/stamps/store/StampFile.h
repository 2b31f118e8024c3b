// A stamp file, open for reading or changing.
//
// It is a PDF document. Its title is the category; its name tree "Pages" leads from keys of the form
// "name=display name" to the pages that are the pictures. What fails raises. Changes that were not saved end with the
// object.
#pragma once

#include <optional>
#include <string>
#include <vector>

#include "plugin/core/CPDDoc.h"
#include "plugin/core/text/CEStr.h"

// What a file says about one of its stamps.
struct StampEntry {
  CHSPathName file;
  std::string key;       // as the file has it: a PDF text
  int32_t page = -1;     // when the key leads to no page
  HSFixedRect box = {};  // of that page, as it is shown; empty when there is nothing to show
  bool isCompressed = false;

  static std::string keyOf(const CEStr& name, const CHSText& displayName);
  CEStr name() const;
  CHSText displayName() const;  // the name, when the key has no other
};

class StampFile {
 public:
  explicit StampFile(CHSPathName path);  // never asks for a password
  // A new one with a blank first page; it is on disk only after a save.
  StampFile(CHSPathName path, const CHSText& category);
  ~StampFile();
  StampFile(const StampFile&) = delete;
  StampFile& operator=(const StampFile&) = delete;

  const CHSPathName& path() const { return path_; }
  PDDoc document() const { return document_; }

  // --- Reading ---
  bool hasStampTree() const;  // else it is some other document
  CHSText category() const;
  std::vector<StampEntry> entries() const;
  int32_t pageOf(const std::string& key) const;  // -1: none

  // --- Changing ---
  void setCategory(const CHSText& category) { document_.setInfo("Title", category); }
  void putKey(const std::string& key, int32_t page);
  void removeKey(const std::string& key);  // with its page, unless that is the only one, or another key's too
  // Makes all pictures smaller, and marks their pages as compressed. False, with nothing marked, when the host could
  // not.
  bool downsample();

  // Writes all anew. A file without a key is closed and removed instead.
  void save();
  void restore();  // after a save: as it was before, as far as the disk allows. Never raises.

 private:
  PDNameTree tree(bool create = false) const { return PDModel::nameTree(document_, "Pages", create); }
  StampEntry entryOf(std::string key, MoxObj page) const;
  void close();

  CHSPathName path_;
  CPDDoc document_;
  std::optional<std::string> bytesBefore_;  // none for a new file
};

// Both add a page at the end and answer its number.
int32_t appendPageOfForm(PDDoc destination, MoxObj form);
// This one keeps the fields of a dynamic stamp, which go on being calculated.
int32_t appendCopyOfPage(PDDoc destination, PDDoc source, int32_t page);
