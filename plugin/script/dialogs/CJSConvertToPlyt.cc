/*
 * Turns the description of a dialog, a tree of maps and lists, into one string in the layout
 * language. convert() writes the head of the dialog and goes down through processElements() and
 * processDialogElement(), which call each other for nested elements. For each element a Parameters
 * object picks the known keys and appends them as "key: value". Text goes through literal(), bare
 * words through a check of their characters, and numbers through generateExpression(). Images and
 * backgrounds are collected on the way in members, which the next conversion clears.
 */
#include "plugin/script/dialogs/CJSConvertToPlyt.h"

#include <algorithm>
#include <optional>
#include <span>

#include "host/api/Core.h"
#include "host/api/dialogs/DialogPages.h"
#include "plugin/platform/unix/ZStrings.h"
#include "resources/strings/scripts.h"

namespace {

constexpr int32_t kLongestStaticText = 512;
constexpr int kCharacterSize = 10;

struct Code {
  std::string_view name;
  int32_t code;
};
constexpr Code kColors[] = {{"black", 0},
                            {"white", 1},
                            {"buttonBackground", 3},
                            {"toolTipBackground", 10},
                            {"dialogBackground", 12},
                            {"windowBackground", 14}};
constexpr Code kDirections[] = {{"leftToRight", 1}, {"topToBottom", 2}};
constexpr Code kGradients[] = {{"darkToNormal", 1}, {"darkToLight", 2},   {"normalToLight", 3},
                               {"normalToDark", 4}, {"lightToNormal", 5}, {"lightToDark", 6}};

bool isGiven(const CAgg& value) { return value.getType() != CAgg::kVoid; }
bool isMap(const CAgg& value) { return value.getType() == CAgg::kMap || value.getType() == CAgg::kHSAtomMap; }
std::string textOf(const CAgg& value) { return value.toEStr().utf8(); }

std::optional<int32_t> codeOf(const CAgg& value, std::span<const Code> codes) {
  const auto found = std::ranges::find(codes, textOf(value), &Code::name);
  return found == codes.end() ? std::nullopt : std::optional(found->code);
}

// Such words are written without quotes, so a space, comma or bracket in one would end the value
// early. Empty text is no word either.
bool isBareWord(std::string_view word) {
  return !word.empty() &&
         word.find_first_not_of("abcdefghijklmnopqrstuvwxyzABCDEFGHIJKLMNOPQRSTUVWXYZ0123456789_") == word.npos;
}

// In a layout, backslashes count only before a quote.
std::string literal(std::string_view text) {
  std::string result = "'";
  std::size_t backslashes = 0;
  for (const char character : text) {
    if (character == '\'') result.append(backslashes + 1, '\\');
    backslashes = character == '\\' ? backslashes + 1 : 0;
    result += character;
  }
  return result.append(backslashes, '\\') + "'";
}

// The layout's reader would look "$$$..." up. Behind an empty key it takes the text as it is.
std::string inQuotes(const std::string& text) { return literal(text.starts_with("$$$") ? "$$$=" + text : text); }

// Answers nothing when the element names no font.
std::optional<int> fontIDFromDesc(const CAgg& element) {
  // Nothing and 0 differ: an element without "font" gets no font_id, while an unknown name gives
  // 0.
  if (!isGiven(element["font"])) return std::nullopt;
  const std::string name = textOf(element["font"]);
  // Bold adds 4 and italic 2, so a "palette" font with both is 2 + 6 = 8. "title" and "heading"
  // take no style.
  const int style = (element["bold"].toHSBool() ? 4 : 0) + (element["italic"].toHSBool() ? 2 : 0);
  return name == "dialog"    ? 1 + style
         : name == "palette" ? 2 + style
         : name == "title"   ? 14
         : name == "heading" ? 15
                             : 0;
}

// --- Numeric expressions ---------------------------------------------------------------------------------

std::string generateExpression(const CAgg& expression, char separator = ',');

std::string widthOfText(const std::string& key, const CAgg& value) {
  // A plain text gives string_width(string: 'Abc'). A map with string "Abc", font "dialog" and
  // bold gives string_width(string: 'Abc', font_id: 5), and a map without a font gets font_id: -1.
  const std::optional<int> font = isMap(value) ? fontIDFromDesc(value).value_or(-1) : std::optional<int>();
  return key + "_width(" + key + ": " + generateExpression(font ? value[key] : value) +
         (font ? ", font_id: " + std::to_string(*font) : "") + ")";
}

std::string functionOf(const CAgg& call) {
  // Call this only with a map, since one of the two pointers must be set below.
  const auto* byText = call.getIf<CAgg::kMap>();
  const auto* byAtom = call.getIf<CAgg::kHSAtomMap>();
  // Only a map with one entry is a call: its key is the function's name and its value holds the
  // operands.
  if ((byText ? byText->size() : byAtom->size()) != 1) return "";
  const std::string name = byText ? byText->begin()->first.utf8() : Core::atomText(byAtom->begin()->first);
  const CAgg& value = byText ? byText->begin()->second : byAtom->begin()->second;
  // The brackets keep the grouping of nested calls: the diff of 10 and the sum of 1 and 2 gives
  // (10-(1+2)).
  for (const auto& [word, sign] : {std::pair{"sum", '+'}, {"diff", '-'}, {"prod", '*'}, {"quot", '/'}})
    if (name == word) return "(" + generateExpression(value, sign) + ")";
  if (name == "max" || name == "min" || name == "max_char_width" || name == "max_digit_width")
    return name + "(" + generateExpression(value) + ")";
  if (name == "string_width") return widthOfText("string", value);
  if (name == "zstring_width") return widthOfText("zstring", value);
  return name == "static_text_height" ? "gStaticTextHeight" : name == "edit_text_height" ? "gEditTextHeight" : "";
}

std::string generateExpression(const CAgg& expression, char separator) {
  if (isMap(expression)) return functionOf(expression);
  if (const CAgg::Vector* operands = expression.getIf<CAgg::kVector>()) {
    std::string text;
    for (const CAgg& operand : *operands) {
      if (&operand != operands->data()) text += separator;
      // The separator is not passed on, so a list within a list is joined by commas.
      text += generateExpression(operand);
    }
    return text;
  }
  // Text is quoted, so it cannot act as part of the formula. The rest becomes a whole number.
  return expression.getType() == CAgg::kEStr ? literal(textOf(expression)) : std::to_string(expression.toHSInt32());
}

// --- Parameters ------------------------------------------------------------------------------------------

// Each method writes what the element has under those keys.
class Parameters {
 public:
  using Keys = std::initializer_list<const char*>;
  // Keeps only a reference, so the element must outlive this object.
  explicit Parameters(const CAgg& element) : element_(element) {}

  // Writes the value as it is, so callers must have quoted or checked it. Two calls give "name:
  // 'A' , width: 20 ".
  void add(const char* key, const std::string& value) {
    text_ += (text_.empty() ? "" : ", ") + std::string(key) + ": " + value + " ";
  }
  void strings(Keys keys) {
    for (const char* key : keys)
      if (isGiven(element_[key])) add(key, inQuotes(textOf(element_[key])));
  }
  void booleans(Keys keys) {
    for (const char* key : keys)
      if (element_[key].toHSBool()) add(key, "'true'");
  }
  void words(Keys keys) {
    for (const char* key : keys)
      if (const std::string word = textOf(element_[key]); isBareWord(word)) add(key, word);
  }
  void numbers(Keys keys) {
    for (const char* key : keys)
      if (isGiven(element_[key])) add(key, generateExpression(element_[key]));
  }
  void size() {
    length("width", "dwidth", "char_width");
    length("height", "dheight", "char_height");
  }
  const std::string& text() const { return text_; }

 private:
  void length(const char* pixels, const char* units, const char* characters) {
    // The first unit that is given wins, and the others are ignored. Characters turn into pixels:
    // a char_width of 20 gives "width: 10 * (20) ".
    if (isGiven(element_[pixels]))
      numbers({pixels});
    else if (isGiven(element_[units]))
      numbers({units});
    else if (isGiven(element_[characters]))
      add(pixels, std::to_string(kCharacterSize) + " * (" + generateExpression(element_[characters]) + ")");
  }

  const CAgg& element_;
  std::string text_;
};

// Compares ids instead of texts, so another spelling that itemId() turns into the same id is
// caught too.
bool namesWarning(const std::string& itemID) { return itemId(itemID.c_str()) == kTDMWarningItem; }

std::string withWarning(const std::string& elements) {
  return "view(align_children: align_left )\n{\nview()\n{\n" + elements +
         "}\ncluster()\n{\nstatic_text(name: " + inQuotes(miGetZString(IDS_JS_DIALOG_WARNING)) +
         " , item_id: '____' );\n}\n}\n";
}

}  // namespace

std::string CJSConvertToPlyt::convert(const CAgg& definition, bool warn) {
  images_.clear();
  backgrounds_.clear();
  warn_ = warn;
  Parameters parameters(definition);
  if (warn)
    parameters.add("name", inQuotes(miGetZString(IDS_JS_DIALOG_WARNING_TITLE)));
  else
    parameters.strings({"name"});  // without one, the viewer gives the window its own
  parameters.strings({"target_id", "first_tab"});
  parameters.numbers({"margin_width", "margin_height"});
  parameters.size();
  parameters.words({"align_children"});
  // Collected before the backgrounds of the elements, so that applying them in order paints a
  // parent ahead of what it holds.
  ParamBackground(definition, "root");
  const std::string elements = processElements(definition);
  return "dialog(" + parameters.text() + ")\n{\n" + (warn ? withWarning(elements) : elements) + "}";
}

std::string CJSConvertToPlyt::processElements(const CAgg& parent) {
  std::string text;
  if (const CAgg::Vector* elements = parent["elements"].getIf<CAgg::kVector>())
    for (const CAgg& element : *elements) text += processDialogElement(element);
  return text;
}

std::string CJSConvertToPlyt::processDialogElement(const CAgg& element) {
  const std::string type = textOf(element["type"]);
  // The type is written as a name outside quotes, so an element whose type is no bare word is
  // dropped, along with its children.
  if (!isBareWord(type)) return "";
  std::string itemID = textOf(element["item_id"]);
  // In a marked dialog the warning's id is kept for the label. An element that claims it goes on
  // without an id.
  if (warn_ && namesWarning(itemID)) itemID.clear();

  Parameters parameters(element);
  parameters.booleans({"wrap_name"});
  // The name of a static text is cut at kLongestStaticText, and that of an edit_text is not
  // written.
  if (type == "static_text" && isGiven(element["name"]))
    parameters.add("name", inQuotes(element["name"].toEStr().truncate(kLongestStaticText).utf8()));
  else if (type != "edit_text")
    parameters.strings({"name"});
  if (!itemID.empty()) parameters.add("item_id", inQuotes(itemID));
  if (!warn_ || !namesWarning(textOf(element["view_id"]))) parameters.strings({"view_id"});
  parameters.strings({"next_tab"});
  parameters.size();
  if (const std::optional<int> font = fontIDFromDesc(element)) parameters.add("font_id", std::to_string(*font));
  parameters.words({"align_children", "alignment", "truncate"});
  parameters.booleans({"multiline"});

  if (type == "edit_text") parameters.booleans({"readonly", "password", "numeric", "PopupEdit", "SpinEdit"});
  if (type == "ok" || type == "ok_cancel" || type == "ok_cancel_other")
    parameters.strings({"ok_name", "cancel_name", "other_name"});
  if (type == "radio") parameters.strings({"group_id"});
  if (type == "view" || type == "cluster") ParamBackground(element, itemID);
  if (type == "image") images_.insert(itemID);

  const std::string children = processElements(element);
  return (type == "image" ? "picture" : type) + "(" + parameters.text() + ")" +
         (children.empty() ? ";\n" : "\n{\n" + children + "}\n");
}

void CJSConvertToPlyt::ParamBackground(const CAgg& element, const std::string& itemID) {
  // Needs a known color, and an id by which the item can be found later. A back_color "white" with
  // gradient_type "darkToLight" gives color 1, direction 0 and type 2.
  if (const std::optional<int32_t> color = codeOf(element["back_color"], kColors); color && !itemID.empty())
    backgrounds_.push_back({itemID, *color, codeOf(element["gradient_direction"], kDirections).value_or(0),
                            codeOf(element["gradient_type"], kGradients).value_or(0)});
}

std::string CJSConvertToPlyt::ParamAlignment(const CAgg& value, bool ofChildren) {
  const std::string word = textOf(value);
  if (word == "align_row") return "placement: place_row ";
  const bool isVertical = word == "align_top" || word == "align_bottom";
  // "align_fill" counts as horizontal. With ofChildren, "align_top" gives "child_vertical:
  // align_top ", where the space at the end lets more text follow.
  if (!isVertical && word != "align_left" && word != "align_right" && word != "align_fill") return "";
  return std::string(ofChildren ? "child_" : "") + (isVertical ? "vertical: " : "horizontal: ") + word + " ";
}
