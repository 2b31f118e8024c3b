// Reads Atom 0.3 and 1.0 into a channel record (see CXMLReader.h). It knows the words of 0.3, in whatever namespace;
// what 1.0 has renamed, such as "updated" and "subtitle", is found among the extensions.
#pragma once

#include "plugin/feeds/CXMLReader.h"

class CATOMReader : public CXMLReader {
 public:
  static bool CanHandle(const CAgg& root);

  // The channel stays as it is for a document that is no Atom feed.
  void read(const CAgg& document, CAgg& channel) const;
  CEStr getErrorString() const override { return errorOfEmptyRecord(); }

 private:
  static void readMessage(const CAgg& feed, CAgg& channel);
  static void readEntry(CAgg& channel, const CAgg& entry, CAgg::Vector& items);
  static void readDescription(const CAgg& element, CAgg& item);
  static void readPerson(const CAgg& person, CAgg& author);
  static void readLocation(const CAgg& link, CAgg& item);
};
