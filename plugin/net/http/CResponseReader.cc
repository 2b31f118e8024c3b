#include "plugin/net/http/CResponseReader.h"

#include "plugin/core/HostStream.h"

void CXMLResponseReader::processContent(std::string_view bytes) {
  hasContent_ = hasContent_ || !bytes.empty();
  if (hasContent_ && !hasError()) parser_.parse(bytes, bytes.empty());
}

void CRawResponseReader::processContent(std::string_view bytes) {
  if (!bytes.empty()) pieces_.emplace_back(bytes);
}

CAgg CRawResponseReader::getContent() {
  const auto read = [pieces = std::make_shared<decltype(pieces_)>(std::move(pieces_)), position = size_t(0)](
                        char* buffer, int32_t size) mutable {
    size_t count = 0;
    while (!pieces->empty() && count < size_t(size)) {
      const size_t copied = pieces->front().copy(buffer + count, size_t(size) - count, position);
      count += copied;
      position += copied;
      if (position < pieces->front().size()) break;
      pieces->pop_front();
      position = 0;
    }
    return int32_t(count);
  };
  return {NewReadStream(read), true};
}
