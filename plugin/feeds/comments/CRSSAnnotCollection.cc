/*
 * Turns feed items into comment records and records back into items, leaving each to the converter
 * for its kind. The constructor makes one converter per entry of AnnotElements and indexes it
 * twice, by element name for reading and by subtype for writing. Both directions meet in the
 * public members `annotations` and `enclosures`, which a caller may also fill or read directly.
 */
#include "plugin/feeds/comments/CRSSAnnotCollection.h"

#include <algorithm>

#include "plugin/core/HostExceptions.h"
#include "plugin/feeds/comments/CRSSAnnot.h"
#include "plugin/feeds/comments/ReceivedComments.h"

namespace {

CAgg enclosureOf(const CAgg& attachment) {
  return CAgg::HSAtomMap{{URL_K, attachment[URL_K].toEStr()},
                         {ContentType_K, attachment[ContentType_K].toEStr()},
                         {ContentLength_K, attachment[ContentLength_K].toHSInt32()}};
}

}  // namespace

CRSSAnnotCollection::CRSSAnnotCollection() {
  for (const AnnotElement& element : AnnotElements()) {
    auto converter = std::make_unique<CRSSAnnot>(element);
    // The plain pointer has to be taken before the next line moves the ownership into byElement_.
    bySubtype_[converter->getType()] = converter.get();
    byElement_[converter->getElementName()] = std::move(converter);
  }
}

CRSSAnnotCollection::~CRSSAnnotCollection() = default;

void CRSSAnnotCollection::addArticle(const CAgg& item) {
  const CAgg::Map* extensions = item[VerboseExtension_K].getIf<CAgg::kMap>();
  if (!extensions) return;
  const auto element = std::ranges::find_if(*extensions, [&](auto& entry) { return byElement_.contains(entry.first); });
  if (element == extensions->end()) return;

  const CRSSAnnot& converter = *byElement_.at(element->first);
  CAgg record;
  // Without a page count CanMakeComment only rules out a negative page and INT32_MAX itself; the
  // document's real count is applied when the comment is made.
  if (!guarded([&] { record = converter.convertToAnnot(item, element->second); }) || !CanMakeComment(record)) return;
  // The key is read from the record, so this has to come before the record is moved away.
  if (converter.hasEnclosure()) enclosures[CAnnotRef::of(record)] = enclosureOf(item[Attachment_K]);
  annotations.push_back(std::move(record));
}

bool CRSSAnnotCollection::convertToArticles(CAgg::Vector& items) const {
  // A multimap, since records without a name may share a key and all of them have to stay.
  std::multimap<CAnnotRef, const CAgg*, CAnnotRefLess> ordered;
  for (const CAgg& record : annotations) {
    CAnnotRef reference = CAnnotRef::of(record);
    if (!reference.name.isEmpty()) ordered.erase(reference);  // without names they are not the same comment
    ordered.emplace(std::move(reference), &record);
  }
  for (const auto& [reference, record] : ordered) {
    const auto converter = bySubtype_.find((*record)[type_K].toHSAtom());
    if (converter == bySubtype_.end()) continue;
    CAgg item = converter->second->convertToRSS(*record);
    const auto enclosure = converter->second->hasEnclosure() ? enclosures.find(reference) : enclosures.end();
    if (enclosure != enclosures.end() && enclosure->second[URL_K].getType() != CAgg::kVoid)
      item[Attachment_K] = enclosureOf(enclosure->second);
    items.push_back(std::move(item));
  }
  return true;
}
