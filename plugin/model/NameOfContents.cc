/*
 * Names a comment by a hash of its position and four of its entries, and adds a number when that
 * name is taken on the page. The hash depends on the annotation alone, but the number depends on
 * the names already there, so equal comments are told apart by the order in which they are named.
 */
#include "plugin/model/NameOfContents.h"

#include "host/api/Mox.h"
#include "host/api/PDModel.h"
#include "plugin/appearance/objects/PIMox.h"
#include "plugin/core/CLazyAtom.h"
#include "plugin/core/CPDDoc.h"
#include "plugin/core/text/CHSText.h"
#include "plugin/model/CPDAnnotMgr.h"
#include "synchronizer/shared/CollabHashString.h"

std::string NameOfContents(PDAnnot annotation) {
  const MoxObj dictionary = PDModel::annotationObject(annotation);
  const HSFixedRect rect = PIMoxGetRect(dictionary, Rect_K);
  std::string text = std::to_string(rect.left) + " " + std::to_string(rect.top);
  // Keys, order and separators are part of the name: change one, and copies named before and after
  // no longer match.
  for (const HSAtom key : {HSAtom(T_K), HSAtom(Contents_K), HSAtom(CreationDate_K), HSAtom(M_K)})
    text += "\n" + CHSText(Mox::entryValue(dictionary, key)).utf8();
  return CollabHashString(text);
}

void NameAfterContents(int32_t page, PDAnnot annotation) {
  const PDDoc document = CPDDoc(annotation);
  const std::string first = NameOfContents(annotation);
  const auto nameOf = [&first](int number) { return number == 1 ? first : first + "-" + std::to_string(number); };
  const auto isTaken = [&](int number) { return CPDAnnotMgr::nameExists(document, page, nameOf(number)); };
  // Thousands of comments may have equal contents. So the first free number is found by halving, not by trying each.
  int taken = 0, free = 1;
  // `taken` stays 0 or a taken number, and `free` ends as a free one. With 1 to 5 taken this tries
  // 1, 2, 4 and 8; halving then tries 6 and 5, and 6 remains.
  for (; isTaken(free); free *= 2) taken = free;
  while (free - taken > 1) {
    const int middle = taken + (free - taken) / 2;
    (isTaken(middle) ? taken : free) = middle;
  }
  CPDAnnotMgr::setName(page, annotation, nameOf(free));
}
