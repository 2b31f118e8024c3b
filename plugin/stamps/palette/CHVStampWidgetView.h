// One stamp in the palette. A click, Space or Return chooses it; a right click opens its menu.
#pragma once

#include "plugin/core/HostExceptions.h"
#include "plugin/stamps/palette/CHVCustomDrawView.h"

class CStamp;

class CHVStampWidgetView final : public CHVCustomDrawView {
 public:
  // The document is that of a palette of its own, else null.
  CHVStampWidgetView(HVDoc document, HVView parent, const CStamp& stamp);

  const CStamp& GetStamp() const { return stamp_; }
  int32_t GetWidth() const { return size_.width; }
  void Highlight(bool on);

 private:
  void DoDraw(HVCanvas canvas, const HVRect& bounds) override;
  HVDimensions DoGetDesiredSize() override { return size_; }
  bool DoClick(int32_t x, int32_t y) override;
  bool DoRightClick(int32_t x, int32_t y) override;
  bool DoKeyDown(uint16_t key) override;
  bool DoCanGetFocus() override { return true; }

  const HVDoc document_;
  const CStamp& stamp_;
  HVDimensions size_;  // stays when the stamp gets another picture
  bool isHighlighted_ = false;
};

// The document, if there is one, counts as the active one for as long as it lives.
class DocumentContext {
 public:
  explicit DocumentContext(HVDoc document) : document_(document) {
    if (document_) HavrView::enterDocumentContext(document_);
  }
  ~DocumentContext() {
    if (document_) guarded([this] { HavrView::leaveDocumentContext(document_); });
  }
  DocumentContext(const DocumentContext&) = delete;
  DocumentContext& operator=(const DocumentContext&) = delete;

 private:
  HVDoc document_;
};
