// The rich contents of annotations, and the conversions between runs, XHTML and style strings.
#include <algorithm>
#include <unordered_set>

#include "host/api/CoreTool.h"
#include "host/api/HavrTextServices.h"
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

RunStyle styleOfDeclarations(std::u16string_view declarations) {
  RunStyle style;
  readDeclarations(toUTF8(declarations), style);
  return style;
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

// Whoever feeds us may have written any kind of XHTML.
void parseMarkup(HSText markup, HSCabinet runs, int32_t) {
  if (!runs) raise(kErrorBadParameter);
  const std::u16string& text = unitsOf(markup);
  const bool isMarkup = text.find_first_not_of(u" \t\r\n") == text.find(u'<');
  std::optional<RichText> read = isMarkup && !text.empty() ? runsOfMarkup(toUTF8(text)) : std::nullopt;
  putRuns(*runs, read ? *read : runsOfText(text));
}

// --- Contents of annotations ------------------------------------------------------------------------

// Thousands of comments can share one long text, or unfold it from next to nothing. So those of a document have room
// for so much together; beyond that a long text has only its beginning.
class RoomForTexts {
 public:
  explicit RoomForTexts(Document&) {}
  std::string take(PDAnnot annotation, std::string text) {
    constexpr size_t kLong = 10'000;
    if (text.size() <= kLong || whole_.contains(annotation)) return text;
    if (left_ == 0) return text.substr(0, kLong);
    left_ -= std::min(left_, text.size());
    whole_.insert(annotation);
    return text;
  }

 private:
  size_t left_ = 16 << 20;
  std::unordered_set<PDAnnot> whole_;
};

// A string, or a stream when the text is long.
std::u16string textEntry(PDAnnot annotation, const char* key) {
  QPDFObjectHandle entry = annotationDictionary(annotation).getKey(key);
  std::string bytes;
  if (entry.isStream()) bytes = textData(entry);
  if (entry.isString()) bytes = entry.getStringValue().substr(0, kLargestText);
  Document* const document = ObjectStore::of(dictionaryOf(annotation)).document();
  if (document) bytes = document->part<RoomForTexts>().take(annotation, std::move(bytes));
  return fromPDText(bytes).units();
}

// Some programs write line ends and blanks of the two in different ways.
std::u16string lettersOf(std::u16string_view text) {
  std::u16string letters;
  for (const char16_t unit : text)
    if (unit > u' ' && unit != u'\u00A0') letters += unit;
  return letters;
}

HSCabinet richContentsOf(PDAnnot annotation) {
  const std::u16string contents = textEntry(annotation, "/Contents"), markup = textEntry(annotation, "/RC");
  std::optional<RichText> text = markup.empty() ? std::nullopt : runsOfMarkup(toUTF8(markup));
  // A program that knows nothing of rich text has changed the plain one.
  if (text && !contents.empty() && lettersOf(plainText(*text)) != lettersOf(contents)) text.reset();
  if (!text && contents.empty()) return nullptr;
  if (!text) text = RichText{{contents, {}, false}};
  fillFrom(*text, styleOfDeclarations(textEntry(annotation, "/DS")));
  return cabinetOf(*text).release();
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
  const RichText text = runsOf(runs);
  // The plain text alone is read as one run without a style.
  const bool isFormatted =
      text.size() > 1 || (!text.empty() && (text[0].endsParagraph || !text[0].style.saysNothing()));
  writeText(annotation, "Contents", withoutControls(plainText(text)));
  writeText(annotation, "RC", isFormatted ? fromUTF8(markupOf(text)) : u"");
}

// --- For editors --------------------------------------------------------------------------------------

// They name the sides of paragraphs as style sheets do.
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
}

}  // namespace viewer
