#include "plugin/core/files/CHSPathName.h"

#include "host/api/Core.h"
#include "host/api/HavrSupport.h"
#include "host/api/HavrView.h"
#include "host/api/HavrViewUserInterface.h"
#include "plugin/core/HostExceptions.h"
#include "plugin/core/HostMemory.h"
#include "plugin/core/files/CHSFile.h"
#include "plugin/core/url/URLEncoding.h"
#include "plugin/core/url/URLParts.h"

namespace {

HSFileSystem orLocal(HSFileSystem fileSystem) { return fileSystem ? fileSystem : HavrSupport::defaultFileSystem(); }

HSPath createPath(HSFileSystem fileSystem, const char* kind, const void* source, const void* extra = nullptr) {
  return HavrSupport::createPath(orLocal(fileSystem), Core::atomFromText(kind), source, extra);
}

// File systems of plug-ins take a child's name as it comes, so it is tested here.
bool isOneComponent(std::string_view name) {
  return !name.empty() && name != "." && name != ".." && name.find_first_of(std::string_view("/\0", 2)) == name.npos;
}

std::string beginningOf(const CHSPathName& path) {
  constexpr int32_t kBeginning = 1024;
  std::string bytes;
  guarded([&] { bytes = CHSFile(path, kFileRead).readBytes(kBeginning); });
  return bytes;
}

// A marker alone is no document.
bool holdsMarker(std::string_view bytes, std::string_view marker) {
  const std::size_t at = bytes.find(marker);
  return at != bytes.npos && at + marker.size() < bytes.size();
}

}  // namespace

// --- Making one --------------------------------------------------------------------------------

CHSPathName::CHSPathName(HSPath path, HSFileSystem fileSystem)
    : fileSystem_(fileSystem), path_(path ? HavrSupport::copyPath(orLocal(fileSystem), path) : nullptr) {}

CHSPathName::CHSPathName(HSFile file) {
  if (!file) return;
  fileSystem_ = HavrSupport::fileFileSystem(file);
  path_ = HavrSupport::filePath(file);
}

CHSPathName CHSPathName::adopt(HSPath path, HSFileSystem fileSystem) {
  CHSPathName result;
  result.fileSystem_ = fileSystem;
  result.path_ = path;
  return result;
}

CHSPathName CHSPathName::fromPlatformPath(std::string_view path, HSFileSystem fileSystem) {
  return adopt(path.empty() ? nullptr : createPath(fileSystem, "Cstring", std::string(path).c_str()), fileSystem);
}

CHSPathName CHSPathName::fromDIPath(std::string_view path, HSFileSystem fileSystem) {
  return adopt(path.empty() ? nullptr : createPath(fileSystem, "DIPath", std::string(path).c_str()), fileSystem);
}

CHSPathName::~CHSPathName() {
  if (path_) HavrSupport::releasePath(getFileSystem(), path_);
}

int32_t CHSPathName::initSpecialFolder(int32_t category, int32_t folder, bool create) {
  *this = CHSPathName();
  return HavrView::specialFolder(category, folder, create, &fileSystem_, &path_);
}

bool CHSPathName::makeTemp() {
  const HSFileSystem fileSystem = getFileSystem();
  *this = CHSPathName();
  return guarded([&] { *this = adopt(HavrSupport::temporaryPath(fileSystem, nullptr), fileSystem); }) && path_;
}

// --- The host's view of it -----------------------------------------------------------------------

HSFileSystem CHSPathName::getFileSystem() const { return orLocal(fileSystem_); }

// --- Reading -------------------------------------------------------------------------------------

CHSText CHSPathName::getNewHSText(pathType type) const {
  if (!path_) return nullptr;
  CHSText text;
  int32_t error = 0;
  switch (type) {
    case kDisplay:
      error = HavrSupport::displayPathText(getFileSystem(), path_, text.get());
      break;
    case kDIPath:
      error = HavrSupport::devicePathHostText(getFileSystem(), path_, nullptr, text.get());
      break;
    case kFileName:
      error = HavrSupport::fileNameText(getFileSystem(), path_, text.get());
      break;
    case kURL:
      text = urlPath();
      break;
    case kBaseName:
      text = getBaseName();
      break;
    case kExtension:
      text = getExtension();
      break;
  }
  return error != 0 || text.isEmpty() ? CHSText(nullptr) : text;
}

std::string CHSPathName::diPath() const {
  return path_ ? takeHostString(HavrSupport::devicePathText(getFileSystem(), path_, nullptr)) : std::string();
}

std::string CHSPathName::platformPath() const {
  HSPlatformPath platform = nullptr;
  if (!path_ || HavrSupport::acquirePlatformPath(getFileSystem(), path_, Core::atomFromText("Cstring"), &platform) != 0)
    return {};
  std::string text = HavrSupport::platformPathText(platform);
  HavrSupport::releasePlatformPath(platform);
  return text;
}

std::string CHSPathName::urlPath() const {
  return path_ ? takeHostString(HavrSupport::pathURL(getFileSystem(), path_)) : std::string();
}

std::string CHSPathName::getFilename() const { return getNewHSText(kFileName).utf8(); }

std::string CHSPathName::getReadableName() const {
  if (!platformPath().empty()) return getFilename();
  const std::string name = PercentDecodeURL(getFilename());
  return name.substr(name.rfind('/') + 1);  // it may be proposed for a file
}

bool CHSPathName::getBaseNameAndExtension(std::string& baseName, std::string& extension) const {
  baseName.clear();
  extension.clear();
  if (!path_) return false;
  char *base = nullptr, *ending = nullptr;
  const int32_t error = HavrView::splitFileName(getFileSystem(), path_, 0, nullptr, &base, &ending);
  const HostBlock<char> ownedBase(base), ownedEnding(ending);
  if (error != 0) return false;
  if (base) baseName = base;
  if (ending) extension = ending;
  return true;
}

std::string CHSPathName::getBaseName() const {
  std::string baseName, extension;
  getBaseNameAndExtension(baseName, extension);
  return baseName;
}

std::string CHSPathName::getExtension() const {
  std::string baseName, extension;
  getBaseNameAndExtension(baseName, extension);
  return extension;
}

CHSPathName CHSPathName::getParent() const {
  return path_ ? adopt(HavrSupport::parentPath(getFileSystem(), path_), fileSystem_) : CHSPathName();
}

bool operator==(const CHSPathName& a, const CHSPathName& b) {
  if (!a.path_ || !b.path_) return a.path_ == b.path_;
  const HSFileSystem fileSystem = a.getFileSystem();
  return fileSystem == b.getFileSystem() && HavrSupport::isSamePath(fileSystem, a.path_, b.path_);
}

bool CHSPathName::getProps(HSItemProperties& properties) const {
  return path_ && HavrSupport::itemProperties(getFileSystem(), path_, &properties) == 0;
}

bool CHSPathName::isItem(HSItemKind kind) const {
  HSItemProperties properties;
  return getProps(properties) && properties.exists && properties.kind == kind;
}

bool CHSPathName::isExistingFile() const { return isItem(kItemFile); }
bool CHSPathName::isExistingFolder() const { return isItem(kItemFolder); }

std::vector<std::pair<CHSPathName, HSItemProperties>> CHSPathName::listFiles() const {
  std::vector<std::pair<CHSPathName, HSItemProperties>> files;
  HSItemProperties properties;
  HSPath item = nullptr;
  const std::unique_ptr<HSFolderIteratorRec, decltype([](HSFolderIterator walk) { HavrSupport::closeFolder(walk); })>
      walk(HavrSupport::openFolder(getFileSystem(), path_, &properties, &item));
  for (bool hasItem = item; hasItem; hasItem = HavrSupport::nextFolderItem(walk.get(), &properties, &item)) {
    CHSPathName path = adopt(item, getFileSystem());
    if (properties.exists && properties.kind == kItemFile) files.emplace_back(std::move(path), properties);
  }
  return files;
}

bool CHSPathName::isLocalPath() const {
  if (!path_) return false;
  HSAtom name = kNoAtom;
  return guarded([&] { name = HavrSupport::fileSystemName(getFileSystem()); }) &&
         name != Core::atomFromText("QRMFileSys") && name != Core::atomFromText("OLE");
}

bool CHSPathName::isPDF(bool checkContent, Document kind) const {
  const bool pdf = kind != Document::fdf, fdf = kind != Document::pdf;
  const std::string extension = getExtension();
  if (!(pdf && miSameUrlText(extension, "pdf", true)) && !(fdf && miSameUrlText(extension, "fdf", true))) return false;
  if (!checkContent) return true;
  const std::string beginning = beginningOf(*this);
  return (pdf && holdsMarker(beginning, "%PDF-")) || (fdf && holdsMarker(beginning, "%FDF-"));
}

// --- Changing the path -----------------------------------------------------------------------------

void CHSPathName::appendChild(const std::string& name) {
  const bool possible = path_ && isOneComponent(name);
  *this = adopt(possible ? createPath(fileSystem_, "FolderPathName", path_, name.c_str()) : nullptr, fileSystem_);
}

void CHSPathName::appendFolder(const CHSText& name) { appendChild(name.utf8()); }

void CHSPathName::appendFile(std::string_view name, std::string_view extension) {
  if (name.empty()) return;
  std::string child(name);
  if (!extension.empty()) child.append(".").append(extension);
  appendChild(child);
}

void CHSPathName::appendFile(const CHSText& name, std::string_view extension) {
  appendFile(std::string_view(name.utf8()), extension.substr(extension.starts_with('.') ? 1 : 0));
}

void CHSPathName::replaceParts(std::string_view baseName, std::string_view extension) {
  if (!path_ || (baseName.empty() && extension.empty())) return;
  if (isExistingFolder()) return appendFile(baseName.empty() ? "*" : baseName, extension);

  std::string newBaseName, newExtension;
  getBaseNameAndExtension(newBaseName, newExtension);
  if (!baseName.empty()) newBaseName = baseName;
  if (!extension.empty()) newExtension = extension;
  CHSPathName sibling = getParent();
  sibling.appendFile(std::string_view(newBaseName), newExtension);
  *this = std::move(sibling);
}

// --- Doing something with the item -----------------------------------------------------------------

bool CHSPathName::createFolder(bool withParents) {
  int32_t error = 0;
  return path_ && guarded([&] { error = HavrSupport::createFolder(getFileSystem(), path_, withParents); }) &&
         error == 0;
}

bool CHSPathName::rmFile() const { return path_ && HavrSupport::removeFile(getFileSystem(), path_) == 0; }

CHSPathName GetTempPathNameForPDForFDF(char letter) {
  HSFileSystem fileSystem = nullptr;
  const HSPath path = HavrSupport::temporaryPathFor(letter == 'f' ? "fdf" : "pdf", &fileSystem);
  return CHSPathName::adopt(path, fileSystem);
}
