// Streams whose data are worked out when somebody reads them: font programs are cut when the document is saved
// or drawn, not with every letter that comes in.
#pragma once

#include <functional>
#include <memory>
#include <qpdf/QPDFObjectHandle.hh>
#include <string>

#include "host/pdf/objects/ObjectStore.h"

namespace viewer {

class LazyStream : public QPDFObjectHandle::StreamDataProvider {
 public:
  // The procedure gives the plain data. Copies of the stream in other documents call it too: it holds what it needs.
  // The dictionary tells the filter; with a plain length it also gets /Length1.
  static std::shared_ptr<LazyStream> make(QPDF& pdf, QPDFObjectHandle dictionary, std::function<std::string()> data,
                                          bool tellsPlainLength = false);

  QPDFObjectHandle object() const { return stream_; }
  // Call this when the procedure would give something else now.
  void changed(ObjectStore& store);

  void provideStreamData(QPDFObjGen const&, Pipeline* pipeline) override;

 private:
  explicit LazyStream(std::function<std::string()> data) : data_(std::move(data)) {}

  std::function<std::string()> data_;
  std::string stored_;
  QPDFObjectHandle stream_;
  bool tellsPlainLength_ = false;
};

}  // namespace viewer
