// The base of the tabs that show properties of comments, or of what a tool will make.
//
// A panel is a set of edits, each of which ties items of its layout to properties:
//
//   void init() override {
//     add<CTDMColorEdit>("sclr", strokeColor_K);
//     add<CTDMOpacityEdit>();
//   }
//
// It is read anew at the viewer's next update after any of those properties has changed, whoever changed them and in
// however many comments.
#pragma once

#include <memory>
#include <vector>

#include "plugin/core/CLazyAtom.h"
#include "plugin/ui/properties/CTDMPropertyPanel.h"
#include "plugin/ui/properties/edits/CTDMPropsEdit.h"
#include "plugin/ui/properties/values/CPropsSubject.h"
#include "plugin/ui/properties/values/MarqelPropsUIUtil.h"
#include "resources/StrIDS.h"

class CTDMMarqelPropsPanel : public CTDMPropertyPanel, private CPDAnnotObserver {
 public:
  ~CTDMMarqelPropsPanel() override;

  // --- For the property handler
  void registerWithGroup(HVPropertyGroup group, int32_t position);               // excluded at first
  static CTDMMarqelPropsPanel* lookUpPanel(HVPropertyGroup group, HSAtom name);  // null when there is none
  // Includes it, and shows the subject.
  void onUpdate(std::shared_ptr<const CPropsSubject> subject, const MarqelPropsUIUtil::PropEditPrivileges& privileges);
  void exclude();

  // --- For its edits, while it is included
  ITDMItem getPanelItem(const char* id) const;
  std::shared_ptr<const CPropsSubject> getSubject() const { return subject_; }
  // The named properties on which the comments agree, or those that the tool would give a new one.
  CAgg getParams(std::initializer_list<HSAtom> keys) const;
  // Writes just these, as one undoable step or into the tool's defaults, if that is allowed.
  void setParams(CAgg params) const;
  bool mayEdit() const { return privileges_.mayEdit; }
  bool mayEditAuthor() const { return privileges_.mayEditAuthor; }

 protected:
  // With `useSubtypeLayer` all tools of a subtype share their defaults.
  CTDMMarqelPropsPanel(HSAtom name, StrIDS title, int32_t layout, bool useSubtypeLayer = false);

  virtual void init() = 0;  // once, before it is first shown: adds the edits
  virtual void refresh();   // by default resets each edit
  // The properties whose change is a reason to refresh; by default those of the edits.
  virtual std::vector<HSAtom> getParamsFilter() const;
  void PanelNotify(ITDMItem item, int32_t id) override;

  template <class Edit, class... Arguments>
  Edit& add(Arguments&&... arguments) {
    return static_cast<Edit&>(
        *edits_.emplace_back(std::make_unique<Edit>(*this, std::forward<Arguments>(arguments)...)));
  }
  void showItems(std::initializer_list<const char*> ids, bool on) const;

 private:
  void paramsDidChange(CPDAnnot* annot, const CAgg& change) override;
  bool showsSingleComment() const;
  void makeDefaultIfTicked();  // for the comment that it still shows
  HSAtom getToolSubtype() const;
  HSAtom getToolIntent() const;

  const bool useSubtypeLayer_;
  HVPropertyGroup group_ = nullptr;
  std::shared_ptr<const CPropsSubject> subject_;  // null while it is excluded
  MarqelPropsUIUtil::PropEditPrivileges privileges_;
  std::vector<std::unique_ptr<CTDMPropsEdit>> edits_;
  std::vector<HSAtom> paramsFilter_;
  bool initialized_ = false;
};
