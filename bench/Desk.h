// A document in a real window, with 500 filled squares on each page, and a mouse and a keyboard for it. The squares
// stand in rows of 25 below y = 720, but for the first at (30, 760). A line of text runs from (100, 730) to (520, 730).
//
// Measurements that use it begin with "window: ". These names sort last: from the first of them on, documents have
// windows.
#pragma once

#include <string_view>

#include "bench/ShownDocument.h"

namespace bench {

class Desk {
 public:
  explicit Desk(int comments);
  ~Desk();
  Desk(const Desk&) = delete;
  Desk& operator=(const Desk&) = delete;

  HVDoc shown() const { return document_.shown(); }

  // Each returns when the viewer has nothing more to do.
  void moveTo(double h, double v);  // on the first page
  void setButton(bool down);
  void press(std::string_view keys);
  void draw();  // also waits for the picture of the page

  void chooseTool(const char* type);
  void selectNone();
  void selectAll();

 private:
  ShownDocument document_;
  HVPageView view_;
};

}  // namespace bench
