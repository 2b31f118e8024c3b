#include "plugin/review/migration/CDocComparison.h"

#include "plugin/core/HostExceptions.h"

CDocComparison::CDocComparison(PDDoc oldDocument, PDDoc newDocument, const CHSText& message)
    : old_(oldDocument), new_(newDocument) {
  gDigSigPrivHFT = Core::requestTable(Core::atomFromText("DigSigPrivHFT"), 1);
  if (!gDigSigPrivHFT) raiseHostError(kErrorBadState);
  const DSComparisonParameters parameters{.oldDocument = old_, .newDocument = new_, .message = message.get()};
  engine_ = DigSigPrivHFT::newComparison(&parameters);
}

CDocComparison::~CDocComparison() { DigSigPrivHFT::destroyComparison(engine_); }

bool CDocComparison::doCompare() { return isCompared_ = DigSigPrivHFT::runComparison(engine_); }

std::optional<CDocComparison::CWordToken> CDocComparison::getMatchingWordToken(CWordToken oldWord) const {
  if (!isCompared_) raiseHostError(kErrorGeneric);
  const DSWordToken asked{old_, oldWord.page, oldWord.word}, found = DigSigPrivHFT::matchWord(engine_, &asked);
  if (!found.document || found.page < 0 || found.word < 0) return std::nullopt;
  return CWordToken{found.page, found.word};
}

CDocComparison::WordsByPage CDocComparison::matchWordTokens(int32_t oldPage,
                                                            const std::vector<int32_t>& oldWords) const {
  WordsByPage matches;
  for (const int32_t word : oldWords)
    if (const std::optional<CWordToken> match = getMatchingWordToken({oldPage, word}))
      matches[match->page].push_back(match->word);
  return matches;
}
