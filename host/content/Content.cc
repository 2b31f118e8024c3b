/*
 * Splits the text of content streams into operations, each an operator with its operands, and
 * checks them against a table of signatures. readContent decodes and joins the streams, parse runs
 * qpdf's parser over the result in a scratch document, and Parser gathers operands until an
 * operator completes them for the visitor. With Damage::kRefused damage ends the reading;
 * otherwise the broken operation is dropped. Effort is spent by length, object and operation. The
 * scratch document is handed back because objects in the operations can belong to it.
 */
#include "host/content/Content.h"

#include <algorithm>
#include <qpdf/QPDF.hh>
#include <sstream>
#include <string_view>
#include <unordered_map>

#include "host/core/Errors.h"
#include "host/core/Refusal.h"
#include "host/pdf/objects/FileSyntax.h"
#include "host/pdf/objects/ObjectStore.h"
#include "host/pdf/objects/StreamData.h"

namespace viewer::content {
namespace {

constexpr size_t kLongestContent = size_t(32) << 20, kHarmlessContent = size_t(2) << 20;
constexpr size_t kStepsOfOperation = 5;  // it is kept in memory, which is to last
constexpr char kDamaged[] = "Its content is damaged.";

// The operands of each operator: n a number, / a name, s a string, a an array of numbers, t one of strings and numbers,
// p a dictionary or its name, c the numbers of a colour and perhaps a pattern's name.
const std::unordered_map<std::string, std::string>& signatures() {
  static const auto all = [] {
    constexpr std::pair<const char*, const char*> kGroups[] = {
        {"", "q Q h S s f F f* B B* b b* n W W* BT ET T* EMC BX EX"},
        {"n", "w J j M i g G Tc Tw Tz TL Tr Ts"},
        {"nn", "m l Td TD d0"},
        {"nnn", "rg RG"},
        {"nnnn", "v y re k K"},
        {"nnnnnn", "cm c Tm d1"},
        {"/", "ri gs cs CS sh Do MP BMC"},
        {"/n", "Tf"},
        {"/p", "DP BDC"},
        {"an", "d"},
        {"s", "Tj '"},
        {"nns", "\""},
        {"t", "TJ"},
        {"c", "sc SC scn SCN"}};
    std::unordered_map<std::string, std::string> made;
    for (const auto& [signature, names] : kGroups) {
      std::istringstream words(names);
      for (std::string name; words >> name;) made[name] = signature;
    }
    return made;
  }();
  return all;
}

bool isOfKind(const Operand& operand, char kind) {
  Object object = operand.object;
  // handleObject stores a number without an object, so a missing object means a number.
  if (!object.isInitialized()) return kind == 'n';
  if (object.isArray())
    return (kind == 'a' || kind == 't') && std::ranges::all_of(object.getArrayAsVector(), [&](Object item) {
             return item.isNumber() || (kind == 't' && item.isString());
           });
  if (object.isName()) return kind == '/' || kind == 'p';
  return object.isString() ? kind == 's' : object.isDictionary() && kind == 'p';
}

bool fit(const std::vector<Operand>& operands, std::string signature) {
  // For `0.5 /P1 scn` the signature becomes "n/", for `1 0 0 sc` it becomes "nnn". Without
  // operands it stays empty and fits.
  if (signature == "c") {
    signature.assign(operands.size(), 'n');
    if (!operands.empty() && isOfKind(operands.back(), '/')) signature.back() = '/';
  }
  return std::ranges::equal(operands, signature, isOfKind);
}

// The parser makes an array or dictionary as a whole, at some hundred bytes for each item.
class SizeWatch : public Object::TokenFilter {
  // Counts the tokens since the outermost bracket opened, inner brackets included, and starts
  // again at 0 when it closes. A stray closing bracket leaves the depth at 0. No token is written
  // on, as the pass serves the count alone.
  void handleToken(const QPDFTokenizer::Token& token) override {
    constexpr size_t kMostTokens = 1'000'000;
    const auto type = token.getType();
    depth_ += (type == QPDFTokenizer::tt_array_open || type == QPDFTokenizer::tt_dict_open) -
              (depth_ > 0 && (type == QPDFTokenizer::tt_array_close || type == QPDFTokenizer::tt_dict_close));
    tokens_ = depth_ > 0 ? tokens_ + 1 : 0;
    if (tokens_ > kMostTokens) refuse(kDamaged);
  }

  int depth_ = 0;
  size_t tokens_ = 0;
};

using Visit = std::function<void(Operation&)>;

// Builds up one operation at a time in next_: the operands and, beside them, its text, written
// anew from the parsed objects.
class Parser : public Object::ParserCallbacks {
 public:
  // The scratch document takes the warnings.
  Parser(std::string_view text, const std::vector<size_t>& endsOfParts, QPDF& scratch, Effort& effort, Damage damage,
         const Visit& visit)
      : text_(text), endsOfParts_(endsOfParts), scratch_(scratch), effort_(effort), damage_(damage), visit_(visit) {}

 private:
  void handleObject(Object object, size_t offset, size_t length) override {
    // qpdf reports damage as warnings and carries on, so they are looked for before each object is
    // used.
    if (damage_ == Damage::kRefused && scratch_.anyWarnings()) refuse(kDamaged);
    // `1 0 0 rg` spends 4 here, one for each object, and kStepsOfOperation more in finish, 9 in
    // all.
    effort_.spend(1);
    if (object.isOperator()) return handleOperator(object.getOperatorValue(), offset);
    // Adds no text: handleImage takes the bytes of the image from the source as they are.
    if (object.isInlineImage()) return next_.operands.push_back({0, Object::newString(object.getInlineImageValue())});
    next_.operands.push_back(object.isNumber() ? Operand{numberOf(object), {}} : Operand{0, object});
    next_.text += textOf(object) + ' ';
  }
  void handleEOF() override {
    if (scratch_.anyWarnings() || isInImage_) skipDamage();
  }

  // Refuses, or forgets the operation in progress with any half-read image, so that its operands
  // do not fall to the next operator.
  void skipDamage() {
    if (damage_ == Damage::kRefused) refuse(kDamaged);
    next_ = {};
    isInImage_ = false;
    dataStart_ = 0;
  }

  void handleOperator(const std::string& name, size_t offset) {
    if (isInImage_ || name == "BI") return handleImage(name, offset);
    const auto signature = signatures().find(name);
    if (signature == signatures().end() && excuses_ > 0) return void(next_ = {});  // no reader does anything with it
    if (signature == signatures().end() || !fit(next_.operands, signature->second)) return skipDamage();
    // Sections may nest, so they are counted; an EX without a BX leaves the count at 0.
    excuses_ += name == "BX" ? 1 : name == "EX" && excuses_ > 0 ? -1 : 0;
    next_.text += name;
    finish(name, offset);
  }

  // Takes the words of an inline image in order. BI opens it, ID turns the gathered keys and
  // values into one dictionary, and EI expects two operands, that dictionary and the data. A word
  // out of order counts as damage.
  void handleImage(const std::string& name, size_t offset) {
    if (name == "BI" && !isInImage_ && next_.operands.empty()) {
      isInImage_ = true;
    } else if (name == "ID" && !dataStart_ && next_.operands.size() % 2 == 0) {
      next_.operands = {{0, Object::parse(&scratch_, "<<" + next_.text + ">>")}};
      dataStart_ = offset;
    } else if (name == "EI" && dataStart_ && next_.operands.size() == 2) {
      // The slice starts at ID itself, so the text gets that word and the raw data back.
      next_.text = "BI " + next_.text + std::string(text_.substr(dataStart_, offset - dataStart_)) + "EI";
      isInImage_ = false;
      dataStart_ = 0;
      finish("BI", offset);
    } else {
      skipDamage();
    }
  }

  void finish(const std::string& name, size_t offset) {
    effort_.spend(kStepsOfOperation);
    next_.name = name;
    // Counts the parts that end at or before the operator: with ends 10 and 25, offset 9 is in
    // part 0 and offset 10 in part 1. An operation split over two parts belongs to the one with
    // its operator.
    next_.part = size_t(std::ranges::upper_bound(endsOfParts_, offset) - endsOfParts_.begin());
    visit_(next_);
    next_ = {};
  }

  std::string_view text_;
  const std::vector<size_t>& endsOfParts_;
  QPDF& scratch_;
  Effort& effort_;
  const Damage damage_;
  const Visit& visit_;
  Operation next_;
  int excuses_ = 0;  // open sections in which operators may be unknown
  bool isInImage_ = false;
  size_t dataStart_ = 0;
};

// "f*" paints as "f" does, by another rule.
bool isOneOf(std::string_view painters, const std::string& name) {
  // The second letter keeps out BT and sh, which begin like painters.
  return painters.find(name[0]) != std::string_view::npos && (name.size() == 1 || name[1] == '*');
}

// Answers the resource of a colour space that is not built in.
std::optional<ResourceName> colorSpaceNamed(Object name) {
  constexpr std::string_view kBuiltIn[] = {"/DeviceGray", "/DeviceRGB", "/DeviceCMYK", "/Pattern"};
  if (!name.isName() || std::ranges::count(kBuiltIn, name.getName())) return std::nullopt;
  return ResourceName("/ColorSpace", name.getName());
}

std::shared_ptr<QPDF> parse(const std::string& text, const std::vector<size_t>& endsOfParts, Effort& effort,
                            Damage damage, const Visit& visit) {
  effort.spend(text.size() / 32);
  const std::shared_ptr<QPDF> scratch = newPDF();
  scratch->emptyPDF();
  Parser parser(text, endsOfParts, *scratch, effort, damage, visit);
  Object stream = scratch->newStream(text);
  try {
    // Has to run first, because the parser hands over an array when it has already built the whole
    // of it.
    if (SizeWatch watch; text.size() > kHarmlessContent) stream.filterAsContents(&watch);
    stream.parseAsContents(&parser);
  } catch (const std::exception&) {
    if (damage == Damage::kRefused) refuse(kDamaged);
  }
  // The document lives on with the caller, but its copy of the text is no longer needed.
  setStoredData(stream, "");
  return scratch;
}

}  // namespace

std::optional<ResourceName> Operation::resource() const {
  if (operands.empty()) return std::nullopt;
  const auto named = [](const char* kind, Object operand) {
    return operand.isInitialized() && operand.isName() ? std::optional(ResourceName(kind, operand.getName()))
                                                       : std::nullopt;
  };
  if (name == "Tf") return named("/Font", object(0));
  if (name == "Do") return named("/XObject", object(0));
  if (name == "gs") return named("/ExtGState", object(0));
  if (name == "sh") return named("/Shading", object(0));
  // A pattern's name comes last, after any numbers; numbers alone name no resource.
  if (name == "scn" || name == "SCN" || name == "sc" || name == "SC") return named("/Pattern", operands.back().object);
  if (name == "BDC" || name == "DP") return named("/Properties", object(1));
  if (name == "cs" || name == "CS") return colorSpaceNamed(object(0));
  return std::nullopt;
}

bool Operation::fills() const { return isOneOf("fFbB", name); }
bool Operation::strokes() const { return isOneOf("sSbB", name); }
bool Operation::endsPath() const { return isOneOf("fFsSbBn", name); }

std::shared_ptr<QPDF> readContent(const Object& streams, Effort& effort, Damage damage, const Visit& visit) {
  std::string text;
  std::vector<size_t> endsOfParts;
  for (Object& stream : itemsOf(streams)) {
    // A null stream still gets an end of its own, so that parts keep the numbers of the streams.
    // The min keeps the remainder from wrapping below 0, as the added line feeds can take the text
    // past the limit.
    const auto data =
        stream.isNull() ? "" : soundData(stream, kLongestContent - std::min(text.size(), kLongestContent), damage);
    if (!data) refuse("Its content cannot be decoded, or is too large.");
    // The line feed keeps the last token of one stream from running into the first of the next.
    text += *data + '\n';
    endsOfParts.push_back(text.size());
  }
  return parse(text, endsOfParts, effort, damage, visit);
}

Content::Content(const Object& streams, Effort& effort)
    : owner_(readContent(streams, effort, Damage::kRefused, keeping())) {}

Content::Content(const std::string& text, Effort& effort)
    : owner_(parse(text, {}, effort, Damage::kRefused, keeping())) {}

std::set<ResourceName> Content::resourceNames() const {
  std::set<ResourceName> names;
  for (const Operation& operation : operations_) {
    if (auto name = operation.resource()) names.insert(std::move(*name));
    if (operation.name != "BI") continue;
    // An inline image may give its colour space under the short or the long key.
    for (const char* key : {"/CS", "/ColorSpace"})
      for (const Object& item : itemsOf(entry(operation.object(0), key)))
        if (auto name = colorSpaceNamed(item)) names.insert(std::move(*name));
  }
  return names;
}

std::optional<std::string> soundData(Object stream, size_t most, Damage damage) {
  if (!stream.isStream()) return std::nullopt;
  const QPDF& owner = *stream.getOwningQPDF();
  // The document may have older warnings, so the counts before and after are compared: a change
  // means that decoding this stream raised one.
  const size_t warnings = owner.numWarnings();
  std::string data;
  if (!shielded([&] { data = decodedData(stream, most); })) return std::nullopt;
  return damage == Damage::kRefused && owner.numWarnings() != warnings ? std::nullopt : std::optional(std::move(data));
}

std::string textOf(const Object& object) {
  std::string text;
  appendValue(text, object, [](const Object&) { return 0; });
  return text;
}

}  // namespace viewer::content
