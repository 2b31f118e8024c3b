// The text of a page as a row of characters in reading order, and the words in it.
//
// One blank or line end stands between two words. A position lies in front of the character of that
// number; ranges of a selection are positions told from the beginning of a word, and may run on into
// the words behind it.
#pragma once

#include <memory>
#include <span>
#include <string>
#include <unordered_map>
#include <vector>

#include "host/api/PDModel.h"
#include "host/pdf/pages/Pages.h"

namespace viewer {
class PageText;
}

struct PDWordRec {
  const viewer::PageText* text;
  int32_t begin, end;  // positions
};

namespace viewer {

struct PageCharacters;
struct ShownCharacter;

class PageText {
 public:
  // The text is kept until the contents of the page change. Never null; a page that cannot be read has no text.
  static std::shared_ptr<const PageText> of(Document& document, int32_t page);

  // Answers the texts of those pages, also the text in layers that are off and beyond the edges of the paper. There are
  // fewer texts if one takes too long.
  static std::vector<std::shared_ptr<const PageText>> withHiddenText(Document& document,
                                                                     std::span<const int32_t> pages);

  PageText(const std::vector<ShownCharacter>& characters, const std::vector<HSFixedQuad>& slantedQuads,
           const HSFixedMatrix& toUserSpace);
  PageText(const PageText&) = delete;
  PageText& operator=(const PageText&) = delete;

  // Answers the same text in another order, in which a phrase may stand whole that is torn here. Null if there is none.
  const std::shared_ptr<const PageText>& inOtherOrder() const { return inOtherOrder_; }

  const std::vector<PDWordRec>& words() const { return words_; }
  // Where lines may end behind any letter, as in Chinese and Thai, each letter is a word here.
  const std::vector<PDWordRec>& wordsToCompare() const { return lettersApart_.empty() ? words_ : lettersApart_; }
  int32_t length() const { return int32_t(characters_.size()); }
  const HSFixedQuad& quad(int32_t position) const { return quads_[size_t(position)]; }
  const std::u32string& characters() const { return characters_; }
  char32_t characterAt(int32_t position) const { return characters_[size_t(position)]; }
  bool runsLeftwards(int32_t position) const { return runsLeftwards_[size_t(position)]; }  // its quad is upright
  // True for invisible text over a scan: where the words stand is certain, but not where each letter does.
  bool isRecognised(int32_t position) const { return isRecognised_[size_t(position)]; }
  // Slanted text, such as a watermark, comes last, so that no selection in other text runs into it.
  int32_t endOfLevelText() const { return endOfLevelText_; }
  bool hasBlankAt(int32_t position) const { return position < length() && characters_[size_t(position)] == ' '; }

  // Line ends come as two units, \r\n.
  std::u16string text(int32_t begin, int32_t end) const;
  // Answers the box round the characters, in the direction of their line.
  HSFixedQuad quadAround(int32_t begin, int32_t end) const;

  // Answers where a click at the point puts the caret. Beside a short line, that is the end of the line as far as its
  // column reaches, and else the nearest place. Slanted text has to be hit.
  // If a selection begins at the start, it ends in its column while the point lies beside that.
  enum class Among { kAll, kLevelText };
  int32_t positionNear(const HSFixedPoint& point, Among among = Among::kAll, int32_t start = -1) const;

  bool hasTextAt(const HSFixedPoint& point) const;  // a character, or the blank between two words

  int32_t beginOf(const PDTextSelectRange& range) const { return position(range.firstWord, range.startOffset); }
  int32_t endOf(const PDTextSelectRange& range) const { return position(range.lastWord, range.endOffset); }
  PDTextSelectRange rangeOf(int32_t begin, int32_t end) const;

 private:
  friend class PageTextMaker;
  void add(const ShownCharacter& character, const HSFixedQuad& quad);
  void widenRecognisedWords();
  void takeLettersApart();
  int32_t position(int32_t word, int32_t offset) const;
  int32_t wordAt(int32_t position) const;

  std::u32string characters_;
  std::vector<HSFixedQuad> quads_;
  std::vector<bool> runsLeftwards_, isRecognised_;
  std::vector<PDWordRec> words_, lettersApart_;  // those are empty where no word comes apart
  int32_t endOfLevelText_ = 0;
  std::shared_ptr<const PageText> inOtherOrder_;
};

bool contains(const HSFixedQuad& quad, const HSFixedPoint& point);

void provideWordFinder();

}  // namespace viewer
