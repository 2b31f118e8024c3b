/*
 * Connects the plug-in to the viewer's property system through a record of callbacks. Initialising
 * a group builds its panels from a table. Each update then works out one subject with its
 * configuration from the state of the document, and hands the same subject to the tabs and to the
 * toolbar rows, so that the two agree. The lock callback works the subject out afresh instead of
 * keeping one from the last update. Changed defaults and preferences only ask the viewer for
 * another update, which comes back along the same path.
 */
#include "plugin/ui/properties/CMarqelPropertyHandler.h"

#include <algorithm>
#include <memory>

#include "host/api/viewer/Properties.h"
#include "host/api/viewer/SelectionServer.h"
#include "plugin/core/values/HSCab.h"
#include "plugin/interaction/CHVMgr.h"
#include "plugin/interaction/tools/CHVAnnotTool.h"
#include "plugin/model/CHVPrefMgr.h"
#include "plugin/model/CPDAnnotFactory.h"
#include "plugin/platform/unix/ZStrings.h"
#include "plugin/ui/comments/CommentSelection.h"
#include "plugin/ui/propbar/CMarqelPropsToolbar.h"
#include "plugin/ui/propbar/PropbarRows.h"
#include "plugin/ui/properties/panels/AppearancePanels.h"
#include "plugin/ui/properties/panels/CTDMAuditPropsPanel.h"
#include "plugin/ui/properties/panels/CTDMGenericPropsPanel.h"
#include "plugin/ui/properties/panels/CTDMIconPropsPanel.h"
#include "resources/strings/undo.h"

namespace {

using namespace MarqelPropsUIUtil;
namespace UI = HavrViewUserInterface;

// --- The panels of a group -----------------------------------------------------------------------

struct PanelKind {
  // A reference, so that the table can be constexpr. The atom is had only when the name is
  // converted to HSAtom, inside the callbacks.
  const CLazyAtom& name;
  // May return null; the group then goes without this panel.
  CTDMMarqelPropsPanel* (*make)(HSAtom name);
};

// Gives the constructors of the panel classes one signature, so that they fit in one table. The
// name is passed on because a class can serve several entries, such as the icon panel for
// attachments, sounds and text notes.
template <class Panel>
CTDMMarqelPropsPanel* make(HSAtom name) {
  return new Panel(name);
}

// Read when a group is initialised, not when the table is built, so a maker set later counts for
// the groups that are initialised after that.
CTDMMarqelPropsPanel* (*gMakeRedactPanel)() = nullptr;

// The panels, in the order of their tabs.
constexpr PanelKind kPanels[] = {
    {PPanelAppearFreeText_K, &make<CTDMFreeTextPropsPanel>},
    {PPanelAppearFreeTextCallout_K, &make<CTDMFreeTextPropsPanel>},
    {PPanelAppearGeneric_K, &make<CTDMGenAppearancePropsPanel>},
    {PPanelAppearFileAttach_K, &make<CTDMIconPropsPanel>},
    {PPanelAppearSound_K, &make<CTDMIconPropsPanel>},
    {PPanelAppearText_K, &make<CTDMIconPropsPanel>},
    {PPanelAppearInk_K, &make<CTDMInkPropsPanel>},
    {PPanelAppearLine_K, &make<CTDMLinePropsPanel>},
    {PPanelAppearLineDimension_K, &make<CTDMLinePropsPanel>},
    {PPanelAppearMarkup_K, &make<CTDMMarkupPropsPanel>},
    {PPanelAppearRegion_K, &make<CTDMRegionPropsPanel>},
    {PPanelAppearStamp_K, &make<CTDMStampPropsPanel>},
    {PPanelAppearRedact_K, [](HSAtom) { return gMakeRedactPanel ? gMakeRedactPanel() : nullptr; }},
    {PPanelGeneral_K, &make<CTDMGenericPropsPanel>},
    {PPanelAudit_K, &make<CTDMAuditPropsPanel>},
};

// The index in the table serves as the position. An entry that makes no panel leaves a gap and
// does not move the later ones: without a redaction panel, index 12, the general panel still gets
// 13.
void InitGroupCB(HVPropertyHandler*, HVDoc, HVPropertyGroup group) {
  // The loop variable has to stay a reference, since the index is computed from its address within
  // the table.
  for (const PanelKind& kind : kPanels)
    if (CTDMMarqelPropsPanel* const panel = kind.make(kind.name))
      panel->registerWithGroup(group, int32_t(&kind - kPanels));
}

// --- Updates -------------------------------------------------------------------------------------

struct Shown {
  // Shared, because the panels keep the subject after the update that made it.
  std::shared_ptr<const CPropsSubject> subject;
  PropsUIConfig config;
};

// Tries three cases in order: the properties of a tool, then a selection of comments or a note
// being typed in, then the active tool. Each of them makes a subject, even when there is no
// document or no tool, so callers need no test for null.
Shown decideWhatToShow(HVDoc document) {
  if (isDoingToolProps(document)) {
    // The static cast holds only if the selection data points to a CHVTool. A tool of another
    // class becomes null in the dynamic cast, and the configuration is then the one for kNoAtom.
    auto* const tool = dynamic_cast<CHVAnnotTool*>(static_cast<CHVTool*>(HavrView::selectionData(document)));
    return {std::make_shared<CPropsSubject>(document, tool),
            propsUIConfigFromTool(tool ? tool->getToolType() : kNoAtom)};
  }
  // A null document is not asked for its selection; it counts as having no selected comments.
  std::vector<CPDAnnot*> annots = document ? hvDocSelectionToCPDAnnotVector(document) : std::vector<CPDAnnot*>();
  const bool isTypingInNote = HavrView::selectionType(document) == Annotation_K;
  if (isTypingInNote || !annots.empty()) {
    // The configuration is worked out before the vector is moved into the subject. A note being
    // typed in gets a mode but an empty list of panels, so it has a toolbar row and no tabs.
    PropsUIConfig config = isTypingInNote ? PropsUIConfig{kPropbarPopup} : propsUIConfigFromCPDAnnotVector(annots);
    return {std::make_shared<CPropsSubject>(document, std::move(annots)), std::move(config)};
  }
  // The active tool has a row, but no tabs.
  HVTool* const active = HavrView::activeTool();
  // Null when there is no manager yet or when the active tool is not a CHVAnnotTool. The mode
  // below still follows from the type of the viewer's tool.
  auto* const tool = gCHVMgr ? dynamic_cast<CHVAnnotTool*>(gCHVMgr->getCHVTool(active)) : nullptr;
  // Only the mode is taken over. As the list of panels stays empty, updateGroup() excludes the
  // tabs and leaves the title of the group alone.
  return {std::make_shared<CPropsSubject>(document, tool),
          {propsUIConfigFromTool(active ? HavrView::toolType(active) : kNoAtom).mode}};
}

// The text is released from its wrapper, so the result has to go straight to a call that takes it
// over.
HSText newTitle(PropbarMode mode) { return CHSText(miGetZString(getPropbarTitle(mode))).release(); }

// Brings the tabs in line with the configuration: panels on the list get the subject, the others
// are excluded and thereby let go of theirs.
void updateGroup(HVPropertyGroup group, const Shown& shown, const PropEditPrivileges& privileges) {
  const std::vector<HSAtom>& wanted = shown.config.panels;
  const auto isWanted = [&](HSAtom name) { return std::ranges::find(wanted, name) != wanted.end(); };
  HVPropertyPanel* const front = UI::currentPropertyPanel(group);
  // Settled before the loop below, which changes what is included. A front tab that is not on the
  // list gives way to the first one that is.
  const bool frontStays = front && isWanted(front->getID(front));

  if (!wanted.empty()) UI::setPropertyGroupTitle(group, newTitle(shown.config.mode));
  // The panels are found by name in the group, as no list of them is kept here. An entry that made
  // no panel is skipped.
  for (const PanelKind& kind : kPanels)
    if (CTDMMarqelPropsPanel* const panel = CTDMMarqelPropsPanel::lookUpPanel(group, kind.name))
      isWanted(kind.name) ? panel->onUpdate(shown.subject, privileges) : panel->exclude();
  // Comes after the loop, because the panel has to be included before it can be selected. A front
  // tab that is still wanted is left alone, so that the person's choice of tab survives an update.
  if (!frontStays && !wanted.empty()) UI::selectPropertyPanel(group, wanted.front());

  const HVDoc document = shown.subject->getDoc();
  // Adds the bit that fixes the lock to the viewer's own flags when the privileges do not allow a
  // change of it.
  UI::setPropertyGroupFlags(
      group, UI::propertyFlagsOfDocument(document) | (privileges.mayEditLock ? 0 : kPropertyLockIsFixed));
}

// The group and the toolbar may each be null. Subject and privileges are worked out once, ahead of
// both.
void UpdateCB(HVPropertyHandler*, HVDoc document, HVPropertyGroup group, HVPropertyToolbar toolbar) {
  const Shown shown = decideWhatToShow(document);
  const PropEditPrivileges privileges = getPropEditPrivileges(shown.config.mode, document, shown.subject->getAnnots());
  if (group) updateGroup(group, shown, privileges);
  if (!toolbar) return;
  UI::setPropertyToolbarTitle(toolbar, newTitle(shown.config.mode));
  // The object that InitToolbarCB() stored; null is passed over.
  if (auto* const rows = static_cast<CMarqelPropsToolbar*>(UI::propertyToolbarClientData(toolbar)))
    rows->reset(shown.subject, shown.config.mode, privileges.mayEdit);
}

// Applies to the comments that are selected now. For a tool there are none and nothing happens.
// The privilege is tested here again, apart from the flag that the last update set.
void LockChangedCB(HVPropertyHandler*, HVDoc document, HVPropertyGroup, HVPropertyToolbar, bool locked) {
  const Shown shown = decideWhatToShow(document);
  const std::vector<CPDAnnot*>& annots = shown.subject->getAnnots();
  if (annots.empty() || !getPropEditPrivileges(shown.config.mode, document, annots).mayEditLock) return;
  std::vector<PDAnnot> annotations;
  for (const CPDAnnot* annot : annots) annotations.push_back(annot->getAnnot());
  const PDDoc model = HavrView::modelDocumentOf(document);
  // Has to live until the function ends, so that the change below falls within the block. Several
  // comments get undo and redo titles of their own; a single one does without.
  const CPDUndoableBlock block = annots.size() > 1
                                     ? CPDUndoableBlock(model, IDS_UNDO_ANNOT_BLOCKCHANGE, IDS_REDO_ANNOT_BLOCKCHANGE)
                                     : CPDUndoableBlock(model);
  UI::setSelectionLocked(document, int32_t(annotations.size()), annotations.data(), locked);
}

// --- What the viewer asks ------------------------------------------------------------------------

void GetTypesCB(HVPropertyHandler*, HSCabinet types) {
  // Converts a list and gives the resulting cabinet away to `types` under the key.
  const auto put = [types](const char* key, const std::vector<HSAtom>& atoms) {
    HSExtra::putCabinet(types, key, CAgg2HSCab(atoms).release());
  };
  put("Marqel", {Annotation_K, Caret_K, Circle_K, FileAttachment_K, FreeText_K, Highlight_K, Ink_K, Line_K, Polygon_K,
                 PolyLine_K, Square_K, Squiggly_K, Stamp_K, StrikeOut_K, Redact_K, Text_K, Underline_K});
  put("Treeview", {AnnotPanelSel_K});
  put("GenericSel", {CHVAnnotToolSel_K});
  // Tools are told apart more finely than comments: LineArrow_K and PolygonCloud_K stand here
  // beside Line_K and Polygon_K, but are not among the comment types above.
  put("Tools", {Caret_K,
                Circle_K,
                PolygonCloud_K,
                EraseInk_K,
                FileAttachment_K,
                FreeText_K,
                FreeTextCallout_K,
                Highlight_K,
                Ink_K,
                Line_K,
                LineArrow_K,
                Polygon_K,
                PolyLine_K,
                Square_K,
                Stamp_K,
                StampFromClipboard_K,
                StrikeOut_K,
                Redact_K,
                Text_K,
                Underline_K});
}

// Collects bits. The toolbar bit is set in any case, even without a document; the others depend on
// the type of the selection.
uint32_t GetUIComponentsCB(HVPropertyHandler*, HVDoc document) {
  uint32_t components = kPropertiesShowInToolbar;
  if (!document) return components;
  const HSAtom type = HavrView::selectionType(document);
  if (type == Authoring_K || type == CHVAnnotToolSel_K) components |= kPropertiesShowInWindow;
  // The preference is read only for this selection type, and counts as off when it is not set.
  if (type == Annotation_K && HavrView::booleanPreference("HVPrivate", "AutoShowRichtextToolbars", false))
    components |= kPropertiesNeedToolbar;
  return components;
}

// The client data owns the new object until DestroyToolbarCB() deletes it.
void InitToolbarCB(HVPropertyHandler*, HVDoc document, HVPropertyToolbar toolbar) {
  UI::setPropertyToolbarClientData(toolbar, new CMarqelPropsToolbar(document, UI::propertyToolbarView(toolbar)));
}

// Client data has no type, so the cast has to name the very class that InitToolbarCB() stored.
void DestroyToolbarCB(HVPropertyHandler*, HVPropertyToolbar toolbar) {
  delete static_cast<CMarqelPropsToolbar*>(UI::propertyToolbarClientData(toolbar));
}

// The viewer keeps the addresses of both until the plug-in is unloaded.
HVPropertyHandler mhvPropertyHandlerRec{.getTypes = &GetTypesCB,
                                        .update = &UpdateCB,
                                        .initGroup = &InitGroupCB,
                                        .initToolbar = &InitToolbarCB,
                                        .destroyToolbar = &DestroyToolbarCB,
                                        .lockChanged = &LockChangedCB,
                                        .getUIComponents = &GetUIComponentsCB};
HVSelectionServerRec gToolSelectionServer{.getType = [] { return HSAtom(CHVAnnotToolSel_K); }};

// Defaults and preferences, which name the author of new comments, are the plug-in's own affair: the viewer has to be
// told when they change.
struct DefaultsObserver : CPDAnnotFactoryObserver, CHVPrefMgr::CHVPrefMgrObserver {
  // Neither override looks at what has changed, since an update reads the values anew anyway.
  void prefWasSet(const CEStr&) override { UI::updateProperties(); }
  void didSetDefaults(HSAtom, HSAtom, const CAgg&) override { UI::updateProperties(); }
} gDefaultsObserver;

}  // namespace

// The annotation factory and the preference manager have to exist by now, as both are used without
// a test.
void CMarqelPropertyHandler::init() {
  UI::registerPropertyHandler(&mhvPropertyHandlerRec);
  HavrView::registerSelectionServer(&gToolSelectionServer);
  gCPDAnnotFactory->addObserver(&gDefaultsObserver);
  gCHVPrefMgr->addObserver(&gDefaultsObserver);
}

void CMarqelPropertyHandler::setRedactPanelMaker(CTDMMarqelPropsPanel* (*make)()) { gMakeRedactPanel = make; }

// Has to run while the factory and the preference manager still exist. Afterwards neither calls
// the static observer any more.
void CMarqelPropertyHandler::term() {
  gCHVPrefMgr->removeObserver(&gDefaultsObserver);
  gCPDAnnotFactory->removeObserver(&gDefaultsObserver);
}
