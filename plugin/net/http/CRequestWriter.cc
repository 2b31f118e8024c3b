#include "plugin/net/http/CRequestWriter.h"

#include <deque>

#include "host/api/HavrSupport.h"
#include "plugin/core/url/URLEncoding.h"

namespace {

constexpr const char* kMailDomain = "marqel.invalid";

std::string makeUniqueID() {
  HSUniqueId id;
  HavrSupport::newUniqueId(&id);
  char buffer[37];
  HavrSupport::uniqueIdText(&id, buffer);
  std::string text = buffer;
  std::erase(text, '-');
  return text;
}

// A stream that gives the contents of these, one after the other.
HSStream joined(std::deque<CAgg> streams) {
  return NewReadStream([streams = std::move(streams)](char* buffer, int32_t size) mutable {
    for (; !streams.empty(); streams.pop_front())
      if (const HSStream stream = streams.front().toHSStm())
        if (const int32_t count = HavrSupport::readStream(buffer, 1, size, stream)) return count;
    return 0;
  });
}

}  // namespace

CMultipartWriter::CMultipartWriter() : boundary_("----=" + makeUniqueID()) {}

std::string CMultipartWriter::addPart(const std::string& contentType, const std::string& transferEncoding,
                                      CAgg stream) {
  return store(makeUniqueID(), contentType, transferEncoding, std::move(stream));
}

std::string CMultipartWriter::addPart(const CEStr& name, const std::string& contentType,
                                      const std::string& transferEncoding, CAgg stream) {
  const std::string prefix = name.isEmpty() ? "" : PercentEncodeURL(name.utf8()) + "=";
  return store(prefix + makeUniqueID() + "@" + kMailDomain, contentType, transferEncoding, std::move(stream));
}

std::string CMultipartWriter::store(const std::string& contentId, const std::string& contentType,
                                    const std::string& transferEncoding, CAgg stream) {
  if (parts_.empty()) start_ = contentId;
  parts_[contentId] = {"Content-Id: <" + contentId + ">\r\nContent-Transfer-Encoding: " + transferEncoding +
                           "\r\nContent-Type: " + contentType + "\r\n",
                       std::move(stream)};
  return contentId;
}

std::string CMultipartWriter::getContentType() const {
  if (start_.empty()) return "";
  return "multipart/related; type=\"text/xml\"; start=\"<" + start_ + ">\"; boundary=\"" + boundary_ + '"';
}

HostStream CMultipartWriter::getStream() {
  const std::string delimiter = "\r\n--" + boundary_;
  std::deque<CAgg> streams;
  for (const auto& [id, part] : parts_) {
    streams.emplace_back(StreamFromData(delimiter + "\r\n" + part.header + "\r\n"), true);
    streams.push_back(part.stream);
  }
  if (!parts_.empty()) streams.emplace_back(StreamFromData(delimiter + "--\r\n"), true);
  return HostStream(joined(std::move(streams)));
}
