/*
 * Shows one row of property widgets at a time inside a flip container. reset stores the subject
 * and the flag first, since the widgets read both back through the toolbar; then it hides the old
 * row, builds the new one if it has not been shown before, fills it and shows it. From
 * construction to destruction the toolbar also observes annotations and closing documents.
 */
#include "plugin/ui/propbar/CMarqelPropsToolbar.h"

#include "host/api/Notifications.h"
#include "host/api/viewer/Properties.h"
#include "plugin/core/PluginIdentity.h"
#include "plugin/model/CPDAnnotFactory.h"
#include "plugin/ui/propbar/PropbarRows.h"

// One row of the toolbar, with its widgets.
class CMarqelPropsToolbar::CPropbarMode {
 public:
  CPropbarMode(CMarqelPropsToolbar& toolbar, MarqelPropsUIUtil::PropbarMode mode)
      : view_(HVTableContainerView::create(toolbar.flipView_.view(), 0, 0)), widgets_(newPropbarWidgets(mode)) {
    view_.SetNumColumns(uint32_t(widgets_.size()));
    for (const auto& widget : widgets_) widget->attach(toolbar, view_.view());
  }
  // This body runs before the members are destroyed, so the widgets still exist when their row's
  // view is told to go.
  ~CPropbarMode() { view_.DestroyView(); }

  void show() { view_.Show(true); }
  void hide() {
    view_.Show(false);
    rest();
  }
  void reset(bool enable) {
    for (const auto& widget : widgets_) widget->resetAux(enable);
  }
  void rest() {
    for (const auto& widget : widgets_) widget->rest();
  }

 private:
  CHVTableContainerView view_;
  const std::vector<std::unique_ptr<CPropWidget>> widgets_;
};

CMarqelPropsToolbar::CMarqelPropsToolbar(HVDoc document, HVView parent)
    : subject_(std::make_shared<CPropsSubject>(document, nullptr)), flipView_(HVFlipContainerView::create(parent, 0)) {
  Notifications::documentWillClose.listen(gExtensionID, &onHVDocWillCloseCB, this);
  gCPDAnnotFactory->addOmniObserver(this);
}

CMarqelPropsToolbar::~CMarqelPropsToolbar() {
  gCPDAnnotFactory->removeOmniObserver(this);
  Notifications::documentWillClose.stopListening(gExtensionID, &onHVDocWillCloseCB, this);
}

void CMarqelPropsToolbar::reset(std::shared_ptr<const CPropsSubject> subject, MarqelPropsUIUtil::PropbarMode mode,
                                bool enable) {
  subject_ = std::move(subject);
  enable_ = enable;
  // at() throws for a mode beyond the last. Being a reference, row lets a new row be stored in its
  // place in the array.
  std::unique_ptr<CPropbarMode>& row = rows_.at(mode);
  if (shown_ && shown_ != row.get()) shown_->hide();  // a row that stays keeps the keyboard
  if (!row) row = std::make_unique<CPropbarMode>(*this, mode);
  shown_ = row.get();
  row->reset(enable);
  row->show();
}

// However many of the selected comments change, the row is read anew once.
void CMarqelPropsToolbar::paramsDidChange(CPDAnnot* annot, const CAgg&) {
  if (subject_->contains(annot)) HavrViewUserInterface::updateProperties();
}

void CMarqelPropsToolbar::onHVDocWillCloseCB(HVDoc document, void* toolbar) {
  auto& self = *static_cast<CMarqelPropsToolbar*>(toolbar);
  // The closing of some other document must not empty this toolbar.
  if (document != self.subject_->getDoc()) return;
  // The widgets rest while the old subject is still in place. After that they find no document,
  // and the cleared flag keeps setParams from writing.
  if (self.shown_) self.shown_->rest();
  self.subject_ = std::make_shared<CPropsSubject>(HVDoc{}, nullptr);
  self.enable_ = false;
}
