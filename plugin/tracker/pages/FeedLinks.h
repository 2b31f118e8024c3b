// The links of feeds. Those of strangers lead to the web or to a new mail, and nowhere else.
#pragma once

#include <string>

// A link of the program's own scheme is a command: only what the program itself has written may give one.
enum class LinkSource { stranger, program };
LinkSource SourceOfFeed(const std::string& feedURL);

bool MayFollowLink(const std::string& link, LinkSource source);
void FollowLink(const std::string& link, LinkSource source);  // nothing for one that may not be followed

std::string RemovalLink(const std::string& feedURL);  // the command that ends the subscription
