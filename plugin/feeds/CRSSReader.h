// Reads RSS 0.91 to 0.93, 1.0 (RDF) and 2.0 into a channel record (see CXMLReader.h). Only 2.0 has guids and
// extensions, and a version that is not known counts as 0.91.
#pragma once

#include "plugin/feeds/CXMLReader.h"

class CRSSReader : public CXMLReader {
 public:
  static bool CanHandle(const CAgg& root);

  // Void for a document that is no feed. getErrorString() tells of `record`, which is for the caller to set.
  CAgg readMessage(const CAgg& document);
  CEStr getErrorString() const override { return errorOfEmptyRecord(); }

 private:
  enum class Version { k091, k10, k20 };

  void readChannel(const CAgg& channel, CAgg& target) const;
  void readImage(const CAgg& image, CAgg& target) const;
  void readItem(const CAgg& item, CAgg::Vector& items) const;
  // The local name of one of RSS's own elements; empty for any other.
  std::string coreName(const CAgg& element) const;

  Version version_ = Version::k091;
};
