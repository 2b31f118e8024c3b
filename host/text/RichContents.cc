// The rich contents of annotations, and the conversions between runs, XHTML and style strings.
#include "host/text/RichContents.h"

#include <algorithm>
#include <unordered_set>
#include <utility>

#include "host/api/CoreTool.h"
#include "host/api/HavrTextServices.h"
#include "host/api/Notifications.h"
#include "host/api/viewer/LongComments.h"
#include "host/core/Encodings.h"
#include "host/core/Errors.h"
#include "host/core/HostStart.h"
#include "host/pdf/annotations/Annotations.h"
#include "host/pdf/documents/Documents.h"
#include "host/pdf/objects/StreamData.h"
#include "host/text/RichMarkup.h"
#include "host/text/StyleStrings.h"
#include "host/text/TextStart.h"

namespace viewer {
namespace {

// --- Conversions ----------------------------------------------------------------------------------

void fillFrom(RichText& text, const RunStyle& style) {
  for (RichRun& run : text) run.style.fillFrom(style);
}

const RunStyle& styleOfDeclarations(std::u16string_view declarations) {
  constexpr size_t kLongest = 10'000;               // a look has some twenty properties
  static std::pair<std::u16string, RunStyle> last;  // most text boxes have the same
  declarations = declarations.substr(0, kLongest);
  if (declarations != last.first) {
    RunStyle style;
    readDeclarations(toUTF8(declarations), style);
    last = {std::u16string(declarations), std::move(style)};
  }
  return last.second;
}

HSCabinet newStyleCabinet(std::u16string_view declarations) {
  OwnedCabinet cabinet = newCabinet();
  putStyle(*cabinet, styleOfDeclarations(declarations));
  return cabinet.release();
}

HSCabinet textToRuns(HSText text, HSCabinet style) {
  RichText runs = runsOfText(unitsOf(text));
  fillFrom(runs, styleOf(style));
  return cabinetOf(runs).release();
}

HSText runsToMarkup(HSCabinet runs, HSCabinet style, int32_t) {
  RichText text = runsOf(runs);
  fillFrom(text, styleOf(style));
  return newText(markupOf(text));
}

// Reads the runs of a text that may be XHTML. Any program may have written it, so what cannot be read counts as plain
// text.
void parseMarkup(HSText markup, HSCabinet runs, int32_t) {
  if (!runs) raise(kErrorBadParameter);
  const std::u16string& text = unitsOf(markup);
  const bool isMarkup = text.find_first_not_of(u" \t\r\n") == text.find(u'<');
  std::optional<RichText> read = isMarkup && !text.empty() ? runsOfMarkup(toUTF8(text)) : std::nullopt;
  putRuns(*runs, read ? *read : runsOfText(text));
}

// --- Contents of annotations ------------------------------------------------------------------------

// Thousands of comments can share one long text, or unfold it from next to nothing, and each pays for every letter and
// every format of it. So the texts of a document have room for so much together; beyond that a long one has only its
// beginning, without formats, and says so.
class RoomForTexts {
 public:
  explicit RoomForTexts(Document& document) {
    constexpr size_t kUnfolding = 4;  // a file may hold that much text in earnest
    left_ += kUnfolding * document.baseFile().size();
  }
  // Whether the text of the annotation may be read as a whole. That of ordinary length always may.
  bool has(PDAnnot annotation, size_t plainSize, size_t markupSize) {
    constexpr size_t kOrdinary = 10'000, kCostOfFormats = 4;
    const size_t size = plainSize + kCostOfFormats * markupSize;
    if (size <= kOrdinary || whole_.contains(annotation)) return true;
    if (left_ == 0) return false;
    left_ -= std::min(left_, size);
    whole_.insert(annotation);
    return true;
  }
  void makeFor(PDAnnot annotation) { whole_.insert(annotation); }

 private:
  size_t left_ = 16 << 20;
  std::unordered_set<PDAnnot> whole_;
};

RoomForTexts* roomFor(PDAnnot annotation) {
  Document* const document = ObjectStore::of(dictionaryOf(annotation)).document();
  return document ? &document->part<RoomForTexts>() : nullptr;
}

// A string, or a stream when the text is long.
std::string textEntry(PDAnnot annotation, const char* key) {
  QPDFObjectHandle dictionary = annotationDictionary(annotation);
  if (!dictionary.hasKey(key)) return "";
  QPDFObjectHandle entry = dictionary.getKey(key);
  if (entry.isStream()) return textData(entry);
  return entry.isString() ? entry.getStringValue().substr(0, kLargestText) : "";
}

struct StoredText {
  explicit StoredText(PDAnnot annotation)
      : contents(textEntry(annotation, "/Contents")), markup(textEntry(annotation, "/RC")) {
    constexpr size_t kBeginning = 2'000;
    isWhole = std::max(contents.size(), markup.size()) < kLargestText;
    RoomForTexts* const room = roomFor(annotation);
    if (!room || room->has(annotation, contents.size(), markup.size())) return;
    isWhole = false;
    contents.resize(std::min(contents.size(), kBeginning));
    markup.clear();
  }

  std::string contents, markup;
  bool isWhole = true;
};

constexpr char16_t kGoesOn[] =
    u"\r[Not all of this comment is shown, since the comments of this document hold too much text. It cannot be "
    u"changed.]";

// Answers the text without blanks and line ends: some programs write these differently in the plain and in the rich
// contents.
std::u16string lettersOf(std::u16string_view text) {
  std::u16string letters;
  for (const char16_t unit : text)
    if (unit > u' ' && unit != u'\u00A0') letters += unit;
  return letters;
}

HSCabinet richContentsOf(PDAnnot annotation) {
  const StoredText stored(annotation);
  const std::u16string contents = fromPDText(stored.contents).units(), markup = fromPDText(stored.markup).units();
  std::optional<RichText> text = markup.empty() ? std::nullopt : runsOfMarkup(toUTF8(markup));
  // A program that knows nothing of rich text has changed the plain one.
  if (text && !contents.empty() && lettersOf(plainText(*text)) != lettersOf(contents)) text.reset();
  if (!text && contents.empty() && stored.isWhole) return nullptr;
  if (!text) text = RichText{{contents, {}, false}};
  if (!stored.isWhole) text->push_back({kGoesOn, {}, false});
  fillFrom(*text, styleOfDeclarations(fromPDText(textEntry(annotation, "/DS")).units()));
  OwnedCabinet runs = cabinetOf(*text);
  if (!stored.isWhole) runs->cabinet(runs->entries().back().key)->put("goesOn", true);
  return runs.release();
}

void writeText(PDAnnot annotation, const std::string& key, const std::u16string& text) {
  QPDFObjectHandle dictionary = annotationDictionary(annotation);
  if (text.empty() && !dictionary.hasKey("/" + key)) return;
  const AnnotationChange change(annotation, key.c_str());
  if (text.empty())
    dictionary.removeKey("/" + key);
  else
    dictionary.replaceKey("/" + key, QPDFObjectHandle::newString(toPDText(HSTextRec(text))));
  ObjectStore::of(dictionaryOf(annotation)).changed(dictionaryOf(annotation));
}

void setRichContents(PDAnnot annotation, HSCabinet runs) {
  if (!isTextWhole(annotation)) raise(kErrorReadInPart);
  const RichText text = runsOf(runs);
  // The plain text alone is read as one run without a style.
  const bool isFormatted =
      text.size() > 1 || (!text.empty() && (text[0].endsParagraph || !text[0].style.saysNothing()));
  writeText(annotation, "Contents", withoutControls(plainText(text)));
  writeText(annotation, "RC", isFormatted ? fromUTF8(markupOf(text)) : u"");
}

// --- For editors --------------------------------------------------------------------------------------

// The names of alignments: in stored runs, and in editors, where they go by the sides of the paragraph as in style
// sheets.
constexpr std::pair<const char*, const char*> kAlignments[] = {
    {"left", "cssLeft"}, {"center", "cssCenter"}, {"right", "cssRight"}, {"justify", "cssJustify"}};

void renameAlignments(HSCabinet runs, bool forDisplay) {
  if (!runs) return;
  for (const auto& [key, value] : runs->entries()) {
    const HSCabinet run = runs->cabinet(key);
    const AtomValue* const alignment = run ? run->get<AtomValue>("alignment") : nullptr;
    if (!alignment) continue;
    for (const auto& [stored, shown] : kAlignments)
      if (alignment->atom == atom(forDisplay ? stored : shown)) {
        run->put("alignment", AtomValue{atom(forDisplay ? shown : stored)});
        break;
      }
  }
}

}  // namespace

bool isTextWhole(PDAnnot annotation) { return StoredText(annotation).isWhole; }

void provideRichContents() {
  HostTable& tool = *gCoreToolHFT;
  tool.provide<CoreTool::parseTextStyle, [](HSText style) { return newStyleCabinet(unitsOf(style)); }>();
  tool.provide<CoreTool::textToRuns, &textToRuns>();
  tool.provide<CoreTool::runsToMarkup, &runsToMarkup>();
  tool.provide<CoreTool::runsToPlainText,
               [](HSCabinet runs) { return newText(withoutControls(plainText(runsOf(runs)))); }>();
  tool.provide<CoreTool::parseMarkup, &parseMarkup>();
  tool.provide<CoreTool::popupContents, [](PDAnnot popup) { return richContentsOf(popupParentOf(popup)); }>();

  HostTable& services = *gHavrTextServicesHFT;
  services.provide<HavrTextServices::parseDefaultStyle,
                   [](const char16_t* style) { return newStyleCabinet(style ? style : u""); }>();
  services.provide<HavrTextServices::annotationRichContents, &richContentsOf>();
  services.provide<HavrTextServices::setAnnotationRichContents, &setRichContents>();
  services.provide<HavrTextServices::richTextToDisplayForm, [](HSCabinet runs) { renameAlignments(runs, true); }>();
  services.provide<HavrTextServices::richTextToStoredForm, [](HSCabinet runs) { renameAlignments(runs, false); }>();

  // Texts that are written here are no stranger's.
  Notifications::annotationWillChange.listen(
      nullptr,
      [](PDAnnot annotation, HSAtom key, void*) {
        static const HSAtom contents = atom("Contents"), markup = atom("RC");
        if (key != contents && key != markup) return;
        if (RoomForTexts* const room = roomFor(annotation)) room->makeFor(annotation);
      },
      nullptr);
}

}  // namespace viewer
