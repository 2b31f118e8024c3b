/*
 * Edits the text of a comment in place on its page and tells the plug-in about it through
 * callbacks. openSession makes the session the selection of its document, so the edit ends when
 * that selection is cleared. Typing, deleting and undo run through change(), which asks the
 * plug-in, replaces the text, lays it out, records the step, refits the box and reports. A
 * callback may end the edit and free the session, so code that follows one must first learn
 * whether the session still exists. Layout uses reading coordinates, which a matrix turns into
 * page space.
 */
#include "host/text/EditSessions.h"

#include <algorithm>
#include <cmath>
#include <limits>
#include <numeric>

#include "host/api/HavrView.h"
#include "host/api/Notifications.h"
#include "host/api/viewer/LongComments.h"
#include "host/api/viewer/StoredEdits.h"
#include "host/api/viewer/TextOnPage.h"
#include "host/api/viewer/TypedComments.h"
#include "host/core/Encodings.h"
#include "host/core/Errors.h"
#include "host/core/FixedNumbers.h"
#include "host/core/HostStart.h"
#include "host/core/Texts.h"
#include "host/pdf/pages/Pages.h"
#include "host/text/RichContents.h"
#include "host/text/RichMarkup.h"
#include "host/text/TextStart.h"

// The type behind the handles that plug-ins hold. Sessions are created as this type, which makes
// the casts from EditSession back to a handle valid.
struct ATSEditSessionRec : viewer::EditSession {
  using EditSession::EditSession;
};

namespace viewer {
namespace {

constexpr const char* kSelectionType = "HavrTextEditSelection";
constexpr double kNarrowest = 4;  // a box that holds only the caret
constexpr double kSlack = 0.5;    // so that rounding never breaks the longest line

struct Sessions {
  std::vector<ATSEditSession> all;   // also ended ones that nobody has freed yet
  std::vector<ATSEditSession> open;  // one a document at most
  EditScreenMaker* newScreen = nullptr;
};
Sessions& sessions() {
  static auto& instance = *new Sessions;
  return instance;
}

// Tells sessions apart where an address cannot, because a new session may get the memory of a
// freed one.
uint64_t nextSerial() {
  static uint64_t serial = 0;
  return ++serial;
}

// Maps reading coordinates, with x along the line and y down the lines, to the page, whose y goes
// up. Unrotated, (10, 5) in a box with left 100 and top 700 is (110, 695). At 90 degrees with left
// 100 and bottom 200 it is (105, 210): lines run upwards and follow each other to the right.
cairo_matrix_t readingMatrix(const HSFixedRect& rect, int rotation) {
  const double left = toDouble(rect.left), right = toDouble(rect.right);
  const double top = toDouble(rect.top), bottom = toDouble(rect.bottom);
  // Brings negative angles into range, so -90 becomes 270. Angles other than quarter turns count
  // as unrotated.
  switch ((rotation % 360 + 360) % 360) {
    case 90:
      return {0, 1, 1, 0, left, bottom};
    case 180:
      return {-1, 0, 0, 1, right, bottom};
    case 270:
      return {0, -1, -1, 0, right, top};
    default:
      return {1, 0, 0, -1, left, top};
  }
}

// The line of a callout reaches out on one or two sides; the border is as wide on all four.
HSFixed borderOf(const HSFixedRect& margins) {
  return std::max(0, std::min({margins.left, margins.top, margins.right, margins.bottom}));
}

HSFixedRect withoutBorder(const HSFixedRect& page, HSFixed border) {
  return {page.left + border, page.top - border, page.right - border, page.bottom + border};
}

// Moves a side of the box back onto the page. One that is longer than the page ends where the page does, unless it was
// longer from the start.
void keepOnPage(double& start, double& length, double pageStart, double pageLength, double first) {
  // On a page from 0 to 500, a box of length 100 at 450 moves back to 400, and one that has grown
  // to 700 is cut to 500 and starts at 0. The outer max decides when the length exceeds the page.
  length = std::min(length, std::max(pageLength, first));
  start = std::max(pageStart, std::min(start, pageStart + pageLength - length));
}

// Answers where the text may be: the rectangle without its margins, unless they leave nothing.
HSFixedRect boxInside(const HSFixedRect& rect, const HSFixedRect& margins) {
  // Page coordinates grow upwards, so a margin lowers the top and raises the bottom. Margins of 6
  // on both sides of a width of 10 would put left at 6 and right at 4, so the whole rectangle is
  // used.
  const HSFixedRect box{rect.left + margins.left, rect.top - margins.top, rect.right - margins.right,
                        rect.bottom + margins.bottom};
  return box.left < box.right && box.bottom < box.top ? box : rect;
}

RunStyle defaultsOf(const ATSInteractiveParamsRec& parameters) {
  RunStyle style = styleOf(parameters.attributes);
  style.families = {style.font.value_or("Helvetica")};
  style.font.reset();
  if (!style.size) style.size = 12;
  if (parameters.flags & kEditRightToLeft) style.direction = "rtl";
  return style;
}

// Comments of other programs often have plain contents only. "left" is what every text has that nobody has aligned:
// such a text begins where its language does.
RichText textOf(PDAnnot annotation, HSText given) {
  const bool isGiven = !unitsOf(given).empty();
  const OwnedCabinet contents(isGiven ? nullptr : HavrTextServices::annotationRichContents(annotation));
  RichText text = isGiven ? runsOfText(unitsOf(given)) : runsOf(contents.get());
  for (RichRun& run : text)
    if (run.style.alignment == "left") run.style.alignment.reset();
  return text;
}

// Counted in UTF-16 units, like the positions in the text, so an emoji beyond U+FFFF counts as
// two.
size_t lengthOf(const RichText& text) {
  size_t length = 0;
  for (const RichRun& run : text) length += run.text.size();
  return length;
}

// The page on which a call-back looks up comments, for as long as it runs.
class ConversionPage {
 public:
  ConversionPage(HVPageView view, int32_t page) : view_(view), before_(HavrView::setConversionPage(view, page)) {}
  ~ConversionPage() {
    // An exception that left a destructor would end the program.
    shielded([this] { HavrView::setConversionPage(view_, before_); });
  }
  ConversionPage(const ConversionPage&) = delete;
  ConversionPage& operator=(const ConversionPage&) = delete;

 private:
  HVPageView view_;
  int32_t before_;
};

}  // namespace

void setEditScreenMaker(EditScreenMaker* maker) { sessions().newScreen = maker; }

// --- Opening and ending -------------------------------------------------------------------------------

EditSession::EditSession(PDAnnot annotation, HVPageView pageView, const ATSInteractiveParamsRec& parameters,
                         const HavrTextEditCallbacks& callbacks, void* clientData)
    : annotation_(annotation),
      pageView_(pageView),
      document_(HavrView::documentOfPageView(pageView)),
      page_(PDModel::annotationPageNumber(annotation)),
      parameters_(parameters),
      title_(parameters.title ? utf8Of(parameters.title) : "Text Properties"),
      callbacks_(callbacks),
      clientData_(clientData),
      serial_(nextSerial()),
      box_(boxInside(parameters.rect, parameters.margins)),
      backgroundRect_(parameters.rect),
      text_(textOf(annotation, parameters.richText), defaultsOf(parameters)) {
  toUser_ = readingMatrix(box_, parameters.rotation);
  cairo_matrix_t toReading = toUser_;
  cairo_matrix_invert(&toReading);
  // A rotation can swap the corners, so the smaller value is taken on both axes.
  const auto areaOf = [&toReading](const HSFixedRect& rect) {
    double x1 = toDouble(rect.left), y1 = toDouble(rect.top), x2 = toDouble(rect.right), y2 = toDouble(rect.bottom);
    cairo_matrix_transform_point(&toReading, &x1, &y1);
    cairo_matrix_transform_point(&toReading, &x2, &y2);
    return Area{std::min(x1, x2), std::min(y1, y2), std::abs(x1 - x2), std::abs(y1 - y2)};
  };
  // The origin is where the box begins, so this area starts at 0, 0. If the box lies 100 from the
  // left edge of an unrotated page without a border, reach_ starts at -100.
  first_ = areaOf(box_);
  const PDDoc document = HavrView::modelDocumentOf(document_);
  const HSFixedRect page = cropBoxOf(documentOf(document).part<PageList>().at(page_));
  reach_ = areaOf(withoutBorder(page, borderOf(parameters.margins)));
  // widest() reads first_ and reach_, which therefore have to be set by now.
  text_.setWidth(lineLength_ = widest(), !grows());
  anchor_ = caret_ = text_.length();
  wasStored();
}

bool EditSession::isChanged() const {
  return text_.length() != lengthOf(stored_) || text_.runs(0, text_.length()) != stored_;
}

void EditSession::wasStored() {
  stored_ = text_.runs(0, text_.length());
  tellTyping(false);
}

void EditSession::tellTyping(bool isTyped) {
  // Reports a switch, not each call: std::exchange stores the new value and hands back the former
  // one.
  if (std::exchange(isTyped_, isTyped) != isTyped) HavrViewUserInterface::commentIsTyped(document_, isTyped);
}

void EditSession::open() {
  // The box is fitted first, so that the background and the screen are made for its final size.
  fitBox(text_.layOut());
  if (callbacks_.generateBackground) shielded([this] { background_ = callbacks_.generateBackground(clientData_); });
  if (sessions().newScreen) screen_ = sessions().newScreen(*this);
}

void EditSession::end() {
  dropUnfinished();
  tellTyping(false);  // what was typed is a change of the comment now, or none
  // Taken out of the member, so later calls find no screen. The local lives until this method
  // returns, when the session may be freed already, so the destructor of a screen must not use the
  // session.
  const std::unique_ptr<EditScreen> screen = std::move(screen_);
  if (screen) screen->editEnds();
  // Copied because the plug-in may free the session in finalizeEditSession. After that call no
  // member may be touched.
  const HVPageView view = pageView_;
  const int32_t page = page_;
  if (HavrView::annotationHasFocus(view, annotation_)) HavrView::clearFocusAnnotation(view);
  shielded([&] {
    const ConversionPage current(view, page);
    if (callbacks_.finalizeEditSession) callbacks_.finalizeEditSession(clientData_);
    // The session is freed by now.
  });
}

EditSession* activeEdit(HVDoc document) {
  const auto found = std::ranges::find(sessions().open, document, &EditSession::document);
  return found == sessions().open.end() ? nullptr : *found;
}

void endEdit(HVDoc document) {
  // Clearing the selection is what ends an edit: the notification reaches selectionWasCleared(),
  // which calls end().
  if (activeEdit(document)) HavrView::clearSelection(document, true);
}

// --- The box ------------------------------------------------------------------------------------------

cairo_matrix_t EditSession::toUserSpace() const {
  cairo_matrix_t matrix = toUser_;
  // Cairo applies this translation before toUser_. With textTop_ at 0 and 30 scrolled off the top,
  // a line at 40 in the text lies 10 below the start of the box.
  cairo_matrix_translate(&matrix, textLeft_, textTop_ - shown_.top);
  return matrix;
}

double EditSession::textHeight() const {
  const EditableText::Caret last = text_.caretAt(text_.length());
  return last.top + last.height;
}

// A box gets taller first. When its page is not tall enough for the text, its lines get longer, and short again when it
// is.
EditableText::Extent EditSession::layOut() {
  constexpr double kNearEnough = 8;
  EditableText::Extent extent = text_.layOut();
  if (isCaption()) return extent;
  // Lays out again with another line length and answers whether the text now fits the height of
  // the page. Lines may change from the first one on, so changedTop becomes 0, and the lower end
  // is the larger of the old and the new one.
  const auto breakAt = [&](double length, bool isFixed) {
    text_.setWidth(lineLength_ = length, isFixed && !grows());
    const double changedBottom = extent.changedBottom;  // nobody has drawn that yet
    extent = text_.layOut();
    extent.changedTop = 0;
    extent.changedBottom = std::max(extent.changedBottom, changedBottom);
    return extent.height <= reach_.height;
  };
  const double first = widest();
  // Going back to short lines costs a layout, so areas are compared first. Text of 390 by 300
  // covers 117000; lines of 200 over a height of 700 offer 140000, so it is tried. If the text
  // does not fit after all, the search below makes the lines longer again.
  if (lineLength_ > first && extent.width * extent.height < first * reach_.height) breakAt(first, true);
  if (extent.height <= reach_.height || lineLength_ >= reach_.width) return extent;
  double shortest = lineLength_, longest = reach_.width;
  if (!breakAt(longest, false)) return extent;  // as wide as its longest line
  // Halving keeps two facts: at shortest the text is too tall, at longest it fits. Between 200 and
  // 600 the gap of 400 shrinks to 6.25 in six rounds.
  while (longest - shortest > kNearEnough) {
    const double middle = std::midpoint(shortest, longest);
    (breakAt(middle, true) ? longest : shortest) = middle;
  }
  // The last length tried may have been too short, so the one known to fit is laid out again.
  breakAt(longest, true);
  return extent;
}

bool EditSession::isTooLong() const { return textHeight() > shown_.height + kSlack; }

void EditSession::showLineOfCaret() {
  const EditableText::Caret caret = text_.caretAt(caret_);
  const double lowest = isTooLong() ? textHeight() - shown_.height : 0;
  // Scrolls as little as needed. With a height of 100 shown from 0 and a caret from 120 to 134,
  // the top moves to 34; a caret above the view becomes the top itself. lowest stops the view at
  // the end of the text and is 0 when everything fits.
  const double top = std::min({std::max(shown_.top, caret.top + caret.height - shown_.height), caret.top, lowest});
  if (std::exchange(shown_.top, top) != top && screen_) screen_->caretMoved();
}

// A growing box breaks its lines where the page ends. Where that leaves little room it begins farther back.
double EditSession::widest() const {
  if (!grows()) return toDouble(parameters_.wrapWidth);
  if (isCaption()) return std::max(reach_.width, first_.width);
  const double toRight = reach_.left + reach_.width, toLeft = first_.width - reach_.left;
  const uint8_t alignment = parameters_.attributes.alignment;
  // toRight is measured from the left side of the box, toLeft from its right side. Centred text
  // grows both ways, so the nearer edge decides: a box of 100 on a page from -100 to 400 has 400
  // and 200, which leaves 2 * 200 - 100 = 300.
  const double room = alignment == 1 ? 2 * std::min(toRight, toLeft) - first_.width : alignment == 2 ? toLeft : toRight;
  const double least = kShortestTypedLine * toDouble(parameters_.attributes.size);
  // A shortest line is granted even where the room is less, since the box can be moved back, but
  // nothing gets wider than the page.
  return std::min(std::max({room - kSlack, first_.width, least}), reach_.width);
}

EditSession::Area EditSession::areaFor(const EditableText::Extent& extent) const {
  const bool keepsSize = !grows() || isCaption();
  double width = grows() || lineLength_ > widest() ? extent.width + kSlack : first_.width;
  width = std::max({width, kNarrowest, toDouble(parameters_.minimumWidth), keepsSize ? first_.width : 0});
  const double height = std::max(extent.height, keepsSize ? first_.height : 0);
  const uint8_t alignment = parameters_.attributes.alignment;
  // Negative once the box has outgrown its first width. At 140 instead of 100, centred text begins
  // at -20 and right-aligned text at -40, so the middle or the right side stays in place.
  const double spare = first_.width - width;
  Area area{alignment == 1   ? spare / 2
            : alignment == 2 ? spare
                             : 0,
            isCaption() ? (first_.height - height) / 2 : 0, width, height};
  // No text is refused for want of room: at the end of the page the box gives way upwards, or back to where the lines
  // begin.
  if (!isCaption() && (grows() || height > first_.height)) {
    keepOnPage(area.left, area.width, reach_.left, reach_.width, first_.width);
    keepOnPage(area.top, area.height, reach_.top, reach_.height, first_.height);
  }
  return area;
}

// Answers whether the box has changed.
bool EditSession::fitBox(const EditableText::Extent& extent) {
  const Area area = areaFor(extent);
  textLeft_ = area.left + (isCaption() ? (area.width - extent.width) / 2 : 0);
  textTop_ = area.top + (isCaption() ? (area.height - extent.height) / 2 : 0);
  shown_.width = area.width;
  shown_.height = area.height;
  // Reads the size in shown_, so it has to follow the two lines above.
  showLineOfCaret();
  double x1 = area.left, y1 = area.top, x2 = area.left + area.width, y2 = area.top + area.height;
  cairo_matrix_transform_point(&toUser_, &x1, &y1);
  cairo_matrix_transform_point(&toUser_, &x2, &y2);
  // After a rotation either corner may be the upper or the left one. The comparison below is in
  // fixed numbers, so a difference too small for them is no new box.
  const HSFixedRect box{toFixed(std::min(x1, x2)), toFixed(std::max(y1, y2)), toFixed(std::max(x1, x2)),
                        toFixed(std::min(y1, y2))};
  return std::exchange(box_, box) != box;
}

namespace {

bool isOpen(HVDoc document, uint64_t serial) {
  // The document alone does not settle it: a callback may end this edit and open another in the
  // same document.
  const EditSession* const session = activeEdit(document);
  return session && session->serial() == serial;
}

}  // namespace

// Runs a call of the plug-in. False: the edit has ended in it, and the session is gone.
template <class Call>
bool EditSession::tell(Call&& call) {
  // Copied before the call, because the members may be gone after it. The answer rests on these
  // copies.
  const uint64_t serial = serial_;
  const HVDoc document = document_;
  shielded([&] {
    const ConversionPage current(pageView_, page_);
    // The callbacks are copied as well, since the session that holds them may be freed while one
    // of them runs.
    const HavrTextEditCallbacks callbacks = callbacks_;
    call(callbacks, clientData_);
  });
  return isOpen(document, serial);
}

// --- Selection ----------------------------------------------------------------------------------------

void EditSession::select(size_t anchor, size_t caret) {
  // Comes first because it shortens the text and moves the caret. The positions are then clipped
  // to what is left.
  dropUnfinished();
  anchor = std::min(anchor, text_.length());
  caret = std::min(caret, text_.length());
  column_.reset();
  if (anchor == anchor_ && caret == caret_) return;
  anchor_ = anchor;
  caret_ = caret;
  // A style chosen for typing belongs to the place where the caret was.
  typingStyle_.reset();
  showLineOfCaret();
  if (screen_) screen_->caretMoved();
  const OwnedText selected(newText(text_.units(selectionStart(), selectionEnd())));
  tell([&](const HavrTextEditCallbacks& plugin, void* data) {
    if (plugin.selectionDidChange)
      plugin.selectionDidChange(int32_t(selectionStart()), int32_t(selectionEnd()), selected.get(), data);
  });
}

void EditSession::moveCaretByLines(int lines, bool extends) {
  const EditableText::Caret caret = text_.caretAt(caret_);
  // The column of the first move is kept, so a caret that passes through a short line comes back
  // to its old x on a longer one.
  const double column = column_.value_or(caret.x);
  // One unit beyond the caret lies in the neighbouring line. Just the sign of lines is looked at,
  // so a call moves by one line.
  const double y = lines < 0 ? caret.top - 1 : caret.top + caret.height + 1;
  const EditableText::Caret last = text_.caretAt(text_.length());
  const size_t position = y < 0 ? 0 : y > last.top + last.height + 0.5 ? text_.length() : text_.positionAt(column, y);
  const uint64_t serial = serial_;
  const HVDoc document = document_;
  moveCaret(position, extends);
  // select() forgets the column, so it is put back after the move, provided that the session is
  // still there.
  if (isOpen(document, serial)) column_ = column;
}

RunStyle EditSession::selectedStyle() const {
  return hasSelection() ? text_.styleAt(selectionStart() + 1) : styleAtCaret();
}

RunStyle EditSession::styleAtCaret() const { return typingStyle_.value_or(text_.styleAt(selectionStart())); }

// --- Changes ------------------------------------------------------------------------------------------

bool EditSession::isKeyUsed(std::u16string_view keys, uint16_t modifiers) {
  const std::vector<uint16_t> units(keys.begin(), keys.end());
  bool isUsed = false;
  const bool isOpen = tell([&](const HavrTextEditCallbacks& plugin, void* data) {
    isUsed = plugin.keyDown && plugin.keyDown(units.data(), uint32_t(units.size()), int16_t(modifiers), data);
  });
  // An edit that ended in the callback counts as a used key, so that the caller does nothing more
  // with a session that is gone.
  return isUsed || !isOpen;
}

// False means that the plug-in refused or that the session is gone. A caller cannot tell which, so
// it must not touch the session then. Positions refer to the text before the change, and start
// must not lie beyond end.
bool EditSession::change(size_t start, size_t end, const RichText& text, Way way) {
  const OwnedText units(newText(plainText(text)));
  HavrTextEditChangeRec change{units.get(), int32_t(start), int32_t(end)};
  bool isValid = true;
  const bool isOpen = tell([&](const HavrTextEditCallbacks& plugin, void* data) {
    if (plugin.validateChange) isValid = plugin.validateChange(&change, data);
  });
  if (!isOpen || !isValid) return false;

  // The removed runs are copied before they are replaced, as undo needs them with their styles.
  Step step{start, text_.runs(start, end), text};
  for (RichRun& run : step.inserted) run.style.fillFrom(text_.styleAt(start));
  text_.replace(start, end, step.inserted);
  const EditableText::Extent extent = layOut();
  anchor_ = caret_ = start + lengthOf(step.inserted);
  column_.reset();
  typingStyle_.reset();
  record(std::move(step), way);
  // Deleting what was typed can bring back the stored text, so this may also report that nothing
  // is typed any more.
  tellTyping(isChanged());

  const HSFixedRect boxBefore = box_;
  const bool boxHasChanged = fitBox(extent);
  if (screen_) screen_->textChanged(extent.changedTop, extent.changedBottom);
  if (!tell([&](const HavrTextEditCallbacks& plugin, void* data) {
        if (plugin.postChange) plugin.postChange(&change, data);
      }))
    return false;
  if (boxHasChanged) {
    // The plug-in supplies the new background here, before the screen is told of the new box.
    if (!tellNewBox()) return false;
    if (screen_) screen_->boxChanged(boxBefore);
  }
  return tell([&](const HavrTextEditCallbacks& plugin, void* data) {
    if (plugin.selectionDidChange) plugin.selectionDidChange(int32_t(caret_), int32_t(caret_), nullptr, data);
  });
}

// The plug-in may draw another background round the new box, and tells how large that is.
bool EditSession::tellNewBox() {
  const HSFixedRect box = box_;
  HSFixedRect whole = box;
  MoxObj background;
  bool isTaken = false;
  if (!tell([&](const HavrTextEditCallbacks& plugin, void* data) {
        isTaken = plugin.controlRectDidChange && plugin.controlRectDidChange(&box, &whole, data);
        if (plugin.generateBackground) background = plugin.generateBackground(data);
      }))
    return false;
  // Taken over when the callbacks are done and the session is known to exist. The rectangle counts
  // if controlRectDidChange answered true; otherwise the former one stays.
  if (isTaken) backgroundRect_ = whole;
  background_ = background;
  return true;
}

bool EditSession::insert(RichText text) {
  dropUnfinished();
  const RunStyle style = styleAtCaret();
  for (RichRun& run : text) run.style.fillFrom(style);
  return change(selectionStart(), selectionEnd(), text, Way::kTyped);
}

bool EditSession::insert(std::u16string text) {
  // A carriage return by itself ends a paragraph; one inside a longer text is not marked here.
  const bool endsParagraph = text == u"\r";
  return insert(RichText{{std::move(text), {}, endsParagraph}});
}

bool EditSession::erase(size_t start, size_t end) {
  dropUnfinished();
  return start < end && change(start, end, {}, Way::kTyped);
}

void EditSession::restyleSelection(const std::function<void(RunStyle&)>& restyle) {
  dropUnfinished();
  if (!hasSelection()) {
    // Without a selection the style waits for the next text that is typed, and the existing text
    // stays as it is.
    RunStyle style = styleAtCaret();
    restyle(style);
    typingStyle_ = style;
    if (screen_) screen_->caretMoved();
    return;
  }
  // change() puts the caret behind the text, so the old selection is restored afterwards. Going
  // that way lets the plug-in refuse the new style and makes it a step for undo.
  const size_t anchor = anchor_, caret = caret_;
  RichText text = text_.runs(selectionStart(), selectionEnd());
  for (RichRun& run : text) restyle(run.style);
  if (change(selectionStart(), selectionEnd(), text, Way::kTyped)) select(anchor, caret);
}

void EditSession::setAttribute(size_t start, size_t end, const std::function<void(RunStyle&)>& restyle) {
  dropUnfinished();
  text_.restyle(start, end, restyle);
  // With no change begun, the counter goes from 0 to 1 and back, and the layout follows at once.
  // Inside one it stays above 0, and the layout waits for the last end. Unlike change(), this does
  // not ask the plug-in and records no step.
  ++changes_;
  endChange();
}

void EditSession::endChange() {
  // An end without a beginning finds 0 and still lays out, but does not take the counter below 0.
  if (changes_ > 0 && --changes_ > 0) return;
  const EditableText::Extent extent = layOut();
  const HSFixedRect before = box_;
  if (fitBox(extent) && !tellNewBox()) return;
  if (screen_) screen_->boxChanged(before);
}

// --- Undo ---------------------------------------------------------------------------------------------

// Typing goes back word by word, and so does deleting.
void EditSession::record(Step step, Way way) {
  // Taking a step back is a change too, with removed and inserted swapped, so it can be redone by
  // the same code. New typing drops those steps, because their positions no longer fit the text.
  if (way == Way::kUndone) return undone_.push_back(std::move(step));
  if (way == Way::kTyped) undone_.clear();
  Step* const last = done_.empty() || way == Way::kRedone ? nullptr : &done_.back();
  // Letters that were typed, and no text that was pasted.
  const auto isWord = [](const RichText& text) {
    return !text.empty() && lengthOf(text) == text.size() && !text.back().text.ends_with(u' ');
  };
  if (last && step.removed.empty() && step.inserted.size() == 1 && lengthOf(step.inserted) == 1 &&
      step.start == last->start + lengthOf(last->inserted) && isWord(last->inserted)) {
    last->inserted.push_back(std::move(step.inserted.front()));
  } else if (last && step.inserted.empty() && last->inserted.empty() && lengthOf(step.removed) == 1 &&
             (step.start == last->start || step.start + 1 == last->start)) {
    // Deleting forwards stays at one place, so the text goes to the end; deleting backwards moves
    // one place down, so it goes to the front. Taking c and then b from "abc" gives one step at 1
    // that holds "bc".
    const auto place = step.start == last->start ? last->removed.end() : last->removed.begin();
    last->removed.insert(place, std::move(step.removed.front()));
    last->start = step.start;
  } else {
    done_.push_back(std::move(step));
  }
}

void EditSession::stepBack(std::vector<Step>& from, Way way) {
  dropUnfinished();
  if (from.empty()) return;
  // Taken off the list before the change, which adds to these lists itself and may end the
  // session.
  const Step step = std::move(from.back());
  from.pop_back();
  change(step.start, step.start + lengthOf(step.inserted), step.removed, way);
}
void EditSession::undo() { stepBack(done_, Way::kUndone); }
void EditSession::redo() { stepBack(undone_, Way::kRedone); }

bool EditSession::bringBackTyping() {
  if (undone_.empty()) return false;
  for (; !undone_.empty(); undone_.pop_back()) {
    // Works on the text directly, newest step first, so the plug-in is not asked and done_ does
    // not grow. The box is fitted once, after the last step.
    const Step& step = undone_.back();
    text_.replace(step.start, step.start + lengthOf(step.inserted), step.removed);
  }
  fitBox(layOut());
  return true;
}

// --- Input methods ------------------------------------------------------------------------------------

void EditSession::showUnfinished(const std::u16string& text, size_t caret) {
  const bool hadSome = unfinishedLength_ > 0;
  dropUnfinished();
  if (text.empty() && !hadSome) return;
  if (!text.empty()) {
    // The selection is removed through change(), so the plug-in may refuse that or end the edit.
    if (hasSelection() && !erase(selectionStart(), selectionEnd())) return;
    RunStyle style = unfinishedStyle_ = styleAtCaret();
    style.underline = true;
    unfinishedStart_ = caret_;
    unfinishedLength_ = text.size();
    // Bypasses change(), so neither the plug-in nor undo hears of text that the input method may
    // still replace. unfinishedStyle_ keeps the style without the underline.
    text_.replace(caret_, caret_, {{text, style}});
    anchor_ = caret_ = unfinishedStart_ + std::min(caret, text.size());
  }
  // The layout of the text itself and not layOut(): the box keeps its size and place while a
  // character is unfinished.
  const EditableText::Extent extent = text_.layOut();
  showLineOfCaret();
  if (screen_) screen_->textChanged(extent.changedTop, extent.changedBottom);
}

bool EditSession::finishCharacter() {
  const uint64_t serial = serial_;
  const HVDoc document = document_;
  // The screen may insert the finished text in this call, and a callback of that change may end
  // the edit.
  if (screen_) screen_->finishCharacter();
  if (!isOpen(document, serial)) return false;
  dropUnfinished();
  return true;
}

void EditSession::dropUnfinished() {
  if (!unfinishedLength_) return;
  // The length is set to 0 before anything else, so a nested call finds nothing to drop.
  const size_t end = unfinishedStart_ + std::exchange(unfinishedLength_, 0);
  text_.restyle(unfinishedStart_, end,
                [this](RunStyle& style) { style = unfinishedStyle_; });  // an empty text keeps it
  text_.replace(unfinishedStart_, end, {});
  anchor_ = caret_ = unfinishedStart_;
  const EditableText::Extent extent = text_.layOut();
  if (screen_) screen_->textChanged(extent.changedTop, extent.changedBottom);
}

// --- The table ----------------------------------------------------------------------------------------

namespace {

ATSEditSession existing(ATSEditSession session) {
  // Compares addresses without following them, so a handle whose session was freed leads to an
  // error and not to a read of freed memory.
  if (std::ranges::find(sessions().all, session) == sessions().all.end())
    raise(kErrorBadParameter, "this edit has ended");
  return session;
}

ATSEditSession openSession(PDAnnot annotation, HVPageView view, const ATSInteractiveParamsRec* parameters,
                           const HavrTextEditCallbacks* callbacks, void* clientData) {
  if (!parameters || !callbacks) raise(kErrorBadParameter);
  // Owned from here on, so that these texts are freed on the error paths too.
  const OwnedText richText(parameters->richText), title(parameters->title), font(parameters->attributes.font);
  const HVDoc document = HavrView::documentOfPageView(view);
  if (!document || PDModel::annotationPageNumber(annotation) < 0)
    raise(kErrorBadParameter, "there is no such comment to edit");
  if (!isTextWhole(annotation)) raise(kErrorReadInPart);
  // Ends an edit that is still open in this document, which keeps the table to one a document.
  HavrView::clearSelection(document, true);
  auto session = std::make_unique<ATSEditSessionRec>(annotation, view, *parameters, *callbacks, clientData);
  // Entered before open(), because a callback in there may already ask for the active edit.
  sessions().all.push_back(session.get());
  sessions().open.push_back(session.get());
  session->open();
  if (!HavrView::setSelection(document, atom(kSelectionType), session.get(), true)) {
    std::erase(sessions().all, session.get());
    std::erase(sessions().open, session.get());
    raise(kErrorBadState, "the document is being closed");
  }
  // From here the plug-in owns the session and gives it back through freeSession().
  return session.release();
}

// The plug-in frees the session: in the call that tells of the end, or before anybody has ended it.
void freeSession(ATSEditSession session) {
  // An unknown handle, or one that is freed a second time, stops here without being followed.
  if (std::erase(sessions().all, session) == 0) return;
  const std::unique_ptr<ATSEditSessionRec> owned(session);
  const HVDoc document = session->document();
  // Taken out of the table first: when the clearing is announced, selectionWasCleared() finds no
  // edit, so end() does not run on a session that is being freed.
  if (std::erase(sessions().open, session)) HavrView::clearSelection(document, true);
}

void selectionWasCleared(HVDoc document, void*) {
  const auto session = static_cast<ATSEditSession>(activeEdit(document));
  if (!session || !session->finishCharacter()) return;
  // Removed before end(), so a callback that asks finds no active edit, and another clearing does
  // not end this one twice.
  std::erase(sessions().open, session);
  session->end();
}

void clickAt(ATSEditSession handle, int32_t x, int32_t y) {
  EditSession& session = *existing(handle);
  // The point 0, 0 is not converted; it puts the caret at the end of the text.
  if (x == 0 && y == 0) return session.select(session.text().length(), session.text().length());
  HSFixedPoint point;
  {
    const ConversionPage current(session.pageView(), session.page());
    HavrView::pointToPage(session.pageView(), x, y, &point);
  }
  // toUserSpace() takes scrolling into account, so its inverse leads to the character that is
  // shown at this point.
  cairo_matrix_t toText = session.toUserSpace();
  cairo_matrix_invert(&toText);
  double textX = toDouble(point.h), textY = toDouble(point.v);
  cairo_matrix_transform_point(&toText, &textX, &textY);
  session.moveCaret(session.text().positionAt(textX, textY), false);
}

void setAttribute(ATSEditSession handle, int32_t start, int32_t end, int32_t attribute, const void* value) {
  EditSession& session = *existing(handle);
  // A negative end means the end of the text, and a negative start counts as 0.
  const size_t last = end < 0 ? session.text().length() : size_t(end);
  // The attribute decides what value points to: a double for the size, a record for the line
  // spacing.
  switch (attribute) {
    case kTextSizeAttribute:
      return session.setAttribute(size_t(std::max(0, start)), last,
                                  [size = *static_cast<const double*>(value)](RunStyle& style) { style.size = size; });
    case kLineSpacingAttribute:
      return session.setAttribute(size_t(std::max(0, start)), last,
                                  [spacing = toDouble(static_cast<const ATSLineSpacingRec*>(value)->spacing)](
                                      RunStyle& style) { style.lineSpacing = spacing; });
    default:
      raise(kErrorBadParameter, "texts on the page have no such attribute");
  }
}

void performOperation(ATSEditSession session, int32_t operation) {
  // Other operations are ignored, and the handle is not checked for them.
  constexpr int32_t kUndo = 0, kRedo = 1;
  if (operation == kUndo) existing(session)->undo();
  if (operation == kRedo) existing(session)->redo();
}

HSAtom fontOf(ATSEditSession session, int16_t) {
  // Looks at the start of the text alone. A font set there goes before the first family, and with
  // neither the answer is kNoAtom.
  const RunStyle style = existing(session)->text().styleAt(0);
  return style.font ? atom(*style.font) : style.families.empty() ? kNoAtom : atom(style.families.front());
}

}  // namespace

void provideEditSessions() {
  HostTable& table = *gHavrTextServicesHFT;
  table.provide<HavrTextServices::openEditSession, &openSession>();
  table.provide<HavrTextServices::endEditSession, &freeSession>();
  table.provide<HavrTextServices::isBeingEdited, [](HVDoc document, PDAnnot annotation) {
    const EditSession* session = activeEdit(document);
    return session && session->annotation() == annotation;
  }>();
  table.provide<HavrTextServices::activeEditSession,
                [](HVDoc document) { return static_cast<ATSEditSession>(activeEdit(document)); }>();
  table.provide<HavrTextServices::sessionRuns, [](ATSEditSession session) {
    const EditableText& text = existing(session)->text();
    return cabinetOf(text.runs(0, text.length())).release();
  }>();
  table.provide<HavrTextServices::isSessionChanged,
                [](ATSEditSession session) { return existing(session)->isChanged(); }>();
  table.provide<HavrTextServices::sessionWasStored, [](ATSEditSession session) { existing(session)->wasStored(); }>();
  table.provide<HavrTextServices::bringBackTyping,
                [](ATSEditSession session) { return existing(session)->bringBackTyping(); }>();
  table.provide<HavrTextServices::sessionFont, &fontOf>();
  // The appearance that is made of the text brings its fonts along.
  table.provide<HavrTextServices::setSessionFontDocument, [](ATSEditSession session, MoxDoc) { existing(session); }>();
  table.provide<HavrTextServices::sessionControlRect,
                [](ATSEditSession session, HSFixedRect* rect) { *rect = existing(session)->box(); }>();
  table.provide<HavrTextServices::clickInSession, &clickAt>();
  table.provide<HavrTextServices::insertInSession,
                [](ATSEditSession session, HSCabinet runs) { existing(session)->insert(runsOf(runs)); }>();
  table.provide<HavrTextServices::performSessionOperation, &performOperation>();
  table.provide<HavrTextServices::beginTextChange, [](ATSEditSession session) { existing(session)->beginChange(); }>();
  table.provide<HavrTextServices::endTextChange, [](ATSEditSession session) { existing(session)->endChange(); }>();
  table.provide<HavrTextServices::setTextAttribute, &setAttribute>();
  table.provide<HavrTextServices::setTextAttributeInChange, &setAttribute>();

  // After everybody else has heard that nothing is selected any more: the plug-in may select what was edited.
  Notifications::selectionWasCleared.listen(nullptr, &selectionWasCleared, nullptr,
                                            std::numeric_limits<int32_t>::max());
  Notifications::activeToolDidChange.listen(
      nullptr, [](HVDoc document, HVTool*, HVTool*, void*) { endEdit(document); }, nullptr);
  // An unfinished character is completed first, since it may turn an unchanged text into a changed
  // one, which is what the next listener asks about.
  Notifications::modelDocumentWillBeSaved.listen(
      nullptr,
      [](PDDoc document, const PDSaveParameters*, void*) {
        if (EditSession* const session = activeEdit(HavrView::documentShowing(document))) session->finishCharacter();
      },
      nullptr, std::numeric_limits<int32_t>::min());
  // Its larger number puts it after the listener above. A changed edit ends here, so the plug-in
  // gets its last call before the document is saved; an unchanged one stays open.
  Notifications::modelDocumentWillBeSaved.listen(
      nullptr,
      [](PDDoc document, const PDSaveParameters*, void*) {
        const HVDoc shown = HavrView::documentShowing(document);
        if (const EditSession* const session = activeEdit(shown); session && session->isChanged()) endEdit(shown);
      },
      nullptr, std::numeric_limits<int32_t>::min() + 2);
  // Ends the edit whichever pages go, because page_ is a number and would mean another page once
  // an earlier one is gone.
  Notifications::pagesWillBeDeleted.listen(
      nullptr, [](PDDoc document, int32_t, int32_t, void*) { endEdit(HavrView::documentShowing(document)); }, nullptr);
  Notifications::annotationWillBeRemoved.listen(
      nullptr,
      [](PDPage page, int32_t index, void*) {
        const HVDoc document = HavrView::documentShowing(PDModel::pageDocument(page));
        const EditSession* session = activeEdit(document);
        // The comment has not been removed yet, so the index still leads to it. Other comments on
        // the page may go without ending the edit.
        if (session && session->annotation() == PDModel::annotationAt(page, index)) endEdit(document);
      },
      nullptr);
}

}  // namespace viewer
