// Joins two versions of a feed that one person has written on two computers.
#pragma once

#include <optional>
#include <string>

#include "synchronizer/shared/files/FileDescriptor.h"

// `base` is what ours has grown from: an item that is there, and missing on one side, was deleted on that side. Without
// one (null, or no feed) only what a feed lists as deleted is. If both have changed an item, the later version stays,
// and a reply to it keeps the words of the other. A deletion with a date is a version, too, and remains listed: a third
// computer may still have the comment. It does not count against a version that the other side has written since
// `base`. If an adoption has two dates, the earlier stays. Answers none unless both are RSS, and the text of ours when
// there is nothing to take in.
std::optional<std::string> mergeFeeds(const FileDescriptor* base, const FileDescriptor& ours,
                                      const FileDescriptor& theirs);
