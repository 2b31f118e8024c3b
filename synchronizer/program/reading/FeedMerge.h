// Joins two versions of a feed that one person has written on two computers.
#pragma once

#include <optional>
#include <string>

#include "synchronizer/shared/files/FileDescriptor.h"

// CommentVersion.h decides about each comment that both have, and a reply keeps the words that are lost by that. A
// deletion remains listed: a third computer may still have the comment. If an adoption has two dates, the earlier
// stays.
//
// `base` is what ours has grown from; null or no feed when nobody knows. It makes up for what older versions do not
// list: what has gone from one side since was deleted there.
//
// Answers none unless both are RSS, and the text of ours when there is nothing to take in.
std::optional<std::string> mergeFeeds(const FileDescriptor* base, const FileDescriptor& ours,
                                      const FileDescriptor& theirs);
