#include "host/widgets/layout/LayoutParser.h"

#include <algorithm>
#include <cmath>

namespace viewer {
namespace {

// Scripts of strangers write layouts too.
constexpr int kDeepest = 128;
constexpr int kMostElements = 2000;
constexpr size_t kLongestMeasured = 1000;
constexpr std::string_view kStringMark = "$$$";

bool isWordCharacter(char c) { return g_ascii_isalnum(c) || c == '_'; }

double unscaled(int pixels) { return pixels * 1000.0 / scaled(1000); }

std::optional<double> constantNamed(std::string_view word) {
  if (word == "gStaticTextHeight") return unscaled(lineHeight());
  if (word == "gEditTextHeight") return unscaled(controlHeight());
  return std::nullopt;
}

class Parser {
 public:
  Parser(std::string_view text, const StringLookup& lookUp) : rest_(text), lookUp_(lookUp) {}

  LayoutElement layout() {
    LayoutElement dialog = element(0);
    if (dialog.keyword != "dialog") throw LayoutError(dialog.line, "a layout begins with \"dialog\"");
    if (peek(); !rest_.empty()) fail("there is something behind the end");
    return dialog;
  }

 private:
  using Value = LayoutElement::Value;

  [[noreturn]] void fail(const std::string& reason) const { throw LayoutError(line_, reason); }

  std::string_view take(size_t count) {
    const std::string_view taken = rest_.substr(0, count);
    rest_.remove_prefix(taken.size());
    line_ += int(std::ranges::count(taken, '\n'));
    return taken;
  }

  // The next character that is neither blank nor in a comment; 0 at the end.
  char peek() {
    for (;;) {
      take(rest_.find_first_not_of(" \t\r\n"));
      if (!rest_.starts_with("//")) return rest_.empty() ? '\0' : rest_[0];
      take(rest_.find('\n'));
    }
  }

  bool accept(char wanted) { return peek() == wanted && !take(1).empty(); }

  void expect(char wanted) {
    if (!accept(wanted)) fail(std::string("a \"") + wanted + "\" is missing");
  }

  std::string word() {
    peek();
    return std::string(take(size_t(std::ranges::find_if_not(rest_, &isWordCharacter) - rest_.begin())));
  }

  // Looks ahead: the next word, and the character behind it.
  std::pair<std::string, char> comingWord() const {
    Parser ahead = *this;
    std::string next = ahead.word();
    return {std::move(next), ahead.peek()};
  }

  LayoutElement element(int depth) {
    if (depth > kDeepest) fail("it is nested too deeply");
    if (++elements_ > kMostElements) fail("there are too many elements");
    LayoutElement made;
    made.keyword = word();
    made.line = line_;
    if (made.keyword.empty()) fail(rest_.empty() && depth > 0 ? "a \"}\" is missing" : "a keyword is missing");
    expect('(');
    while (!accept(')')) {
      const std::string key = word();
      if (key.empty()) fail("the name of a parameter is missing");
      expect(':');
      if (peek() != ',' && peek() != ')') made.parameters[key] = value(0);
      if (peek() != ')') expect(',');
    }
    if (accept('{'))
      while (!accept('}')) made.children.push_back(element(depth + 1));
    accept(';');
    return made;
  }

  // Backslashes mean themselves, but right before a quote: there each pair is one, and an odd one keeps the quote.
  std::string quoted() {
    const int firstLine = line_;
    expect('\'');
    for (std::string text;; text += '\'') {
      const size_t quote = rest_.find('\'');
      if (quote == rest_.npos) throw LayoutError(firstLine, "a text does not end");
      const std::string_view piece = take(quote);
      take(1);
      const size_t backslashes = piece.size() - (piece.find_last_not_of('\\') + 1);
      text += piece.substr(0, piece.size() - (backslashes + 1) / 2);
      if (backslashes % 2 == 0) return text;
    }
  }

  // "$$$key", or "$$$key=English text" for a key that the dictionaries may lack.
  std::string localized(std::string text) const {
    if (!text.starts_with(kStringMark)) return text;
    const size_t equals = text.find('=');
    const std::string key = text.substr(0, equals).substr(kStringMark.size());
    return (lookUp_ ? lookUp_(key) : std::nullopt).value_or(equals == text.npos ? text : text.substr(equals + 1));
  }

  Value value(int depth) {
    if (peek() == '\'') return {localized(quoted()), std::nullopt};
    const auto [next, behind] = comingWord();
    if (!next.empty() && !g_ascii_isdigit(next[0]) && (behind == ',' || behind == ')') && !constantNamed(next))
      return {word(), std::nullopt};
    return {{}, sum(depth)};
  }

  double sum(int depth) {
    for (double result = product(depth);;) {
      if (accept('+'))
        result += product(depth);
      else if (accept('-'))
        result -= product(depth);
      else
        return std::isnan(result) ? 0 : std::clamp(result, -1e9, 1e9);
    }
  }

  double product(int depth) {
    for (double result = factor(depth);;) {
      if (accept('*')) {
        result *= factor(depth);
      } else if (accept('/')) {
        const double divisor = factor(depth);
        result = divisor == 0 ? 0 : result / divisor;
      } else {
        return result;
      }
    }
  }

  double factor(int depth) {
    if (depth > kDeepest) fail("a sum is nested too deeply");
    if (accept('-')) return -factor(depth + 1);
    if (accept('(')) {
      const double inner = sum(depth + 1);
      expect(')');
      return inner;
    }
    if (peek() == '\'') return g_ascii_strtod(quoted().c_str(), nullptr);
    if (g_ascii_isdigit(peek()))
      return g_ascii_strtod(std::string(take(rest_.find_first_not_of("0123456789."))).c_str(), nullptr);
    const std::string name = word();
    if (name.empty()) fail("a value is missing");
    if (const std::optional<double> constant = constantNamed(name)) return *constant;
    return function(name, depth + 1);
  }

  double function(const std::string& name, int depth) {
    if (!accept('(')) fail("\"" + abridged(name, 40) + "\" is no number");
    std::vector<double> numbers;
    std::string text;
    FontStyle font;
    while (!accept(')')) {
      std::string key;
      if (comingWord().second == ':') {
        key = word();
        expect(':');
      }
      const Value argument = value(depth);
      if (key == "font_id")
        font = fontOfNumber(int(argument.number.value_or(0)));
      else if (argument.number)
        numbers.push_back(*argument.number);
      else
        text = argument.text;
      if (peek() != ')') expect(',');
    }
    if (name == "max" || name == "min")
      return numbers.empty() ? 0 : name == "max" ? std::ranges::max(numbers) : std::ranges::min(numbers);
    if (name == "max_char_width")
      text = "W";
    else if (name == "max_digit_width")
      text = "0";
    else if (name != "string_width" && name != "zstring_width")
      fail("there is no function \"" + abridged(name, 40) + "\"");
    return unscaled(measureText(abridged(text, kLongestMeasured), font).width);
  }

  std::string_view rest_;
  const StringLookup& lookUp_;
  int line_ = 1;
  int elements_ = 0;
};

}  // namespace

std::string LayoutElement::text(std::string_view key) const {
  const auto found = parameters.find(key);
  return found == parameters.end() ? std::string() : found->second.text;
}

std::optional<double> LayoutElement::number(std::string_view key) const {
  const auto found = parameters.find(key);
  if (found == parameters.end()) return std::nullopt;
  const auto& [text, number] = found->second;
  if (number || text.empty() || !g_ascii_isdigit(text[0])) return number;
  return std::min(g_ascii_strtod(text.c_str(), nullptr), 1e9);
}

LayoutElement parseLayout(std::string_view text, const StringLookup& lookUp) { return Parser(text, lookUp).layout(); }

// 1 to 8 are the fonts of dialogs (odd) and palettes (even): plain, italic, bold, and both. 14 is a title, 15 a
// heading.
FontStyle fontOfNumber(int number) {
  if (number < 0) return {};
  const bool underlined = number & 0x10;
  number &= 0x0F;
  if (number >= 14) return {.bold = true, .underlined = underlined, .scale = number == 14 ? 1.44 : 1.2};
  const int variant = number >= 1 && number <= 8 ? (number - 1) / 2 : 0;
  return {.bold = variant >= 2, .italic = variant % 2 == 1, .underlined = underlined};
}

}  // namespace viewer
