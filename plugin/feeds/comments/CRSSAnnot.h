// Converts one kind of comment between its record and its feed item.
//
//   <item>
//     <title>Square Annotation by Ann</title> <guid>3-name</guid> <author>Ann</author>
//     <description>the comment's text as XHTML</description>
//     <x:square page="3" name="name" rect="..." flags="print" ...> <x:popup open="yes" rect="..."/> </x:square>
//   </item>
//
// AnnotFields.h has the attributes. An item is written in the form in which the feed readers give it, so it can be read
// again without having been a text.
#pragma once

#include "plugin/feeds/comments/AnnotFields.h"

class CRSSAnnot {
 public:
  explicit CRSSAnnot(const AnnotElement& kind);

  HSAtom getType() const { return kind_.type; }
  const CEStr& getElementName() const { return elementName_; }  // with its namespace
  bool hasEnclosure() const;

  CAgg convertToAnnot(const CAgg& item, const CAgg& element) const;
  CAgg convertToRSS(const CAgg& annot) const;

 private:
  // The rows of a table, with their names as the keys that they have in an element.
  class Fields {
   public:
    explicit Fields(const AnnotFields& rows);
    void read(const CAgg& element, CAgg& annot) const;
    void write(const CAgg& annot, CAgg& element) const;

   private:
    std::vector<std::pair<CEStr, const AnnotField*>> rows_;
  };

  CAgg elementOf(const CAgg& annot) const;

  const AnnotElement& kind_;
  const CEStr elementName_, title_;
  const Fields fields_, popupFields_;
};
