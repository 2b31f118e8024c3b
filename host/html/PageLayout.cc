/*
 * Lays HTML out with litehtml and hands back a list of marks instead of drawing.
 * prepareForLayoutProcess() belongs in the parent, before the layout process is made; in that
 * process beginLayoutProcess() sets the limits and makes the font map for layOut(). There litehtml
 * renders and then draws on a Recorder, which collects fonts, pictures and marks in its page.
 * addLinks() afterwards walks the element tree for the places of the links. Strings and pixels go
 * into the page's pool, while marks name fonts and pictures by index.
 */
#include "host/html/PageLayout.h"

#include <litehtml/litehtml.h>
// The next two headers need litehtml.h before them.
#include <litehtml/el_space.h>
#include <litehtml/el_text.h>
#include <sys/resource.h>
#include <sys/time.h>
#include <unistd.h>

#include <algorithm>
#include <fstream>
#include <unordered_map>

namespace viewer::html {
namespace {

using Mark = LaidOutPage::Mark;

// The master style sheet, which a page's own styles build upon. Form fields, scripts and embedded
// things are hidden here. Order matters where two rules weigh the same: the ones for border="0"
// must follow those for table[border], or such tables would get lines.
constexpr const char* kDefaultStyle = R"css(
html, body, address, article, aside, blockquote, center, dd, details, div, dl, dt, fieldset, figcaption, figure, footer,
form, h1, h2, h3, h4, h5, h6, header, hr, main, nav, ol, p, pre, section, summary, ul { display: block }
head, base, link, meta, title, style, script, template, iframe, frame, frameset, object, embed, applet, input, select,
textarea, svg, [hidden] { display: none }
body { margin: 8px }
p, dl, ol, ul, pre { margin-top: 0.8em; margin-bottom: 0.8em }
blockquote, figure { margin: 0.8em 2.5em }
dd { margin-left: 2.5em }
h1, h2, h3, h4, h5, h6, b, strong, th { font-weight: bold }
h1, h2, h3, h4, h5, h6 { margin-top: 0.7em; margin-bottom: 0.5em }
h1 { font-size: 1.8em } h2 { font-size: 1.45em } h3, big { font-size: 1.2em } h6, small, sub, sup { font-size: 0.83em }
i, em, cite, var, address { font-style: italic }
u, ins { text-decoration: underline }
s, strike, del { text-decoration: line-through }
sub { vertical-align: sub } sup { vertical-align: super }
pre, code, kbd, samp, tt { font-family: monospace }
pre { white-space: pre-wrap }
center, caption, th { text-align: center }
a[href] { color: #1A5FB4; text-decoration: underline }
br { display: inline-block }
br[clear="all"] { clear: both } br[clear="left"] { clear: left } br[clear="right"] { clear: right }
hr { margin-top: 0.6em; margin-bottom: 0.6em; border-top: 1px solid #B0B0B0 }
img { display: inline-block }
img[align="left"] { float: left } img[align="right"] { float: right }
ol, ul { padding-left: 2.5em } ol { list-style-type: decimal } ul { list-style-type: disc } ul ul { list-style-type: circle }
li { display: list-item } li ol, li ul { margin-top: 0; margin-bottom: 0 }
table { display: table; border-collapse: separate; border-spacing: 2px }
caption { display: table-caption } thead { display: table-header-group } tbody { display: table-row-group }
tfoot { display: table-footer-group } tr { display: table-row }
td, th { display: table-cell; padding: 1px; vertical-align: middle }
table[border] td, table[border] th { border: 1px solid #909090 }
table[border="0"] td, table[border="0"] th { border: 0 none #909090 }
)css";

// Small enough that sums and differences of two such values still fit into 32 bits.
constexpr int32_t kFarthest = 1 << 28;
constexpr Area kEverywhere{-kFarthest, -kFarthest, kFarthest, kFarthest};
constexpr rlim_t kMostMemory = rlim_t(2) << 30;  // of addresses: every thread of Pango's reserves some
// The first is looked at before a picture is added, so the last one may take the pool beyond it.
constexpr size_t kMostPixelBytes = 64 << 20, kLongestLink = 8000;

// The far edge is added up in 64 bits, since a page can ask for any size: x and width of
// 2,000,000,000 each would overflow an int, but here end at kFarthest.
Area areaOf(const litehtml::position& place) {
  const auto near = [](int64_t value) { return int32_t(std::clamp<int64_t>(value, -kFarthest, kFarthest)); };
  return {near(place.x), near(place.y), near(int64_t(place.x) + place.width), near(int64_t(place.y) + place.height)};
}

// Opaque red becomes 0xFF0000FF. Red is made unsigned first because a shift by 24 could reach the
// sign of an int.
uint32_t colorOf(const litehtml::web_color& color) {
  return uint32_t(color.red) << 24 | color.green << 16 | color.blue << 8 | color.alpha;
}

// Takes over a string that GLib allocated and frees it after the copy is made; null becomes an
// empty string.
std::string taken(char* text) {
  const std::unique_ptr<char, void (*)(void*)> owner(text, &g_free);
  return text ? text : "";
}

// cairo wants each color multiplied by its alpha: red 255 at alpha 128 is stored as 128. Writing
// whole 32-bit numbers gives the byte order of the machine, which ARGB32 has too.
std::string pixelsOf(GdkPixbuf* picture) {
  // Gives pictures without alpha a fourth channel, so that the loop can go on by 4 bytes for each.
  const SharedPixbuf withAlpha = adopt(gdk_pixbuf_add_alpha(picture, FALSE, 0, 0, 0));
  std::string pixels;
  for (int y = 0; y < gdk_pixbuf_get_height(picture); y++) {
    const guchar* in = gdk_pixbuf_get_pixels(withAlpha.get()) + y * gdk_pixbuf_get_rowstride(withAlpha.get());
    for (int x = 0; x < gdk_pixbuf_get_width(picture); x++, in += 4) {
      const auto part = [in](int index) { return uint32_t(in[index] * in[3] / 255); };
      const uint32_t pixel = uint32_t(in[3]) << 24 | part(0) << 16 | part(1) << 8 | part(2);
      pixels.append(reinterpret_cast<const char*>(&pixel), sizeof pixel);
    }
  }
  return pixels;
}

// litehtml draws on this, which only takes notes. A font is its index in the page, plus one.
class Recorder final : public litehtml::document_container {
 public:
  Recorder(const PageSource& source, const Viewport& viewport, PangoFontMap* fonts)
      : source_(source), viewport_(viewport), typesetter_(viewport.medium, fonts) {}

  LaidOutPage page;

  void addLinks(const litehtml::element::ptr& element, std::optional<LaidOutPage::Bytes> url = {});

 private:
  using Position = litehtml::position;
  using Handle = litehtml::uint_ptr;

  // --- Text
  Handle create_font(const char* family, int size, int weight, litehtml::font_style style, unsigned decoration,
                     litehtml::font_metrics* metrics) override;
  // Fonts stay, because the marks refer to them by index.
  void delete_font(Handle) override {}
  int text_width(const char* text, Handle font) override;
  void draw_text(Handle, const char* text, Handle font, litehtml::web_color color, const Position& place) override;
  void split_text(const char* text, const std::function<void(const char*)>& word,
                  const std::function<void(const char*)>& space) override;
  void transform_text(std::string& text, litehtml::text_transform transform) override {
    if (transform == litehtml::text_transform_uppercase) text = taken(g_utf8_strup(text.c_str(), -1));
    if (transform == litehtml::text_transform_lowercase) text = taken(g_utf8_strdown(text.c_str(), -1));
  }
  // Rounds to the nearest: 10 points at 96 dots per inch are 13.33 and give 13.
  int pt_to_px(int points) const override { return int(points * viewport_.dotsPerInch / 72.0 + 0.5); }
  int get_default_font_size() const override { return viewport_.fontSize; }
  std::string resolve_color(const std::string& name) const override {
    const auto color = viewport_.systemColors.find(taken(g_ascii_strdown(name.c_str(), -1)));
    return color == viewport_.systemColors.end() ? "" : color->second;
  }
  const char* get_default_font_name() const override { return viewport_.fontFamily.c_str(); }

  // --- Shapes and pictures
  void draw_list_marker(Handle, const litehtml::list_marker& marker) override;
  void draw_background(Handle, const litehtml::background_paint& paint) override;
  void draw_borders(Handle, const litehtml::borders& borders, const Position& place, bool) override;
  // Nothing is loaded ahead; pictureNamed() fetches a picture when it is first asked for.
  void load_image(const char*, const char*, bool) override {}
  void get_image_size(const char* name, const char*, litehtml::size& size) override;
  // Each clip is cut to the one around it, so clips_.back() alone says what is visible. Rounded
  // corners count as square ones.
  void set_clip(const Position& place, const litehtml::border_radiuses&, bool, bool) override {
    clips_.push_back(clips_.back().cutTo(areaOf(place)));
  }
  void del_clip() override {
    // The lowest entry, kEverywhere, stays, so that clips_.back() exists even after one call too
    // many.
    if (clips_.size() > 1) clips_.pop_back();
  }

  // --- The page and its surroundings. Of titles and bases the first holds: others come from what the page quotes.
  void set_caption(const char* title) override {
    if (page.title.length == 0) page.title = page.keep(title ? title : "");
  }
  void set_base_url(const char* url) override {
    if (!base_ && url) base_ = url;
  }
  void import_css(std::string& text, const std::string& name, std::string&) override {
    text = source_.styleSheet(name);
  }
  void get_client_rect(Position& room) const override { room = {0, 0, viewport_.width, viewport_.height}; }
  void get_media_features(litehtml::media_features& media) const override;
  void get_language(std::string& language, std::string&) const override { language = "en"; }
  void link(const std::shared_ptr<litehtml::document>&, const litehtml::element::ptr&) override {}
  void on_anchor_click(const char*, const litehtml::element::ptr&) override {}
  void set_cursor(const char*) override {}
  litehtml::element::ptr create_element(const char* tag, const litehtml::string_map& attributes,
                                        const std::shared_ptr<litehtml::document>& document) override;

  void add(Mark::Kind kind, const Area& area, uint32_t color, uint32_t index = 0, std::string_view text = {});
  std::optional<uint32_t> pictureNamed(const std::string& name);
  std::string resolved(const char* link) const;
  void addLinkArea(const Area& area, LaidOutPage::Bytes url);

  // Source and viewport are references and must outlive the recorder.
  const PageSource& source_;
  const Viewport& viewport_;
  Typesetter typesetter_;
  // Runs parallel to page.fonts: create_font() adds to both.
  std::vector<std::unordered_map<std::string, int>> widths_;  // for each font
  // A name without an index is a picture that could not be had, and is not asked for again.
  std::map<std::string, std::optional<uint32_t>> pictures_;
  std::vector<Area> clips_{kEverywhere};
  std::optional<std::string> base_;
};

// Marks that are fully transparent or wholly clipped are left out, and their text does not go into
// the pool. The last byte of the color is the alpha, so a picture needs a color with alpha as
// well.
void Recorder::add(Mark::Kind kind, const Area& area, uint32_t color, uint32_t index, std::string_view text) {
  if ((color & 0xFF) != 0 && !area.cutTo(clips_.back()).isEmpty())
    page.marks.push_back({kind, area, clips_.back(), color, index, page.keep(text)});
}

// --- Text --------------------------------------------------------------------------------------------

Recorder::Handle Recorder::create_font(const char* family, int size, int weight, litehtml::font_style style,
                                       unsigned decoration, litehtml::font_metrics* metrics) {
  // The cut at 200 bytes may go through a letter, which g_utf8_make_valid() then mends.
  std::string families = taken(g_utf8_make_valid(std::string(family).substr(0, 200).c_str(), -1));
  // CSS puts quotes around family names, while Pango wants a plain list with commas.
  std::erase_if(families, [](char letter) { return letter == '"' || letter == '\''; });
  const uint32_t index = uint32_t(page.fonts.size());
  // The font has to be in the page before it can be measured, so its ascent is 0 here and filled
  // in below. Size and weight are kept in bounds, as the page chooses them.
  page.fonts.push_back({page.keep(families + ",sans-serif"), std::clamp(size, 1, 200), std::clamp(weight, 100, 900),
                        style == litehtml::fontStyleItalic, (decoration & litehtml::font_decoration_underline) != 0,
                        (decoration & litehtml::font_decoration_linethrough) != 0, 0});
  widths_.emplace_back();
  LaidOutPage::Font& font = page.fonts.back();
  const Typesetter::Extent extent = typesetter_.measure(page, index, "x");
  font.ascent = extent.ascent;
  if (metrics) {
    // An eighth of the size is added as room between lines: 2 pixels for a font of 16. The descent
    // takes what the ascent leaves, so that both together make the height.
    metrics->height = extent.height + font.size / 8;
    metrics->ascent = extent.ascent;
    metrics->descent = metrics->height - extent.ascent;
    metrics->x_height = font.size / 2;
    // Under or through a line of words the stroke should not stop at the spaces, so these are
    // drawn too.
    metrics->draw_spaces = font.isUnderlined || font.isStruck;
  }
  // One more than the index, so that no font has the handle 0.
  return index + 1;
}

// litehtml asks for the same words again, above all when the page is rendered twice, so each width
// is measured once for a font.
int Recorder::text_width(const char* text, Handle font) {
  const auto [entry, isNew] = widths_.at(font - 1).try_emplace(text);
  if (isNew) entry->second = typesetter_.measure(page, uint32_t(font - 1), text).width;
  return entry->second;
}

void Recorder::draw_text(Handle, const char* text, Handle font, litehtml::web_color color, const Position& place) {
  add(Mark::kText, areaOf(place), colorOf(color), uint32_t(font - 1), text);
}

// A line may end after any piece: between ideographs, and inside a word that no line would hold.
void Recorder::split_text(const char* text, const std::function<void(const char*)>& word,
                          const std::function<void(const char*)>& space) {
  // Counted in letters, not bytes. A word of 100 letters gives pieces of 40, 40 and 20. A
  // combining mark stays with its letter even beyond 40, but at 80 the piece ends in any case.
  constexpr int kLongestPiece = 40;
  std::string piece;
  int length = 0;
  const auto endPiece = [&] {
    // Does nothing when no letter is waiting, so spaces in a row make no empty words. The state is
    // cleared before `word` is called.
    if (std::exchange(length, 0) > 0) word(std::exchange(piece, {}).c_str());
  };
  // The text has to be valid UTF-8, since the step to the next letter goes by the first byte of
  // this one.
  for (const char* at = text; *at; at = g_utf8_next_char(at)) {
    const gunichar letter = g_utf8_get_char(at);
    const bool isSpace = letter < 0x80 && g_ascii_isspace(char(letter)), isWide = g_unichar_iswide(letter);
    // The piece ends before a wide letter, not after it: two Latin letters, two ideographs and
    // another Latin letter give the two Latin letters, the first ideograph, and the second one
    // with the last letter.
    if (isSpace || isWide || (length >= kLongestPiece && !g_unichar_ismark(letter)) || length >= 2 * kLongestPiece)
      endPiece();
    if (isSpace) {
      // White space goes one letter at a time and as it is, so that a line feed can still be told
      // from a space.
      space(std::string(at, 1).c_str());
    } else {
      piece.append(at, g_utf8_next_char(at) - at);
      length++;
    }
  }
  endPiece();
}

// --- Shapes and pictures -----------------------------------------------------------------------------

void Recorder::draw_list_marker(Handle, const litehtml::list_marker& marker) {
  // Markers other than circle and square become a disc.
  add(marker.marker_type == litehtml::list_style_type_circle   ? Mark::kCircle
      : marker.marker_type == litehtml::list_style_type_square ? Mark::kFill
                                                               : Mark::kDisc,
      areaOf(marker.pos), colorOf(marker.color));
}

void Recorder::draw_background(Handle, const litehtml::background_paint& paint) {
  // The background of the root also fills the room beyond the page's content. It must be opaque,
  // as nothing lies beneath it.
  if (paint.is_root && paint.color.alpha == 0xFF) page.background = colorOf(paint.color);
  add(Mark::kFill, areaOf(paint.clip_box), colorOf(paint.color));
  const std::optional<uint32_t> picture = pictureNamed(paint.image);
  if (!picture) return;
  // A picture may be larger than its box or moved within it, so it is clipped to the box.
  set_clip(paint.clip_box, {}, true, true);
  // Of the color 0xFF just the alpha counts: with 0 there, add() would drop the picture. litehtml
  // draws img elements by this way, too.
  add(Mark::kPicture, areaOf({paint.position_x, paint.position_y, paint.image_size.width, paint.image_size.height}),
      0xFF, *picture);
  del_clip();
}

void Recorder::draw_borders(Handle, const litehtml::borders& borders, const Position& place, bool) {
  // A side without width, or with the style none or hidden, gets 0. Its area is then empty, and
  // add() leaves it out.
  const auto widthOf = [](const litehtml::border& side) {
    return side.width > 0 && side.style > litehtml::border_style_hidden ? std::min(side.width, kFarthest) : 0;
  };
  const Area box = areaOf(place);
  // Each side is a filled bar over the full length of the box, so at the corners the later sides
  // cover the earlier ones.
  add(Mark::kFill, {box.left, box.top, box.right, box.top + widthOf(borders.top)}, colorOf(borders.top.color));
  add(Mark::kFill, {box.left, box.bottom - widthOf(borders.bottom), box.right, box.bottom},
      colorOf(borders.bottom.color));
  add(Mark::kFill, {box.left, box.top, box.left + widthOf(borders.left), box.bottom}, colorOf(borders.left.color));
  add(Mark::kFill, {box.right - widthOf(borders.right), box.top, box.right, box.bottom}, colorOf(borders.right.color));
  // Just boxes closed above and below count as frames, which pageBreaks() tries to keep whole. A
  // bar at the left of a quotation makes none.
  if (widthOf(borders.top) > 0 && widthOf(borders.bottom) > 0) page.frames.push_back(box);
}

std::optional<uint32_t> Recorder::pictureNamed(const std::string& name) {
  // The name is entered before the picture is fetched, so a failure is remembered as well. The
  // same holds for a new name that comes when the pool is full: it stays without a picture.
  const auto [entry, isNew] = pictures_.try_emplace(name);
  const SharedPixbuf picture = isNew && page.pool.size() < kMostPixelBytes ? source_.picture(name) : nullptr;
  if (picture) {
    entry->second = uint32_t(page.pictures.size());
    page.pictures.push_back({page.keep(pixelsOf(picture.get())), gdk_pixbuf_get_width(picture.get()),
                             gdk_pixbuf_get_height(picture.get())});
  }
  return entry->second;
}

void Recorder::get_image_size(const char* name, const char*, litehtml::size& size) {
  const std::optional<uint32_t> index = pictureNamed(name ? name : "");
  size.width = index ? page.pictures[*index].width : 0;
  size.height = index ? page.pictures[*index].height : 0;
}

// A picture that is not to be had leaves no hole, but the words that its author gave for it.
litehtml::element::ptr Recorder::create_element(const char* tag, const litehtml::string_map& attributes,
                                                const std::shared_ptr<litehtml::document>& document) {
  const auto attribute = [&](const char* name) { return attributes.contains(name) ? attributes.at(name) : ""; };
  // Null lets litehtml make its usual element. The picture fetched for this test is kept for
  // get_image_size() and the drawing.
  if (std::string_view(tag) != "img" || pictureNamed(attribute("src"))) return nullptr;
  const auto words = std::make_shared<litehtml::html_tag>(document);
  if (const std::string text = attribute("alt"); !text.empty())
    split_text(("[" + text + "]").c_str(),
               [&](const char* word) { words->appendChild(std::make_shared<litehtml::el_text>(word, document)); },
               [&](const char* space) { words->appendChild(std::make_shared<litehtml::el_space>(space, document)); });
  return words;
}

void Recorder::get_media_features(litehtml::media_features& media) const {
  // Chooses which @media rules of the page hold.
  media.type = viewport_.medium == Medium::screen ? litehtml::media_type_screen : litehtml::media_type_print;
  media.width = media.device_width = viewport_.width;
  media.height = media.device_height = viewport_.height;
  media.color = 8;
  media.resolution = 96;
}

// --- Links -------------------------------------------------------------------------------------------

// Answers the whole address of a link; empty for one that leads nowhere.
std::string Recorder::resolved(const char* link) const {
  // g_strstrip() works in place and answers the pointer it was given, so taken() frees the copy.
  const std::string text = taken(g_strstrip(g_strdup(link)));
  if (text.size() > kLongestLink) return "";
  // A link with a scheme, such as "mailto:", is whole already and is not changed.
  if (g_uri_peek_scheme(text.c_str())) return text;
  // Without a base of its own the page uses that of its source. If GLib cannot join the two, it
  // answers null, which becomes the empty string.
  return taken(g_uri_resolve_relative(base_.value_or(source_.base).c_str(), text.c_str(),
                                      GUriFlags(G_URI_FLAGS_PARSE_RELAXED | G_URI_FLAGS_ENCODED), nullptr));
}

// The words of one line make one area.
void Recorder::addLinkArea(const Area& area, LaidOutPage::Bytes url) {
  if (area.isEmpty()) return;
  // Compares where the address lies in the pool, not its letters: two links to the same place have
  // each their own copy and stay apart.
  Area* last = !page.links.empty() && page.links.back().url.begin == url.begin ? &page.links.back().area : nullptr;
  // Skips a child that lies within the area just noted.
  if (last && area.cutTo(*last) == area) return;
  // Joins what touches on the same line: a word from 10 to 40 and a space from 40 to 44 make 10 to
  // 44. A word on the next line does not begin at that edge and gets an area of its own.
  if (last && area.left == last->right && area.top < last->bottom && area.bottom > last->top)
    *last = {last->left, std::min(last->top, area.top), area.right, std::max(last->bottom, area.bottom)};
  else
    page.links.push_back({area, url});
}

// The address goes down by value, so the children of a link have it but its siblings do not. A
// link inside a link replaces it for its own children, unless its address leads nowhere.
void Recorder::addLinks(const litehtml::element::ptr& element, std::optional<LaidOutPage::Bytes> url) {
  if (!element->is_visible()) return;
  if (const char* link = std::string_view(element->get_tagName()) == "a" ? element->get_attr("href") : nullptr) {
    if (const std::string target = resolved(link); !target.empty()) url = page.keep(target);
  }
  // An inline element can run over several lines, so its children give the areas instead.
  if (url && element->get_display() != litehtml::display_inline) {
    Position place = element->get_placement();
    // Widens the content box, so that the padding of a link can be clicked as well.
    place += element->get_paddings();
    addLinkArea(areaOf(place), *url);
  }
  for (size_t index = 0; index < element->get_children_count(); index++) addLinks(element->get_child(int(index)), url);
}

}  // namespace

void prepareForLayoutProcess() {
  // Pango starts the font configuration in a thread, for which a copy of this process would wait in vain.
  [[maybe_unused]] static const bool isDone = [] {
    LaidOutPage page;
    page.fonts.push_back({page.keep("sans-serif"), 13, 400, false, false, false, 0});
    // Measuring makes Pango load its fonts now. U+10FFFD is for private use and seldom in a font,
    // which sends Pango through the fallback fonts too.
    Typesetter(Medium::screen, pango_cairo_font_map_get_default()).measure(page, 0, "x\uFFFD\U0010FFFD");
    return true;
  }();
}

// Must be called in the layout process alone, for the limits hold for the whole process until its
// end.
PangoFontMap* beginLayoutProcess(int seconds) {
  rlim_t pages = 0;
  // The first number there is the size of the address space in pages. What the process has from
  // its parent thus does not count: 100,000 pages of 4096 bytes allow 409,600,000 bytes plus the 2
  // GiB. If it cannot be read, `pages` is 0 and the 2 GiB are the limit.
  std::ifstream("/proc/self/statm") >> pages;
  const rlim_t most = pages * sysconf(_SC_PAGESIZE) + kMostMemory;
  // The hard limit equals the soft one, so an ordinary process cannot raise it again. Without room
  // for a core file a crash leaves none behind.
  const rlimit memory{most, most}, noCore{0, 0};
  setrlimit(RLIMIT_AS, &memory);
  setrlimit(RLIMIT_CORE, &noCore);
  // Goes off once, as the interval is zero. ITIMER_PROF counts processor time and sends SIGPROF,
  // which by default ends the process; the view then finds no whole page and turns to plain text.
  const itimerval time{{}, {seconds, 0}};
  setitimer(ITIMER_PROF, &time, nullptr);
  return pango_cairo_font_map_new();
}

LaidOutPage layOut(const PageSource& source, const Viewport& viewport, PangoFontMap* fonts) {
  litehtml::context styles;
  styles.load_master_stylesheet(kDefaultStyle);
  Recorder recorder(source, viewport, fonts);
  // Never destroyed: that would take a good part of the time, and the process ends anyway.
  const auto& document = *new litehtml::document::ptr(
      litehtml::document::createFromUTF8(preparedMarkup(source.markup).c_str(), &recorder, &styles));
  // An empty page of size 0 is the answer when there is no tree to lay out.
  if (!document || !document->root()) return {};
  document->render(viewport.width);
  // The first layout uses the full width. If a view of 800 by 600 gets a page 900 high, a bar of
  // 16 will be needed and the page is laid out again for 784. With a bar width of 0 it is laid out
  // once.
  if (document->height() > viewport.height && viewport.scrollBarWidth > 0)
    document->render(viewport.width - viewport.scrollBarWidth);
  const Area whole = areaOf({0, 0, document->width(), document->height()});
  // Covers the whole page and at least the viewport, because litehtml leaves out what lies
  // outside: the marks must do for any scroll position.
  const litehtml::position everything(0, 0, std::max(whole.right, viewport.width),
                                      std::max(whole.bottom, viewport.height));
  document->draw(0, 0, 0, &everything);
  // Comes after render(), which gives the elements their places.
  recorder.addLinks(document->root());
  recorder.page.width = whole.right;
  recorder.page.height = whole.bottom;
  // The page is a member of the recorder, so without the move it would be copied with its
  // pictures.
  return std::move(recorder.page);
}

}  // namespace viewer::html
