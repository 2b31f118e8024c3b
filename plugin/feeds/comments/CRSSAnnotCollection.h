// Comments as the items of a feed, and back. A comment is the record of its properties (CPDAnnot::getParams), an item
// that of CXMLReader.h, with one element of the XFDF namespace among its extensions. One collection serves one trip:
//
//   for (CPDAnnot* comment : own) sent.addAnnot(comment->getParams());
//   sent.convertToArticles(channel[Items_K].toVector());
//
//   for (const CAgg& item : items) received.addArticle(item);
//   AddReceivedComments(document, received.annotations);
//
// On the way colours become RGB in steps of 1/255, and dates lose the fractions of a second. All else arrives as it
// left, but for files, sounds and the pictures of stamps: the caller sends those apart, and names them in `enclosures`.
#pragma once

#include <map>
#include <memory>
#include <vector>

#include "plugin/feeds/comments/CAnnotRef.h"

class CRSSAnnot;

class CRSSAnnotCollection {
 public:
  CRSSAnnotCollection();
  ~CRSSAnnotCollection();
  CRSSAnnotCollection(const CRSSAnnotCollection&) = delete;
  CRSSAnnotCollection& operator=(const CRSSAnnotCollection&) = delete;

  // Adds nothing for an item without a comment, or with one that could not be made (see CanMakeComment).
  void addArticle(const CAgg& item);

  void addAnnot(CAgg annotation) { annotations.push_back(std::move(annotation)); }
  // The items come in the order of CAnnotRefLess. If two records have the same page and name, the later one counts.
  bool convertToArticles(CAgg::Vector& items) const;

  CAgg::Vector annotations;
  std::map<CAnnotRef, CAgg, CAnnotRefLess> enclosures;  // URL, ContentType and ContentLength

 private:
  std::map<CEStr, std::unique_ptr<CRSSAnnot>, CEStrLessNumbersFirst> byElement_;
  std::map<HSAtom, const CRSSAnnot*> bySubtype_;
};
