// The operations of a content stream, read so strictly that every reader must understand them alike.
#pragma once

#include <memory>
#include <optional>
#include <set>
#include <string>
#include <utility>
#include <vector>

#include "host/redaction/Effort.h"
#include "host/redaction/Entries.h"

namespace viewer::removal {

struct Operand {
  double number = 0;
  Object object;  // uninitialised for a number
};

// The kind ("/Font") and the name of a resource.
using ResourceName = std::pair<std::string, std::string>;

// An inline image is one operation "BI", with its dictionary and its data as operands.
struct Operation {
  std::string name;
  std::vector<Operand> operands;  // as many, and of the kinds, as the operator takes
  std::string text;               // written anew: without comments, and without the habits of its maker
  size_t part = 0;                // which of a page's streams it ends in

  double number(size_t index) const { return operands[index].number; }
  Object object(size_t index) const { return operands[index].object; }
  std::optional<ResourceName> resource() const;
};

class Content {
 public:
  // Of a stream, or of an array of them. Refuses what does not decode, or does not parse without a warning.
  Content(const Object& streams, Effort& effort);
  Content(const std::string& text, Effort& effort);

  const std::vector<Operation>& operations() const { return operations_; }
  std::set<ResourceName> resourceNames() const;

 private:
  void parse(const std::string& text, const std::vector<size_t>& endsOfParts, Effort& effort);

  std::shared_ptr<QPDF> scratch_;  // takes the parser's warnings, and the operands belong to it
  std::vector<Operation> operations_;
};

// The data with all filters undone; nothing when that gives a warning, or more than so many bytes.
std::optional<std::string> soundData(Object stream, size_t most);

// A direct object as it stands in content.
std::string textOf(const Object& object);

}  // namespace viewer::removal
