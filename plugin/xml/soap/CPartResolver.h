// Finds the attachments of a reply by their Content-Id, which is written with its "<" and ">".
#pragma once

#include <vector>

#include "plugin/core/text/CEStr.h"

class CPartResolver {
 public:
  virtual ~CPartResolver() = default;

  virtual bool hasPart(const CEStr& name) const = 0;
  virtual HSStream getPart(const CEStr& name) = 0;  // a new stream; null when there is no such part
  virtual std::vector<CEStr> getPartNames() const = 0;
};
