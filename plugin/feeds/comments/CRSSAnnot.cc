/*
 * Converts between a comment's record and a feed item, for one kind of comment per object. What a
 * table row can describe goes through Fields in both directions; flags, ink strokes, the popup and
 * the 3D view have code of their own here. The properties travel in an element stored under the
 * item's VerboseExtension, in the form that CXMLReader::parseExtension produces, while the author
 * and the rich text stand in the item itself.
 */
#include "plugin/feeds/comments/CRSSAnnot.h"

#include <algorithm>
#include <span>

#include "plugin/feeds/comments/AttributeText.h"
#include "plugin/feeds/comments/ExDataText.h"
#include "plugin/net/http/HTTPUtils.h"
#include "plugin/platform/unix/ZStrings.h"
#include "resources/strings/feeds.h"
#include "synchronizer/shared/FeedNames.h"
#include "synchronizer/shared/ReviewFeedFormat.h"

namespace {

// --- Children in the verbose form --------------------------------------------------------------------------

const CEStr kPopup = MARQEL_XFDF_NAMESPACE ":popup", kView3D = MARQEL_XFDF_NAMESPACE ":view3D",
            kInkList = MARQEL_XFDF_NAMESPACE ":inklist", kGesture = MARQEL_XFDF_NAMESPACE ":gesture";

// Gives the "URI:local" form under which the verbose map holds its children.
CEStr keyOf(const char* name) { return std::string(MARQEL_XFDF_NAMESPACE ":") + name; }

// The reader stores a single child directly and several as a vector; this hides the difference.
// The span points into the element, which must stay alive and unchanged while it is used.
std::span<const CAgg> childrenOf(const CAgg& element, const CEStr& key) {
  const CAgg& entry = element[key][value_K];
  if (const CAgg::Vector* several = entry.getIf<CAgg::kVector>()) return *several;
  return {&entry, entry.getType() == CAgg::kVoid ? 0u : 1u};
}

const CAgg* firstChild(const CAgg& element, const CEStr& key) {
  const std::span<const CAgg> children = childrenOf(element, key);
  return children.empty() ? nullptr : &children.front();
}

// An element that holds children instead of a text gives the empty text.
CEStr textOf(const CAgg& element) {
  const CEStr* text = element[value_K].getIf<CAgg::kEStr>();
  return text ? *text : "";
}

// The map of children has texts as keys, since the feed writer looks for children only in such a map.
CAgg& addChild(CAgg& element, const CEStr& key) { return element.toMap()[key][value_K]; }

// --- What no row of a table can say ------------------------------------------------------------------------

// The flags of a comment, each written as the word of its property.
const CLazyAtom* const kFlags[] = {&hidden_K, &print_K,        &noView_K,      &readOnly_K,
                                   &lock_K,   &toggleNoView_K, &lockContents_K};

// Sets every flag, not only those named: "print,lock" makes these two true and the other five
// false, and a missing attribute makes all of them false.
void readFlags(const CAgg& element, CAgg& annot) {
  const std::vector<CEStr> words = split(element[attr_K][CommentAttribute::kFlags].toEStr(), ",");
  for (const CLazyAtom* flag : kFlags)
    annot[*flag] = std::ranges::any_of(words, [&](const CEStr& word) { return word.bytes() == flag->word(); });
}

void writeFlags(const CAgg& annot, CAgg& element) {
  std::string words;
  for (const CLazyAtom* flag : kFlags)
    if (annot[*flag].toHSBool()) words.append(words.empty() ? "" : ",").append(flag->word());
  if (!words.empty()) element[attr_K][CommentAttribute::kFlags] = words;
}

// Each gesture holds one stroke as points separated by semicolons.
void readGestures(const CAgg& element, CAgg& annot) {
  if (const CAgg* list = firstChild(element, kInkList))
    for (const CAgg& gesture : childrenOf(*list, kGesture))
      annot[gestures_K].toVector().emplace_back(getPoints(textOf(gesture).utf8()));
}

void writeGestures(const CAgg& annot, CAgg& element) {
  const CAgg::Vector* strokes = annot[gestures_K].getIf<CAgg::kVector>();
  // Without a list of strokes the element gets no inklist at all.
  if (!strokes) return;
  // Always a vector, even for one stroke; childrenOf accepts both forms.
  CAgg::Vector& gestures = addChild(addChild(element, kInkList), kGesture).toVector();
  for (const CAgg& stroke : *strokes)
    if (stroke.getType() == CAgg::kVector) gestures.emplace_back()[value_K] = setPoints(stroke);
}

}  // namespace

// Only pointers to the rows are kept, so the table passed in must outlive this object. The names
// of children get their namespace here, once, instead of at each read and write.
CRSSAnnot::Fields::Fields(const AnnotFields& rows) {
  for (const AnnotField& row : rows)
    rows_.emplace_back(row.place == AnnotField::kChild ? keyOf(row.name) : CEStr(row.name), &row);
}

// The element need not have all the fields: a missing one leaves the record's key alone, unless
// its encoding asks to be read anyway.
void CRSSAnnot::Fields::read(const CAgg& element, CAgg& annot) const {
  const CAgg& attributes = element[attr_K];
  for (const auto& [name, row] : rows_) {
    std::optional<CEStr> text;
    if (row->place == AnnotField::kAttribute) {
      if (const CEStr* given = attributes[name].getIf<CAgg::kEStr>()) text = *given;
    } else if (const CAgg* child = firstChild(element, name)) {
      text = textOf(*child);
    }
    if (!text && !row->encoding.isReadWhenMissing) continue;
    // The entry is made before it is read, and an earlier value is handed on, which lets the two
    // ends of a line fill one vector. If the encoding leaves the entry void, it is taken out
    // again.
    CAgg& value = annot[row->key];
    row->encoding.read(text ? *text : "", value);
    if (value.getType() == CAgg::kVoid) annot.remove(row->key);
  }
}

void CRSSAnnot::Fields::write(const CAgg& annot, CAgg& element) const {
  // Makes the map of attributes even when no row writes into it.
  CAgg::Map& attributes = element[attr_K].toMap();
  for (const auto& [name, row] : rows_) {
    const CAgg& value = annot[row->key];
    std::optional<CEStr> text = value.getType() == CAgg::kVoid ? std::nullopt : row->encoding.write(value);
    if (!text) continue;
    (row->place == AnnotField::kChild ? addChild(element, name)[value_K] : attributes[name]) = *std::move(text);
  }
}

// The kind is put into the title here, since it is the same for every item; the user's name is
// filled in by convertToRSS.
CRSSAnnot::CRSSAnnot(const AnnotElement& kind)
    : kind_(kind),
      elementName_(keyOf(kind.name)),
      title_(CEStr(miGetZString(IDS_COLLAB_ITEM_TITLE)).replace("{COLLAB_TYPE}", kind.type.word())),
      fields_(kind.fields),
      popupFields_(PopupFields()) {}

bool CRSSAnnot::hasEnclosure() const {
  return getType() == Stamp_K || getType() == FileAttachment_K || getType() == Sound_K;
}

CAgg CRSSAnnot::convertToAnnot(const CAgg& item, const CAgg& element) const {
  CAgg annot;
  annot[type_K] = getType();
  annot[author_K] = item[Author_K].toEStr();
  annot[richContents_K] = RunsOfMarkup(item[Description_K].toEStr());
  fields_.read(element, annot);
  readFlags(element, annot);
  // Without a popup child its rows are not read, so the record does not even get popupOpen_K as
  // false.
  if (const CAgg* popup = firstChild(element, kPopup)) popupFields_.read(*popup, annot);
  if (const CAgg* view = firstChild(element, kView3D))
    if (CAgg data = ExDataOfText(textOf(*view)); data.getType() != CAgg::kVoid) annot[exdata_K] = std::move(data);

  if (getType() == Ink_K) readGestures(element, annot);
  // Has to come after the fields are read, since they set the rectangle. A stamp has no row for a
  // point and so keeps its rectangle.
  if (hasEnclosure() && annot.has(point_K)) annot[rect_K] = CAgg();  // the icon knows its size
  return annot;
}

CAgg CRSSAnnot::convertToRSS(const CAgg& annot) const {
  const CEStr author = annot[author_K].toEStr();
  CAgg item;
  item[Guid_K] = guidOfComment(std::to_string(annot[page_K].toHSInt32()), annot[name_K].toEStr().utf8());
  item[Author_K] = author;
  item[Title_K] = CEStr(title_).replace("{COLLAB_USER}", author);
  if (CEStr markup = MarkupOfRuns(annot[richContents_K]); !markup.isEmpty()) {
    // The hash is taken before the markup is moved away in the next line.
    item[Hash_K] = makeMD5String(markup);
    item[Description_K] = std::move(markup);
  }
  // The element's full name is the key, and convertToAnnot expects to be given what is stored
  // under it.
  item[VerboseExtension_K][elementName_] = elementOf(annot);
  return item;
}

CAgg CRSSAnnot::elementOf(const CAgg& annot) const {
  CAgg element = CAgg::Map();
  fields_.write(annot, element);
  writeFlags(annot, element);
  if (CEStr author = annot[author_K].toEStr(); !author.isEmpty()) element[attr_K]["title"] = std::move(author);
  // The popup child is written when the record says whether it is open, even if it says no, or
  // when there is a rectangle; otherwise an empty child would be read back as a closed popup.
  if (annot.has(popupOpen_K) || !setVectorString(annot[popupRect_K]).empty())
    popupFields_.write(annot, addChild(element, kPopup));
  if (CEStr data = TextOfExData(annot[exdata_K]); !data.isEmpty())
    addChild(element, kView3D)[value_K] = std::move(data);
  if (getType() == Ink_K) writeGestures(annot, element);
  return element;
}
