/*
 * Keeps styled text in a GtkTextBuffer by giving each run style a tag of its own, and builds runs
 * from those tags again when the text is read. What the user does comes in through the buffer's
 * signals: a handler before GTK's own checks or remembers, a handler after it paints, justifies
 * and records. Changes gather in open_ until the user action ends and then become a step of done_.
 * Undo and redo play steps through replace(), which raises isOwnChange_ so that the signal
 * handlers leave its work alone. Positions are characters of the buffer, soft breaks included.
 */
#include "host/widgets/editor/RichBuffer.h"

#include <algorithm>

#include "host/core/Encodings.h"
#include "host/widgets/Signals.h"

namespace viewer {
namespace {

// A tag without data under this key, such as the two for the side of a paragraph, has no style.
constexpr const char* kStyleKey = "marqel-style";
constexpr size_t kRecentStyles = 200;  // a text with more styles than that gets some tags twice

// Puts back what the flag was before, not false, because uses nest: replace() raises isOwnChange_
// and calls justify(), which raises it again, and it must stay up until replace() returns.
class Raised {
 public:
  explicit Raised(bool& flag) : flag_(flag), before_(std::exchange(flag, true)) {}
  ~Raised() { flag_ = before_; }
  Raised(const Raised&) = delete;

 private:
  bool& flag_;
  bool before_;
};

// Null for a tag that tagOf() did not make; styleAt() and tagging() tell such tags apart by it.
const RunStyle* styleOfTag(gpointer tag) { return static_cast<RunStyle*>(g_object_get_data(G_OBJECT(tag), kStyleKey)); }

// Counts characters as GTK's offsets do, not bytes: an é has two bytes but is one position.
int lengthOf(const std::string& text) { return int(g_utf8_strlen(text.data(), gssize(text.size()))); }

int lengthOf(const std::vector<ShownRun>& runs) {
  int length = 0;
  for (const ShownRun& run : runs) length += lengthOf(run.text);
  return length;
}

std::string textBetween(const GtkTextIter& start, const GtkTextIter& end) {
  gchar* const bytes = gtk_text_iter_get_text(&start, &end);
  const std::string text = bytes;
  g_free(bytes);
  return text;
}

// Pango takes minutes for a paragraph of a megabyte, and then draws it wrong. So in the buffer a very long one is cut
// into pieces, by a separator that texts do not have otherwise and that is taken out again when they leave.
constexpr std::string_view kSoftBreak = "\u2029";
// From 3000 characters on a piece ends behind the next space, and at 3200 it ends wherever it is,
// so that a text without spaces is cut too.
constexpr int kLongPiece = 3000, kLongestPiece = 3200;  // characters

// The length is counted on from run to run, so a change of style within a paragraph does not start
// it anew. As many runs come back as went in.
std::vector<ShownRun> withSoftBreaks(std::vector<ShownRun> runs) {
  int length = 0;
  for (ShownRun& run : runs) {
    std::string broken;
    for (const char byte : run.text) {
      // In UTF-8 the further bytes of a character have the form 10xxxxxx. A break before one of
      // them would tear the character apart.
      const bool beginsCharacter = (byte & 0xC0) != 0x80;
      if (beginsCharacter && (length >= kLongestPiece || (length >= kLongPiece && broken.ends_with(' ')))) {
        broken += kSoftBreak;
        length = 0;
      }
      broken += byte;
      length = byte == '\n' ? 0 : length + beginsCharacter;
    }
    run.text = std::move(broken);
  }
  return runs;
}

std::string withoutSoftBreaks(const std::string& text) {
  std::string whole;
  size_t start = 0;
  for (size_t end; (end = text.find(kSoftBreak, start)) != text.npos; start = end + kSoftBreak.size())
    whole.append(text, start, end - start);
  return whole.append(text, start);
}

// Calls the work with the same attribute of each style.
template <class Work, class... Styles>
void forEachAttribute(Work work, Styles&... styles) {
  // An attribute that is not listed here is neither changed by applyChange() nor compared by
  // selectionStyle().
  work(styles.size...);
  work(styles.weight...);
  work(styles.fontStyle...);
  work(styles.color...);
  work(styles.underline...);
  work(styles.strikethrough...);
  work(styles.superscript...);
  work(styles.subscript...);
  work(styles.alignment...);
  work(styles.direction...);
}

// Two missing values are the same, a missing and a given one are not.
template <class Value>
bool isSame(const std::optional<Value>& a, const std::optional<Value>& b) {
  if constexpr (std::is_same_v<Value, PDColorValue>)
    return a && b ? a->space == b->space && std::ranges::equal(a->value, b->value) : !a && !b;
  else
    return a == b;
}

// A change that only repeats a default is left out, so that plain text stays plain.
void applyChange(RunStyle& style, const RunStyle& change, const RunStyle& defaults) {
  forEachAttribute(
      [](auto& own, auto& given, auto& usual) {
        // With a usual weight of 400, a given 400 is left out where the style has no weight, but
        // replaces a 700. Where the defaults have no value, whatever is given is taken.
        if (given && (own || !isSame(given, usual))) own = given;
      },
      style, change, defaults);
}

}  // namespace

RichBuffer::RichBuffer(const TextLook& look) : buffer_(gtk_text_buffer_new(nullptr)), look_(look) {
  // Left is how a paragraph stands without either tag, so there is none for it.
  centred_ = gtk_text_buffer_create_tag(buffer_, nullptr, "justification", GTK_JUSTIFY_CENTER, nullptr);
  atEnd_ = gtk_text_buffer_create_tag(buffer_, nullptr, "justification", GTK_JUSTIFY_RIGHT, nullptr);
  // Before GTK's own handler the text can still be changed or stopped; after it, the text is in
  // the buffer and can be painted.
  connect<&RichBuffer::inserting>(buffer_, "insert-text", this);
  connectAfter<&RichBuffer::inserted>(buffer_, "insert-text", this);
  // The text and its tags must be read before GTK deletes them, but the side of the paragraph can
  // only be set once the rest has closed up.
  connect<&RichBuffer::deleting>(buffer_, "delete-range", this);
  connectAfter<&RichBuffer::deleted>(buffer_, "delete-range", this);
  connect<&RichBuffer::tagging>(buffer_, "apply-tag", this);
  connect<&RichBuffer::markMoved>(buffer_, "mark-set", this);
  connect<&RichBuffer::actionBegan>(buffer_, "begin-user-action", this);
  connect<&RichBuffer::actionEnded>(buffer_, "end-user-action", this);
}

RichBuffer::~RichBuffer() {
  // A text view can hold the buffer longer than this object lives, and the signals would then
  // reach a destroyed one.
  g_signal_handlers_disconnect_by_data(buffer_, this);
  g_object_unref(buffer_);
}

// --- Styles and their tags

void RichBuffer::setLook(const TextLook& look) {
  look_ = look;
  // Only the look of the tags changes. The RunStyle in each stays, so text, history and revision
  // are not touched.
  for (GtkTextTag* tag : styleTags_) dress(tag, *styleOfTag(tag));
}

// Searches from the newest tag backwards and makes a new one if none of those has an equal style.
GtkTextTag* RichBuffer::tagOf(const RunStyle& style) {
  for (GtkTextTag* tag : styleTags_ | std::views::reverse | std::views::take(kRecentStyles))
    if (*styleOfTag(tag) == style) return tag;
  GtkTextTag* const tag = styleTags_.emplace_back(gtk_text_tag_new(nullptr));
  // The tag owns this copy and deletes it at its own end.
  g_object_set_data_full(G_OBJECT(tag), kStyleKey, new RunStyle(style),
                         [](gpointer kept) { delete static_cast<RunStyle*>(kept); });
  dress(tag, style);
  gtk_text_tag_table_add(gtk_text_buffer_get_tag_table(buffer_), tag);
  // The table holds the tag from here on, which is what keeps the bare pointers in styleTags_
  // valid.
  g_object_unref(tag);
  return tag;
}

void RichBuffer::dress(GtkTextTag* tag, const RunStyle& style) const {
  const ShownStyle shown = look_.shown(style);
  // Plain values are set as well, because setLook() dresses tags that still have the old ones. A
  // null colour takes the foreground off the tag.
  g_object_set(tag, "scale", shown.scale, "weight", shown.weight, "style",
               shown.isItalic ? PANGO_STYLE_ITALIC : PANGO_STYLE_NORMAL, "underline",
               shown.isUnderlined ? PANGO_UNDERLINE_SINGLE : PANGO_UNDERLINE_NONE, "strikethrough",
               gboolean(shown.isStruck), "rise", shown.rise, "foreground-gdk", shown.color ? &*shown.color : nullptr,
               nullptr);
  if (!shown.family.empty()) g_object_set(tag, "family", shown.family.c_str(), nullptr);
}

// Tags for the side are passed over. The reference is to the style inside the tag, or to an empty
// one for text without a style.
const RunStyle& RichBuffer::styleAt(const GtkTextIter& place) const {
  static const RunStyle none;
  const RunStyle* style = nullptr;
  GSList* const tags = gtk_text_iter_get_tags(&place);
  for (GSList* link = tags; link && !style; link = link->next) style = styleOfTag(link->data);
  g_slist_free(tags);
  return style ? *style : none;
}

// Answers the style of the character before, but at the start of a paragraph that of its first.
RunStyle RichBuffer::typingStyle(int position) const {
  // A style that was chosen for the next typing, or kept from deleted text, goes before what
  // stands round the caret.
  if (nextStyle_) return *nextStyle_;
  GtkTextIter place = iterAt(position);
  // At the very end there is no character to look at, so an empty last paragraph takes the style
  // of the line end before it. In an empty buffer the step back does nothing.
  if (!gtk_text_iter_starts_line(&place) || gtk_text_iter_is_end(&place)) gtk_text_iter_backward_char(&place);
  return styleAt(place);
}

// Alignment and direction stay empty, so a change that gives them is never taken for a mere repeat
// of a default.
RunStyle RichBuffer::plainStyle() const {
  RunStyle plain;
  plain.size = look_.sizeOfPlainRuns();
  plain.weight = PANGO_WEIGHT_NORMAL;
  plain.fontStyle = "normal";
  plain.color = PDColorValue{kColorRGB, {0, 0, 0, 0}};
  plain.underline = plain.strikethrough = plain.superscript = plain.subscript = false;
  return plain;
}

// This takes off the tags for the side as well, so justify() has to follow. Without the raised
// flag, tagging() would stop the new tag.
void RichBuffer::paint(int start, int end, const RunStyle& style) {
  const Raised own(isOwnChange_);
  GtkTextTag* const tag = tagOf(style);
  const GtkTextIter from = iterAt(start), to = iterAt(end);
  gtk_text_buffer_remove_all_tags(buffer_, &from, &to);
  gtk_text_buffer_apply_tag(buffer_, tag, &from, &to);
}

// GTK takes the side of a paragraph from its first character.
void RichBuffer::justify(int start, int end) {
  const Raised own(isOwnChange_);
  GtkTextIter line = iterAt(start);
  gtk_text_iter_set_line_offset(&line, 0);
  // The line that begins right at the end is included: with lines that begin at 0 and 5,
  // justify(0, 5) goes through both. With start equal to end, the one line round it is set right.
  while (gtk_text_iter_get_offset(&line) <= end && !gtk_text_iter_is_end(&line)) {
    GtkTextIter next = line;
    gtk_text_iter_forward_line(&next);
    const RunStyle& style = styleAt(line);
    const bool saysSide = style.alignment || style.direction;
    const GtkJustification side = saysSide ? justificationOf(style, textBetween(line, next)) : GTK_JUSTIFY_LEFT;
    for (const auto& [tag, meant] : {std::pair(centred_, GTK_JUSTIFY_CENTER), std::pair(atEnd_, GTK_JUSTIFY_RIGHT)})
      if (side == meant)
        gtk_text_buffer_apply_tag(buffer_, tag, &line, &next);
      else if (gtk_text_iter_has_tag(&line, tag))
        gtk_text_buffer_remove_tag(buffer_, tag, &line, &next);
    // Tags, unlike changes of the text, leave iterators valid, so next can still be used.
    line = next;
  }
}

// --- The text

GtkTextIter RichBuffer::iterAt(int position) const {
  // GTK answers the end of the buffer for an offset beyond it.
  GtkTextIter place;
  gtk_text_buffer_get_iter_at_offset(buffer_, &place, position);
  return place;
}

// Goes from one tag toggle to the next. A tag for the side toggles too, so neighbours of equal
// style are joined again. An empty range gives no runs at all.
RichBuffer::Runs RichBuffer::between(int start, int end) const {
  Runs runs;
  const GtkTextIter last = iterAt(end);
  for (GtkTextIter from = iterAt(start); gtk_text_iter_compare(&from, &last) < 0;) {
    GtkTextIter to = from;
    gtk_text_iter_forward_to_tag_toggle(&to, nullptr);
    // The next toggle can lie behind the end that was asked for.
    if (gtk_text_iter_compare(&to, &last) > 0) to = last;
    if (runs.empty() || !(runs.back().style == styleAt(from))) runs.push_back({{}, styleAt(from)});
    runs.back().text += textBetween(from, to);
    from = to;
  }
  return runs;
}

// With the soft breaks gone, lengths in these runs are no longer positions in the buffer.
std::vector<ShownRun> RichBuffer::shownRuns() const {
  Runs runs = between(0, length());
  for (ShownRun& run : runs) run.text = withoutSoftBreaks(run.text);
  return runs;
}

// A run for each line, but in a text that nobody reads to its end only for each style: a million runs take gigabytes.
RichText RichBuffer::runs() const {
  constexpr int kMostLines = 4000;
  const bool isLong = gtk_text_buffer_get_line_count(buffer_) > kMostLines;
  RichText text;
  for (const ShownRun& run : shownRuns()) {
    std::u16string units = fromUTF8(run.text);
    // Without a line feed the loop below finds nothing to split at, and the run stays whole.
    if (isLong) std::ranges::replace(units, u'\n', u'\r');
    size_t start = 0;
    // A run "ab\ncd" becomes "ab\r", marked as ending a line, and "cd" without the mark.
    for (size_t end; (end = units.find(u'\n', start)) != units.npos; start = end + 1)
      text.push_back({units.substr(start, end - start) + u'\r', run.style, true});
    if (start < units.size()) text.push_back({units.substr(start), run.style});
  }
  return text;
}

// Only the length of what is removed is used, so the caller must pass what really stands at this
// position.
void RichBuffer::replace(int at, const Runs& removed, const Runs& inserted) {
  const Raised own(isOwnChange_);
  GtkTextIter place = iterAt(at), end = iterAt(at + lengthOf(removed));
  gtk_text_buffer_delete(buffer_, &place, &end);
  std::string text;
  for (const ShownRun& run : inserted) text += run.text;
  gtk_text_buffer_insert(buffer_, &place, text.data(), int(text.size()));
  // GTK has moved place behind the new text. Text inserted within a tagged stretch takes on its
  // tags, so they are all cleared before each run gets its own.
  GtkTextIter start = iterAt(at);
  gtk_text_buffer_remove_all_tags(buffer_, &start, &place);
  for (const ShownRun& run : inserted) {
    end = start;
    gtk_text_iter_forward_chars(&end, lengthOf(run.text));
    gtk_text_buffer_apply_tag(buffer_, tagOf(run.style), &start, &end);
    start = end;
  }
  justify(at, at + lengthOf(text));
}

void RichBuffer::set(const RichText& text) {
  replace(0, between(0, length()), withSoftBreaks(viewer::shownRuns(text)));
  select(length(), length());
  // An empty text can still bring a style in its first run. No character can hold it, so it waits
  // here for what is typed first.
  nextStyle_ = length() == 0 && !text.empty() ? std::optional(text.front().style) : std::nullopt;
  forgetHistory();
  ++revision_;
}

void RichBuffer::typeOver(const RichText& text) {
  // The old text is read before replace() takes it away. Recording comes last, since it may call
  // whenChanged, and by then the new text must stand.
  Change change{0, between(0, length()), withSoftBreaks(viewer::shownRuns(text))};
  replace(0, change.removed, change.inserted);
  record(std::move(change));
}

// In ascending order, on whichever side the caret is. Without a selection both are the caret.
std::pair<int, int> RichBuffer::selection() const {
  GtkTextIter start, end;
  gtk_text_buffer_get_selection_bounds(buffer_, &start, &end);
  return {gtk_text_iter_get_offset(&start), gtk_text_iter_get_offset(&end)};
}

std::string RichBuffer::selectedText() const {
  return withoutSoftBreaks(textBetween(iterAt(selection().first), iterAt(selection().second)));
}

// The caret goes to end, also where that lies before start; GTK wants it as the first of the two.
void RichBuffer::select(int start, int end) {
  const GtkTextIter anchor = iterAt(start), caret = iterAt(end);
  gtk_text_buffer_select_range(buffer_, &caret, &anchor);
}

// --- Attributes of the selection

RunStyle RichBuffer::selectionStyle() const {
  const auto [start, end] = selection();
  Runs runs = start == end ? Runs{{{}, typingStyle(start)}} : between(start, end);
  // Filled in before comparing, so that a run that says nothing about its weight agrees with one
  // that says normal.
  for (ShownRun& run : runs) run.style.fillFrom(plainStyle());
  RunStyle shared;
  // Begins with what the first run has, and each run then takes out what it differs in. Of two
  // runs of weight 700, one italic and one normal, the weight stays and the font style is emptied.
  applyChange(shared, runs.front().style, {});
  for (const ShownRun& run : runs)
    forEachAttribute(
        [](auto& common, auto& own) {
          if (!isSame(common, own)) common.reset();
        },
        shared, run.style);
  return shared;
}

void RichBuffer::restyle(const RunStyle& change) {
  RunStyle ofParagraphs;
  ofParagraphs.alignment = change.alignment;
  ofParagraphs.direction = change.direction;
  const auto [start, end] = selection();
  GtkTextIter first = iterAt(start), last = iterAt(end);
  gtk_text_iter_set_line_offset(&first, 0);
  // A selection that ends at the start of a line leaves that paragraph out, but a mere caret there
  // takes it in. In "ab\ncd" the selection 0 to 3 stands for 0 to 3, the caret at 3 for 3 to 5.
  if (start == end || !gtk_text_iter_starts_line(&last)) gtk_text_iter_forward_line(&last);
  const int paragraphsStart = gtk_text_iter_get_offset(&first), paragraphsEnd = gtk_text_iter_get_offset(&last);

  const RunStyle plain = plainStyle();
  // One action round both calls of restyleRange() makes them a single step of the history.
  gtk_text_buffer_begin_user_action(buffer_);
  if (start == end) {
    // With a mere caret the buffer may not change at all, so the style is kept for the next typing
    // and the revision is counted here.
    nextStyle_ = typingStyle(start);
    applyChange(*nextStyle_, change, plain);
    ++revision_;
  }
  restyleRange(start, end, [&](RunStyle& style) { applyChange(style, change, plain); });
  restyleRange(paragraphsStart, paragraphsEnd, [&](RunStyle& style) { applyChange(style, ofParagraphs, plain); });
  gtk_text_buffer_end_user_action(buffer_);
}

void RichBuffer::restyleRange(int start, int end, const std::function<void(RunStyle&)>& change) {
  const Runs before = between(start, end);
  Runs after = before;
  int position = start;
  bool differs = false;
  for (ShownRun& run : after) {
    const RunStyle old = run.style;
    change(run.style);
    // The end moves on before the check below, so a run that is skipped still counts. Painting
    // does not change the length of the text, so later positions hold.
    const int from = std::exchange(position, position + lengthOf(run.text));
    if (run.style == old) continue;
    paint(from, position, run.style);
    differs = true;
  }
  // A change without effect leaves no step to undo.
  if (!differs) return;
  justify(start, end);
  record({start, before, std::move(after)});
}

// --- What the user does

void RichBuffer::inserting(GtkTextIter* place, const char* text, int bytes) {
  // The second flag is up while the checked text goes in by the nested insertion below, which must
  // not be checked again.
  if (isOwnChange_ || isTextChecked_) return;
  std::string allowed;  // with our kind of line ends
  for (const ShownRun& run : viewer::shownRuns({{fromUTF8({text, size_t(bytes)}), {}}})) allowed += run.text;
  // With a limit of 10 and 8 characters present, 5 new ones are cut to 2. If set() has put in more
  // than the limit already, nothing is left of them.
  if (limit > 0 && length() + lengthOf(allowed) > limit)
    allowed.resize(size_t(g_utf8_offset_to_pointer(allowed.c_str(), std::max(0, limit - length())) - allowed.c_str()));
  allowed = withSoftBreaks({{allowed, {}}}).front().text;
  // Taken now for inserted(): by then the place is behind the new text, and the character before
  // it would be one of the new ones.
  insertionStyle_ = typingStyle(gtk_text_iter_get_offset(place));
  if (allowed == std::string_view(text, size_t(bytes))) return;
  // The unchecked text ends here, and what is allowed goes in by an emission of its own, which
  // inserted() records. Passing place on lets GTK move the caller's iterator behind the text; it
  // would be invalid otherwise.
  g_signal_stop_emission_by_name(buffer_, "insert-text");
  const Raised checked(isTextChecked_);
  if (!allowed.empty()) gtk_text_buffer_insert(buffer_, place, allowed.data(), int(allowed.size()));
}

void RichBuffer::inserted(GtkTextIter* end, const char* text, int bytes) {
  if (isOwnChange_) return;
  const ShownRun run{{text, size_t(bytes)}, insertionStyle_};
  const int last = gtk_text_iter_get_offset(end), first = last - lengthOf(run.text);
  paint(first, last, run.style);
  justify(first, last);
  // From now on the new text itself shows the style to go on with.
  nextStyle_.reset();
  record({first, {}, {run}});
}

// Text that is typed in place of another goes on in its style.
void RichBuffer::deleting(GtkTextIter* start, GtkTextIter* end) {
  if (isOwnChange_) return;
  const int first = gtk_text_iter_get_offset(start);
  // The selection is gone after the deletion, so it cannot wait for record().
  if (open_.changes.empty()) open_.selectionBefore = selection();
  open_.changes.push_back({first, between(first, gtk_text_iter_get_offset(end)), {}});
  nextStyle_ = styleAt(*start);
}

void RichBuffer::deleted(GtkTextIter* start, GtkTextIter*) {
  if (isOwnChange_) return;
  // Two paragraphs may have become one, which takes its side from its first character.
  justify(gtk_text_iter_get_offset(start), gtk_text_iter_get_offset(start));
  if (!isInAction_) endStep();
}

// Text that is pasted or dragged within the editor brings the tags that it had.
void RichBuffer::tagging(GtkTextTag* tag, GtkTextIter* start, GtkTextIter* end) {
  if (isOwnChange_) return;
  // A tag from outside is not applied as it is. restyleRange() paints its style instead, so that a
  // character keeps a single style tag and the change gets into the history. Tags for the side are
  // dropped, as justify() sets them from the styles.
  g_signal_stop_emission_by_name(buffer_, "apply-tag");
  if (const RunStyle* const brought = styleOfTag(tag))
    restyleRange(gtk_text_iter_get_offset(start), gtk_text_iter_get_offset(end),
                 [&](RunStyle& style) { style = *brought; });
}

void RichBuffer::markMoved(GtkTextIter*, GtkTextMark* mark) {
  if (isOwnChange_ || isInAction_ || mark != gtk_text_buffer_get_insert(buffer_)) return;
  // In an empty buffer no character could give the style back, so there it outlasts a move of the
  // caret.
  if (length() > 0) nextStyle_.reset();
  // Letters typed at another place begin a new step.
  typing_ = Typing::Nothing;
}

// --- History

void RichBuffer::actionBegan() { isInAction_ = true; }

// GTK signals only the outermost of nested actions, so a flag is enough. It goes down first, so
// that a change made from whenChanged becomes a step at once.
void RichBuffer::actionEnded() {
  isInAction_ = false;
  endStep();
}

void RichBuffer::record(Change change) {
  // Undo puts the selection back to this. After an insertion the caret is already behind the text,
  // so the place of the insertion is taken instead.
  if (open_.changes.empty())
    open_.selectionBefore = change.removed.empty() ? std::pair(change.at, change.at) : selection();
  open_.changes.push_back(std::move(change));
  if (!isInAction_) endStep();
}

// A change of style has text on both sides, removed and inserted, and so is neither.
RichBuffer::Typing RichBuffer::typingOf(const Step& step) const {
  const Change& last = step.changes.back();
  if (last.removed.empty() && lengthOf(last.inserted) == 1) return Typing::Letters;
  return last.inserted.empty() && lengthOf(last.removed) == 1 ? Typing::Erasing : Typing::Nothing;
}

// A word is one step, and so are letters that are erased one by one.
void RichBuffer::endStep() {
  if (open_.changes.empty()) return;
  Step step = std::exchange(open_, {});
  const Typing typing = typingOf(step);
  // The space belongs to the word behind it: "ab cd" becomes the steps "ab" and " cd".
  const bool beginsWord =
      typing == Typing::Letters && g_ascii_isspace(step.changes.back().inserted.front().text.front());
  // The exchange stands first so that typing_ is brought up to date in any case. A letter typed
  // over a selection makes two changes and so begins a step, which further letters then join.
  const bool goesOn =
      std::exchange(typing_, typing) == typing && typing != Typing::Nothing && !beginsWord && step.changes.size() == 1;
  if (goesOn && canUndo())
    done_.back().changes.push_back(std::move(step.changes.front()));
  else
    done_.push_back(std::move(step));
  undone_.clear();
  changed();
}

void RichBuffer::undo() {
  if (!canUndo()) return;
  const Step& step = undone_.emplace_back(std::move(done_.back()));
  done_.pop_back();
  // Each position holds only once the later changes are taken back, so the last goes first, with
  // removed and inserted in exchanged places.
  for (const Change& change : step.changes | std::views::reverse) replace(change.at, change.inserted, change.removed);
  // This reaches markMoved(), so the next letter does not join an older step.
  select(step.selectionBefore.first, step.selectionBefore.second);
  changed();
}

void RichBuffer::redo() {
  if (!canRedo()) return;
  const Step& step = done_.emplace_back(std::move(undone_.back()));
  undone_.pop_back();
  for (const Change& change : step.changes) replace(change.at, change.removed, change.inserted);
  const int end = step.changes.back().at + lengthOf(step.changes.back().inserted);
  select(end, end);
  changed();
}

void RichBuffer::forgetHistory() {
  done_.clear();
  undone_.clear();
  typing_ = Typing::Nothing;
}

void RichBuffer::changed() {
  ++revision_;
  // The copy keeps the function alive if it replaces or clears whenChanged while it runs.
  if (const auto tell = whenChanged) tell();
}

}  // namespace viewer
