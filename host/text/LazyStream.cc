/*
 * Gives qpdf a stream whose bytes are worked out at the first reading. make() ties the stream to a
 * provider that holds the procedure; provideStreamData() runs it, encodes the result and keeps it
 * until changed() drops it.
 */
#include "host/text/LazyStream.h"

#include <qpdf/Pipeline.hh>

#include "host/pdf/objects/StreamData.h"

namespace viewer {

std::shared_ptr<LazyStream> LazyStream::make(QPDF& pdf, QPDFObjectHandle dictionary, std::function<std::string()> data,
                                             bool tellsPlainLength) {
  const std::shared_ptr<LazyStream> lazy(new LazyStream(std::move(data)));
  lazy->tellsPlainLength_ = tellsPlainLength;
  lazy->stream_ = QPDFObjectHandle::newStream(&pdf);
  lazy->stream_.replaceDict(dictionary);
  lazy->stream_.replaceStreamData(lazy, dictionary.getKey("/Filter"), QPDFObjectHandle::newNull());
  return lazy;
}

void LazyStream::changed(ObjectStore& store) {
  stored_.clear();
  stream_.getDict().removeKey("/Length");  // it will be another
  store.changed(stream_);
}

void LazyStream::provideStreamData(QPDFObjGen const&, Pipeline* pipeline) {
  // Empty means not worked out yet, so data that encode to nothing are worked out at each reading.
  if (stored_.empty()) {
    const std::string plain = data_();
    QPDFObjectHandle dictionary = stream_.getDict();
    if (tellsPlainLength_) dictionary.replaceKey("/Length1", QPDFObjectHandle::newInteger(int64_t(plain.size())));
    stored_ = encodedData(plain, dictionary);
  }
  pipeline->writeString(stored_);
  pipeline->finish();
}

}  // namespace viewer
