/*
 * Maps each toolbar mode to a title and an ordered set of widgets, by way of a constant table. The
 * table holds plain function pointers, each an instance of a template with the widget's
 * constructor arguments built in, so nothing is constructed until newPropbarWidgets walks a row
 * and calls them. Both public functions index the table directly by mode. That is sound only while
 * the rows stand in the order of the modes, which the static_assert after the table checks: a row
 * out of place stops the build.
 */
#include "plugin/ui/propbar/PropbarRows.h"

#include <algorithm>

#include "plugin/core/CLazyAtom.h"
#include "plugin/ui/propbar/CAuthorWidget.h"
#include "plugin/ui/propbar/CRichTextWidget.h"
#include "plugin/ui/propbar/CStickyWidget.h"
#include "plugin/ui/propbar/ColorWidgets.h"
#include "plugin/ui/propbar/MenuWidgets.h"
#include "plugin/ui/propbar/StrokeWidgets.h"
#include "resources/strings/properties.h"

namespace {

using namespace MarqelPropsUIUtil;

// Makes a widget for the row of that subtype.
using Maker = std::unique_ptr<CPropWidget> (*)(HSAtom type);

// The extra constructor arguments are template arguments, so each combination becomes a function
// of its own with the one signature that the table needs. For example, cover calls
// CColorWidget(type, &fillColor_K, kPickMarkupColor, true). The atoms are passed by address
// because a template argument must be a constant.
template <class Widget, auto... Arguments>
std::unique_ptr<CPropWidget> make(HSAtom type) {
  return std::make_unique<Widget>(type, Arguments...);
}
// For widgets that are built without a subtype. It takes the argument and drops it, so that the
// caller can treat every maker alike.
template <class Widget>
std::unique_ptr<CPropWidget> makeForAny(HSAtom) {
  return std::make_unique<Widget>();
}

constexpr bool kGreyWithoutBorder = true;
// This one and line both edit the stroke colour; they differ only in the kind of picker that the
// view is given.
constexpr Maker color = &make<CColorWidget, &strokeColor_K, kPickMarkupColor>;
constexpr Maker line = &make<CColorWidget, &strokeColor_K, kPickStrokeColor>;
constexpr Maker fill = &make<CColorWidget, &fillColor_K, kPickFillColor>;
// Goes grey while the width is zero, as borderWidth does. The style widget beside them in the free
// text rows stays enabled, so a border can be chosen again there.
constexpr Maker border = &make<CColorWidget, &strokeColor_K, kPickStrokeColor, kGreyWithoutBorder>;
// Edits the fill colour although it has the markup picker: the key decides what is written, the
// picker only how it is chosen.
constexpr Maker cover = &make<CColorWidget, &fillColor_K, kPickMarkupColor, kGreyWithoutBorder>;
constexpr Maker opacity = &make<COpacityWidget>;
constexpr Maker dashes = &make<CStrokeStyleWidget, kPlainStyles>;
// The mask must be exactly kCloudyStyles. CStrokeStyleWidget compares for equality to recognise
// the cloud tool, so a further flag here would stop it from making that tool cloudy.
constexpr Maker clouds = &make<CStrokeStyleWidget, kCloudyStyles>;
constexpr Maker styles = &make<CStrokeStyleWidget, kPlainStyles | kCloudyStyles>;
// The flag for no border does more than add an entry: it also makes the style widget read a width
// of zero as no border.
constexpr Maker borderStyles = &make<CStrokeStyleWidget, kNoBorderStyle | kPlainStyles | kCloudyStyles>;
constexpr Maker width = &make<CStrokeWidthWidget>;
constexpr Maker borderWidth = &make<CStrokeWidthWidget, kGreyWithoutBorder>;
constexpr Maker arrows = &make<CArrowListWidget>;
constexpr Maker underline = &make<CUnderlineStyleWidget>;
constexpr Maker icon = &make<CIconListWidget>;
constexpr Maker author = &makeForAny<CAuthorWidget>;
constexpr Maker sticky = &makeForAny<CStickyWidget>;
constexpr Maker popupColor = &makeForAny<CPopupColorWidget>;
constexpr Maker richText = &makeForAny<CRichTextWidget>;

// The subtype is a reference to a lazy atom and becomes an HSAtom only when a maker is called.
// That lets the table be constexpr, while atoms are values of the running host.
struct Row {
  PropbarMode mode;
  StrIDS title;
  const CLazyAtom& type;
  // Seven is the length of the longest rows, such as that of the arrow tool. A row with an eighth
  // widget does not compile until this grows.
  Maker widgets[7];  // the rest are null
};

// clang-format off
constexpr Row kRows[kPropbarModeCount] = {
    {kPropbarGeneric, IDS_PROPS_TITLE_GENERIC, Annot_K, {author}},
    {kPropbarArrowTool, IDS_PROPS_TITLE_ARROW_TOOL, Line_K, {line, dashes, width, arrows, opacity, author, sticky}},
    {kPropbarCaret, IDS_PROPS_TITLE_CARET, Caret_K, {color, underline, opacity, author}},
    {kPropbarCircle, IDS_PROPS_TITLE_CIRCLE, Circle_K, {fill, line, styles, width, opacity, author}},
    {kPropbarCircleTool, IDS_PROPS_TITLE_CIRCLE_TOOL, Circle_K, {fill, line, styles, width, opacity, author, sticky}},
    {kPropbarCloudTool, IDS_PROPS_TITLE_CLOUD_TOOL, Polygon_K, {fill, line, clouds, width, opacity, author, sticky}},
    {kPropbarEraserTool, IDS_PROPS_TITLE_ERASER_TOOL, Annot_K, {author, sticky}},
    {kPropbarFileAttach, IDS_PROPS_TITLE_FILE_ATTACH, FileAttachment_K, {color, icon, opacity, author}},
    {kPropbarFileAttachTool, IDS_PROPS_TITLE_FILE_ATTACH_TOOL, FileAttachment_K,
     {color, icon, opacity, author, sticky}},
    {kPropbarFreeText, IDS_PROPS_TITLE_FREE_TEXT, FreeText_K,
     {fill, border, borderStyles, borderWidth, opacity, author}},
    {kPropbarFreeTextTool, IDS_PROPS_TITLE_FREE_TEXT_TOOL, FreeText_K,
     {fill, border, borderStyles, borderWidth, opacity, author, sticky}},
    {kPropbarFreeTextCallout, IDS_PROPS_TITLE_FREE_TEXT_CALLOUT, FreeText_K,
     {fill, border, borderStyles, borderWidth, opacity, author}},
    {kPropbarFreeTextCalloutTool, IDS_PROPS_TITLE_FREE_TEXT_CALLOUT_TOOL, FreeText_K,
     {fill, border, borderStyles, borderWidth, opacity, author, sticky}},
    {kPropbarGenericOpacity, IDS_PROPS_TITLE_GENERIC, Annot_K, {author, opacity}},
    {kPropbarHighlight, IDS_PROPS_TITLE_HIGHLIGHT, Highlight_K, {color, underline, opacity, author}},
    {kPropbarHighlightTool, IDS_PROPS_TITLE_HIGHLIGHT_TOOL, Highlight_K, {color, opacity, author, sticky}},
    {kPropbarInk, IDS_PROPS_TITLE_INK, Ink_K, {line, width, opacity, author}},
    {kPropbarInkTool, IDS_PROPS_TITLE_INK_TOOL, Ink_K, {line, width, opacity, author, sticky}},
    {kPropbarLine, IDS_PROPS_TITLE_LINE, Line_K, {line, dashes, width, arrows, opacity, author}},
    {kPropbarLineTool, IDS_PROPS_TITLE_LINE_TOOL, Line_K, {line, dashes, width, arrows, opacity, author, sticky}},
    {kPropbarLineDimension, IDS_PROPS_TITLE_LINE_DIMENSION, Line_K, {line, dashes, width, arrows, opacity, author}},
    {kPropbarNote, IDS_PROPS_TITLE_NOTE, Text_K, {color, icon, opacity, author}},
    {kPropbarNoteTool, IDS_PROPS_TITLE_NOTE_TOOL, Text_K, {color, icon, opacity, author, sticky}},
    {kPropbarPolygon, IDS_PROPS_TITLE_POLYGON, Polygon_K, {fill, line, styles, width, opacity, author}},
    {kPropbarPolygonTool, IDS_PROPS_TITLE_POLYGON_TOOL, Polygon_K,
     {fill, line, styles, width, opacity, author, sticky}},
    {kPropbarPolyLine, IDS_PROPS_TITLE_POLYLINE, PolyLine_K, {line, dashes, width, arrows, opacity, author}},
    {kPropbarPolyLineTool, IDS_PROPS_TITLE_POLYLINE_TOOL, PolyLine_K,
     {line, dashes, width, arrows, opacity, author, sticky}},
    {kPropbarPopup, IDS_PROPS_TITLE_POPUP, Annot_K, {popupColor, richText}},
    {kPropbarSound, IDS_PROPS_TITLE_SOUND, Sound_K, {color, icon, opacity, author}},
    {kPropbarSoundTool, IDS_PROPS_TITLE_SOUND_TOOL, Sound_K, {color, icon, opacity, author, sticky}},
    {kPropbarSquare, IDS_PROPS_TITLE_SQUARE, Square_K, {fill, line, styles, width, opacity, author}},
    {kPropbarSquareTool, IDS_PROPS_TITLE_SQUARE_TOOL, Square_K, {fill, line, styles, width, opacity, author, sticky}},
    {kPropbarStamp, IDS_PROPS_TITLE_STAMP, Stamp_K, {color, opacity, author}},
    {kPropbarStampTool, IDS_PROPS_TITLE_STAMP_TOOL, Stamp_K, {color, opacity, author, sticky}},
    {kPropbarStrikeOut, IDS_PROPS_TITLE_STRIKE_OUT, StrikeOut_K, {color, underline, opacity, author}},
    {kPropbarStrikeOutTool, IDS_PROPS_TITLE_STRIKE_OUT_TOOL, StrikeOut_K, {color, opacity, author, sticky}},
    {kPropbarUnderline, IDS_PROPS_TITLE_UNDERLINE, Underline_K, {color, underline, opacity, author}},
    {kPropbarUnderlineTool, IDS_PROPS_TITLE_UNDERLINE_TOOL, Underline_K, {color, underline, opacity, author, sticky}},
    {kPropbarRedact, IDS_PROPS_TITLE_REDACT, Redact_K, {cover, author}},
    {kPropbarRedactTool, IDS_PROPS_TITLE_REDACT_TOOL, Redact_K, {cover, author, sticky}},
};
// clang-format on
static_assert(std::ranges::all_of(kRows, [](const Row& row) { return &row == &kRows[row.mode]; }));

}  // namespace

// The mode must be below kPropbarModeCount, since it is used as an index as it stands.
StrIDS getPropbarTitle(PropbarMode mode) { return kRows[mode].title; }

std::vector<std::unique_ptr<CPropWidget>> newPropbarWidgets(PropbarMode mode) {
  std::vector<std::unique_ptr<CPropWidget>> widgets;
  // The order in the row is the order in the toolbar. Null slots are skipped, so the row for
  // kPropbarRedact, with two makers and five nulls, gives two widgets. Each call makes new ones,
  // which the caller owns.
  for (const Maker maker : kRows[mode].widgets)
    if (maker) widgets.push_back(maker(kRows[mode].type));
  return widgets;
}
