/*
 * Reads a page's content and collects, for each /MCID, one box round all that is painted under
 * that number. beginMarked() and endMarked() keep a stack of the open numbers, and paint() adds to
 * the box of the topmost.
 */
#include "host/content/MarkedContent.h"

#include "host/content/ContentReader.h"
#include "host/core/Refusal.h"
#include "host/pdf/pages/Pages.h"

namespace viewer {
namespace {

using namespace content;

class MarkedBoxes : public ContentReader {
 public:
  MarkedBoxes(const Object& page, Effort& effort) : ContentReader(effort, {}, Box::of(mediaBoxOf(page))) {
    try {
      read(entry(page, "/Contents"), inheritedEntry(page, "/Resources"), Damage::kSkipped);
    } catch (const Refusal&) {  // what has been measured stands
    }
  }

  std::map<int, Box> boxes;

 private:
  static constexpr int kUnmarked = -1;

  // Content without a number belongs to that round it.
  void beginMarked(const Object& properties) override {
    Object number = entry(properties, "/MCID");
    // Inside number 5, a sequence without a number pushes 5 again, so that its own EMC takes off
    // just that entry.
    open_.push_back(number.isInteger() ? number.getIntValueAsInt() : open_.empty() ? kUnmarked : open_.back());
  }
  void endMarked() override {
    if (!open_.empty()) open_.pop_back();
  }
  void paint(const Box& box) override {
    if (!open_.empty() && open_.back() != kUnmarked && !box.isEmpty()) boxes[open_.back()].add(box);
  }

  std::vector<int> open_;
};

}  // namespace

std::map<int, Box> markedContentOf(const QPDFObjectHandle& page) {
  Effort effort(nullptr, nullptr, 0);
  effort.beginPage();
  return MarkedBoxes(page, effort).boxes;
}

}  // namespace viewer
