// Base of whoever moves, resizes, deletes, copies and pastes selected annotations for the host's own commands.
//
// It holds the record that the host calls (AuthoringHandler.h) and turns each call into a virtual one. Whatever is not
// overridden is refused. A registered object belongs to the host, which destroys it.
#pragma once

#include "host/api/viewer/AuthoringHandler.h"

class CHVAuthoringHandler {
 public:
  CHVAuthoringHandler();
  virtual ~CHVAuthoringHandler() = default;
  CHVAuthoringHandler(const CHVAuthoringHandler&) = delete;
  CHVAuthoringHandler& operator=(const CHVAuthoringHandler&) = delete;

  void Register() { HavrViewUserInterface::registerAuthoringHandler(&record_); }

  virtual void GetTools(HSCabinet tools) {}
  virtual void GetEditTypes(HSCabinet subtypes) {}
  virtual uint32_t GetCreationOps(HVDoc document, HSAtom type) { return 0; }
  virtual uint32_t GetEditOps(HVDoc document, PDAnnot annot, HSAtom type) { return 0; }
  virtual int32_t CreateFromPoint(HSAtom type, HVPageView pageView, const HSFixedPoint* point, PDAnnot* made) {
    return 0;
  }
  virtual int32_t CreateFromRect(HSAtom type, HVPageView pageView, const HSFixedRect* rect, PDAnnot* made) { return 0; }
  virtual bool Move(PDAnnot annot, HVPageView pageView, const HSFixedRect* rect) { return false; }
  virtual bool Resize(PDAnnot annot, HVPageView pageView, const HSFixedRect* rect) { return false; }
  virtual bool Delete(PDAnnot annot, HVPageView pageView) { return false; }
  virtual bool CanCopy(HVPageView pageView, PDPage page, PDAnnot annot) { return false; }
  virtual void* Copy(HVPageView pageView, PDPage page, PDAnnot annot) { return nullptr; }
  virtual bool CanPaste(HVPageView pageView, PDPage page, const HSFixedPoint* point, void* data) { return false; }
  virtual PDAnnot Paste(HVPageView pageView, PDPage page, const HSFixedPoint* point, void* data) { return {}; }
  virtual void DestroyCopyPasteData(void* data) {}
  virtual void GetMenuItems(const PDAnnot* annots, int32_t count, HVMenu menu) {}
  virtual bool DoKeyDown(const PDAnnot* annots, int32_t count, uint16_t key, int16_t flags) { return false; }
  virtual bool GetRect(PDAnnot annot, HSFixedRect* rect, double* angle) { return false; }
  virtual bool SetRect(PDAnnot annot, const HSFixedRect* rect, double angle) { return false; }
  virtual HVMenu GetCustomMenu(const PDAnnot* annots, int32_t count) { return nullptr; }
  virtual bool GetMinimumSize(PDAnnot annot, int32_t* width, int32_t* height) { return false; }

 private:
  HVAuthoringHandler record_;
};
