// An edit of text in its place on the page, between the host's edit control and the tool that began it.
//
// Free text, callouts, typewriter text and captions of lines each derive their own. The tool makes one, opens it, and
// deletes it when the host has called FinalizeEditSession:
//
//   edit = std::make_unique<CalloutEdit>(annot->getAnnot(), pageView, parameters);
//   edit->createContext();
#pragma once

#include <cstdint>

#include "host/api/HavrTextServices.h"
#include "host/api/HostTypes.h"

class CHavrTextEditMgr {
 public:
  CHavrTextEditMgr(PDAnnot annotation, HVPageView pageView, const ATSInteractiveParamsRec& parameters)
      : parameters_(parameters), pageView_(pageView), annotation_(annotation) {}
  virtual ~CHavrTextEditMgr();  // ends the edit
  CHavrTextEditMgr(const CHavrTextEditMgr&) = delete;
  CHavrTextEditMgr& operator=(const CHavrTextEditMgr&) = delete;

  void createContext();  // opens the edit; raises when the host cannot
  ATSEditSession getContext() const { return session_; }

 protected:
  bool endedByEscape() const { return endedByEscape_; }
  HVPageView getPageView() const { return pageView_; }

  // What the host tells and asks while the edit is open. True: the key was used.
  virtual bool KeyDown(const uint16_t* keys, uint32_t count, int16_t modifiers);
  virtual bool ValidateChange(HavrTextEditChangeRec& change) { return true; }
  virtual void PostChange(const HavrTextEditChangeRec& change) {}
  virtual void FieldIsFull(const HavrTextEditChangeRec& change) {}
  virtual void FinalizeEditSession() = 0;  // stores the text; may delete this object
  virtual void SelectionDidChange(int32_t start, int32_t end, HSText text) {}
  virtual bool ControlRectDidChange(const HSFixedRect& oldRect, HSFixedRect& newRect) = 0;  // true: changed it
  virtual void EditControlDidDraw() {}
  virtual MoxObj GenerateBackground() = 0;  // a form that is drawn behind the text
  virtual void EditControlWillDraw(HVCanvas canvas, const HVRect& control, const HVRect& update) {}

 private:
  static const HavrTextEditCallbacks kCallbacks;

  ATSInteractiveParamsRec parameters_;
  ATSEditSession session_ = nullptr;
  HVPageView pageView_;
  PDAnnot annotation_;
  bool endedByEscape_ = false;
};
