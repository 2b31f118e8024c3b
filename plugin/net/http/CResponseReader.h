// What becomes of the body of a reply: a tree of XML, or its bytes.
#pragma once

#include <deque>
#include <string>
#include <string_view>

#include "plugin/xml/CXML2CAgg.h"

class CResponseReader {
 public:
  enum Type { kXML = 0, kRaw = 1 };
  virtual ~CResponseReader() = default;

  virtual Type getType() const = 0;
  virtual void processContent(std::string_view bytes) = 0;  // the last call has none
  // The tree, or a stream of the bytes, once all has come. It is handed out once.
  virtual CAgg getContent() = 0;

  virtual bool hasError() const { return false; }
  virtual int32_t getErrorCode() const { return 0; }
  virtual CEStr getErrorString() const { return ""; }
};

// No bytes at all are no error: their tree is void.
class CXMLResponseReader : public CResponseReader {
 public:
  Type getType() const override { return kXML; }
  void processContent(std::string_view bytes) override;
  CAgg getContent() override { return std::move(parser_.root); }

  bool hasError() const override { return !getErrorString().isEmpty(); }
  int32_t getErrorCode() const override { return parser_.getErrorCode(); }
  CEStr getErrorString() const override { return parser_.getErrorString(); }

 private:
  CXML2CAgg parser_;
  bool hasContent_ = false;
};

class CRawResponseReader : public CResponseReader {
 public:
  Type getType() const override { return kRaw; }
  void processContent(std::string_view bytes) override;
  CAgg getContent() override;

 private:
  std::deque<std::string> pieces_;  // a long reply is never copied to make room
};
