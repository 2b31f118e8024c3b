// Service discovery for the user's own scripts, as methods of Net.Discovery and of SOAP:
//
//   var query = Net.Discovery.queryServices("ipp", {addServices: function (found) {...}, removeServices: ...},
//                                           ["local.", ""]);   // the local link, and the resolver's domain
//   Net.Discovery.resolveService("ipp", "local.", "Office printer", {resolve: function (name, service) {...}});
//   query.stop();
//
// A request goes on until it is stopped or has no more to tell, whether or not the script keeps its object.
#pragma once

void JSDiscoveryInit();
void JSDiscoveryTerm();  // also ends the lookups of other plug-ins
