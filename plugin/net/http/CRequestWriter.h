// The body of a request: one stream, or several as multipart/related, which is how SOAP carries attachments.
#pragma once

#include <map>
#include <string>

#include "plugin/core/HostStream.h"
#include "plugin/core/values/CAgg.h"

class CRequestWriter {
 public:
  virtual ~CRequestWriter() = default;
  virtual std::string getContentType() const = 0;  // empty for none
  virtual HostStream getStream() = 0;              // once; null for no body
};

class CSinglePartWriter : public CRequestWriter {
 public:
  void setContent(std::string contentType, HostStream stream) {
    contentType_ = std::move(contentType);
    stream_ = std::move(stream);
  }
  std::string getContentType() const override { return contentType_; }
  HostStream getStream() override { return std::move(stream_); }

 private:
  std::string contentType_;
  HostStream stream_{nullptr};
};

class CMultipartWriter : public CRequestWriter {
 public:
  CMultipartWriter();

  // Both answer the part's Content-Id, without its "<" and ">". The first part is the root until another is named.
  std::string addPart(const std::string& contentType, const std::string& transferEncoding, CAgg stream);
  std::string addPart(const CEStr& name, const std::string& contentType, const std::string& transferEncoding,
                      CAgg stream);
  void setDefaultPart(const std::string& contentId) { start_ = contentId; }

  std::string getContentType() const override;
  HostStream getStream() override;

 private:
  struct Part {
    std::string header;
    CAgg stream;
  };
  std::string store(const std::string& contentId, const std::string& contentType, const std::string& transferEncoding,
                    CAgg stream);

  const std::string boundary_;
  std::map<CEStr, Part, CEStrLessNumbersFirst> parts_;
  std::string start_;
};
