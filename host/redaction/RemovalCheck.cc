/*
 * Checks cut pages by reading and drawing them with poppler, and throws a Refusal for the first
 * page that does not pass. A separate process runs a PageCheck on each page and sends back one
 * Verdict byte per page, in the order of the pages, which checkRemoval reads as they arrive. A
 * PageCheck writes the page as a file of its own, once as it is to be and once as it was, compares
 * the characters of both, and then looks for ink in the regions. It needs the page objects with
 * their old contents, since these tell what should have stayed.
 */
#include "host/redaction/RemovalCheck.h"

#include <algorithm>
#include <cmath>
#include <map>

#include "host/core/Errors.h"
#include "host/core/Refusal.h"
#include "host/pdf/pages/OpenPageFile.h"
#include "host/pdf/pages/PageExtract.h"
#include "host/pdf/pages/Pages.h"
#include "host/pdf/pages/ShownCharacters.h"

namespace viewer::content {
namespace {

enum Verdict : char { kClean, kTextLeft, kTextMoved, kInkLeft, kUnreadable };

// The default is meant for kUnreadable. kClean does not get here, as checkRemoval asks for a
// reason only after ruling it out.
const char* reasonOf(Verdict verdict) {
  switch (verdict) {
    case kTextLeft:
      return "The check found text that would stay under a mark.";
    case kTextMoved:
      return "The check found that text beside the marks would move or go.";
    case kInkLeft:
      return "The check found something that would stay under a mark.";
    default:
      return "The result could not be checked, or that took too long.";
  }
}

// Makes another name of it, as long as before. False when it is not in the text.
bool spoil(std::string& text, std::string_view name) {
  // The character after the slash is overwritten, so "/ActualText" becomes "/_ctualText". As the
  // length stays the same, offsets within a whole file still hold, and the search may go on from
  // the same place because the name no longer matches there.
  const size_t first = text.find(name);
  for (size_t at = first; at != text.npos; at = text.find(name, at)) text[at + 1] = '_';
  return first != text.npos;
}

// Poppler gives a replacement text in place of the glyphs; here the glyphs count. This changes the streams.
void hideReplacementTexts(const Object& streams, Seen& done) {
  // A stream that several pages share is treated once, thanks to `done`. One whose data cannot be
  // decoded counts as empty text and stays as it is. The changed data is stored plain, hence the
  // two nulls for filter and parameters.
  for (Object& stream : itemsOf(streams)) {
    if (!done.isNew(stream)) continue;
    std::string text = soundData(stream, SIZE_MAX).value_or("");
    if (spoil(text, "/ActualText")) stream.replaceStreamData(text, Object::newNull(), Object::newNull());
  }
}

struct Character {
  char32_t code;
  Box box;
};

// Across its line a character has the box of the first one of its word, which may be another one now.
bool isSamePlace(const Box& before, const Box& now) {
  // One direction must agree within 0.3, and the other may be off by a third of the box's size
  // more. Of two opposite edges the nearer one counts, so a box that grew on one side still
  // matches. For a box 9 high that moved 0.2 sideways, up to 0.3 + 3 = 3.3 upwards is accepted.
  constexpr double kShift = 0.3;
  const double sideways = std::min(std::abs(now.left - before.left), std::abs(now.right - before.right));
  const double upwards = std::min(std::abs(now.top - before.top), std::abs(now.bottom - before.bottom));
  return (sideways <= kShift && upwards <= kShift + before.height() / 3) ||
         (upwards <= kShift && sideways <= kShift + before.width() / 3);
}

class PageCheck {
 public:
  explicit PageCheck(const MarkedPage& page) : page_(page), paper_(paperOf(page)) {}

  // The first finding decides: text under a mark, then text that moved, then ink. The old page
  // needs its inherited resources, whereas the cutting has gathered the new ones for the page
  // itself.
  Verdict verdict() const {
    const std::string after = fileOf(page_.contents, page_.resources);
    const std::vector<Character> now = charactersOf(charactersIn(after, Boxes::kTold).inOrder);
    if (std::ranges::any_of(now, [this](const Character& one) { return isUnderMark(one); })) return kTextLeft;
    const std::string before = fileOf(entry(page_.object, "/Contents"), inheritedEntry(page_.object, "/Resources"));
    return haveStayed(charactersOf(charactersIn(before, Boxes::kTold).inOrder), now) ? inkVerdict(after) : kTextMoved;
  }

 private:
  // Upright, without its crop box, and so large that it holds what is marked beside it.
  static Box paperOf(const MarkedPage& page) {
    // The media box is limited to 8000 around the marks, then widened to hold them, then given its
    // margin: on a page 612 wide with a mark up to 700, the right side comes to 800. Rounding
    // outwards to whole numbers lets fileOf() write the sides as integers without shifting the
    // corner that charactersOf() adds back.
    constexpr double kMargin = 100, kFarthest = 8000;
    Box box = Box::of(mediaBoxOf(page.object)).within(page.regions.box().grown(kFarthest));
    box.add(page.regions.box());
    box = box.grown(kMargin);
    return {std::floor(box.left), std::floor(box.bottom), std::ceil(box.right), std::ceil(box.top)};
  }

  std::string fileOf(const Object& contents, const Object& resources) const {
    std::vector<Object> sides;
    for (const double side : {paper_.left, paper_.bottom, paper_.right, paper_.top})
      sides.push_back(Object::newInteger(std::llround(side)));
    return pageFileWithAllLayers(Object::newDictionary({{"/MediaBox", Object::newArray(sides)},
                                                        {"/Contents", contents},
                                                        {"/Resources", resources},
                                                        {"/Group", entry(page_.object, "/Group")}}));
  }

  // Spaces and line ends show nothing, so their places do not matter. The boxes count from the
  // corner of the paper and are moved to the page's user space here: with a left side of -100, an
  // x of 150 becomes 50.
  std::vector<Character> charactersOf(const std::vector<ShownCharacter>& all) const {
    std::vector<Character> characters;
    for (const ShownCharacter& shown : all)
      if (shown.code != ' ' && shown.code != '\n')
        characters.push_back({shown.code, Box::around(shiftBy({paper_.left, paper_.bottom}) * Box::of(shown.box))});
    return characters;
  }

  // A middle that lies deeper than 0.3 in a region counts, unless a kept glyph accounts for it.
  // That glyph must be askew, or have a baseline without length while the character's box is
  // thinner than 0.3, and its baseline must meet the slightly grown box.
  bool isUnderMark(const Character& character) const {
    constexpr double kRounding = 0.3;  // poppler lets a box reach to the next one
    const auto holdsIt = [&](const Region& region) { return region.contains(character.box.middle(), -kRounding); };
    const auto isGuessedAt = [&](const KeptGlyph& glyph) {
      const bool hasWidth = std::max(glyph.baseline.width(), glyph.baseline.height()) > 0;
      return (hasWidth ? glyph.isAskew : std::min(character.box.width(), character.box.height()) < kRounding) &&
             character.box.grown(kRounding).meets(glyph.baseline);
    };
    return std::ranges::any_of(page_.regions.all(), holdsIt) && std::ranges::none_of(page_.glyphs.kept, isGuessedAt);
  }

  // The box is grown by its longer side: a letter 6 wide and 10 high is near a mark that begins
  // within 10 of it. haveStayed() lets such letters go or move.
  bool isNearMark(const Box& box) const {
    const Box round = box.grown(std::max(box.width(), box.height()));
    return std::ranges::any_of(page_.regions.all(), [&](const Region& region) { return region.box().meets(round); });
  }

  // Looks for the old characters in the new page, not the other way round. The map is ordered by
  // code and then by left edge, so the two bounds pick out the same letter nearby: for a left edge
  // of 200 and a size of 10, those from 190 to 210.
  bool haveStayed(const std::vector<Character>& before, const std::vector<Character>& now) const {
    std::multimap<std::pair<char32_t, double>, Box> standing;
    for (const Character& one : now) standing.emplace(std::pair(one.code, one.box.left), one.box);
    const auto isMissing = [&](const Character& character) {
      const Box& box = character.box;
      const double size = std::max(box.width(), box.height());
      return !isNearMark(box) && std::none_of(standing.lower_bound({character.code, box.left - size}),
                                              standing.upper_bound({character.code, box.left + size}),
                                              [&](const auto& other) { return isSamePlace(box, other.second); });
    };
    return std::ranges::none_of(before, isMissing);
  }

  // Some letters reach far out of their boxes, in Arabic and in formulas. That passes if there is no ink without text.
  Verdict inkVerdict(std::string file) const {
    // Up to three drawings decide. The first wipes away the ink of the kept glyphs, the second
    // their whole reach. If that one is clean, the third hides the fonts and wipes nothing: ink
    // that is still there does not come from text. A file without "/Font " stays at kInkLeft,
    // since no letter can explain its ink.
    const auto glyphs = [this](Quad KeptGlyph::*room) {
      std::vector<Quad> quads;
      for (const KeptGlyph& glyph : page_.glyphs.kept) quads.push_back(glyph.*room);
      return quads;
    };
    Verdict verdict = inkBeside(glyphs(&KeptGlyph::ink), file);
    if (verdict != kInkLeft) return verdict;
    verdict = inkBeside(glyphs(&KeptGlyph::reach), file);
    return verdict == kClean && spoil(file, "/Font ") ? inkBeside({}, file) : kInkLeft;
  }

  Verdict inkBeside(const std::vector<Quad>& glyphs, const std::string& file) const {
    constexpr double kFinest = 2, kMostPixels = 16e6, kLongestSide = 16'000, kPixelsOfEdge = 2.5;
    const Box area = page_.regions.box().grown(1);
    // The smallest limit wins. An area of 600 by 800 allows 2, about 5.8 and 20, so it is drawn
    // with 2 pixels per unit; one of 4000 by 4000 allows 2, 1 and 4, so it gets 1.
    const double scale = std::min({kFinest, std::sqrt(kMostPixels / area.width() / area.height()),
                                   kLongestSide / std::max(area.width(), area.height())});
    // Turns the page upside down, as rows of pixels count downwards: the top left corner of the
    // area becomes (0, 0).
    const Matrix toPixels(scale, 0, 0, -scale, -scale * area.left, scale * area.top);
    const Owned<cairo_surface_t, &cairo_surface_destroy> picture(cairo_image_surface_create(
        CAIRO_FORMAT_ARGB32, int(std::ceil(area.width() * scale)), int(std::ceil(area.height() * scale))));
    if (!draw(file, glyphs, picture.get(), toPixels)) return kUnreadable;

    const Matrix toPage = inverseOf(toPixels).value();
    const unsigned char* const pixels = cairo_image_surface_get_data(picture.get());
    const int stride = cairo_image_surface_get_stride(picture.get());
    for (const Region& region : page_.regions.all()) {
      // Box::around sorts the corners, so `bottom` is the smaller row here. Because the area was
      // grown by 1, these rows and columns lie within the picture.
      const Box box = Box::around(toPixels * region.box());
      for (int y = int(box.bottom); y < int(box.top); ++y) {
        const auto* row = reinterpret_cast<const uint32_t*>(pixels + ptrdiff_t(y) * stride);
        // The middle of a pixel is tested, and 2.5 pixels along the region's edge are left out,
        // where smoothed edges of neighbours may show. At 2 pixels per unit that is a band of 1.25
        // units.
        for (int x = int(box.left); x < int(box.right); ++x)
          if (isInk(row[x]) && region.contains(toPage * Point{x + 0.5, y + 0.5}, -kPixelsOfEdge / scale))
            return kInkLeft;
      }
    }
    return kClean;
  }

  // Draws the page and wipes those glyphs away.
  bool draw(const std::string& file, const std::vector<Quad>& glyphs, cairo_surface_t* picture,
            const Matrix& toPixels) const {
    const OpenPageFile opened(file);
    if (!opened.page()) return false;
    const Owned<cairo_t, &cairo_destroy> owner(cairo_create(picture));
    cairo_t* const canvas = owner.get();
    // poppler draws downwards from the top left corner of the paper, so a shift and one positive
    // scale for both directions are enough here, without the mirroring in toPixels.
    const Point corner = toPixels * Point{paper_.left, paper_.top};
    cairo_save(canvas);
    cairo_translate(canvas, corner.x, corner.y);
    cairo_scale(canvas, toPixels.a, toPixels.a);
    poppler_page_render(opened.page(), canvas);
    cairo_restore(canvas);

    // The canvas is back in pixels, and the points are converted one by one. The stroke of 3
    // pixels clears 1.5 beyond the outline, for its smoothed edge, and also ends the path before
    // the next glyph.
    cairo_set_operator(canvas, CAIRO_OPERATOR_CLEAR);
    cairo_set_line_width(canvas, 3);
    for (const Quad& glyph : glyphs) {
      for (const Point point : glyph) cairo_line_to(canvas, (toPixels * point).x, (toPixels * point).y);
      cairo_close_path(canvas);
      cairo_fill_preserve(canvas);
      cairo_stroke(canvas);
    }
    cairo_surface_flush(picture);
    return cairo_status(canvas) == CAIRO_STATUS_SUCCESS;
  }

  // True when the pixel would darken white paper. Its colours are multiplied by its opacity.
  static bool isInk(uint32_t pixel) {
    // Over white, a channel is darkened by opacity minus colour. Opaque white gives 255 - 255 = 0,
    // an opaque grey of 250 gives 5 and passes, and half transparent black gives 128 and is ink.
    constexpr uint32_t kFaintest = 8;
    return (pixel >> 24) > std::min({pixel >> 16 & 0xFF, pixel >> 8 & 0xFF, pixel & 0xFF}) + kFaintest;
  }

  const MarkedPage& page_;
  const Box paper_;
};

}  // namespace

void checkRemoval(std::span<const MarkedPage> pages, Effort& effort) {
  // The replacement texts are hidden inside the separate process, which has its own memory, so the
  // document keeps its streams as they are.
  SeparateProcess process([&](SeparateProcess::Answer answer) {
    Seen done;
    for (const MarkedPage& page : pages) {
      SeparateProcess::startClock();
      // Stays kUnreadable unless the check gets to its end. A byte is sent either way, which keeps
      // the answers in step with the pages.
      char verdict = kUnreadable;
      shielded([&] {
        // The old contents are treated like the new ones, or the comparison would set replacement
        // texts against glyphs.
        for (const Object& streams : {page.contents, entry(page.object, "/Contents")})
          hideReplacementTexts(streams, done);
        for (const auto& [identity, form] : page.forms) hideReplacementTexts(form, done);
        verdict = PageCheck(page).verdict();
      });
      answer({&verdict, 1});
    }
  });
  // Page i needs i + 1 bytes. If the process ended or was given up before that, the byte is
  // missing and the page is refused as unreadable.
  for (size_t i = 0; i < pages.size(); ++i) {
    effort.waitFor(process, i + 1);
    const Verdict verdict = i < process.answer().size() ? Verdict(process.answer()[i]) : kUnreadable;
    if (verdict != kClean) throw Refusal{reasonOf(verdict), pages[i].number};
    effort.finishStage();
  }
}

}  // namespace viewer::content
