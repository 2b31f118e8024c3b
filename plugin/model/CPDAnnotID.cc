/*
 * Keeps a comment as document, page and name, and finds it again on request. The kept annotation
 * is a shortcut, used while it is valid, lies on a page and still bears the name; otherwise the
 * name is looked up on the remembered page.
 */
#include "plugin/model/CPDAnnotID.h"

#include "plugin/core/CPDDoc.h"
#include "plugin/model/CPDAnnotFactory.h"
#include "plugin/model/CPDAnnotMgr.h"

CPDAnnotID::CPDAnnotID(const CPDAnnot* annot) {
  if (!annot) return;
  document_ = annot->getDoc();
  page_ = annot->getPage();
  name_ = annot->getParam(name_K).toEStr();
  annot_ = annot->getAnnot();
}

PDDoc CPDAnnotID::getPDDoc() const { return CPDDoc(document_).isValid() ? document_ : PDDoc(); }

PDAnnot CPDAnnotID::getPDAnnot() const {
  if (!getPDDoc()) return {};
  const bool isStillThere = PDModel::isAnnotationValid(annot_) && PDModel::annotationPageNumber(annot_) >= 0;
  // An annotation that was renamed meanwhile is passed over: the name decides.
  if (isStillThere && CPDAnnotMgr::getName(annot_) == name_) return annot_;
  return CPDAnnotMgr::fromName(document_, page_, name_);
}

CPDAnnot* CPDAnnotID::getCPDAnnot() const {
  const PDAnnot annot = getPDAnnot();
  return commentOf(annot);
}

bool operator==(const CPDAnnotID& a, const CPDAnnotID& b) {
  const PDDoc document = a.getPDDoc();
  if (document != b.getPDDoc()) return false;
  return !document || (a.page_ == b.page_ && a.name_ == b.name_);
}
