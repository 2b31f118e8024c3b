/*
 * Tables of rows that tie a name in a comment's element to a key of its record and to the pair of
 * functions that carry the value across. The encodings come first, many of them put together from
 * the functions of AttributeText; fieldsOf then sets the rows common to all kinds before those of
 * one kind. Nothing here walks a record: CRSSAnnot::Fields goes through the rows, calls write only
 * for a value that is there, and drops a key whose value is still void after read. The tables are
 * built on first use and stay unchanged from then on.
 */
#include "plugin/feeds/comments/AnnotFields.h"

#include <algorithm>

#include "host/api/CoreTool.h"
#include "plugin/appearance/icons/CPDIconMgr.h"
#include "plugin/core/values/HSCab.h"
#include "plugin/feeds/FeedAtom.h"
#include "plugin/feeds/comments/AttributeText.h"
#include "synchronizer/shared/ReviewFeedFormat.h"

namespace {

using Encoding = AnnotField::Encoding;
using Text = std::optional<CEStr>;

// --- Encodings -------------------------------------------------------------------------------------------
// Empty texts, empty lists and "no colour" are written too: else the receiver's defaults would take their place.

Text asText(const CAgg& value) { return value.toEStr(); }
// Answers nothing for an empty text, so that the attribute is left out rather than written empty.
Text asFilledText(const CAgg& value) { return value.toEStr().isEmpty() ? Text() : value.toEStr(); }
Text never(const CAgg&) { return {}; }
// Makes a writer of a function that answers a std::string. An empty string is still a result, so
// the field is written empty, not left out. The reader below has the same name; the type of the
// member being initialised picks between the two.
template <std::string (*set)(const CAgg&)>
Text by(const CAgg& value) {
  return set(value);
}

void text(const CEStr& text, CAgg& value) { value = text; }
// Case is ignored, and every other text counts as no, including the empty one that stands for a
// missing field.
void yes(const CEStr& text, CAgg& value) { value = text.compareIgnoringCase("yes") == 0; }
template <auto get>
void by(const CEStr& text, CAgg& value) {
  value = get(text.utf8());
}

const Encoding kText{asText, text};
const Encoding kFilledText{asFilledText, text};
// The result of toHSInt32 is dropped: the call is there to turn the stored text into an integer in
// place.
const Encoding kInteger{asFilledText, [](const CEStr& text, CAgg& value) { (value = text).toHSInt32(); }};
const Encoding kNumber{asFilledText, by<getNumber>};
const Encoding kYesOrNo{[](const CAgg& value) { return Text(value.toHSBool() ? "yes" : "no"); }, yes};
// False is written by leaving the field out, so a missing field must be read as well: it arrives
// as an empty text, which becomes false. Without the last member the record would get no value at
// all.
const Encoding kYesOrNothing{[](const CAgg& value) { return value.toHSBool() ? Text("yes") : Text(); }, yes, true};

const Encoding kAtom{asFilledText, [](const CEStr& text, CAgg& value) {
                       // When FeedAtom has no atom to give, the value stays void and the record
                       // gets no such key.
                       if (const std::optional<HSAtom> atom = FeedAtom(text)) value = *atom;
                     }};
// A text in the record, which becomes an atom when the comment is made.
const Encoding kWord{asFilledText, [](const CEStr& text, CAgg& value) {
                       // FeedAtom is asked only whether the word can have an atom. If so, the atom
                       // exists from here on, and asking for it again takes nothing more from the
                       // ration.
                       if (FeedAtom(text)) value = text;
                     }};
// An empty text is let through without asking FeedAtom, so an empty state survives the way out and
// back.
const Encoding kWordOrEmpty{asText, [](const CEStr& text, CAgg& value) {
                              if (text.isEmpty() || FeedAtom(text)) value = text;
                            }};
// A name that gets no atom is still kept if the icon manager can measure it; the manager is asked
// only in that case.
const Encoding kIcon{asFilledText, [](const CEStr& text, CAgg& value) {
                       if (FeedAtom(text) || PDIconMgrInit().measureIcon(text)) value = text;
                     }};

const Encoding kColor{[](const CAgg& value) { return Text(setColor(value.toPDColorValueRec())); },
                      [](const CEStr& text, CAgg& value) { getColor(value.toPDColorValueRec(), text.utf8()); }};
const Encoding kDate{[](const CAgg& value) { return Text(setDate(value.toHSTimeRec())); }, by<getDate>};

const Encoding kNumbers{by<setVectorString>, by<getVectorString>};
const Encoding kIntegers{by<setVectorString>, [](const CEStr& text, CAgg& value) {
                           (value = getVectorString(text.utf8())).toVectorOf(CAgg::kHSInt32);
                         }};
// A text without exactly four numbers is read as an empty vector, which is not void, so the key
// stays in the record.
const Encoding kRect{by<setVectorString>, by<getRect>};
const Encoding kFilledRect{[](const CAgg& value) { return asFilledText(setVectorString(value)); }, by<getRect>};
// Read only: it takes left and top from the attribute that the common row for rect_K writes, so
// "10,20,30,40" gives the point 10,40. A writer here would replace the rectangle by a point.
const Encoding kCornerOfRect{never, by<getPointFromRect>};
const Encoding kPoint{by<setVectorString>, by<getPoint>};
const Encoding kQuads{by<setQuads>, by<getQuads>};
// getPoints keeps an empty vector for a piece that is no pair, and these are taken out here:
// "1,2;3;5,6" leaves 1,2 and 5,6.
const Encoding kVertices{by<setPoints>, [](const CEStr& text, CAgg& value) {
                           value = getPoints(text.utf8());
                           std::erase(value.toVector(), CAgg(CAgg::Vector()));
                         }};

// The start and end rows share one value, a vector of two points, and each handles its own index.
// Both are read even when missing, so that both places get filled: with only start="1,2" the
// second is an empty vector. Nothing is written unless there are exactly two ends.
template <int Index>
const Encoding kEndOfLine{[](const CAgg& value) {
                            const CAgg::Vector* ends = value.getIf<CAgg::kVector>();
                            return ends && ends->size() == 2 ? Text(setPoint(value[Index])) : Text();
                          },
                          [](const CEStr& text, CAgg& value) { value[Index] = getPoint(text.utf8()); }, true};

// The style of a text without the text: the markup of one letter in it.
const Encoding kTextStyle{[](const CAgg& value) {
                            // A copy is changed, so the record keeps its own value. The one letter
                            // gives the markup a run to carry the style.
                            CAgg run = value;
                            run.remove("endParagraph");
                            run["text"] = "x";
                            return Text(MarkupOfRuns(CAgg::Vector{std::move(run)}));
                          },
                          [](const CEStr& text, CAgg& value) {
                            // Only the first run counts. If nothing is left of it without its
                            // text, there was no style, and the value stays void.
                            CAgg style = RunsOfMarkup(text)[0];
                            style.remove("text");
                            if (!style.isCollectionTypeEmpty()) value = std::move(style);
                          }};

// --- Rows ------------------------------------------------------------------------------------------------

AnnotFields fieldsOf(std::initializer_list<AnnotFields> groups) {
  AnnotFields all = {
      {CommentAttribute::kPage, page_K, kInteger},
      {CommentAttribute::kName, name_K, kFilledText},
      {CommentAttribute::kRect, rect_K, kRect},
      {CommentAttribute::kDate, modDate_K, kDate},
      {CommentAttribute::kCreationDate, creationDate_K, kDate},
      {CommentAttribute::kInReplyTo, inReplyTo_K, kText},
      {CommentAttribute::kReplyType, refType_K, kWord},
      {"opacity", opacity_K, kNumber},
      {CommentAttribute::kSubject, subject_K, kText},
      {"intent", intent_K, kWord},
      {"color", strokeColor_K, kColor},
      // Every kind has a border among its properties, also those that never draw one.
      {"width", width_K, kNumber},
      {"dashes", dash_K, kNumbers},
      {"style", style_K, kAtom},
      {"intensity", borderEffectIntensity_K, kNumber},
      {"borderEffectStyle", borderEffectStyle_K, kAtom},
  };
  // Rows hold references, so they can be copied but not assigned: appending works, while sorting
  // them or inserting in the middle would not compile. The groups may go away afterwards, since
  // what the rows refer to does not live in them.
  for (const AnnotFields& group : groups)
    for (const AnnotField& field : group) all.push_back(field);
  return all;
}

std::vector<AnnotElement> makeElements() {
  const AnnotFields turned = {{"rotate", rotate_K, kInteger}};
  const AnnotFields filled = {{"interior-color", fillColor_K, kColor}};
  const AnnotFields fringed = {{"fringe", RD_K, kNumbers}};
  const AnnotFields arrows = {{"head", arrowBegin_K, kWord}, {"tail", arrowEnd_K, kWord}};
  const AnnotFields vertices = {{"vertices", vertices_K, kVertices, AnnotField::kChild}};
  const AnnotFields quads = {{"coords", quads_K, kQuads}};
  const AnnotFields ownText = {
      {"alignment", alignment_K, kInteger}, {"textFont", textFont_K, kAtom}, {"textSize", textSize_K, kNumber}};

  // The rectangle's attribute is read a second time here, for the point; the common row has
  // already put all four sides under rect_K.
  const AnnotFields note = {{CommentAttribute::kRect, point_K, kCornerOfRect},
                            {"icon", noteIcon_K, kIcon},
                            {"state", state_K, kWordOrEmpty},
                            {"statemodel", stateModel_K, kWordOrEmpty}};
  const AnnotFields freeText = {{"callout", callout_K, kNumbers},
                                {"lineEnding", lineEnding_K, kAtom},
                                {"linespacing", linespacing_K, kNumber},
                                {"richDefaults", richDefaults_K, kTextStyle, AnnotField::kChild}};
  const AnnotFields ends = {{"start", points_K, kEndOfLine<0>}, {"end", points_K, kEndOfLine<1>}};
  const AnnotFields dimension = {{"leaderLength", leaderLength_K, kNumber}, {"leaderExtend", leaderExtend_K, kNumber},
                                 {"leaderOffset", leaderOffset_K, kNumber}, {"doCaption", doCaption_K, kYesOrNo},
                                 {"captionStyle", captionStyle_K, kAtom},   {"capOffsetH", capOffsetH_K, kInteger},
                                 {"capOffsetV", capOffsetV_K, kInteger}};
  // The fill colour has an attribute name of its own here, so this kind does without the group
  // "filled": with both, one key would be written under two names.
  const AnnotFields redaction = {{"overlay-text", overlayText_K, kText},
                                 {"overlay-text-repeat", repeat_K, kYesOrNothing},
                                 {"fillColor", fillColor_K, kColor},
                                 {"textColor", textColor_K, kColor},
                                 {"TOVR_OverlayCode", TOVR_OverlayCode_K, kIntegers, AnnotField::kChild}};
  const AnnotFields caret = {{"symbol", caretSymbol_K, kWord}};
  // A stamp calls its rotate_K "rotation" and for the same reason does without "turned".
  const AnnotFields stamp = {{"icon", AP_K, kWord}, {"rotation", rotate_K, kInteger}};
  const AnnotFields file = {{"point", point_K, kPoint}, {"icon", attachIcon_K, kIcon}};
  const AnnotFields sound = {{"point", point_K, kPoint}, {"icon", soundIcon_K, kIcon}};

  // The second member becomes the local name of the element. Ink has no row for its strokes,
  // because they are nested two levels deep; readGestures and writeGestures in CRSSAnnot.cc handle
  // them.
  return {
      {Text_K, "text", fieldsOf({turned, note})},
      {FreeText_K, "freetext", fieldsOf({turned, filled, fringed, arrows, ownText, freeText})},
      {Line_K, "line", fieldsOf({turned, filled, arrows, dimension, ends})},
      {Square_K, "square", fieldsOf({turned, filled, fringed})},
      {Circle_K, "cirle", fieldsOf({turned, filled, fringed})},  // so it is spelt in all feeds
      {Polygon_K, "polygon", fieldsOf({turned, filled, fringed, vertices})},
      {PolyLine_K, "polyline", fieldsOf({turned, filled, arrows, dimension, vertices})},
      {Underline_K, "underline", fieldsOf({turned, quads})},
      {Highlight_K, "highlight", fieldsOf({turned, quads})},
      {Redact_K, "redact", fieldsOf({turned, quads, ownText, redaction})},
      {Squiggly_K, "squiggly", fieldsOf({turned, quads})},
      {StrikeOut_K, "strikeout", fieldsOf({turned, quads})},
      {Stamp_K, "stamp", fieldsOf({stamp})},
      {Caret_K, "caret", fieldsOf({turned, fringed, caret})},
      {Ink_K, "ink", fieldsOf({turned})},
      {FileAttachment_K, "fileattachment", fieldsOf({turned, file})},
      {Sound_K, "sound", fieldsOf({turned, sound})},
  };
}

}  // namespace

// Every call answers the same vector. CRSSAnnot::Fields keeps pointers to the rows in it, so it
// must not be changed once it is built.
const std::vector<AnnotElement>& AnnotElements() {
  static const std::vector<AnnotElement> elements = makeElements();
  return elements;
}

// These rows are for the popup child, not for the comment's own element. A popup that does not say
// whether it is open is read as closed.
const AnnotFields& PopupFields() {
  static const AnnotFields fields = {{"open", popupOpen_K, kYesOrNothing}, {"rect", popupRect_K, kFilledRect}};
  return fields;
}

// Void and an empty vector are answered without calling the host. The host's text is adopted by a
// temporary, which lasts until the CEStr has been made from it.
CEStr MarkupOfRuns(const CAgg& runs) {
  if (runs.getType() == CAgg::kVoid || runs == CAgg(CAgg::Vector())) return "";
  return CEStr(CHSText::adopt(CoreTool::runsToMarkup(CAgg2HSCab(runs).get(), nullptr, 1)).get());
}

// The cabinet has to outlive the conversion: the host fills it, HSCab2CAgg reads it, and only then
// does its owner go out of scope.
CAgg RunsOfMarkup(const CEStr& markup) {
  const HSCabinetOwner runs(HSExtra::newCabinet());
  CoreTool::parseMarkup(CHSText(markup.utf16()).get(), runs.get(), 0);
  return HSCab2CAgg(runs.get());
}
