// The process that draws pages for a PageRenderer, one after the other. It was split off early, when that was cheap,
// and keeps its fonts between the pictures. Page files and wishes go to it over a socket, the pixels come back in
// shared memory.
#pragma once

#include "host/core/SeparateProcess.h"
#include "host/view/render/PageRenderer.h"

namespace viewer {

class DrawingProcess {
 public:
  DrawingProcess();
  ~DrawingProcess();
  DrawingProcess(const DrawingProcess&) = delete;
  DrawingProcess& operator=(const DrawingProcess&) = delete;

  void begin(const PictureRequest& request);  // not before the last picture is over
  bool isOver(bool wait) { return process_.isOver(wait, answerSize_); }
  int pipe() const { return process_.pipe(); }  // can be read when there is news
  Picture picture();                            // to be asked for once it is over
  // Waits for work: not busy, and not gone.
  bool isReady() { return isOver(false) && !process_.isOver(false, answerSize_ + 1); }

 private:
  struct Sockets {
    Sockets();
    int ours = -1, theirs = -1;
  };

  Sockets sockets_;
  SeparateProcess process_;  // ends first
  Picture picture_;
  size_t answerSize_ = 0;  // of all pictures until now
};

}  // namespace viewer
