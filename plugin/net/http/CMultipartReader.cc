#include "plugin/net/http/CMultipartReader.h"

#include <algorithm>
#include <optional>

#include "plugin/core/HostExceptions.h"
#include "plugin/core/HostStream.h"
#include "plugin/core/url/URLParts.h"

namespace {

constexpr int32_t kErrorMalformed = -1;
constexpr size_t kLongestHeader = 64 << 10, kLongestPadding = 1000;

std::string_view stripped(std::string_view text) {
  constexpr std::string_view kWhite = " \t\r\n";
  text.remove_prefix(std::min(text.find_first_not_of(kWhite), text.size()));
  return text.substr(0, text.find_last_not_of(kWhite) + 1);
}

// Takes "name=value" up to the next ";" outside quotes, and drops the quotes.
std::string takeParameter(std::string_view& rest) {
  std::string parameter;
  size_t at = 0;
  for (bool isQuoted = false; at < rest.size() && (isQuoted || rest[at] != ';'); ++at) {
    if (rest[at] == '"')
      isQuoted = !isQuoted;
    else
      parameter += rest[isQuoted && rest[at] == '\\' && at + 1 < rest.size() ? ++at : at];
  }
  rest.remove_prefix(std::min(at + 1, rest.size()));
  return parameter;
}

// What follows the separator, when the name stands before it.
std::optional<std::string> valueIn(std::string_view entry, std::string_view name, char separator) {
  const size_t at = entry.find(separator);
  if (at == entry.npos || !miSameUrlText(stripped(entry.substr(0, at)), name, true)) return std::nullopt;
  return std::string(stripped(entry.substr(at + 1)));
}

std::string parameterOf(std::string_view contentType, std::string_view name) {
  while (!contentType.empty())
    if (auto value = valueIn(takeParameter(contentType), name, '=')) return *value;
  return "";
}

std::string contentIdIn(std::string_view header) {
  while (!header.empty()) {
    size_t end = header.find('\n');  // a line that begins with white space belongs to the one before
    while (end < header.size() - 1 && (header[end + 1] == ' ' || header[end + 1] == '\t'))
      end = header.find('\n', end + 1);
    if (auto id = valueIn(header.substr(0, end), "Content-Id", ':')) return *id;
    header.remove_prefix(std::min(end, header.size() - 1) + 1);
  }
  return "";
}

}  // namespace

bool CMultipartReader::isMultipart(std::string_view contentType) {
  return miSameUrlText(stripped(takeParameter(contentType)), "multipart/related", true);
}

CMultipartReader::CMultipartReader(std::string_view contentType) : start_(parameterOf(contentType, "start")) {
  const std::string boundary = parameterOf(contentType, "boundary");
  if (boundary.empty()) raiseHostError(kErrorMalformed);
  delimiter_ = "\n--" + boundary;
  file_ = std::make_shared<CScratchFile>();
}

void CMultipartReader::process(std::string_view bytes) {
  if (isComplete()) return;
  pending_ += bytes;
  std::string_view rest = pending_;
  while (!isComplete() && (state_ == State::kHeader ? readHeader(rest) : readToDelimiter(rest))) {
  }
  pending_.erase(0, pending_.size() - rest.size());
}

bool CMultipartReader::readHeader(std::string_view& rest) {
  size_t end = 0;  // of the last line
  while (end != rest.npos && !rest.substr(end).starts_with("\n\n") && !rest.substr(end).starts_with("\n\r\n"))
    end = rest.find('\n', end + 1);
  if (std::min(end, rest.size()) > kLongestHeader) raiseHostError(kErrorMalformed);
  if (end == rest.npos) return false;
  name_ = CEStr(contentIdIn(rest.substr(0, end))).utf8();  // as it will be asked for, whatever its bytes
  rest.remove_prefix(rest.find('\n', end + 1));
  range_.begin = range_.end + 1;
  state_ = State::kBody;
  return true;
}

void CMultipartReader::keep(std::string_view& rest, size_t count) {
  if (state_ == State::kBody) {
    file_->setPos(range_.end);
    file_->write(rest.substr(0, count));
    range_.end += int64_t(count);
  }
  rest.remove_prefix(count);
}

// Answers false when more bytes are needed.
bool CMultipartReader::readToDelimiter(std::string_view& rest) {
  const size_t found = rest.find(delimiter_);
  if (found == rest.npos) {
    keep(rest, rest.size() - std::min(rest.size(), delimiter_.size()));
    return false;
  }
  const size_t carriageReturn = found > 0 && rest[found - 1] == '\r';  // belongs to the delimiter
  keep(rest, found - carriageReturn);

  const size_t end = carriageReturn + delimiter_.size();
  const std::string_view behind = rest.substr(end, kLongestPadding);
  const size_t lineEnd = behind.find_first_not_of(" \t\r");
  if (behind == "-" || (lineEnd == behind.npos && behind.size() < kLongestPadding)) return false;
  const bool isLast = behind.starts_with("--");
  if (!isLast && (lineEnd == behind.npos || behind[lineEnd] != '\n')) {  // the line only begins like it
    keep(rest, end);
    return true;
  }

  if (state_ == State::kBody) {
    parts_[name_] = range_;
    names_.emplace_back(name_);
  }
  rest.remove_prefix(isLast ? rest.size() : end + lineEnd);
  state_ = isLast ? State::kEnd : State::kHeader;
  return true;
}

CEStr CMultipartReader::getStart() const {
  if (start_.empty()) return names_.empty() ? "" : names_.front();
  return hasPart(start_) ? start_ : "<" + start_ + ">";
}

HSStream CMultipartReader::getPart(const CEStr& name) {
  const auto part = parts_.find(name.utf8());
  if (part == parts_.end()) return nullptr;
  return NewReadStream([file = file_, left = part->second](char* buffer, int32_t size) mutable {
    if (left.begin >= left.end) return 0;
    int32_t count = -1;
    guarded([&] {
      file->setPos(left.begin);
      count = file->read(buffer, int32_t(std::min<int64_t>(size, left.end - left.begin)));
      left.begin += count;
    });
    return count;
  });
}
