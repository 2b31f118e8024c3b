// Looks for words in the text of the pages, and in what plug-ins offer besides, such as comments.
#pragma once

#include <memory>
#include <string>

#include "host/pdf/pages/PageText.h"

namespace viewer {

enum class FindDirection { kForwards, kBackwards };
enum class FindIn { kEverything, kComments };

// Selects the next place behind the one found last, or from the page on that is shown, and scrolls to it. After the
// last page comes the first. PhraseSearch decides what matches. False when the document has no such text, or when the
// person stops the search, which takes a while in a long one.
bool findNext(HVDoc document, const std::u16string& text, FindDirection direction, FindIn where = FindIn::kEverything,
              bool* isStopped = nullptr);

// Selects the characters between two positions of the text, which is that of the page, and scrolls to them.
void showFoundText(HVDoc document, int32_t page, const std::shared_ptr<const PageText>& text, int32_t begin,
                   int32_t end);
// Forgets what was found last, and the texts that were searched.
void forgetFinds(HVDoc document);

}  // namespace viewer
