#include "host/html/PageBreaks.h"

#include <algorithm>

namespace viewer::html {
namespace {

// Stretches of the page's height that belong together.
class Stretches {
 public:
  explicit Stretches(std::vector<Area> areas) {
    std::ranges::sort(areas, {}, &Area::top);
    for (const Area& area : areas) {
      if (!joined_.empty() && area.top < joined_.back().bottom)
        joined_.back().bottom = std::max(joined_.back().bottom, area.bottom);
      else
        joined_.push_back(area);
    }
  }

  // Answers the height y, or the top of the stretch that a cut there would go through.
  int32_t gapAbove(int32_t y) const {
    const auto found = std::ranges::upper_bound(joined_, y, {}, &Area::bottom);
    return found == joined_.end() ? y : std::min(y, found->top);
  }

 private:
  std::vector<Area> joined_;
};

}  // namespace

std::vector<int32_t> pageBreaks(const LaidOutPage& page, int32_t sheetHeight) {
  std::vector<Area> areas;
  int32_t end = 0;
  for (const LaidOutPage::Mark& mark : page.marks) {
    Area area = mark.area.cutTo(mark.clip);
    // Lines that are set close overlap a little.
    if (mark.kind == LaidOutPage::Mark::kText) area.bottom -= area.height() / 8;
    if (mark.kind != LaidOutPage::Mark::kFill && area.height() <= sheetHeight) areas.push_back(area);
    if (mark.kind != LaidOutPage::Mark::kFill) end = std::max(end, mark.area.bottom);
  }
  const Stretches lines(areas);
  for (const Area& frame : page.frames) {
    if (frame.height() <= sheetHeight / 2) areas.push_back(frame);
    end = std::max(end, frame.bottom);
  }
  const Stretches blocks(std::move(areas));

  std::vector<int32_t> breaks{0};
  do {
    const int32_t top = breaks.back(), limit = top + sheetHeight;
    int32_t bottom = blocks.gapAbove(limit);
    if (bottom < top + sheetHeight / 2) bottom = lines.gapAbove(limit);
    breaks.push_back(bottom > top ? bottom : limit);
  } while (breaks.back() < end);
  return breaks;
}

}  // namespace viewer::html
