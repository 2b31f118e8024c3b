// The 22 letters by which a review knows its document: a hash of the document's URL, with the server as its IPv4
// address. Everybody who opens the same address gets the same ID. Each function answers an empty text for none.
#pragma once

#include <string>
#include <string_view>

#include "plugin/core/files/CHSPathName.h"
#include "synchronizer/shared/CollabHashString.h"

std::string CollabGetDocID(PDDoc document);
std::string CollabDocIDFromPathName(const CHSPathName& path);
std::string CollabGetDocIDFromURL(std::string_view url);
std::string CollabURL2PathFragment(std::string_view url);  // what is hashed: "file/_/127.0.0.1/tmp/a.pdf/_"

// The address in dotted form. The last name asked is remembered, with its failure too.
std::string mdGetHostByName(std::string_view name);
bool HostIsIPAddress(std::string_view name);
