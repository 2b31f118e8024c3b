/*
 * The panel edits author, subject and description through edits bound to properties, and fills the
 * date and the file name in directly. Which of these appear depends on the type of the comments
 * and on whether the subject is a tool, so refresh() decides that first and then lets the base
 * class go on.
 */
#include "plugin/ui/properties/panels/CTDMGenericPropsPanel.h"

#include "host/api/Mox.h"
#include "plugin/appearance/objects/AttachmentTitle.h"
#include "plugin/core/miTime.h"
#include "plugin/model/CPDAnnot.h"
#include "plugin/ui/framework/dialogs/TDMUtils.h"
#include "plugin/ui/properties/edits/FieldEdits.h"
#include "resources/strings/properties.h"

namespace {

// No text unless the subject is a single attachment.
CEStr nameOfAttachedFile(const CPropsSubject& subject) {
  const std::vector<CPDAnnot*>& annots = subject.getAnnots();
  CEStr name;
  // Several attachments have no common name; the empty result also keeps the description edit from
  // comparing.
  if (annots.size() == 1 && annots.front()->getSubtype() == FileAttachment_K)
    guarded(
        [&] { CHVAttachGetTitle(Mox::entryValue(PDModel::annotationObject(annots.front()->getAnnot()), FS_K), name); });
  return name;
}

// A new attachment has the name of its file as its text, which describes nothing.
class CTDMDescriptionEdit : public CTDMTextEdit {
 public:
  explicit CTDMDescriptionEdit(CTDMMarqelPropsPanel& panel) : CTDMTextEdit(panel, "dscr", contents_K) {}

 private:
  CAgg getValue() const override {
    const CAgg value = CTDMTextEdit::getValue();
    const CEStr name = nameOfAttachedFile(*panel_.getSubject());
    // An attachment "plan.pdf" whose text is "plan.pdf" shows an empty description; any other text
    // shows as it is. Only the displayed value changes, not the comment.
    return !name.isEmpty() && value.toEStr() == name ? CAgg("") : value;
  }
};

}  // namespace

CTDMGenericPropsPanel::CTDMGenericPropsPanel(HSAtom name)
    : CTDMMarqelPropsPanel(name, IDS_GENERICPROPSPANEL_TITLE, 10013) {}

void CTDMGenericPropsPanel::init() {
  author_ = &add<CTDMTextEdit>("auth", author_K);
  add<CTDMTextEdit>("subj", subject_K);
  description_ = &add<CTDMDescriptionEdit>();
}

// The date and the type have no edit but are read in refresh(), so they are named here, too.
std::vector<HSAtom> CTDMGenericPropsPanel::getParamsFilter() const {
  return {author_K, subject_K, contents_K, modDate_K, type_K};
}

void CTDMGenericPropsPanel::refresh() {
  const CAgg params = getParams({modDate_K, type_K});
  const HSAtom type = params[type_K].toHSAtom();
  const bool isOfComments = !getSubject()->isTool();  // defaults keep no text, and have no file

  // The key is missing where the dates differ, and a negative year marks an invalid one. Either
  // way label and date are hidden.
  const bool hasDate = params.has(modDate_K) && params[modDate_K].toHSTimeRec().year >= 0;
  showItems({"dtlb", "date"}, hasDate);
  if (hasDate)
    TDMUtils::SetHSText(getPanelItem("date"),
                        HSTextFromTimeRec(params[modDate_K].toHSTimeRec(), HSTimeForm::localDisplay));

  const bool hasDescription = isOfComments && (type == FileAttachment_K || type == Sound_K);
  showItems({"dscl", "dscr"}, hasDescription);
  // Hiding the items isn't enough: the edit itself must know that it has nothing to edit.
  description_->setApplicable(hasDescription);

  showItems({"naml", "namr"}, isOfComments && type == FileAttachment_K);
  // nameOfAttachedFile() is empty for several comments, so these are told apart by their number
  // first.
  TDMUtils::SetHSText(getPanelItem("namr"), getSubject()->getAnnots().size() > 1
                                                ? MarqelPropsUIUtil::getVaryingText()
                                                : CAgg(nameOfAttachedFile(*getSubject())).toCHSText());

  author_->setApplicable(mayEditAuthor());
  CTDMMarqelPropsPanel::refresh();
}
