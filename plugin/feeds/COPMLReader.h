// Reads an OPML list of subscriptions into a channel record whose items are outlines (see CXMLReader.h).
#pragma once

#include "plugin/feeds/CXMLReader.h"

class COPMLReader : public CXMLReader {
 public:
  static bool CanHandle(const CAgg& root);

  explicit COPMLReader(const CAgg& document);  // fills `record`

 private:
  void readHeader(const CAgg& head);
  static void readOutlines(const CAgg& parent, CAgg::Vector& items);
};
