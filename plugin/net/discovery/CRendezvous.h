// Finds services on the local link, through the system's multicast DNS daemon. Without one it finds nothing. A browse
// goes on reporting who comes and goes; a resolve ends with its first answer, or when its time is up.
#pragma once

#include "plugin/net/discovery/CDiscover.h"

class CRendezvous : public CDiscover {
 private:
  std::unique_ptr<CLookUp> browse(const std::string& type) const override;
  std::unique_ptr<CLookUp> resolve(const std::string& type, const std::string& domain, const std::string& name,
                                   std::chrono::seconds timeout) const override;
};
