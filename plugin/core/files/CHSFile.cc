/*
 * Wraps a host file so that failing operations raise, and adds the reading of lines and tagged
 * text. Plain reads and writes repeat until the count is met or the file ends, since the host may
 * handle fewer bytes than asked. Lines go through a buffered ByteReader with a position of its
 * own, so the file's position is not to be relied on afterwards. HSFileGetLine and the destructor
 * end errors themselves, and miFfind works on a C stream instead.
 */
#include "plugin/core/files/CHSFile.h"

#include <algorithm>
#include <array>

#include "host/api/HavrSupport.h"
#include "plugin/core/HostExceptions.h"
#include "plugin/core/text/miText.h"

namespace {

constexpr int32_t kFileErrors = 0x400A0000;

// Keeps the low 16 bits of the code: 5 is raised as 0x400A0005 and -1 as 0x400AFFFF.
void raiseFileError(int32_t code) { raiseHostError(kFileErrors | (code & 0xFFFF)); }

bool isLineEnd(int byte) { return byte == '\r' || byte == '\n'; }

std::string_view withoutLineEnds(std::string_view line) {
  while (!line.empty() && isLineEnd(line.back())) line.remove_suffix(1);
  return line;
}

// Hands out the bytes of a file one after the other, from a position on.
class ByteReader {
 public:
  ByteReader(HSFile file, int64_t start) : file_(file), position_(start) {
    if (const int32_t error = HavrSupport::setFilePosition(file, start)) raiseFileError(error);
  }

  int64_t position() const { return position_; }
  int next() {  // -1 at the end
    const int byte = peek();
    if (byte >= 0) ++at_, ++position_;
    return byte;
  }
  int peek() {
    // Refills only when the block is used up, so the file's own position runs up to 4096 bytes
    // ahead of position_; nothing else may move it meanwhile.
    if (at_ == filled_) {
      const int32_t count = HavrSupport::readFile(block_.data(), int32_t(block_.size()), file_);
      if (count < 0) raiseFileError(count);
      filled_ = std::size_t(count);
      at_ = 0;
    }
    // Unsigned, so that a byte FF is 255 and not the -1 of the end.
    return at_ < filled_ ? static_cast<unsigned char>(block_[at_]) : -1;
  }

 private:
  HSFile file_;
  int64_t position_;
  std::array<char, 4096> block_;
  std::size_t at_ = 0, filled_ = 0;
};

// Reads one line. Answers false when the file ended before the line did.
bool readLine(ByteReader& reader, std::string& line) {
  line.clear();
  int byte = reader.next();
  for (; byte >= 0 && !isLineEnd(byte); byte = reader.next()) line += char(byte);
  if (byte < 0) return false;
  if (isLineEnd(reader.peek())) reader.next();  // the second half of CR LF, or an empty line
  return true;
}

}  // namespace

CHSFile::~CHSFile() {
  guarded([this] { close(); });
}

void CHSFile::open(const CHSPathName& path, int16_t mode) {
  close();
  const int32_t error = HavrSupport::openFile(path.getFileSystem(), path.get(), mode, &file_);
  if (!file_) raiseFileError(error != 0 ? error : kErrorGeneric);
}

void CHSFile::close() {
  if (!file_) return;
  // The handle is cleared first, so a close that fails is not tried again by the destructor.
  if (const int32_t error = HavrSupport::closeFile(std::exchange(file_, nullptr))) raiseFileError(error);
}

void CHSFile::setPos(int64_t position) {
  // The end itself is allowed, which appending needs.
  if (position > getEOF()) raiseHostError(kErrorFilePosition);
  if (const int32_t error = HavrSupport::setFilePosition(file_, position)) raiseFileError(error);
}

int64_t CHSFile::getPos() const { return HavrSupport::filePosition(file_); }

void CHSFile::setEOF(int64_t size) {
  if (const int32_t error = HavrSupport::setFileEnd(file_, size)) raiseFileError(error);
}

int64_t CHSFile::getEOF() const { return HavrSupport::fileEnd(file_); }

void CHSFile::flush() {
  if (const int32_t error = HavrSupport::flushFile(file_)) raiseFileError(error);
}

int32_t CHSFile::read(void* buffer, int32_t count) {
  int32_t done = 0;
  while (done < count) {
    const int32_t part = HavrSupport::readFile(static_cast<char*>(buffer) + done, count - done, file_);
    if (part < 0) raiseFileError(part);
    // Zero is the end of the file, so an answer below count means that it ended early.
    if (part == 0) break;
    done += part;
  }
  return done;
}

std::string CHSFile::readBytes(int32_t count) {
  std::string bytes(std::size_t(count), '\0');
  bytes.resize(std::size_t(read(bytes.data(), count)));
  return bytes;
}

void CHSFile::write(std::string_view bytes) {
  while (!bytes.empty()) {
    // The host takes a 32-bit count: 3000000000 bytes go out as two pieces of 1073741824 and one
    // of 852516352, if each is written whole.
    const auto count = int32_t(std::min<std::size_t>(bytes.size(), 1 << 30));
    const int32_t written = HavrSupport::writeFile(bytes.data(), count, file_);
    // Zero counts as a failure too, as the loop would otherwise never end.
    if (written <= 0) raiseHostError(kErrorFileOutput);
    bytes.remove_prefix(std::size_t(written));
  }
}

HSStream CHSFile::streamReadOpen(int32_t bufferSize) const {
  return HavrSupport::openFileReadStream(file_, bufferSize);
}

void CHSFile::copyFile(CHSFile& destination) {
  constexpr int32_t kBlock = 64 * 1024;
  // The destination is emptied before the first read, so it must be another file.
  setPos(0);
  destination.setEOF(0);
  destination.setPos(0);
  for (std::string block = readBytes(kBlock); !block.empty(); block = readBytes(kBlock)) destination.write(block);
}

// --- Files of lines ------------------------------------------------------------------------------

int64_t CHSFile::readString(std::string& line, int64_t start) {
  line.clear();
  if (start >= getEOF()) return -1;
  ByteReader reader(file_, start);
  // A last line without a line end gives -1 as well, but line then holds its text.
  return readLine(reader, line) ? reader.position() : -1;
}

std::vector<std::string> CHSFile::readStringVector(const CHSPathName& path) {
  const CHSFile file(path, kFileRead);
  ByteReader reader(file.get(), 0);
  std::vector<std::string> lines;
  for (bool more = true; more;) {
    std::string line;
    more = readLine(reader, line);
    // What follows the last line end is added too: a file of "a" and LF gives "a" and an empty
    // line, and an empty file gives one empty line.
    lines.push_back(std::move(line));
  }
  return lines;
}

void CHSFile::writeStringVector(const CHSPathName& path, const std::vector<std::string>& lines, bool append) {
  if (!path.isLocalPath()) raiseHostError(kErrorBadParameter);
  std::string text;
  for (const std::string& line : lines) text.append(withoutLineEnds(line)).append("\n");
  if (!append) return replaceContents(path, text);
  CHSFile file(path, kFileWrite | kFileCreate);
  file.setPos(file.getEOF());
  file.write(text);
  // Closed here because the destructor would drop a failure.
  file.close();
}

void CHSFile::replaceContents(const CHSPathName& path, std::string_view contents) {
  if (!path) raiseHostError(kErrorBadParameter);
  HavrSupport::replaceContents(path.getFileSystem(), path.get(), contents.data(), int64_t(contents.size()));
}

int64_t HSFileGetLine(HSFile file, std::string& line, int64_t start) {
  line.clear();
  int64_t end = -1;
  // Empty lines are skipped, and a last line without a line end counts. A failed read leaves -1,
  // though line may hold the bytes before it.
  guarded([&] {
    ByteReader reader(file, start);
    while (isLineEnd(reader.peek())) reader.next();
    for (int byte = reader.next(); byte >= 0 && !isLineEnd(byte); byte = reader.next()) line += char(byte);
    if (!line.empty()) end = reader.position();
  });
  return end;
}

// --- Tagged text -----------------------------------------------------------------------------------

std::optional<std::string> miFfind(std::FILE* stream, std::string_view startTag, std::string_view endTag,
                                   std::size_t size) {
  // How much of the tag is matched once the byte has come, too.
  const auto advance = [](std::string_view tag, std::size_t matched, int byte) {
    if (matched < tag.size() && byte == static_cast<unsigned char>(tag[matched])) return matched + 1;
    // White space between the characters of a tag keeps the match, so "[ b ]" is found for "[b]".
    return miIsspace(char(byte)) ? matched : 0;
  };
  for (std::size_t matched = 0; matched < startTag.size();) {
    const int byte = std::fgetc(stream);
    if (byte == EOF) return std::nullopt;
    matched = advance(startTag, matched, byte);
  }
  std::string found;
  std::size_t endBegins = std::string::npos;
  // One place of size stays free: 10 gives at most 9 bytes, those of the end tag included.
  for (std::size_t matched = 0; matched < endTag.size() && found.size() + 1 < size;) {
    const int byte = std::fgetc(stream);
    if (byte == EOF) return std::nullopt;
    const std::size_t now = advance(endTag, matched, byte);
    if (now == 0) endBegins = std::string::npos;
    // Remembers where the end tag began, since white space can make it longer in the stream. For
    // "ab[/ b]" and the tag "[/b]" this is 2, and "ab" is returned.
    if (now == 1 && matched == 0) endBegins = found.size();
    matched = now;
    found += char(byte);
  }
  return found.substr(0, endBegins);
}
