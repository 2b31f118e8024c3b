/*
 * Turns the characters that a separate process read from PDF pages into texts with words and a
 * quadrilateral for each character, and finds positions in them from points. readPages() gets the
 * raw characters, PageTextMaker adds the matrix to user space, and the constructor of PageText
 * builds words, blanks and margins from them. PageTexts shares the finished texts within a
 * document, and WordFinder hands pointers into them to the host table. Positions count entries of
 * characters_, so what is stored for each character has to stay in step with it.
 */
#include "host/pdf/pages/PageText.h"

#include <algorithm>
#include <cmath>
#include <cstring>
#include <limits>
#include <span>
#include <utility>

#include "host/core/Errors.h"
#include "host/core/FixedNumbers.h"
#include "host/core/SeparateProcess.h"
#include "host/core/Texts.h"
#include "host/pdf/pages/PageExtract.h"
#include "host/pdf/pages/ShownCharacters.h"

// The empty base of WordFinder, so that a handle can be passed around without its type. finderOf()
// casts it back unchecked, so only a WordFinder may ever stand behind such a handle.
struct PDWordFinderRec {};

namespace viewer {

namespace {

// Decides how readPages() writes a page out. withHiddenText() asks for kAll, PageTexts for kShown.
enum class Layers { kShown, kAll };

// Programs that cut a sheet into pages leave the text of the whole sheet in each.
constexpr double kBeyondPaper = 8000;

// Only these two part words. A tab or a no-break space would become a part of its word.
bool isSeparator(char32_t character) { return character == ' ' || character == '\n'; }

// Borrows the memory of the vector, which has to outlive the view. The bytes are copied back with
// memcpy in another process, so a value must be plain data without pointers.
template <class Value>
std::string_view bytesOf(const std::vector<Value>& values) {
  return {reinterpret_cast<const char*>(values.data()), values.size() * sizeof(Value)};
}

// Takes it off the front. False when it is not all there.
template <class Value>
bool take(std::string_view& bytes, Value& value) {
  // Checked before anything is touched, so a value that is cut off leaves both the bytes and the
  // target as they were.
  if (bytes.size() < sizeof value) return false;
  std::memcpy(&value, bytes.data(), sizeof value);
  bytes.remove_prefix(sizeof value);
  return true;
}
template <class Value>
bool take(std::string_view& bytes, std::vector<Value>& values) {
  size_t count = 0;
  if (!take(bytes, count)) return false;
  // Dividing cannot overflow, as multiplying a huge count could, and nothing is allocated for a
  // count that the bytes cannot back: with 100 bytes left and values of 40, a count of 3 is
  // refused.
  if (count > bytes.size() / sizeof(Value)) return false;
  values.resize(count);
  // The data of an empty vector may be null, which memcpy does not allow even for no bytes.
  if (count) std::memcpy(values.data(), bytes.data(), count * sizeof(Value));
  bytes.remove_prefix(count * sizeof(Value));
  return true;
}

// One process reads them all: to begin it takes longer than to read a page. Ends before a page that takes too long.
std::vector<PageCharacters> readPages(Document& document, const std::vector<QPDFObjectHandle>& pages, Layers layers) {
  // Written before the process is started, which then has only finished strings to go through.
  std::vector<std::string> files;
  for (const QPDFObjectHandle& page : pages)
    files.push_back(layers == Layers::kAll ? pageFileWithAllLayers(page)
                                           : pageFile(document, page, PageParts::kContents));
  SeparateProcess reading([&](SeparateProcess::Answer answer) {
    // The count goes first because take() for vectors reads it first. The matrix below has a fixed
    // size and goes without one.
    const auto send = [&](const auto& values) {
      const size_t count = values.size();
      answer({reinterpret_cast<const char*>(&count), sizeof count});
      answer(bytesOf(values));
    };
    for (const std::string& file : files) {
      const PageCharacters found = charactersIn(file);
      // The order of these four answers must be that of the take() calls below, for nothing in the
      // bytes tells them apart.
      send(found.inOrder);
      send(found.slantedQuads);
      send(found.inOtherOrder);
      answer({reinterpret_cast<const char*>(&found.toPaper), sizeof found.toPaper});
    }
  });
  reading.isOver(true);

  std::vector<PageCharacters> texts;
  std::string_view rest = reading.answer();
  // Stops at the first page that is not complete, so there may be fewer texts than pages, but text
  // i still belongs to page i. The exchange hands the vectors over and leaves empty ones for the
  // next round.
  for (PageCharacters found; take(rest, found.inOrder) && take(rest, found.slantedQuads) &&
                             take(rest, found.inOtherOrder) && take(rest, found.toPaper);)
    texts.push_back(std::exchange(found, {}));
  return texts;
}

// How far a word is turned clockwise, told by its first and last character: 0, 90, 180 or 270.
int turnOf(const HSFixedRect& first, const HSFixedRect& last) {
  // The sum of two opposite edges is twice the middle, so this is twice the way from middle to
  // middle. That does no harm, as only signs and the larger of the two matter.
  const double right = toDouble(last.left) + toDouble(last.right) - toDouble(first.left) - toDouble(first.right);
  const double up = toDouble(last.top) + toDouble(last.bottom) - toDouble(first.top) - toDouble(first.bottom);
  // A last character 30 to the right and 2 higher gives 0, one 30 lower gives 90. Equal steps, or
  // two boxes in the same place, count as level.
  if (std::abs(right) >= std::abs(up)) return right >= 0 ? 0 : 180;
  return up > 0 ? 270 : 90;
}

// Gives the corners as the reader of the word sees them, not as they lie on the page, so that left
// to right is the direction of reading also in a turned word.
HSFixedQuad quadOf(const HSFixedRect& box, int turn, const HSFixedMatrix& toUserSpace) {
  // Clockwise from the top left; a turned word begins at another corner.
  const HSFixedPoint corners[] = {
      {box.left, box.top}, {box.right, box.top}, {box.right, box.bottom}, {box.left, box.bottom}};
  // With a turn of 90 the word runs downwards and its letters have their tops on the right, so
  // corner(0), their top left, is corners[1], the top right of the box.
  const auto corner = [&](int number) { return transformed(toUserSpace, corners[(number + turn / 90) % 4]); };
  // The quadrilateral lists both top corners, then both bottom ones from the left, so the last two
  // of the clockwise order change places.
  return {corner(0), corner(1), corner(3), corner(2)};
}

// A slanted character comes with its true corners, so they are only carried over and no turn
// applies.
HSFixedQuad quadOf(const HSFixedQuad& shown, const HSFixedMatrix& toUserSpace) {
  return {transformed(toUserSpace, shown.topLeft), transformed(toUserSpace, shown.topRight),
          transformed(toUserSpace, shown.bottomLeft), transformed(toUserSpace, shown.bottomRight)};
}

}  // namespace

class PageTextMaker {
 public:
  static std::shared_ptr<const PageText> make(const QPDFObjectHandle& page, const PageCharacters& characters) {
    // The boxes are in the space of the page as it was turned for reading. toPaper leads from
    // there to the paper, and the inverse of the shown matrix on to user space.
    const HSFixedMatrix toUserSpace = concatenated(inverse(shownMatrixOf(page)), characters.toPaper);
    const auto text = std::make_shared<PageText>(characters.inOrder, characters.slantedQuads, toUserSpace);
    // The second text gets no slanted quadrilaterals, so the characters in the other order must
    // not include slanted ones: the constructor would look for their shapes.
    if (!characters.inOtherOrder.empty())
      text->inOtherOrder_ =
          std::make_shared<const PageText>(characters.inOtherOrder, std::vector<HSFixedQuad>(), toUserSpace);
    return text;
  }
};

namespace {

// The texts that somebody asked for lately, or still holds.
class PageTexts : public PageObserver {
 public:
  explicit PageTexts(Document& document) : document_(document) { addPageObserver(*this); }
  ~PageTexts() override { removePageObserver(*this); }

  std::shared_ptr<const PageText> of(int32_t number) {
    PageList& pages = document_.part<PageList>();
    const QPDFObjectHandle page = pages.at(number);
    // The key is the page's object and not its number, so a text is still found after pages in
    // front were added or removed. A text that nobody holds any more fails to lock and is read
    // again.
    if (auto known = texts_[page.getObjectID()].lock()) return known;

    constexpr size_t kMostPages = 50;
    // Lets go of the texts only; those held elsewhere are still found through texts_. As this
    // comes before the reading, 49 texts can grow by 25 to 74.
    if (recent_.size() >= kMostPages) recent_.clear();
    std::vector<QPDFObjectHandle> wanted{page};
    // Whoever goes through the document, forwards or backwards, will want the next ones too.
    const int32_t step = number - std::exchange(last_, number);
    constexpr int32_t kAhead = 25;
    // Going from page 3 to page 4 reads 4 to 28, the page itself included in the 25. A jump, or
    // the same page again, reads just one.
    if (std::abs(step) == 1)
      for (int32_t next = number + step; next >= 0 && next < pages.count() && wanted.size() < kAhead; next += step)
        wanted.push_back(pages.at(next));
    std::vector<PageCharacters> read;
    // If the reading fails, the assignment is never reached and read stays empty for the second
    // try.
    if (!shielded([&] { read = readPages(document_, wanted, Layers::kShown); }) && wanted.size() > 1)
      shielded(
          [&] { read = readPages(document_, {page}, Layers::kShown); });  // one of the others may be the damaged one
    // Stands for a page that could not be read. It gets a text like the others, so it is not tried
    // again while that text is held.
    if (read.empty()) read.emplace_back();
    // There may be fewer results than wanted pages; the rest get no entry and are read when
    // somebody asks for them. recent_ has to take the text, as the weak pointer alone would not
    // keep it until the return.
    for (size_t i = 0; i < read.size(); ++i)
      texts_[wanted[i].getObjectID()] = recent_.emplace_back(textOf(wanted[i], read[i]));
    // Remembers the last page read, not the one asked for: after 4 to 28 this is 28. Pages already
    // known return early and leave it alone, so asking for 29 is a step of 1 again and reads on
    // ahead.
    last_ = number + step * int32_t(read.size() - 1);
    return texts_[page.getObjectID()].lock();
  }

 private:
  // A page that cannot be read has none.
  static std::shared_ptr<const PageText> textOf(const QPDFObjectHandle& page, const PageCharacters& characters) {
    std::shared_ptr<const PageText> text;
    if (!shielded([&] { text = PageTextMaker::make(page, characters); }))
      text =
          std::make_shared<const PageText>(std::vector<ShownCharacter>(), std::vector<HSFixedQuad>(), HSFixedMatrix());
    return text;
  }

  // Only forgets the entry. Whoever holds the old text keeps it unchanged, and the next call of
  // of() reads the page anew.
  void pageContentsChanged(Document& document, int32_t page) override {
    if (&document == &document_) texts_.erase(document.part<PageList>().at(page).getObjectID());
  }
  Document& document_;
  // Holds the texts that nobody else does, as texts_ has only weak pointers.
  std::vector<std::shared_ptr<const PageText>> recent_;
  std::unordered_map<int, std::weak_ptr<const PageText>> texts_;  // by the number of the page's object
  int32_t last_ = -2;                                             // read last; next to no page at first
};

// The words of a document, page by page, as long as somebody uses them.
class WordFinder : public PDWordFinderRec {
 public:
  explicit WordFinder(Document& document) : document_(document) {}

  void acquire(int32_t page) {
    List& list = lists_[page];
    // Only the first user fetches the text; later ones share it, even if the page has changed in
    // between.
    if (list.users++ == 0) list.text = PageText::of(document_, page);
    // word() is given no page, so it answers from the page acquired last, whichever others are
    // still in use.
    latest_ = list.text;
  }
  void release(int32_t page) {
    auto list = lists_.find(page);
    // A page that was not acquired is ignored. With the last user goes the hold on the text, and
    // with it the promise that pointers from word() stay good.
    if (list != lists_.end() && --list->second.users == 0) lists_.erase(list);
  }
  // The pointer leads into the text itself and is good only as long as the text lives. Null when
  // the index is out of range, which also ends a loop over the words, or when the latest text is
  // gone.
  PDWord word(int32_t index) const {
    const auto text = latest_.lock();
    if (!text || index < 0 || size_t(index) >= text->wordsToCompare().size()) return nullptr;
    return &text->wordsToCompare()[size_t(index)];
  }

 private:
  // Keeps the text of one page in place between the first acquire() and the last release().
  struct List {
    std::shared_ptr<const PageText> text;
    int32_t users = 0;
  };
  Document& document_;
  std::unordered_map<int32_t, List> lists_;
  std::weak_ptr<const PageText> latest_;
};

WordFinder& finderOf(PDWordFinder finder) { return *static_cast<WordFinder*>(finder); }

}  // namespace

std::shared_ptr<const PageText> PageText::of(Document& document, int32_t page) {
  return document.part<PageTexts>().of(page);
}

// Reads anew at each call and shares nothing with PageTexts. There may be fewer texts than pages
// when the reading ends early; text i belongs to pages[i].
std::vector<std::shared_ptr<const PageText>> PageText::withHiddenText(Document& document,
                                                                      std::span<const int32_t> pages) {
  std::vector<QPDFObjectHandle> enlarged;
  for (const int32_t number : pages) {
    const QPDFObjectHandle page = document.part<PageList>().at(number);
    const HSFixedRect paper = mediaBoxOf(page);
    // A paper from 0, 0 to 612, 792 becomes one from -8000, -8000 to 8612, 8792.
    const QPDFObjectHandle sheet =
        QPDFObjectHandle::newFromRectangle({toDouble(paper.left) - kBeyondPaper, toDouble(paper.bottom) - kBeyondPaper,
                                            toDouble(paper.right) + kBeyondPaper, toDouble(paper.top) + kBeyondPaper});
    // The boxes are replaced in a copy, so the page in the document keeps its own.
    QPDFObjectHandle& copy = enlarged.emplace_back(QPDFObjectHandle(page).shallowCopy());
    for (const char* key : {"/MediaBox", "/CropBox"}) copy.replaceKey(key, sheet);
  }
  std::vector<std::shared_ptr<const PageText>> texts;
  // The matrix has to come from the enlarged copy, since its boxes were in force when the
  // characters were read. The number of texts made so far is the index of the page.
  for (const PageCharacters& characters : readPages(document, enlarged, Layers::kAll))
    texts.push_back(PageTextMaker::make(enlarged[texts.size()], characters));
  return texts;
}

PageText::PageText(const std::vector<ShownCharacter>& characters, const std::vector<HSFixedQuad>& slantedQuads,
                   const HSFixedMatrix& toUserSpace) {
  // Outlives the single word: a lone letter at the end of a line has nothing else to go by and
  // keeps the turn of the word before it.
  int turn = 0;
  const auto quadIn = [&](const ShownCharacter& one) {
    if (!one.isSlanted) return quadOf(one.box, turn, toUserSpace);
    // Slanted characters stand at the end, in the order of their quadrilaterals, so both are
    // counted from the back: of three shapes the last character takes number 2, the one before it
    // number 1. The parameter must be an element of the vector itself, because its address gives
    // the place.
    return quadOf(slantedQuads[slantedQuads.size() - size_t(&characters.back() - &one) - 1], toUserSpace);
  };
  for (size_t begin = 0; begin < characters.size();) {
    if (isSeparator(characters[begin].code)) {
      // One separator is enough, and none in front of the first word.
      if (!characters_.empty() && !isSeparator(characters_.back())) add(characters[begin], quadIn(characters[begin]));
      ++begin;
      continue;
    }
    size_t end = begin;
    while (end < characters.size() && !isSeparator(characters[end].code)) ++end;
    const bool isSlanted = characters[begin].isSlanted;
    // Leftward text has to be caught first, because turnOf() would take its level words for words
    // turned by 180. After that two or more characters tell the turn themselves, and a single one
    // is measured against the character behind the next blank.
    if (std::ranges::any_of(std::span(characters).subspan(begin, end - begin), &ShownCharacter::runsLeftwards))
      turn = 0;
    else if (end - begin > 1)
      turn = turnOf(characters[begin].box, characters[end - 1].box);
    else if (end + 1 < characters.size() && characters[end].code == ' ' && !characters[end + 1].runsLeftwards)
      // one letter goes the way of its line
      turn = turnOf(characters[begin].box, characters[end + 1].box);
    else if (characters_.ends_with('\n'))
      turn = 0;
    // In a line that does not stand upright the box of a blank is no use: it reaches from word to word.
    if (turn != 0 && !isSlanted && characters_.ends_with(' ')) {
      // The last quadrilateral is that of the blank, the one before it that of the previous word's
      // last character. Both exist, since a blank is only added behind a word. The blank then
      // fills just the gap between the two.
      const HSFixedQuad before = quads_[quads_.size() - 2], next = quadIn(characters[begin]);
      quads_.back() = {before.topRight, next.topLeft, before.bottomRight, next.bottomLeft};
    }
    // The end is exclusive, and the length is taken before the characters are added. Each word
    // points back to this text, so a text must stay where it was built.
    words_.push_back({this, length(), length() + int32_t(end - begin)});
    for (; begin < end; ++begin) add(characters[begin], quadIn(characters[begin]));
    // Ends up behind the last level word. Slanted words come later, so a word is slanted when it
    // begins here or beyond.
    if (!isSlanted) endOfLevelText_ = length();
  }
  // Has to wait until all words are there, as it measures the gap to the next one.
  widenRecognisedWords();
  takeLettersApart();
}

// The only place where these four grow, which keeps one entry in each for every position.
void PageText::add(const ShownCharacter& character, const HSFixedQuad& quad) {
  characters_ += character.code;
  quads_.push_back(quad);
  runsLeftwards_.push_back(character.runsLeftwards);
  isRecognised_.push_back(character.isRecognised);
}

// The ink in the picture may be wider than the text: some programs stretch each word with a blank behind it to where
// the next one begins.
void PageText::widenRecognisedWords() {
  constexpr double kMargin = 0.12, kPartOfBlank = 0.85;  // the margin as a part of the height
  const auto stepBetween = [](const HSFixedPoint& from, const HSFixedPoint& to) {
    return std::pair(toDouble(to.h) - toDouble(from.h), toDouble(to.v) - toDouble(from.v));
  };
  const auto move = [](HSFixedPoint& one, HSFixedPoint& other, double h, double v) {
    for (HSFixedPoint* corner : {&one, &other}) *corner = {corner->h + toFixed(h), corner->v + toFixed(v)};
  };
  // Goes forwards, so the next word still has its own width when the gap to it is measured.
  for (size_t index = 0; index < words_.size(); ++index) {
    const PDWordRec& word = words_[index];
    if (!isRecognised(word.begin)) continue;
    HSFixedQuad &first = quads_[size_t(word.begin)], &last = quads_[size_t(word.end) - 1];
    const bool leftwards = runsLeftwards(word.begin);
    const auto [upH, upV] = stepBetween(first.bottomLeft, first.topLeft);
    const double height = std::hypot(upH, upV);
    // Without a height there is no direction, and the next line would divide by zero.
    if (height == 0) continue;
    // The upward direction turned by a quarter and brought to length 1: upright text gives 1, 0,
    // and leftward text -1, 0.
    const double h = (leftwards ? -1 : 1) * upV / height, v = (leftwards ? 1 : -1) * upH / height;  // of reading
    const HSFixedPoint end = leftwards ? last.bottomLeft : last.bottomRight;
    // The part of a step that goes in the direction of reading; negative if it goes against it.
    const auto lengthOf = [&, h = h, v = v](const std::pair<double, double>& step) {
      return step.first * h + step.second * v;
    };
    const HSFixedPoint start = leftwards ? first.bottomRight : first.bottomLeft;
    // Five letters over a length of 30 give 6. This is what remains behind the last word of a
    // line, where no blank limits it.
    double behind = lengthOf(stepBetween(start, end)) / (word.end - word.begin);  // as wide as a letter
    if (index + 1 < words_.size() && hasBlankAt(word.end)) {
      const HSFixedQuad& next = quad(words_[index + 1].begin);
      // With a gap of 4 to the next word the 6 shrink to 3.4, so that the two words do not touch.
      behind =
          std::min(behind, kPartOfBlank * lengthOf(stepBetween(end, leftwards ? next.bottomRight : next.bottomLeft)));
    }
    // Applied last, so it also holds where the next word begins too close or even overlaps: at a
    // height of 10 at least 1.2 are added.
    behind = std::max(behind, kMargin * height);
    const double before = -kMargin * height;
    // Leftward words end at the left edge of their last character and begin at the right edge of
    // their first. In a word of one letter both are the same quadrilateral, but different corners
    // move.
    if (leftwards) {
      move(last.topLeft, last.bottomLeft, behind * h, behind * v);
      move(first.topRight, first.bottomRight, before * h, before * v);
    } else {
      move(last.topRight, last.bottomRight, behind * h, behind * v);
      move(first.topLeft, first.bottomLeft, before * h, before * v);
    }
  }
}

// Cuts a word on both sides of each character at which a line may end. If only X in "abXc" is such
// a character, the pieces are "ab", "X" and "c".
void PageText::takeLettersApart() {
  for (const PDWordRec& word : words_) {
    int32_t begin = word.begin;
    for (int32_t at = begin + 1; at < word.end; ++at)
      if (mayEndLine(characterAt(at - 1)) || mayEndLine(characterAt(at)))
        lettersApart_.push_back({this, std::exchange(begin, at), at});
    lettersApart_.push_back({this, begin, word.end});
  }
  // Each word gives at least one piece, so equal numbers mean that nothing was cut, and the list
  // need not be kept twice.
  if (lettersApart_.size() == words_.size()) lettersApart_.clear();
}

std::u16string PageText::text(int32_t begin, int32_t end) const {
  std::u16string units;
  // Positions outside the text are cut off, and a range that ends before it begins gives an empty
  // string.
  for (int32_t position = std::max(begin, 0); position < std::min(end, length()); ++position) {
    const char32_t character = characters_[size_t(position)];
    if (character == '\n') {
      // One position becomes two units here, as it does for characters beyond 0xFFFF, so offsets
      // in the result are not positions.
      units += u"\r\n";
    } else if (character < 0x10000) {
      units += char16_t(character);
    } else {
      // The 0x10000 to be subtracted is already in the constant, as 0xD7C0 is 0xD800 less 0x40.
      // 0x1F600 gives 0xD7C0 + 0x7D = 0xD83D, then 0xDC00 + 0x200 = 0xDE00.
      units += char16_t(0xD7C0 + (character >> 10));
      units += char16_t(0xDC00 + (character & 0x3FF));
    }
  }
  return units;
}

// Needs at least one character, and all of them on one line, as only the two outermost lend their
// corners.
HSFixedQuad PageText::quadAround(int32_t begin, int32_t end) const {
  const HSFixedQuad* left = &quad(begin);
  const HSFixedQuad* right = &quad(end - 1);
  // If text runs leftwards, any of the characters may be the outermost.
  const auto first = runsLeftwards_.begin() + begin, last = runsLeftwards_.begin() + end;
  if (std::find(first, last, true) != last) {
    const HSFixedQuad& line = quad(begin);
    const double upX = double(line.topLeft.h) - line.bottomLeft.h, upY = double(line.topLeft.v) - line.bottomLeft.v;
    // Measures along the line, at right angles to its upward direction. The length is not brought
    // to 1, as the values are only compared with each other.
    const auto along = [&](const HSFixedQuad& one) { return one.bottomLeft.h * upY - one.bottomLeft.v * upX; };
    const auto outermost = std::ranges::minmax_element(left, right + 1, {}, along);
    left = outermost.min;
    right = outermost.max;
  }
  return {left->topLeft, right->topRight, left->bottomLeft, right->bottomRight};
}

namespace {

using Words = std::span<const PDWordRec>;

// Another line is farther away than another character of this line.
constexpr double kLineWeight = 10;
constexpr double kNear = 0.5, kMuchLarger = 3;  // as parts of the height

// The character that is nearest to a point, and how far away it is, in the directions of its line.
struct NearCharacter {
  // The position is a place between characters, in front of this one or behind it.
  int32_t character = 0, position = 0;  // the position is on the side of the point
  // So far away and without height, an empty one loses to every candidate. A height of 0 after the
  // search means that no character was found.
  double beside = std::numeric_limits<double>::max(), above = 0, height = 0;

  // A point 4 above a character is as far away as one 40 beside it.
  double distance() const { return beside + kLineWeight * above; }
  bool isReached() const { return std::max(beside, above) < kNear * height; }

  // A large letter behind the text, or at the beginning of a paragraph, leaves the lines on it their room.
  bool outdoes(const NearCharacter& other) const {
    // At a height of 10, a small character less than 5 away beats one higher than 30, even if the
    // point lies right on the large one. The next line is the same rule seen from the large one.
    if (isReached() && other.height > kMuchLarger * height) return true;
    if (other.isReached() && height > kMuchLarger * other.height) return false;
    return distance() < other.distance();
  }
};

NearCharacter nearestIn(const PageText& text, Words words, const HSFixedPoint& point) {
  NearCharacter best;
  for (const PDWordRec& word : words) {
    // Slanted text, such as may lie across a page, would otherwise catch points meant for the
    // lines under it. If there is no level text at all, the nearest slanted character will do.
    const bool hasToBeHit = word.begin >= text.endOfLevelText() && text.endOfLevelText() > 0;
    for (int32_t position = word.begin; position < word.end; ++position) {
      // The box is in the directions of the line, with the middle of the character as origin.
      const HSFixedQuad& box = text.quad(position);
      const double alongX = toDouble(box.bottomRight.h) - toDouble(box.bottomLeft.h);
      const double alongY = toDouble(box.bottomRight.v) - toDouble(box.bottomLeft.v);
      const double upX = toDouble(box.topLeft.h) - toDouble(box.bottomLeft.h);
      const double upY = toDouble(box.topLeft.v) - toDouble(box.bottomLeft.v);
      const double width = std::hypot(alongX, alongY), height = std::hypot(upX, upY);
      // Such a box has no direction, and the width and height are divisors below.
      if (width == 0 || height == 0) continue;
      const double x = toDouble(point.h) - toDouble(box.bottomLeft.h) - (alongX + upX) / 2;
      const double y = toDouble(point.v) - toDouble(box.bottomLeft.v) - (alongY + upY) / 2;
      const double along = (x * alongX + y * alongY) / width, up = (x * upX + y * upY) / height;
      // A point right of the middle gives the position behind the character, or the one in front
      // of it if the text runs leftwards.
      const NearCharacter candidate{.character = position,
                                    .position = position + ((along > 0) != text.runsLeftwards(position) ? 1 : 0),
                                    .beside = std::max(std::abs(along) - width / 2, 0.0),
                                    .above = std::max(std::abs(up) - height / 2, 0.0),
                                    .height = height};
      if (hasToBeHit && candidate.distance() > 0) continue;
      if (candidate.outdoes(best)) best = candidate;
    }
  }
  return best;
}

// A line, or its part in one column, as it lies to a point, in the directions of the text there.
struct LineAtPoint {
  Words words;
  // Both are measured from the point, negative to its left. The first word replaces these starting
  // values.
  double left = std::numeric_limits<double>::max(), right = std::numeric_limits<double>::lowest();
  double middle = 0, height = 0;  // of most words: one may begin with a large letter

  double above() const { return std::max(std::abs(middle) - height / 2, 0.0); }
  // A line from -30 to -5 ends 5 to the left of the point. One from -30 to 20 passes over or under
  // it and gives 0.
  double beside() const { return std::max({left, -right, 0.0}); }
};

std::vector<LineAtPoint> linesAt(const PageText& text, Words words, const HSFixedPoint& point,
                                 const HSFixedQuad& upright) {
  const double upX = toDouble(upright.topLeft.h) - toDouble(upright.bottomLeft.h);
  const double upY = toDouble(upright.topLeft.v) - toDouble(upright.bottomLeft.v);
  const double length = std::hypot(upX, upY);
  const auto along = [&](const HSFixedPoint& corner) {
    return ((toDouble(corner.h) - toDouble(point.h)) * upY - (toDouble(corner.v) - toDouble(point.v)) * upX) / length;
  };
  const auto up = [&](const HSFixedPoint& corner) {
    return ((toDouble(corner.h) - toDouble(point.h)) * upX + (toDouble(corner.v) - toDouble(point.v)) * upY) / length;
  };
  std::vector<LineAtPoint> lines;
  for (auto begin = words.begin(); begin != words.end();) {
    // The search starts at the second word, as the first of a line has the line break in front of
    // it itself.
    const auto end = std::find_if(begin + 1, words.end(),
                                  [&](const PDWordRec& word) { return text.characterAt(word.begin - 1) == '\n'; });
    LineAtPoint& line = lines.emplace_back(LineAtPoint{.words = {begin, end}});
    for (const PDWordRec& word : line.words) {
      const HSFixedQuad quad = text.quadAround(word.begin, word.end);
      line.left = std::min(line.left, along(quad.bottomLeft));
      line.right = std::max(line.right, along(quad.bottomRight));
      // Divided by the number of words, the sums become averages, so that one large first letter
      // hardly shifts the line.
      line.middle += (up(quad.topLeft) + up(quad.bottomRight)) / 2 / double(line.words.size());
      line.height += (up(quad.topLeft) - up(quad.bottomLeft)) / double(line.words.size());
    }
    begin = end;
  }
  return lines;
}

// Answers the line that the point lies beside, or nearly, if it lies in the column of that line. The lines above and
// below tell how wide a column is: one of them reaches from the line to the point. Empty if there is none, as in a
// margin.
Words lineOfColumnAt(const PageText& text, Words words, const HSFixedPoint& point, const NearCharacter& nearest) {
  constexpr double kFarthest = 12;  // times the height
  std::vector<LineAtPoint> lines = linesAt(text, words, point, text.quad(nearest.character));
  // Lines far above or below, and headings, say nothing about the width of this column.
  std::erase_if(lines, [&](const LineAtPoint& line) {
    return line.above() > kFarthest * nearest.height || line.height > kMuchLarger * nearest.height;
  });
  // The lines that reach the point sideways, at whatever height. They are the witnesses that the
  // column extends this far.
  std::vector<LineAtPoint> overPoint = lines;
  std::erase_if(overPoint, [&](const LineAtPoint& line) { return line.beside() > kNear * nearest.height; });

  Words best;
  std::pair<double, double> least(std::numeric_limits<double>::max(), 0);
  for (const LineAtPoint& line : lines) {
    if (line.above() > nearest.height) continue;
    for (const LineAtPoint& other : overPoint) {
      // A witness counts only if it shares some width with the line; otherwise it belongs to
      // another column. A line that reaches the point itself is its own witness.
      if (other.left > line.right || line.left > other.right) continue;
      const std::pair distance(kLineWeight * line.above() + other.above(), line.beside());
      if (distance >= least) continue;
      least = distance;
      best = line.words;
    }
  }
  return best;
}

// Answers the line that ends or begins at a gap between two columns, on the side of the one where a selection begins.
// Empty if the point lies in no such gap, or the selection begins elsewhere.
Words lineAtGap(const PageText& text, Words words, const HSFixedPoint& point, const NearCharacter& nearest,
                int32_t start) {
  const std::vector<LineAtPoint> lines = linesAt(text, words, point, text.quad(nearest.character));
  // The line in which the selection begins. A start just behind its last character still belongs
  // to it.
  const auto first = std::ranges::find_if(lines, [start](const LineAtPoint& line) {
    return line.words.front().begin <= start && start <= line.words.back().end;
  });
  if (first == lines.end()) return {};
  const auto distance = [](const LineAtPoint& line) { return line.beside() + kLineWeight * line.above(); };
  const LineAtPoint *before = nullptr, *behind = nullptr;
  for (const LineAtPoint& line : lines) {
    if (line.above() > kNear * nearest.height) continue;
    // The point lies over or under the text of a line at its own height, so it is in no gap.
    if (line.beside() == 0) return {};
    // A reference to one of the two pointers, so the nearest line on each side is kept by the same
    // code.
    const LineAtPoint*& side = line.right < 0 ? before : behind;
    if (!side || distance(line) < distance(*side)) side = &line;
  }
  if (!before || !behind) return {};
  const auto isInColumn = [&](const LineAtPoint& line) { return line.left < first->right && first->left < line.right; };
  // If both sides share width with the first line, or neither does, it does not tell which column
  // is meant.
  if (isInColumn(*before) == isInColumn(*behind)) return {};
  return isInColumn(*before) ? before->words : behind->words;
}

}  // namespace

int32_t PageText::positionNear(const HSFixedPoint& point, Among among, int32_t start) const {
  // Level words come first in words_, which is in the order of positions, so one search splits the
  // two kinds.
  const auto slanted = std::ranges::lower_bound(words_, endOfLevelText_, {}, &PDWordRec::begin);
  const Words level(words_.begin(), slanted);
  const NearCharacter nearest = nearestIn(*this, among == Among::kLevelText && !level.empty() ? level : words_, point);
  // A negative start means that no selection is under way. Then, or right on a character, the gaps
  // between columns do not matter.
  if (start >= 0 && nearest.beside > 0 && !level.empty())
    if (const Words line = lineAtGap(*this, level, point, nearest, start); !line.empty())
      return nearestIn(*this, line, point).position;
  // Nothing is left to improve if the point is level with its character and close to it. If no
  // character was found there is no line to ask for, and the position is 0.
  if (level.empty() || nearest.height == 0 || (nearest.above == 0 && nearest.isReached())) return nearest.position;
  const Words line = lineOfColumnAt(*this, level, point, nearest);
  return line.empty() ? nearest.position : nearestIn(*this, line, point).position;
}

// Blanks between words count as text, line breaks do not.
bool PageText::hasTextAt(const HSFixedPoint& point) const {
  for (int32_t position = 0; position < length(); ++position)
    if (characterAt(position) != '\n' && contains(quad(position), point)) return true;
  return false;
}

int32_t PageText::position(int32_t word, int32_t offset) const {
  if (words_.empty()) return 0;
  const PDWordRec& from = words_[size_t(std::clamp(word, 0, int32_t(words_.size()) - 1))];
  // Added in 64 bits, so that a very large offset ends at the edge of the text and does not
  // overflow.
  return int32_t(std::clamp(int64_t(from.begin) + offset, int64_t(0), int64_t(length())));
}

// A separator belongs to the word in front of it: with words beginning at 0 and 6, position 5
// gives word 0. The result is 0 also where no word begins at or before the position.
int32_t PageText::wordAt(int32_t position) const {
  const auto behind = std::ranges::upper_bound(words_, position, {}, &PDWordRec::begin);
  return std::max(int32_t(behind - words_.begin()) - 1, 0);
}

// The end is exclusive, so its word is that of the character before it. In "Hello world" the range
// from 3 to 8 gives words 0 and 1 with the offsets 3 and 2. An empty range at 6 would end in word
// 0, so the last word is raised to the first.
PDTextSelectRange PageText::rangeOf(int32_t begin, int32_t end) const {
  if (words_.empty()) return {};
  const int32_t first = wordAt(begin);
  const int32_t last = std::max(first, wordAt(end - 1));
  return {first, last, begin - words_[size_t(first)].begin, end - words_[size_t(last)].begin};
}

// A point is inside if it is never on the left of one edge and on the right of another. That holds
// for corners in either direction, as a matrix may mirror them; the border counts as inside.
bool contains(const HSFixedQuad& quad, const HSFixedPoint& point) {
  const HSFixedPoint corners[] = {quad.topLeft, quad.topRight, quad.bottomRight, quad.bottomLeft};
  bool isLeft = false, isRight = false;
  for (int i = 0; i < 4; ++i) {
    const HSFixedPoint a = corners[i], b = corners[(i + 1) % 4];
    // Calculated in doubles, because products of fixed numbers would overflow their integers.
    const double side = (double(b.h) - a.h) * (double(point.v) - a.v) - (double(b.v) - a.v) * (double(point.h) - a.h);
    isLeft |= side > 0;
    isRight |= side < 0;
  }
  return !(isLeft && isRight);
}

void provideWordFinder() {
  HostTable& model = *gPDModelHFT;
  // Each document has one finder as its part, so all callers share its counts of users and its
  // latest page.
  model.provide<PDModel::wordFinder,
                [](PDDoc document, int32_t) -> PDWordFinder { return &documentOf(document).part<WordFinder>(); }>();
  model.provide<PDModel::acquireWordList, [](PDWordFinder finder, int32_t page) { finderOf(finder).acquire(page); }>();
  model.provide<PDModel::releaseWordList, [](PDWordFinder finder, int32_t page) { finderOf(finder).release(page); }>();
  model.provide<PDModel::wordAt, [](PDWordFinder finder, int32_t index) { return finderOf(finder).word(index); }>();
  model.provide<PDModel::countWordQuads, [](PDWord) { return 1; }>();
  model.provide<PDModel::wordQuad, [](PDWord word, int32_t index, HSFixedQuad* quad) {
    if (index != 0) raise(kErrorBadParameter, "a word has one quadrilateral");
    *quad = word->text->quadAround(word->begin, word->end);
  }>();
  model.provide<PDModel::countWordCharacters, [](PDWord word) { return word->end - word->begin; }>();
  // Answers false past the last character and leaves the quadrilateral alone, where the entry for
  // words raises an error.
  model.provide<PDModel::wordCharacterQuad, [](PDWord word, int32_t index, HSFixedQuad* quad) {
    if (index < 0 || index >= word->end - word->begin) return false;
    *quad = word->text->quad(word->begin + index);
    return true;
  }>();
}

}  // namespace viewer
