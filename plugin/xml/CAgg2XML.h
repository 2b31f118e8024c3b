// Writes a tree (see CXMLElement.h) as XML in UTF-8, piece by piece as its reader asks: streams in the tree pass
// through without ever being whole in memory.
//
//   HostStream text(CAgg2XML::openStream(std::move(tree)));
//
// Names and attribute values go out as they stand, and so does text that is not marked as "encoded". A name in a
// namespace gets the prefix that is in force for it, else the one of its "nsDict", else "m".
#pragma once

#include <string>
#include <vector>

#include "plugin/core/values/CAgg.h"
#include "plugin/xml/NamespaceScopes.h"

class CAgg2XML {
 public:
  enum class Declaration { kWritten, kLeftOut };  // <?xml version="1.0"?>

  explicit CAgg2XML(CAgg tree, Declaration declaration = Declaration::kWritten);
  CAgg2XML(const CAgg2XML&) = delete;
  CAgg2XML& operator=(const CAgg2XML&) = delete;

  // How many bytes it gave: 0 at the end, -1 when a stream in the tree has failed.
  int32_t readProc(char* buffer, int32_t size);

  // A read stream of the host that owns its writer.
  static HSStream openStream(CAgg tree, Declaration declaration = Declaration::kWritten);

 private:
  struct Step {
    CAgg* node;
    std::string tagName = {};  // of an element that is open
    std::size_t nextChild = 0;
  };

  void serializeNodes();
  // Each answers true when its node is done.
  bool serializeElement(Step& step);
  bool serializeValue(CAgg& node);
  bool serializePI(CAgg& node);

  std::string writeNameAndAttributes(CAgg& node);
  void pushNSScope(const CAgg& node);
  std::string getTagName(CAgg& node);

  CAgg root_;
  std::vector<Step> steps_;  // the node that is being written, behind those that it lies in
  NamespaceScopes scopes_;
  std::string buffer_;
  std::size_t readPosition_ = 0;
  bool hasFailed_ = false;
};
