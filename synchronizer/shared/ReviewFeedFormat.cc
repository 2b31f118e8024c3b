#include "synchronizer/shared/ReviewFeedFormat.h"

#include <sstream>

std::string textOfDatedComments(const std::vector<DatedComment>& comments) {
  std::string text;
  for (const DatedComment& comment : comments)
    text.append(text.empty() ? "" : " ").append(comment.page + " " + comment.date + " " + comment.name);
  return text;
}

std::vector<DatedComment> datedCommentsOfText(const std::string& text) {
  std::vector<DatedComment> comments;
  std::istringstream words(text);
  for (DatedComment next; words >> next.page >> next.date >> next.name;) comments.push_back(next);
  return comments;
}
