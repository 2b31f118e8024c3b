// How a CAgg becomes another kind. Only the conversions of CAgg use it.
//
// A request names the kinds that would do and, where a PDF object is wanted, the document for it. There is
// one converter for each kind that a value can have: it goes through the kinds that it can give, the best
// first, and makes the first that is allowed. When there is none, the answer is a default value.
#pragma once

#include <initializer_list>
#include <utility>

#include "plugin/core/values/CAgg.h"

class CAggConverter {
 public:
  explicit CAggConverter(CAgg::Kinds allowed, MoxDoc target = {}, int depth = 0)
      : allowed_(allowed), target_(target), depth_(depth) {}

  CAgg convert(CAgg&& value) const;

 private:
  bool allows(CAgg::CAggType kind) const { return allowed_.has(kind); }
  bool allowsObject() const { return allows(CAgg::kMoxObj) || allows(CAgg::kCMoxObjShadow); }
  // Goes on from a value in between to this one of the allowed kinds.
  CAgg convertTo(CAgg::CAggType kind, CAgg&& value) const {
    return CAggConverter(kind, target_, depth_).convert(std::move(value));
  }

  // Answers the default value of the first kind that is allowed, in an order that only this function has.
  CAgg convertvoid() const;

  // From PDF objects and their documents: CAggObjects.cc
  CAgg convertMoxObj(MoxObj object) const;
  CAgg convertCMoxObjShadow(const CMoxObjShadow& shadow) const;
  CAgg convertMoxDoc(MoxDoc document) const;
  CAgg convertPDDoc(PDDoc document) const;
  CAgg convertPDAnnot(PDAnnot annotation) const;
  CAgg convertPDPage(PDPage page) const;

  // From texts, numbers and what is written as one of them: CAggPlainValues.cc
  CAgg convertCHSText(const CHSText& text) const;
  CAgg convertEStr(const CEStr& text) const;
  CAgg convertHSAtom(HSAtom atom) const;
  CAgg convertHSInt32(int32_t number) const;
  CAgg convertHSBool(bool value) const;
  CAgg convertdouble(double number) const;
  CAgg convertHSTimeRec(const HSTimeRec& time) const;
  CAgg convertHSStm(HSStream stream) const;

  // From records of several numbers, and back from a vector: CAggRecords.cc
  CAgg convertPDColorValueRec(const PDColorValue& color) const;
  CAgg convertFixedPoint(const HSFixedPoint& point) const;
  CAgg convertFixedRect(const HSFixedRect& rect) const;
  CAgg convertFixedQuad(const HSFixedQuad& quad) const;
  CAgg convertFixedMatrix(const HSFixedMatrix& matrix) const;
  CAgg convertCFPRect(const CFPRect& rect) const;
  CAgg convertPDTextSelectRangeRec(const PDTextSelectRange& range) const;
  CAgg convertNumbers(CAgg::Vector& elements) const;

  // From containers: CAggContainers.cc
  CAgg convertmap(CAgg::Map& entries) const;
  CAgg convertHSAtommap(CAgg::HSAtomMap& entries) const;
  CAgg convertvector(CAgg::Vector& elements) const;

  // New PDF objects. Without a target there is no place for one, and they give a default value.
  template <class Make>
  CAgg newObject(Make make) const {
    return target_ ? objectOrShadow(make(target_)) : convertvoid();
  }
  template <class Entries>
  CAgg newDictionary(Entries& entries) const;
  CAgg newArray(CAgg::Vector& elements) const;
  CAgg newFixedArray(std::initializer_list<HSFixed> numbers) const;
  MoxObj newContent(CAgg& value) const;  // of a dictionary or array
  CAgg objectOrShadow(MoxObj object) const;
  MoxObj inTarget(MoxObj object) const;  // a copy there, if it needs one

  CAgg::Kinds allowed_;
  MoxDoc target_;
  int depth_;  // how many containers the value lies in, while they become PDF objects
};
