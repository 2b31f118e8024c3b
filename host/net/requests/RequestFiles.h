// Requests as the files of a file system, which is how plug-ins make them: see host/api/Wirola.h.
//
// While a read waits for the server, no idle or deferred call runs, and after a second a window offers Cancel.
// Asynchronous reads complete as deferred calls.
#pragma once

#include <cstdint>
#include <string>

namespace viewer {

// How a request ended. A file system that stands on requests answers only "failed": this tells the person why.
struct RequestOutcome {
  int32_t status = 0;  // 0: there was no reply
  int32_t error = 0;   // an EFSError
  bool wasLogInDeclined = false;
  std::string lastModified = {}, date = {};  // the headers of these names
};
// Answers the outcome of the request that was closed last. It is told once.
RequestOutcome takeLastOutcome();

// Runs the main loop until all requests that are read asynchronously are closed, and no other answer is awaited: see
// Wirola::awaitAnswer.
void finishRequests();

}  // namespace viewer
