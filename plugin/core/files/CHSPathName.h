// The name of a file or folder in one of the host's file systems.
//
// The stamp store, reports, FDF export and the temporary files of reviews keep their paths in it. It
// is a value that can also hold no path at all. Texts are UTF-8.
//
//   CHSPathName file;
//   if (file.initSpecialFolder(CHSPathName::kUser, CHSPathName::kStamps, true) == 0) file.appendFile("Mine", "pdf");
#pragma once

#include <cstdint>
#include <string>
#include <string_view>
#include <utility>
#include <vector>

#include "host/api/FileSystemRecord.h"
#include "host/api/HostTypes.h"
#include "plugin/core/text/CHSText.h"

class CHSPathName {
 public:
  // The forms in which a path reads.
  enum pathType {
    kDisplay = 0,   // for labels
    kDIPath = 1,    // with "/" between names, the same on every platform
    kURL = 3,       // with its escapes
    kFileName = 4,  // the last component
    kBaseName = 5,  // that without its extension
    kExtension = 6,
  };

  // --- Making one ------------------------------------------------------------------------------
  CHSPathName() = default;
  CHSPathName(HSPath path, HSFileSystem fileSystem);  // a copy of the path; null is the local file system
  explicit CHSPathName(HSFile file);                  // the path of an open file
  // There is no path when the text names none. Without a file system, it is a path of the local one.
  static CHSPathName fromPlatformPath(std::string_view path, HSFileSystem fileSystem = nullptr);
  static CHSPathName fromDIPath(std::string_view path, HSFileSystem fileSystem = nullptr);
  static CHSPathName adopt(HSPath path, HSFileSystem fileSystem);  // takes the path over

  CHSPathName(const CHSPathName& other) : CHSPathName(other.path_, other.fileSystem_) {}
  CHSPathName(CHSPathName&& other) noexcept { swap(*this, other); }
  CHSPathName& operator=(CHSPathName other) noexcept {
    swap(*this, other);
    return *this;
  }
  ~CHSPathName();
  friend void swap(CHSPathName& a, CHSPathName& b) noexcept {
    std::swap(a.fileSystem_, b.fileSystem_);
    std::swap(a.path_, b.path_);
  }

  // Folders of the viewer, and files in them. They answer 0, or an error and leave no path.
  enum Category : int32_t { kUser = 0, kApplication = 1 };
  enum Folder : int32_t { kRoot = 0, kCabinets = 2, kStamps = 6 };
  int32_t initSpecialFolder(int32_t category, int32_t folder, bool create);
  bool makeTemp();  // a new name for a temporary file

  // --- The host's view of it -------------------------------------------------------------------
  explicit operator bool() const { return path_ != nullptr; }
  HSPath get() const { return path_; }                                    // stays ours
  HSFileSystem getFileSystem() const;                                     // never null
  HSPath detachPath() noexcept { return std::exchange(path_, nullptr); }  // the caller releases it

  // --- Reading ---------------------------------------------------------------------------------
  CHSText getNewHSText(pathType type) const;  // no text when the path has no such form
  std::string diPath() const;                 // like the texts below, empty without a path
  std::string platformPath() const;           // for system calls; only of local files
  std::string urlPath() const;
  std::string getFilename() const;
  std::string getReadableName() const;  // the same; of a file on a server without the escapes of its address
  std::string getBaseName() const;
  std::string getExtension() const;  // without "."
  bool getBaseNameAndExtension(std::string& baseName, std::string& extension) const;
  CHSPathName getParent() const;

  // Both name the same file, or neither has a path.
  friend bool operator==(const CHSPathName& a, const CHSPathName& b);

  bool getProps(HSItemProperties& properties) const;
  bool isExistingFile() const;
  bool isExistingFolder() const;
  std::vector<std::pair<CHSPathName, HSItemProperties>> listFiles() const;  // raises for a folder that cannot be read
  bool isLocalPath() const;  // also true on WebDAV servers! platformPath() tells whether the system can open it

  enum class Document { pdf, fdf, pdfOrFDF };
  // Judges by the extension; with checkContent the file must also exist and begin like one.
  bool isPDF(bool checkContent, Document kind = Document::pdf) const;

  // --- Changing the path -------------------------------------------------------------------------
  // A child's name is one component: with "/" in it, and for "." and "..", no path is left. Names of
  // attachments, feeds and stamps can thus be used as they come.
  void appendFolder(const CHSText& name);
  // The extension goes behind a "." of its own, so ".pdf" makes two; as a text it may bring its ".".
  void appendFile(std::string_view name, std::string_view extension = {});
  void appendFile(const CHSText& name, std::string_view extension = {});
  void appendFile(const char* name, std::string_view extension = {}) {
    appendFile(std::string_view(name ? name : ""), extension);
  }
  // Another name in the same folder; an empty part stays as it is. Inside an existing folder it names a
  // file there, and "*" stands for a missing base name.
  void replaceParts(std::string_view baseName, std::string_view extension);

  // --- Doing something with the item ---------------------------------------------------------------
  bool createFolder(bool withParents);
  bool rmFile() const;  // false when it is still there, or never was

 private:
  bool isItem(HSItemKind kind) const;
  void appendChild(const std::string& name);

  HSFileSystem fileSystem_ = nullptr;  // null: the local one
  HSPath path_ = nullptr;
};

// A new temporary path with the extension "pdf" for the letter 'p' and "fdf" for 'f'. It lies in a
// folder that only the user can enter.
CHSPathName GetTempPathNameForPDForFDF(char letter);
