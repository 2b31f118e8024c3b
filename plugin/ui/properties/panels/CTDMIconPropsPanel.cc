/*
 * The panel offers icon, colour and opacity for comments shown as icons. Its own name picks the
 * family of icons in init(), and refresh() turns icon and opacity off for replies.
 */
#include "plugin/ui/properties/panels/CTDMIconPropsPanel.h"

#include "plugin/ui/properties/edits/CTDMColorEdit.h"
#include "plugin/ui/properties/edits/FieldEdits.h"
#include "plugin/ui/properties/edits/ListEdits.h"
#include "resources/strings/properties.h"

CTDMIconPropsPanel::CTDMIconPropsPanel(HSAtom name) : CTDMMarqelPropsPanel(name, IDS_ICONPROPSPANEL_TITLE, 10014) {}

void CTDMIconPropsPanel::init() {
  // Any name but these two gets the icons of text notes.
  const HSAtom subtype = GetName() == PPanelAppearFileAttach_K ? FileAttachment_K
                         : GetName() == PPanelAppearSound_K    ? Sound_K
                                                               : Text_K;
  icon_ = &add<CTDMIconEdit>(IconFamily(subtype));
  add<CTDMColorEdit>("sclr", strokeColor_K);
  opacity_ = &add<CTDMOpacityEdit>();
}

std::vector<HSAtom> CTDMIconPropsPanel::getParamsFilter() const {
  std::vector<HSAtom> keys = CTDMMarqelPropsPanel::getParamsFilter();
  // No edit here has this key, but refresh() depends on it.
  keys.push_back(inReplyTo_K);
  return keys;
}

void CTDMIconPropsPanel::refresh() {
  const bool isReply = !getParams({inReplyTo_K})[inReplyTo_K].toEStr().isEmpty();  // has no icon on the page
  // The colour edit is left as it is, also for replies.
  icon_->setApplicable(!isReply);
  opacity_->setApplicable(!isReply);
  CTDMMarqelPropsPanel::refresh();
}
