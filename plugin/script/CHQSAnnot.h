// What a script sees of a comment: an object of the class "Markup".
//
//   annot.contents = "Please check";  annot.setProps({width: 2, strokeColor: ["RGB", 1, 0, 0]});
//   annot.transitionToState("Review", "Accepted");  annot.destroy();
//
// Every property of the comment (CPDAnnot.h) is a property of the object. A context has one object for a comment, as
// long as a script holds it, or has given it properties of its own. It stays when the comment goes, and then says so.
#pragma once

#include "plugin/core/text/CEStr.h"
#include "plugin/model/CPDAnnotObserver.h"
#include "plugin/script/ScriptHandles.h"

class CAgg;
class CPDAnnot;

class CHQSAnnot : public CPDAnnotObserver {
 public:
  // Null for no comment.
  static ScriptObject fromCPDAnnot(QSContext context, CPDAnnot* annot);
  ~CHQSAnnot() override;
  CHQSAnnot(const CHQSAnnot&) = delete;
  CHQSAnnot& operator=(const CHQSAnnot&) = delete;

  CPDAnnot* getCPDAnnot() const { return annot_; }  // null when the comment is gone

  void willDie(CPDAnnot* annot) override;
  void didDie(CPDAnnot* annot) override;

 private:
  struct Call;    // of a method, by a script
  struct Living;  // the objects of comments that are still there

  CHQSAnnot(CPDAnnot* annot, QSContext context);
  static QSObject getProto(QSContext context);
  static ScriptObject newObject(QSContext context, CPDAnnot* annot);
  static CHQSAnnot* behind(QSObject object);  // null for an object that is not ours
  void forgetQSObject();
  bool permRequest(int32_t operation) const;
  bool permRequest(int32_t operation, const CEStr& key) const;

  template <bool (CHQSAnnot::*Method)(const Call&)>
  static bool run(QSObject object, const char* name, QSArguments arguments, QSValue result);
  template <bool (CHQSAnnot::*Getter)(QSValue)>
  static bool get(QSObject object, const char* name, QSValue value);
  // Answer false and raise nothing where the comment has no such thing.
  static bool propGet(QSObject object, const char* name, QSValue value);
  static bool propSet(QSObject object, const char* name, QSValue value);
  static bool finalize(QSObject object);
  bool change(CAgg props, std::string& reason) const;

  bool doSetProps(const Call& call);
  bool doGetProps(const Call& call);
  bool doToString(const Call& call);
  bool doDestroy(const Call& call);
  bool doTransitionToState(const Call& call);
  bool doGetStateInModel(const Call& call);
  bool doGetDoc(QSValue value);
  bool doGetUIType(QSValue value);
  bool doGetUIIcon(QSValue value);
  bool doGetReviewIcon(QSValue value);
  bool doGetPopupHeelPoint(QSValue value);
  bool doGetContainedPopupHeelPoint(QSValue value);

  CPDAnnot* annot_;
  const QSContext context_;
  ScriptObject kept_;  // its own, once there are properties that the comment does not know
};

// Tells a script, on its console, that it has chosen a stamp by a name that nobody knows: a crossed box may lie on the
// page for long before somebody sees it.
void tellOfUnknownStamp(const CPDAnnot& annot);
