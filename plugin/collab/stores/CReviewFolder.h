// The comments of a review in a folder of any file system: one FDF file for each reviewer, and "folderinfo.txt" with
// the address of the document. Nothing is lost to a folder that is away, or to a file that is broken or half written:
// what could not be read stays as it is, and is tried again next time. The own file is kept as "Ann.fdf.damaged" before
// a new one takes its place. On a server "Ann.fdf.before" has what is in it until a new one has arrived in whole: half
// a file, which a line that breaks may leave, is not read without that.
//
// Nor is anything lost to a second viewer of the same person: what their file has got since it was last read or
// written, the document gets before the file is written. So it is with two people whose names are equal: the review
// takes them for one. The file lists what its writers have deleted. What is merely missing there stays in the document:
// another viewer may have written at the same moment, or somebody has put back an older copy.
#pragma once

#include <map>
#include <memory>
#include <optional>
#include <string>
#include <vector>

#include "plugin/collab/stores/CReplyLinks.h"
#include "plugin/core/files/CHSPathName.h"
#include "plugin/core/text/CEStr.h"

class CAggregatePM;
class FollowedDocument;

class CReviewFolder {
 public:
  enum class Outcome { done, noFolder, notWritten };

  // "Zoë" is "Zo_00EB": only letters and digits of ASCII stand for themselves.
  static std::string encodeName(const CEStr& reviewer);
  static CEStr decodeName(std::string_view key);

  CReviewFolder(PDDoc document, CEStr user, CHSPathName folder);

  PDDoc getPDDoc() const { return document_; }
  CHSPathName ownFile(std::string_view copy = {}) const;

  // These raise when the document closes meanwhile.
  Outcome load(bool skipOwn);
  Outcome receive();  // what has changed in the files
  Outcome send();

 private:
  struct File {
    std::string key;  // its name without ".fdf"
    CEStr reviewer;
    CHSPathName path;
    HSItemProperties properties;
  };

  CHSPathName fileOf(const std::string& key, std::string_view copy) const;
  std::optional<std::vector<File>> listFiles() const;  // nothing when the folder cannot be read
  bool isOwn(const File& file) const { return file.reviewer == user_; }
  void read(const File& file, bool replaces, CAggregatePM& progress);
  bool readOwnFile();
  bool keepDamagedFile();
  bool keepFileOnServer();
  bool writeOwnFile();
  void noteOwnFile();
  void writeFolderInfo() const;
  void share(const CHSPathName& file) const;

  const PDDoc document_;
  const CEStr user_;
  const CHSPathName folder_;
  const std::shared_ptr<FollowedDocument> comments_;
  CReplyLinks replyLinks_;
  std::map<std::string, HSItemProperties> known_;  // the others' files, as they were read

  // The own file as it was last read or written. When it looks otherwise, it has come from elsewhere.
  std::optional<HSItemProperties> ownFile_;
  std::string damaged_;    // its contents, when they could not be understood
  bool skipsOwn_ = false;  // the first load has not put them into the document: they come from an offline copy
};
