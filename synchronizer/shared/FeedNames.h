// The names that Marqel and the Synchronizer give to their own XML namespaces and to the roots of the resource tree.
// They stand in feeds on servers and in every user's database, so none of them may ever change.
//
//   const CEStr key = MARQEL_INBOX_NAMESPACE ":hidden";  // a qualified name: the URI, a colon, the local name
#pragma once

#include <string>
#include <string_view>

// This is a name only: nothing is ever fetched from it. It ends in .invalid because that can never be registered, so
// nobody will ever own the names that our users' feeds carry. It stays for good.
#define MARQEL_NAMESPACE_HOST "ns.marqel.invalid"

#define MARQEL_XFDF_NAMESPACE "http://" MARQEL_NAMESPACE_HOST "/xfdf/"  // comments as feed items
#define MARQEL_INBOX_NAMESPACE "http://" MARQEL_NAMESPACE_HOST "/Havrela/RSS/Inbox/"
#define MARQEL_REVIEWS_NAMESPACE "http://" MARQEL_NAMESPACE_HOST "/Havrela/RSS/Reviews/"

inline constexpr const char* kInboxNamespace = MARQEL_INBOX_NAMESPACE;      // how a feed is shown, and its subfeeds
inline constexpr const char* kReviewsNamespace = MARQEL_REVIEWS_NAMESPACE;  // reviews and their reviewers

inline std::string qualifiedName(const char* nameSpace, const char* local) {
  return std::string(nameSpace).append(":").append(local);
}

// The root of the feeds that the user has subscribed to.
inline constexpr const char* kTrackerRootURN = "urn://" MARQEL_NAMESPACE_HOST "/Havrela/Tracker/";
// The root of all shared reviews. That of one review has its document's ID behind it.
inline constexpr const char* kCollaborationRootURN = "urn://" MARQEL_NAMESPACE_HOST "/Havrela/Collaboration/";

// The attribute of an OPML outline with the feed's address, as programs spell it.
inline constexpr const char* kOutlineAddressNames[] = {"xmlURL", "xmlUrl", "xmlurl", "url"};
inline bool isOutlineOfPage(std::string_view type) { return type == "link"; }

// These are the namespaces of the published formats.
inline constexpr const char* kRDFNamespace = "http://www.w3.org/1999/02/22-rdf-syntax-ns#";
inline constexpr const char* kRSSContentNamespace = "http://purl.org/rss/1.0/modules/content/";
inline constexpr const char* kXHTMLNamespace = "http://www.w3.org/1999/xhtml";
inline constexpr const char* kAtom03Namespace = "http://purl.org/atom/ns#";
inline constexpr const char* kAtom10Namespace = "http://www.w3.org/2005/Atom";
