// The operations of content: of a page, a form, a pattern or a glyph.
#pragma once

#include <functional>
#include <memory>
#include <optional>
#include <set>
#include <string>
#include <utility>
#include <vector>

#include "host/content/Plane.h"
#include "host/core/Effort.h"

namespace viewer::content {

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
  Matrix matrix() const { return {number(0), number(1), number(2), number(3), number(4), number(5)}; }
  std::optional<ResourceName> resource() const;
  bool fills() const;     // a path
  bool strokes() const;   // a path
  bool endsPath() const;  // mostly by painting it
};

// What to do with operations that readers may understand differently, or not at all.
enum class Damage { kRefused, kSkipped };

// Hands on one operation after the other, of a stream or of an array of them. Refuses what does not decode in any case.
// The answer owns the direct objects among the operands.
std::shared_ptr<QPDF> readContent(const Object& streams, Effort& effort, Damage damage,
                                  const std::function<void(Operation&)>& visit);

// All operations at once, read so strictly that every reader must understand them alike.
class Content {
 public:
  Content(const Object& streams, Effort& effort);
  Content(const std::string& text, Effort& effort);

  const std::vector<Operation>& operations() const { return operations_; }
  std::set<ResourceName> resourceNames() const;

 private:
  std::function<void(Operation&)> keeping() {
    return [this](Operation& operation) { operations_.push_back(std::move(operation)); };
  }

  std::vector<Operation> operations_;
  std::shared_ptr<QPDF> owner_;  // of their operands
};

// Answers the data with all filters undone; nothing when that gives more than so many bytes, or a warning that counts.
std::optional<std::string> soundData(Object stream, size_t most, Damage damage = Damage::kRefused);

// Writes a direct object as it stands in content.
std::string textOf(const Object& object);

}  // namespace viewer::content
