// A stamp: a finished form, given with the property "APMoxObj" and known by a name, "AP". The rectangle has the
// proportions of the form, or keeps those that another program has given it.
#pragma once

#include "plugin/model/types/CPDDrawnAnnot.h"

class CPDStamp : public CPDDrawnAnnot {
 public:
  CPDStamp(PDDoc document, const HSFixedRect& rect) : CPDDrawnAnnot(document, rect, Stamp_K) {}
  explicit CPDStamp(PDAnnot annot) : CPDDrawnAnnot(annot) {}

  void getParams(CPDParamsRequest& request) override;
  void setParams(CAgg& params) override;
  HSFixed hitTest(HSFixedPoint point) override;
  CPDRectRotatePair getRectRotatePair() override;
  void doInMovementLayout(CLayout& layout, double dx, double dy, double scale) override;
  bool setRect(CFPRect inner, const CFPRect* outer = nullptr) override;  // fits the stamp into the rectangle
  void setRotate(int16_t degrees) override;
  void turnWithLook(int32_t degrees) override;
  void setStrokeColor(const PDColorValue& color) override { setColor(C_K, color); }  // the form has colours of its own

  HSAtom getStampName() const { return getName(Name_K, Draft_K); }

 protected:
  MoxObj createAppearance() override;
  bool drawsItsForm() const override { return false; }

 private:
  MoxObj getAndCacheStampByName(int16_t rotation) const;
  MoxObj getForm() const;  // the one that the page shows, or soon will, without what makes it transparent
  CFPRect getShape(MoxObj form);
  HSFixedQuad getQuad();  // what the stamp covers, turned as it is
  MoxObj createPlaceholder();
  void install(MoxObj form);

  MoxObj newForm_;                // handed over and not drawn yet
  bool installsNewForm_ = false;  // else it only serves to find the proportions
  bool fitsRect_ = false;         // with it the rectangle gets them
};

// The form of a stamp that the document has not used yet, or the null object. The stamp store fills this.
inline MoxObj (*gGetStampAP)(PDDoc document, const CEStr& name, int16_t rotation) = nullptr;
// Whether there is one, in the document or in the store. Any other name gives a crossed box.
bool isStampKnown(PDDoc document, const CEStr& name);
inline bool (*gIsStampStored)(const CEStr& name) = nullptr;

void PDStampInit();
void PDStampTerm();
