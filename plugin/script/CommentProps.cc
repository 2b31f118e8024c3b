/*
 * Checks and tidies the properties that a script sets on a comment. whatIsWrongWith() holds the
 * given values against the table in kinds(), then looks at type, state, page and replyee, and
 * returns the first complaint, or an empty text. The same table tells spellNumbers() which
 * properties are texts, so that numbers given for them can be written out. dropUnchanged() removes
 * what the comment has already, comparing in the form in which a script would return it.
 */
#include "plugin/script/CommentProps.h"

#include <glib.h>

#include <algorithm>
#include <charconv>
#include <cmath>
#include <limits>

#include "host/api/PDModel.h"
#include "plugin/core/CLazyAtom.h"
#include "plugin/core/miTime.h"
#include "plugin/model/CPDAnnot.h"
#include "plugin/model/CPDAnnotFactory.h"
#include "plugin/model/CPDAnnotMgr.h"
#include "plugin/model/StateModels.h"
#include "plugin/script/CAggToQSVal.h"

namespace {

bool isContainer(const CAgg& value) {
  return value.getType() == CAgg::kVector || value.getType() == CAgg::kMap || value.getType() == CAgg::kHSAtomMap;
}

// Scripts read numbers from fields and files: "0.5" is one.
bool isNumber(const CAgg& value) {
  // Infinity and NaN are refused, here as well as in the text form below.
  if (const double* number = value.getIf<CAgg::kDouble>()) return std::isfinite(*number);
  if (value.getType() != CAgg::kEStr) return !isContainer(value) && value.getType() != CAgg::kVoid;
  const std::string text = CEStr(*value.getIf<CAgg::kEStr>()).strip().utf8();
  char* end = nullptr;
  // The conversion sets end before the last test reads it. "12pt" fails because something is left
  // over, and an empty text is refused beforehand, as it would otherwise count as 0. The GLib
  // function expects a decimal point in every locale.
  return !text.empty() && std::isfinite(g_ascii_strtod(text.c_str(), &end)) && !*end;
}

// The test is a template argument so that lists can be nested, as for strokes: a list of lists of
// pairs. An empty list passes.
template <bool (*IsMet)(const CAgg& value)>
bool isListOf(const CAgg& value) {
  const CAgg::Vector* const elements = value.getIf<CAgg::kVector>();
  return elements && std::ranges::all_of(*elements, IsMet);
}

// With a Count of 2, [100, 700] passes and [100] does not.
template <std::size_t Count>
bool areJust(const CAgg& value) {
  return isListOf<&isNumber>(value) && value.getIf<CAgg::kVector>()->size() == Count;
}

bool isShare(const CAgg& value) {
  if (!isNumber(value)) return false;
  const double number = CAgg(value).todouble();
  return number >= 0 && number <= 1;
}

// ["RGB", 1, 0, 0]
bool isColor(const CAgg& value) {
  // The number is how many components the space needs. ["RGB", 1, 0, 0] has four elements, more
  // than 3, and passes; ["RGB", 1, 0] fails, and so does any component outside 0 to 1. Upper and
  // lower case of the name are alike.
  constexpr std::pair<const char*, std::size_t> kSpaces[] = {{"T", 0}, {"G", 1}, {"RGB", 3}, {"CMYK", 4}};
  const CAgg::Vector* const elements = value.getIf<CAgg::kVector>();
  if (!elements || elements->empty()) return false;
  const CAgg& space = elements->front();
  return space.getType() == CAgg::kEStr && std::ranges::any_of(kSpaces, [&](const auto& known) {
           return space.getIf<CAgg::kEStr>()->compareIgnoringCase(known.first) == 0 &&
                  elements->size() > known.second && std::all_of(elements->begin() + 1, elements->end(), &isShare);
         });
}

// Numbers pass as well; spellNumbers() is there to write them out.
bool isText(const CAgg& value) { return !isContainer(value); }

bool isDate(const CAgg& value) {
  HSTimeRec time{};
  return value.getType() == CAgg::kHSTimeRec ||
         (value.getType() == CAgg::kEStr && miTimeStringToTimeRec(value.getIf<CAgg::kEStr>()->utf8(), time));
}

// The name completes the sentence "... must be ...", so it has to fit behind those words.
struct Kind {
  bool (*isMet)(const CAgg& value);
  const char* name;
  std::initializer_list<HSAtom> props;
};

// When several properties are wrong, the order of this table decides which one is reported. A
// property that stands in no row is not tested by it.
const std::initializer_list<Kind>& kinds() {
  static const std::initializer_list<Kind> all = {
      {&isNumber,
       "a number",
       {page_K, width_K, rotate_K, borderEffectIntensity_K, textSize_K, leaderLength_K, leaderExtend_K, leaderOffset_K,
        capOffsetH_K, capOffsetV_K}},
      {&isShare, "a number from 0 to 1", {opacity_K}},
      {&isDate, "a Date", {modDate_K, creationDate_K}},
      {&isColor, "a colour, such as [\"RGB\", 1, 0, 0]", {strokeColor_K, fillColor_K}},
      {&areJust<4>, "four numbers: left, bottom, right and top", {rect_K, popupRect_K}},
      {&areJust<2>, "two numbers", {point_K}},
      {&isListOf<&isNumber>, "an array of numbers", {callout_K, dash_K}},
      // In a file they are plain numbers, one behind the other.
      {&isListOf<&areJust<2>>, "an array of points, such as [[100, 700], [200, 650]]", {points_K, vertices_K}},
      {&isListOf<&isListOf<&areJust<2>>>,
       "an array of strokes, each an array of points, such as [[[100, 700], [200, 650]]]",
       {gestures_K}},
      {&isListOf<&areJust<8>>,
       "an array of areas, each with the eight numbers of its corners, such as [[100, 712, 200, 712, 100, 700, 200, "
       "700]]",
       {quads_K}},
      {&isText, "a text", {type_K,        name_K,    author_K,     subject_K,    contents_K,   inReplyTo_K,
                           refType_K,     intent_K,  state_K,      stateModel_K, style_K,      borderEffectStyle_K,
                           noteIcon_K,    AP_K,      arrowBegin_K, arrowEnd_K,   lineEnding_K, captionStyle_K,
                           caretSymbol_K, textFont_K}}};
  return all;
}

// A model that is not known here may be that of another program, whose notes are copied. Each model may have a root,
// which the notes of a document as a whole answer.
bool isStateKnown(const CAgg& props, PDDoc document, const CPDAnnot* annot) {
  // A model given along with the state outranks the one that the comment has. A state given alone
  // is judged by the comment's own model.
  const CAgg model = props.has(stateModel_K) || !annot ? props[stateModel_K] : annot->getParam(stateModel_K);
  const HSAtom state = props[state_K].toHSAtom();
  if (state == CollabStatusRoot_K) return true;
  if (!model.toEStr().isEmpty()) {
    const CHVActionHandler* const known = findStateModel(document, model.toHSAtom());
    return !known || known->isValidState(state);
  }
  // Without a model, it is enough that one of the document's models has the state.
  return std::ranges::any_of(stateModelsOf(document),
                             [state](const auto& each) { return each.second.isValidState(state); });
}

// The value as a script that got it gives it back: numbers are doubles, names are texts.
CAgg asFromScript(CAgg value) {
  // Nothing stays nothing. Containers are converted down to their innermost elements, because the
  // comparison in isUnchanged() looks at those too.
  if (value.getType() == CAgg::kVoid) return value;
  CAggConvertToQSValType(value);
  if (CAgg::Map* const entries = value.getIf<CAgg::kMap>()) {
    for (auto& [key, entry] : *entries) entry = asFromScript(std::move(entry));
    value.toHSAtomMap();
  } else if (CAgg::Vector* const elements = value.getIf<CAgg::kVector>()) {
    for (CAgg& element : *elements) element = asFromScript(std::move(element));
  }
  return value;
}

bool isUnchanged(const CAgg& value, const CAgg& present) {
  const HSTimeRec *const time = value.getIf<CAgg::kHSTimeRec>(), *const before = present.getIf<CAgg::kHSTimeRec>();
  if (time && before)
    return miTimeSeconds(*time) == miTimeSeconds(*before);  // the script's clock may be in another zone
  // Only the present value is converted: an integer 2 in the comment becomes the double 2 and then
  // equals the 2 of a script.
  return value == asFromScript(present);
}

}  // namespace

void spellNumbers(CAgg& props) {
  for (const Kind& kind : kinds()) {
    // The test function serves as the mark of the text row, so a text property under another test
    // would be passed over here.
    if (kind.isMet != &isText) continue;
    for (const HSAtom key : kind.props) {
      const double* const number = props.has(key) ? std::as_const(props)[key].getIf<CAgg::kDouble>() : nullptr;
      if (!number || !std::isfinite(*number)) continue;
      // Room for both extremes in plain notation: the largest double has 309 digits before the
      // point, and the smallest ones need some 325 characters, mostly zeros behind it.
      char text[std::numeric_limits<double>::max_exponent10 + 32];
      // Adding 0.0 turns -0 into 0. The shortest exact digits are written without an exponent: 12
      // becomes "12", 0.5 becomes "0.5", and 1e21 a 1 with 21 zeros.
      props[key] =
          CEStr(std::string(text, std::to_chars(text, std::end(text), *number + 0.0, std::chars_format::fixed).ptr));
    }
  }
}

void dropUnchanged(CAgg& props, const CPDAnnot& annot) {
  // Noted before the removal below, which may take out these very entries.
  const bool isDated = props.has(modDate_K), isNamed = props.has(AP_K);
  // Width 2 for a comment that is 2 wide goes, while a new text in contents stays.
  std::erase_if(props.toHSAtomMap(),
                [&](const auto& entry) { return isUnchanged(entry.second, annot.getParam(entry.first)); });
  // Without a date the comment would get the present one.
  if (isDated && !props.has(modDate_K)) props[modDate_K] = annot.getParam(modDate_K);
  // A stamp takes another picture only together with its name.
  if (isNamed && props.has(APMoxObj_K)) props[AP_K] = annot.getParam(AP_K);
}

// Pages count from 0, so a document of three has 0, 1 and 2.
bool hasPage(PDDoc document, int32_t page) { return page >= 0 && page < PDModel::countPages(document); }

// annot is null when there is no comment yet; state model and page then come from props alone.
std::string whatIsWrongWith(const CAgg& props, PDDoc document, const CPDAnnot* annot) {
  // An undefined value counts as not given, so it passes every test here.
  const auto isGiven = [&](HSAtom key) { return props.has(key) && props[key].getType() != CAgg::kVoid; };
  for (const Kind& kind : kinds())
    for (const HSAtom key : kind.props)
      if (isGiven(key) && !kind.isMet(props[key])) return std::string(Core::atomText(key)) + " must be " + kind.name;
  if (isGiven(type_K) && gCPDAnnotFactory->isGenericType(props[type_K].toHSAtom()))
    return "no comment of the type \"" + props[type_K].toEStr().utf8() + "\" could be made";
  // An empty state is let through without a look at the models.
  if (isGiven(state_K) && !props[state_K].toEStr().isEmpty() && !isStateKnown(props, document, annot))
    return "there is no state \"" + props[state_K].toEStr().utf8() + "\"";
  // The page given wins over the comment's present one. It has to be settled first, since the
  // replyee is looked up on that same page.
  const int32_t page = isGiven(page_K) || !annot ? props[page_K].toHSInt32() : annot->getPage();
  if (isGiven(page_K) && !hasPage(document, page)) return kNoSuchPage;
  if (const CEStr replyee = isGiven(inReplyTo_K) ? props[inReplyTo_K].toEStr() : CEStr();
      !replyee.isEmpty() && !CPDAnnotMgr::nameExists(document, page, replyee))
    return "inReplyTo must be the name of a comment on the same page, and page " + std::to_string(page) + " has no \"" +
           replyee.utf8() + "\"";
  return "";
}

// Leaves the other flags as they are, and writes nothing when the lock is already as wanted.
void setLockOf(const CPDAnnot& annot, bool isLocked) {
  const uint32_t flags = PDModel::annotationFlags(annot.getAnnot());
  const uint32_t wanted = isLocked ? flags | kAnnotLocked : flags & ~kAnnotLocked;
  if (wanted != flags) PDModel::setAnnotationFlags(annot.getAnnot(), wanted);
}
