// Finds services through the system's resolver. That blocks, so each lookup asks its one question on a thread of its
// own. A browse searches the resolver's default domain and reports full names, which are what a resolve asks for.
#pragma once

#include "plugin/net/discovery/CDiscover.h"

class CDNS : public CDiscover {
 public:
  // Called before the plug-in is unloaded: waits for the threads whose lookups have been given up.
  static void waitForThreads();

 private:
  std::unique_ptr<CLookUp> browse(const std::string& type) const override;
  std::unique_ptr<CLookUp> resolve(const std::string& type, const std::string& domain, const std::string& name,
                                   std::chrono::seconds timeout) const override;
};
