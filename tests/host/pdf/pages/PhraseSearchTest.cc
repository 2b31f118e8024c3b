#include <gtest/gtest.h>

#include "host/pdf/pages/PhraseSearch.h"

namespace {

using viewer::PhraseSearch;

TEST(PhraseSearchTest, findsWhatAReaderWouldFind) {
  constexpr PhraseSearch::Options kAny, kWords{.wholeWords = true}, kCase{.matchCase = true};
  const struct {
    std::u32string phrase;
    PhraseSearch::Options options;
    std::u32string text;  // with the hits in brackets
  } cases[] = {
      {U"ann", kAny, U"[Ann], H[ann]ah and [ANN]E"},
      {U"ann", kWords, U"[Ann], Hannah and ANNE, [Ann]'s"},
      {U"Ann", kCase, U"[Ann], Hannah and ANNE"},
      {U" Ann   Lee ", kWords, U"Dear [Ann\nLee] and [Ann\u00A0Lee]"},
      {U"Miller", kWords, U"[Mil-\nler], [Mil\u00AD\nler], [Mil\u00ADler], Mil-ler, [Mil\nler]"},
      // In narrow cells and behind a large first letter, words go on without a hyphen.
      {U"ann@mail.org", kAny, U"[ann@\nmail.org] joann@\nmail.org ann@\nmail.organ"},
      {U"DE8937", kAny, U"[DE8\n937]"},
      {U"Ann", kAny, U"[A\nnn], plan\nnew, a\nnnual"},
      {U"Lee-Smith", kAny, U"[Lee-\nSmith] [Lee\u2011Smith]"},
      {U"Griffin", kWords, U"[Gri\uFB03n]"},
      {U"f", kAny, U"o[\uFB00]"},
      {U"difficult", kWords, U"[di\uFFFDcult] [di\uFFFDicult] di\uFFFDult"},  // a ligature without a name
      {U"cult", kWords, U"di\uFFFDcult"},
      {U"O'Neil", kAny, U"[O’Neil]"},
      // Signs over and under letters may be lost, or stand anywhere near them.
      {U"José", kAny, U"[Jose\u0301] [JOSÉ] [Jose] [Jose´]"},
      {U"Jose", kWords, U"[José] [Jose] Joseph"},
      {U"ein", kAny, U"né in"},
      {U"Nguyễn", kWords, U"[Nguye\u0302\u0303n] [Nguyê \u0303n]"},
      {U"مُحَمَّد", kWords, U"هذا\n\u064F\n[م \u064E\nح \u0651\u064E\nمد\u064C] [محمد]"},
      {U"שלום", kWords, U"זה \u05C1\u05B8[של \u05B9ום] כאן"},
      {U"istanbul", kAny, U"[İstanbul]"},
      {U"ΑΘΗΝΑ", kAny, U"[Αθήνα]"},
      {U"이수", kAny, U"[이수] 이순 이숙 [이수]민"},
      {U"María", kAny, U"[Marı\u0301a]"},
      {U"Strauß", kAny, U"[STRAUSS] [Strauß]"},
      {U"ประเทศไทย", kAny, U"ใน[ประเทศ\nไทย]และ"},
      {U"山田太郎", kWords, U"私は[山田\n太郎]です"},
      // Chinese and Japanese signs may be set evenly, or apart from numbers.
      {U"山田 太郎", kAny, U"[山 田\n太 郎] [山田太郎]"},
      {U"2024年5月3日", kAny, U"[2024 年 5\n月 3 日] 2 024年5月3日"},
      {U"ABC 会社", kAny, U"[ABC会社] [ABC\n会 社] A B会社"},
      // Arabic words may be stretched, by a letter or by a glyph that may also be a blank.
      {U"محـمد", kWords, U"[محمد] [مـحــمد] أحمد"},
      {U"سلمى", kWords, U"[س\u200Dلمى] [سلمى]\u200Dعلي سلمي"},
      {U"محمد علي", kWords, U"[محمد\u200Dعلي] [محمد\u200D\u200D علي] محمدعلي"},
      {U"صلاح", kWords, U"[صلاح] [صل\u200Dح] صلح"},  // an alef that no font names
      {U"علا محمد", kWords, U"[عل\u200D محمد] [علا\u200D محمد]"},
      {U"Łukasiewicz", kCase, U"[Łukasiewicz] [Lukasiewicz] łukasiewicz"},
      {U"lodz", kAny, U"[Łódź] [łodz]"},
      {U"کریمی 12", kAny, U"[كريمي ١٢] [کریمی ۱۲] كريمى 12"},
      {U"김철수", kAny, U"김 철수 [김철수]"},
      {U"김 철수", kAny, U"[김 철수] 김철수 [김\n철수]"},
      {U"মধুর", kWords, U"[মধুর] [মধর] মধুরতা"},  // some readers lose the signs below the letters
      {U"কৃষ্ণ", kWords, U"[কৃ ষ্ণ] [কৃষ্ণ]"},
      {U"বন্ধু", kWords, U"[বন্ধু], বন্ধুর"},
      {U"Fairbairns", kWords, U"[F a i r b a i rns], Robin"},  // wide gaps between the letters
      {U"Ann Lee", kWords, U"[A n n L e e]"},
      {U"correct", kAny, U"[c or rect]"},
      {U"Zoë Miller", kWords, U"[Z OË M ILLER]"},  // small capitals
      {U"Theo", kAny, U"the oak, The O'Neil"},
      {U"aa", kAny, U"[aa][aa]a"},
      {U"  ", kAny, U"a b"},
      {U"Annie", kAny, U"Ann"},
  };
  for (const auto& [phrase, options, expected] : cases) {
    std::u32string text = expected;
    std::erase_if(text, [](char32_t code) { return code == '[' || code == ']'; });
    const std::vector<PhraseSearch::Hit> hits = PhraseSearch(phrase, options).hitsIn(text);
    for (auto hit = hits.rbegin(); hit != hits.rend(); ++hit)
      text.insert(size_t(hit->end), U"]").insert(size_t(hit->begin), U"[");
    EXPECT_EQ(text, expected);
  }
}

TEST(PhraseSearchTest, tellsWhetherWordsHaveLettersThatNobodyCouldRead) {
  for (const auto& [text, mayMiss] :
       {std::pair(U"di\uFFFDcult", true), {U"\uFFFD\uFFFD", true}, {U"打\uFFFD机", true}, {U"\uFFFD one", false}})
    EXPECT_EQ(PhraseSearch::mayMissIn(text), mayMiss);
}

TEST(PhraseSearchTest, tellsWhetherTheTextMayHaveItsWordsInPieces) {
  const struct {
    std::u32string phrase, text;
    bool mayMiss;
  } cases[] = {
      {U"हिन्दी", U"one", true},
      {U"قریشی", U"محمد قریش ی ادا کر یں گے", true},
      {U"Quraishi", U"محمد قریش ی ادا کر یں گے", false},
      {U"کریمی", U"آقای کریمی، تلفن", false},
      {U"محمد", U"السيد محمد", false},
  };
  for (const auto& [phrase, text, mayMiss] : cases) EXPECT_EQ(PhraseSearch(phrase, {}).mayMiss(text), mayMiss);
}

}  // namespace
