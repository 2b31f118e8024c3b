/*
 * Writes each comment as three words and reads them back in threes, so a part that is empty or has
 * a blank in it would shift all that follow.
 */
#include "synchronizer/shared/ReviewFeedFormat.h"

#include <sstream>

std::string textOfList(const std::vector<ListedComment>& comments) {
  std::string text;
  for (const ListedComment& comment : comments)
    text.append(text.empty() ? "" : " ").append(comment.page + " " + comment.value + " " + comment.name);
  return text;
}

std::vector<ListedComment> listOfText(const std::string& text) {
  std::vector<ListedComment> comments;
  std::istringstream words(text);
  // An incomplete group at the end is dropped.
  for (ListedComment next; words >> next.page >> next.value >> next.name;) comments.push_back(next);
  return comments;
}
