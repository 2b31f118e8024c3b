// The parts of a reviewer's feed in a shared review that both programs know. The plug-in writes it
// (plugin/collab/shared/ReviewFeed.h), and the Synchronizer joins two versions of it (FeedMerge.h). It lies on servers,
// and its lists are in every user's records too, so none of this may ever change.
//
//   <r:reviewInfo> <r:deletions>3 D:20240229153000+01'00' 6e616d65</r:deletions>
//                  <r:words>3 1c9ab2f0,77e01d42 6e616d65</r:words> </r:reviewInfo>
//   <item> <guid>3-name</guid> <x:text page="3" name="name" rect="10,20,30,40" date="D:20240229153000Z"/> </item>
#pragma once

#include <string>
#include <vector>

// These elements are in the Reviews namespace. The last three are lists of comments: when they were deleted or adopted,
// and what words those have had that were changed (see CommentVersion.h).
inline constexpr const char *kReviewInfoElement = "reviewInfo", *kDeletionsElement = "deletions",
                            *kAdoptionsElement = "adoptions", *kWordsElement = "words";

// The attributes of every comment's element that say which comment it is, and what it answers.
struct CommentAttribute {
  static constexpr const char *kPage = "page", *kName = "name", *kRect = "rect", *kDate = "date",
                              *kCreationDate = "creationdate", *kInReplyTo = "inreplyto", *kReplyType = "reftype",
                              *kSubject = "subject", *kFlags = "flags";
};

inline std::string guidOfComment(const std::string& page, const std::string& name) { return page + "-" + name; }

struct ListedComment {
  std::string page, value, name;  // the name's bytes, as hexadecimal digits
  bool operator==(const ListedComment&) const = default;
};

// Blanks divide all parts of the list.
std::string textOfList(const std::vector<ListedComment>& comments);
std::vector<ListedComment> listOfText(const std::string& text);
