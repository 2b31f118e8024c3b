// The process that draws pages for a PageRenderer, one after the other. It was split off early, when that was cheap,
// and keeps its fonts between the pictures. Page files and wishes go to it over a socket, the pixels come back in a
// file in memory.
#pragma once

#include <memory>
#include <optional>

#include "host/core/SeparateProcess.h"
#include "host/view/render/PageRenderer.h"

namespace viewer {

class DrawingProcess {
 public:
  DrawingProcess();
  ~DrawingProcess();
  DrawingProcess(const DrawingProcess&) = delete;
  DrawingProcess& operator=(const DrawingProcess&) = delete;

  // Begins one that finds its fonts while the viewer starts. Whoever is the first to need one has it.
  static void prepare();
  static std::unique_ptr<DrawingProcess> take();
  // Ends all that wait for work, and whose picture was taken. Each is a copy of this process: what both have would be
  // copied before it can be freed here, and stay there. Call this before much memory goes; the next picture begins a
  // new one.
  static void endIdle();

  void begin(const PictureRequest& request);  // not before the last picture is over
  bool isOver(bool wait) { return process_->isOver(wait, answerSize_); }
  int pipe() const { return process_->pipe(); }  // can be read when there is news
  Picture picture();                             // to be asked for once it is over
  void giveUp() { request_ = {}; }               // nobody will ask for it
  // True when the process waits for work: it is not busy, and not gone.
  bool isReady() { return process_ && isOver(false) && !process_->isOver(false, answerSize_ + 1); }

 private:
  struct Channel {
    Channel();
    ~Channel();
    bool makeRoom(size_t size, size_t most);  // 0: gives all back

    int ours = -1, theirs = -1;
    const std::shared_ptr<const MemoryFile> pixels = std::make_shared<const MemoryFile>();
    size_t room = 0;
  };

  bool makeRoomFor(const PictureRequest& request);

  const size_t mostPixels_;  // bytes
  Channel channel_;
  std::optional<SeparateProcess> process_;  // ends first
  PictureRequest request_;                  // empty once nobody waits for its picture
  Pixels paper_, whole_;                    // those that lie in the channel
  size_t answerSize_ = 0;                   // of all pictures until now
};

}  // namespace viewer
