/*
 * Shows a driver's own views and gives their script object methods that tell the selection. The
 * constructor links that object to the interface by private data, load() then makes the views, and
 * the destructor cuts the link before it destroys them. The methods start from that link and have
 * to bear its absence, since a script may keep the object longer than the panel lives.
 */
#include "plugin/tracker/interfaces/ScriptContextView.h"

#include "host/api/ScriptMembers.h"
#include "plugin/script/CAggToQSVal.h"
#include "plugin/script/MethodChecks.h"
#include "plugin/tracker/interfaces/ScriptSelection.h"
#include "plugin/tracker/pages/FeedPageView.h"

namespace {

using Place = CRSSFeedUI::Place;
constexpr const char* kInterface = "JSFeedUI";

// Answers null once the view is gone.
const Place* selectionOf(QSObject view) {
  const auto* ui = static_cast<CRSSFeedUI*>(QSHFT::getPrivateData(view, kInterface));
  return ui ? &ui->selection() : nullptr;
}

bool JSGetSelection(QSObject view, const char* name, QSArguments arguments, QSValue result) {
  const char* wanted = nullptr;
  const QSParameter parameters[] = {{"cType", &wanted, QSParameter::kOptional}, {}};
  if (!ParseScriptArguments(view, name, arguments, parameters)) return false;
  const auto refuse = [&] { return QSHFT::raiseError(view, name, arguments, kQSBadArguments, 0, nullptr); };
  const Place* place = selectionOf(view);
  if (!place) return refuse();
  const std::string_view selected = !place->group.isEmpty() ? "Group" : place->item != -1 ? "Item" : "Feed";
  const std::string_view type = wanted ? wanted : selected;
  // "Feed" can be had whatever is selected, another type only if it is the selected one. With item
  // 4 selected and no group, "Item" or no argument gives that item, "Feed" its channel, and
  // "Group" an error.
  if (type != "Feed" && type != selected) return refuse();
  if (type == "Group")
    CAggToQSVal(result, CAgg(place->group));
  else
    SetFeedRecord(result, place->url, type == "Item" ? place->item : -1);
  return true;
}

bool JSIsSelection(QSObject view, const char* name, QSArguments, QSValue result) {
  const Place* place = selectionOf(view);
  if (!place || place->url.isEmpty()) return true;
  const std::string_view method = name;
  // One function serves three methods and tells them apart by name. The last branch takes whatever
  // is not one of the first two, so a further method would need a branch of its own.
  QSHFT::setValueBoolean(result, method == "isFeedSelection"   ? place->item == -1
                                 : method == "isItemSelection" ? place->item != -1
                                                               : !place->group.isEmpty());
  return true;
}

bool JSGetFeed(QSObject view, const char*, QSArguments, QSValue result) {
  if (const Place* place = selectionOf(view)) SetFeedRecord(result, place->url, -1);
  return true;
}

// Without a selection there is nothing to tell: the view may be gone.
constexpr members::MemberOf<members::AnyObject> kMembers[] = {
    members::method<&JSGetSelection, members::Access::anybody>("getSelection"),
    members::method<&JSGetFeed, members::Access::anybody>("getFeed"),
    members::method<&JSIsSelection, members::Access::anybody>("isFeedSelection"),
    members::method<&JSIsSelection, members::Access::anybody>("isItemSelection"),
    members::method<&JSIsSelection, members::Access::anybody>("isGroupSelection"),
};

}  // namespace

ScriptContextView::ScriptContextView(CRSSFeedUI& ui, bool isOwnDriver, QSObject description, HVView parent)
    : CJSHVViewObj(description, NewContextRoot(parent)), root_(core().parentView()) {
  QSObject view = core().createdObject();
  QSHFT::setPrivateData(view, kInterface, &ui);
  members::addMembers(view, kMembers);
  // The source is worked out when a link is followed, because the selected feed may change while
  // the panel stays.
  core().setLinkFollower([&ui, isOwnDriver](const std::string& link) {
    FollowLink(link, isOwnDriver ? SourceOfFeed(ui.selection().url.utf8()) : LinkSource::stranger);
  });
}

// The script hears "commit" and "destroy".
ScriptContextView::~ScriptContextView() {
  // Cut before the views go, so that a script hearing "destroy" no longer reaches the interface.
  // Each step has its own guarded(), so an error in the first does not skip the second.
  guarded([this] { QSHFT::setPrivateData(core().createdObject(), kInterface, nullptr); });
  guarded([this] { root_.DestroyView(); });
}

bool ScriptContextView::load(const std::string& supplementFolder) {
  // Stored before the setup, since InitializeView() passes its address on to the views'
  // enumeration.
  supplementFolder_ = supplementFolder;
  return DoSetupOfHVView();
}

void ScriptContextView::InitializeView() {
  const auto giveSources = [](HVView, HVView view, void* folder) {
    if (HVBaseView::getViewType(view) == Core::atomFromText("HVHTMLView"))
      SetPageSources(view, *static_cast<std::string*>(folder));
    return true;
  };
  HVBaseView::enumerateViews(root_.view(), giveSources, &supplementFolder_);
  CJSHVViewObj::InitializeView();
}
