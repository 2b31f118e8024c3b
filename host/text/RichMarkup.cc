/*
 * Turns styled runs into XHTML and back. For writing, markupOf() cuts the runs into paragraphs;
 * the alignment on which all runs of a paragraph agree is said once, in the p element, and the
 * rest in spans. For reading, callbacks of expat keep a stack of open elements with their styles
 * and add letters to the last run, while a few flags tell whether a paragraph is open, ended or
 * waiting for a blank. runsOfText() decides whether a text is markup at all. Damaged markup, too
 * much text or too deep nesting makes the whole reading answer nothing, whereas too many runs only
 * lose their formats.
 */
#include "host/text/RichMarkup.h"

#include <expat.h>

#include <memory>
#include <vector>

#include "host/core/Encodings.h"
#include "host/text/StyleStrings.h"

namespace viewer {
namespace {

constexpr char kNamespace[] = "http://www.w3.org/1999/xhtml";
constexpr size_t kLongest = 8 << 20;   // bytes of markup
constexpr size_t kMostText = 2 << 20;  // bytes, also when entities make much of little
constexpr size_t kMostRuns = 4000;     // what follows looks like the last one
constexpr size_t kDeepest = 200;

// --- Writing ------------------------------------------------------------------------------------------

void appendEscaped(std::string& out, std::string_view text) {
  for (const char c : text) {
    switch (c) {
      case '&':
        out += "&amp;";
        break;
      case '<':
        out += "&lt;";
        break;
      case '>':
        out += "&gt;";
        break;
      case '"':
        out += "&quot;";
        break;
      // A line end within a paragraph; start() turns the br back into the same character.
      case '\r':
        out += "<br/>";
        break;
      case '\n':
        out += "&#10;";  // readers take a bare one for a blank
        break;
      // A bare tab would come back as a blank, because text() folds it like a line feed.
      case '\t':
        out += "&#9;";
        break;
      default:
        out += c;
    }
  }
}

void appendStyle(std::string& out, const RunStyle& style) {
  if (const std::string declarations = declarationsOf(style); !declarations.empty()) {
    out += " style=\"";
    appendEscaped(out, declarations);
    out += '"';
  }
}

// Answers the style of the paragraph: what all its runs say of it.
RunStyle paragraphStyle(const RichRun* first, const RichRun* last) {
  RunStyle style;
  style.alignment = first->style.alignment;
  style.direction = first->style.direction;
  for (const RichRun* run = first; run != last; ++run) {
    // A value that is not set differs from one that is, so a single run without an alignment
    // leaves the paragraph without one. Once reset, it cannot return: the first run has set it,
    // and that one differs from the empty value.
    if (run->style.alignment != style.alignment) style.alignment.reset();
    if (run->style.direction != style.direction) style.direction.reset();
  }
  return style;
}

// Needs at least one run, since paragraphStyle() looks into the first. markupOf() keeps to that.
void appendParagraph(std::string& out, const RichRun* first, const RichRun* last) {
  const RunStyle common = paragraphStyle(first, last);
  out += "<p";
  if (common.direction == "ltr" || common.direction == "rtl") out += " dir=\"" + *common.direction + '"';
  appendStyle(out, common);
  out += '>';
  for (const RichRun* run = first; run != last; ++run) {
    RunStyle style = run->style;
    // The span need not repeat it: on reading, start() copies the style of the enclosing element.
    if (common.alignment) style.alignment.reset();
    std::u16string_view text = run->text;
    // The p element stands for this line end, and endParagraph() adds it again on reading. Written
    // as a br as well, it would come back twice.
    if (run->endsParagraph && text.ends_with(u'\r')) text.remove_suffix(1);
    out += "<span";
    appendStyle(out, style);
    out += '>';
    appendEscaped(out, toUTF8(withoutControls(text)));
    out += "</span>";
  }
  out += "</p>";
}

// --- Reading ------------------------------------------------------------------------------------------

class Reader {
 public:
  // A Reader serves for one reading, as its stack, runs and counters are not reset.
  std::optional<RichText> read(std::string_view markup) {
    // This limit also keeps the size within the int that XML_Parse() takes.
    if (markup.size() > kLongest) return std::nullopt;
    parser_.reset(XML_ParserCreate("UTF-8"));
    XML_Parser parser = parser_.get();
    XML_SetUserData(parser, this);
    XML_SetElementHandler(
        parser, [](void* self, const char* name, const char** attributes) { get(self).start(name, attributes); },
        [](void* self, const char* name) { get(self).end(name); });
    XML_SetCharacterDataHandler(parser, [](void* self, const char* text, int length) {
      get(self).text({text, size_t(length)});
    });
    // With a document type of our own, unknown entities are no error.
    XML_UseForeignDTD(parser, markup.find('&') != markup.npos);
    // Without this, expat would not ask readDocumentType() for the document type at all.
    XML_SetParamEntityParsing(parser, XML_PARAM_ENTITY_PARSING_ALWAYS);
    XML_SetExternalEntityRefHandler(parser, &readDocumentType);
    // An entity that nobody declares stays in the text as it was written.
    XML_SetSkippedEntityHandler(parser, [](void* self, const char* name, int isParameter) {
      if (!isParameter) get(self).append("&" + std::string(name) + ";");
    });
    // The base that elements and text inherit from. It is never popped, so start() and append()
    // can rely on back().
    elements_.push_back({});
    // A stop() in a callback ends up here as a failure, too, and the runs read so far are dropped.
    if (XML_Parse(parser, markup.data(), int(markup.size()), XML_TRUE) != XML_STATUS_OK) return std::nullopt;
    return std::move(runs_);
  }

 private:
  struct Free {
    void operator()(XML_Parser parser) const { XML_ParserFree(parser); }
  };
  using Parser = std::unique_ptr<XML_ParserStruct, Free>;

  static Reader& get(void* self) { return *static_cast<Reader*>(self); }

  // Ours has no address. What has one lies outside, and is not read.
  static int readDocumentType(XML_Parser parser, const char* context, const char*, const char* address, const char*) {
    constexpr std::string_view kEntities = "<!ENTITY nbsp '&#160;'>";
    // Answering OK without reading lets the parser go on as if the outside text were empty.
    if (address) return XML_STATUS_OK;
    const Parser entities(XML_ExternalEntityParserCreate(parser, context, "UTF-8"));
    return XML_Parse(entities.get(), kEntities.data(), int(kEntities.size()), XML_TRUE);
  }

  // What an open element hands down. The serial tells elements apart: with "a", a bold "b" and "c"
  // in one paragraph, "c" belongs to the paragraph again and must not join the run of "b".
  struct Element {
    RunStyle style;
    int serial = 0;
    bool isHidden = false;
  };

  static bool isBlock(std::string_view name) {
    constexpr std::string_view kBlocks[] = {"p",  "div", "li", "h1", "h2",         "h3", "h4",
                                            "h5", "h6",  "tr", "ul", "blockquote", "ol", "pre"};
    for (const std::string_view block : kBlocks)
      if (name == block) return true;
    return false;
  }
  // Without a prefix find() gives npos, and npos + 1 is 0, so "p" stays whole while "x:p" becomes
  // "p".
  static std::string_view localName(std::string_view name) { return name.substr(name.find(':') + 1); }

  void start(std::string_view fullName, const char** attributes) {
    // The base counts as well: 200 elements may be open at once, and the next one stops the
    // parser.
    if (elements_.size() > kDeepest) return stop();
    const std::string_view name = localName(fullName);
    if (isBlock(name)) beginBlock();
    // Serials begin at 1, as 0 belongs to the base.
    Element element{elements_.back().style, ++serial_, elements_.back().isHidden};
    RunStyle& style = element.style;
    if (name == "b" || name == "strong" || (name.size() == 2 && name[0] == 'h' && name[1] != 'r')) style.weight = 700;
    if (name == "i" || name == "em") style.fontStyle = "italic";
    if (name == "u" || name == "ins") style.underline = true;
    if (name == "s" || name == "strike" || name == "del") style.strikethrough = true;
    if (name == "sup") style.superscript = true;
    if (name == "sub") style.subscript = true;
    if (name == "head" || name == "script" || name == "style" || name == "title") element.isHidden = true;
    // Names and values come in turn, up to a null. They are read after the element name, so that
    // declarations are applied on top of the bold of a heading.
    for (; *attributes; attributes += 2) {
      const std::string_view key = attributes[0], value = attributes[1];
      if (key == "style") readDeclarations(value, style);
      if (key == "dir" && (value == "ltr" || value == "rtl")) style.direction = value;
    }
    elements_.push_back(std::move(element));
    blockStyle_ = elements_.back().style;
    if (name != "br") return;
    // The line end goes to the element around the br, so that "a", br, "b" in one span stay a
    // single run. The base makes sure that there is such an element.
    append("\r", elements_[elements_.size() - 2]);
    // append() has taken the line end for one that was written as a reference. A br is a real
    // break, and end() must not drop it.
    hasOwnEnd_ = false;
  }

  void end(std::string_view name) {
    elements_.pop_back();
    // With a p in a div, the end of the p clears isInBlock_, and the end of the div then finds
    // nothing to finish.
    if (isBlock(localName(name)) && isInBlock_) {
      if (hasOwnEnd_) dropOwnEnd();
      isInBlock_ = false;
      isBlockDone_ = true;
    }
  }

  // Some programs write the end of a paragraph into it, too.
  void dropOwnEnd() {
    hasOwnEnd_ = false;
    runs_.back().text.pop_back();
    if (!runs_.back().text.empty()) return;
    // The run held nothing but the line end. Whether the paragraph still has text now shows in the
    // run before: if that one ends a paragraph, or there is none, it has not.
    runs_.pop_back();
    hasText_ = !runs_.empty() && !runs_.back().endsParagraph;
  }

  // The paragraph before ends when the next one begins, so that the last has no line end.
  void beginBlock() {
    // A finished paragraph counts even when empty, so an empty p gives an empty line. An open one
    // counts only with text, so a div that begins with a p adds no line.
    if (isBlockDone_ || (isInBlock_ && hasText_)) endParagraph();
    isInBlock_ = true;
    isBlockDone_ = hasText_ = hasOwnEnd_ = needsSpace_ = false;
  }
  void endParagraph() {
    // An empty paragraph needs a run to hold its line end.
    if (!hasText_) beginRun(blockStyle_);
    runs_.back().text += u'\r';
    runs_.back().endsParagraph = true;
    runOwner_ = 0;
  }

  // The parser hands over character references one by one. "&#9;" is the shortest; a line end has two bytes.
  void text(std::string_view text) {
    // For "&#9;" this is 4 > 1 + 2, for a line end of two bytes 2 > 1 + 2, which fails. References
    // are meant literally and skip the folding below.
    const bool isReference = XML_GetCurrentByteCount(parser_.get()) > int(text.size()) + 2;
    if (isReference) return append(text);
    // Blank text between paragraphs only lays out the markup; append() would begin a paragraph
    // with it.
    if (!isInBlock_ && text.find_first_not_of(" \t\n") == text.npos) return;
    while (!text.empty()) {
      const size_t end = std::min(text.find_first_of("\n\t"), text.size());
      std::string_view piece = text.substr(0, end);
      // In a piece of blanks alone find_first_not_of() gives npos, and min() makes that the whole
      // piece.
      if (isAfterLineEnd_) piece.remove_prefix(std::min(piece.find_first_not_of(' '), piece.size()));
      if (!piece.empty()) append(piece);
      if (end == text.size()) return;
      // The blank is only noted here, and append() writes it if text follows in the paragraph:
      // "one", a line feed and "  two" become "one two".
      needsSpace_ = isAfterLineEnd_ = true;
      text.remove_prefix(end + 1);
    }
  }

  void append(std::string_view text) { append(text, elements_.back()); }
  void append(std::string_view text, const Element& element) {
    if (element.isHidden) return;
    if (isBlockDone_) beginBlock();
    isInBlock_ = true;
    const bool isNew = !hasText_ || runOwner_ != element.serial;
    // Must be worked out before beginRun(), which may put an empty run at the back and hide how
    // the text before ended.
    const bool isSpaced = needsSpace_ && hasText_ && !runs_.back().text.ends_with(u' ') && text != "\r";
    if (isNew) beginRun(element.style);
    runOwner_ = element.serial;
    hasText_ = true;
    needsSpace_ = isAfterLineEnd_ = false;
    hasOwnEnd_ = text == "\r";
    std::u16string& units = runs_.back().text;
    if (isSpaced) units += u' ';
    units += fromUTF8(text);
    if ((length_ += text.size()) > kMostText) stop();
  }
  void beginRun(const RunStyle& style) {
    // Beyond the limit, letters join the last run and take its style. That run no longer ends a
    // paragraph, as more text follows in it.
    if (runs_.size() < kMostRuns)
      runs_.push_back({u"", style, false});
    else
      runs_.back().endsParagraph = false;
  }

  void stop() { XML_StopParser(parser_.get(), XML_FALSE); }

  Parser parser_;
  std::vector<Element> elements_;
  RichText runs_;
  RunStyle blockStyle_;  // of the innermost element that was last begun
  size_t length_ = 0;
  int serial_ = 0;
  int runOwner_ = 0;             // the element whose text the last run holds
  bool isInBlock_ = false;       // a paragraph has begun
  bool isBlockDone_ = false;     // and ended; the next text begins another
  bool hasText_ = false;         // the paragraph has runs
  bool hasOwnEnd_ = false;       // "&#13;" came last
  bool needsSpace_ = false;      // a line of markup ended: a blank, if text follows
  bool isAfterLineEnd_ = false;  // the blanks that follow only indent the markup
};

}  // namespace

std::u16string withoutControls(std::u16string_view text) {
  std::u16string result;
  result.reserve(text.size());
  for (size_t i = 0; i < text.size(); ++i) {
    const char16_t unit = text[i];
    const bool isLead = unit >= 0xD800 && unit < 0xDC00;
    // Surrogates pass only as a pair; a lead or a trail alone is dropped.
    if (isLead && i + 1 < text.size() && text[i + 1] >= 0xDC00 && text[i + 1] < 0xE000) {
      result += unit;
      result += text[++i];
    } else if ((unit >= 0x20 && (unit < 0xD800 || (unit >= 0xE000 && unit < 0xFFFE))) || unit == u'\t' ||
               unit == u'\n' || unit == u'\r') {
      result += unit;
    }
  }
  return result;
}

std::string markupOf(const RichText& text) {
  std::string out = "<?xml version=\"1.0\"?><body xmlns=\"" + std::string(kNamespace) +
                    "\" xmlns:xfa=\"http://www.xfa.org/schema/xfa-data/1.0/\" xfa:APIVersion=\"Marqel:1.0\""
                    " xfa:spec=\"2.0.2\">";
  const RichRun* const end = text.data() + text.size();
  for (const RichRun* first = text.data(); first != end;) {
    const RichRun* last = first;
    while (last != end && !last->endsParagraph) ++last;
    const bool isEnded = last != end;
    if (isEnded) ++last;
    appendParagraph(out, first, last);
    // The reader gives the last paragraph no line end. The empty one after it makes beginBlock()
    // end the one before, so that a final "\r" comes back.
    if (isEnded && last == end && text.back().text.ends_with(u'\r')) out += "<p></p>";
    first = last;
  }
  return out + "</body>";
}

// One text is read several times in a row: for its letters, for its style, and to be drawn.
std::optional<RichText> runsOfMarkup(std::string_view markup) {
  static auto& last = *new std::pair<std::string, std::optional<RichText>>;
  // Failures are remembered, too. Empty markup equals the initial entry and gives nothing without
  // a parse.
  if (markup != last.first) last = {std::string(markup), Reader().read(markup)};
  return last.second;
}

RichText runsOfText(const std::u16string& text) {
  if (text.empty()) return {};
  const size_t start = text.find_first_not_of(u" \t\r\n\uFEFF");
  if (start != text.npos && text[start] == u'<') {
    // Cut at the first letter, because an XML declaration may have nothing before it.
    const std::string markup = toUTF8(std::u16string_view(text).substr(start));
    const bool isDocument = markup.starts_with("<?xml") || markup.starts_with("<body") || markup.starts_with("<html");
    if (isDocument && markup.find(kNamespace) != markup.npos)
      if (std::optional<RichText> runs = runsOfMarkup(markup)) return *std::move(runs);
  }
  // Damaged markup also ends here, as plain text. The limit counts UTF-16 units here, not bytes.
  return {{text.substr(0, kMostText), {}, false}};
}

}  // namespace viewer
