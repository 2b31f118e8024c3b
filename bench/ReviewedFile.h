// A document with comments as people have them.
#pragma once

#include <string>

namespace bench {

// Seven kinds, with looks, texts and pop-ups, and some replies, on 720 pages or all on the first. The viewer makes the
// file, so that this process needs no memory for that.
std::string fileOfReview(int comments, bool isOnOnePage = false);

}  // namespace bench
