// Turns the text of a feed into its channel record and back, and records into short texts to compare.
#pragma once

#include <fstream>
#include <sstream>

#include "host/api/Core.h"
#include "plugin/core/miTime.h"
#include "plugin/feeds/CATOMReader.h"
#include "plugin/feeds/COPMLReader.h"
#include "plugin/feeds/CRSSReader.h"
#include "plugin/feeds/CRSSWriter.h"
#include "samples/Places.h"
#include "tests/plugin/xml/XMLText.h"

inline std::string sampleFeed(const std::string& name) {
  std::ostringstream text;
  text << std::ifstream(MARQEL_SOURCE "/tests/fixtures/feeds/" + name).rdbuf();
  return text.str();
}

// Void when the text is no feed.
inline CAgg channelOf(std::string_view text) {
  const CAgg root = treeOf(text);
  CAgg channel;
  if (CRSSReader::CanHandle(root)) channel = CRSSReader().readMessage(root);
  if (CATOMReader::CanHandle(root)) CATOMReader().read(root, channel);
  if (COPMLReader::CanHandle(root)) channel = COPMLReader(root).record;
  return channel;
}

inline std::string feedOf(CAgg channel) { return textOf(CRSSWriter(std::move(channel)).writeMessage()); }

// {key=value ...} with the keys in the order of the alphabet, [a, b], and - for void.
inline std::string shown(CAgg value) {
  std::string text;
  switch (value.getType()) {
    case CAgg::kVoid:
      return "-";
    case CAgg::kHSTimeRec:
      return getHTTPDateString(value.toHSTimeRec());
    case CAgg::kPDColorValueRec:
    case CAgg::kFixedPoint:
    case CAgg::kFixedRect:
    case CAgg::kFixedQuad:
    case CAgg::kCFPRect:
    case CAgg::kVector:
      for (const CAgg& element : value.toVector()) text += (text.empty() ? "" : ", ") + shown(element);
      return "[" + text + "]";
    case CAgg::kMap:
    case CAgg::kHSAtomMap:
      for (const auto& [key, entry] : value.toMap())
        text += (text.empty() ? "" : " ") + key.utf8() + "=" + shown(entry);
      return "{" + text + "}";
    default:
      return value.toEStr().utf8();
  }
}

// Answers the text at a place such as "Items/0/Title".
inline std::string shownAt(const CAgg& record, const CEStr& path) {
  const CAgg* value = &record;
  for (const CEStr& step : split(path, "/"))
    value = value->getType() == CAgg::kVector ? &(*value)[std::stoi(step.utf8())] : &(*value)[step];
  return shown(*value);
}
