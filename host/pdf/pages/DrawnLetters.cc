#include "host/pdf/pages/DrawnLetters.h"

#include <algorithm>
#include <array>
#include <numbers>
#include <span>

namespace viewer {
namespace {

// Many programs draw vertical text sign by sign, each as if it were in a level line. So a sign hangs when the letter
// that was drawn before or behind it stands right above or below it. A line of one sign above another line is no
// vertical text, though: neither of the two may have a neighbour in its own row.
bool isInColumn(std::span<const DrawnLetter> letters, size_t at) {
  const DrawnLetter& sign = letters[at];
  const auto stepTo = [&](size_t other, size_t from) {  // to the right and upwards, in sizes
    const Vector step = letters[other].middle - letters[from].middle;
    const double size = sign.up.length();
    return Vector{std::abs(step.along(sign.right)) / size, std::abs(step.along(sign.up)) / size};
  };
  constexpr double kAskew = 0.3, kSameRow = 0.5, kFarthest = 1.5;
  const auto hasNeighbour = [&](size_t one) {
    for (const size_t other : {one - 1, one + 1})
      if (other < letters.size())
        if (const Vector step = stepTo(other, one); step.x >= kAskew && step.y < kSameRow) return true;
    return false;
  };
  const auto goesOnAt = [&](size_t other) {
    if (other >= letters.size()) return false;
    const Vector step = stepTo(other, at);
    return step.x < kAskew && step.y < kFarthest && !hasNeighbour(other);
  };
  return !hasNeighbour(at) && (goesOnAt(at - 1) || goesOnAt(at + 1));
}

}  // namespace

Writing writingOf(std::vector<DrawnLetter> letters) {
  Writing writing;
  for (size_t at = 0; at < letters.size(); ++at)
    if (letters[at].isWide && !letters[at].hangs && isInColumn(letters, at)) {
      letters[at].hangs = true;
      writing.hanging.push_back(letters[at].place);
    }
  constexpr double kQuarter = std::numbers::pi / 2;
  constexpr double kLeastSlant = 0.005;  // long lines rise by a quarter of their height then
  constexpr double kMostSlant = 0.2;     // a watermark is written at a larger angle
  std::vector<double> slants;
  std::array<int, 4> quarters{};  // how many letters are turned by how many quarters
  for (const DrawnLetter& letter : letters) {
    const double angle = std::atan2(letter.right.y, letter.right.x), slant = std::remainder(angle, kQuarter);
    if (!(std::abs(slant) < kMostSlant)) continue;
    slants.push_back(slant);
    const bool isMirrored = letter.right.x * letter.up.y < letter.right.y * letter.up.x;  // as in recognised Hebrew
    const long turned = std::lround((angle - slant) / kQuarter) + (isMirrored ? 2 : 0) - (letter.hangs ? 1 : 0);
    ++quarters[size_t(turned & 3)];
  }
  if (slants.empty()) return writing;
  const auto middle = slants.begin() + std::ssize(slants) / 2;
  std::ranges::nth_element(slants, middle);
  if (std::abs(*middle) > kLeastSlant) writing.turn = *middle;
  const auto most = std::ranges::max_element(quarters) - quarters.begin();
  writing.turn += kQuarter * double(most == 3 ? -1 : most);
  return writing;
}

}  // namespace viewer
