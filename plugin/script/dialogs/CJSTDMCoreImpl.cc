/*
 * Runs the script's side of a dialog or a preferences page. The constructor copies the
 * description, ConvertAndSaveJSFile() hands it over as a layout, and InitSelf() then colors the
 * items, runs "initialize" and starts the idle calls, until DestroySelf() ends them. In between,
 * callbacks go through JSCB(), which gives the script the object of face_. The methods of that
 * object, such as load and store, find items by name and pass their values through values_. A
 * callback that had to be stopped silences this object for good.
 */
#include "plugin/script/dialogs/CJSTDMCoreImpl.h"

#include <deque>

#include "host/api/HavrViewMallowin.h"
#include "host/api/dialogs/ResourceSuites.h"
#include "host/api/viewer/HostIcons.h"
#include "plugin/core/Temporarily.h"
#include "plugin/script/CAggToQSVal.h"
#include "plugin/script/CJSIconData.h"
#include "plugin/script/ScriptClick.h"
#include "plugin/script/dialogs/CJSTDMDialog.h"
#include "plugin/script/dialogs/ElementIds.h"
#include "plugin/ui/framework/dialogs/CUITItem.h"
#include "plugin/ui/framework/dialogs/TDMUtils.h"

namespace {

constexpr int32_t kIdlePeriod = 6;
constexpr int32_t kUnderlined = 0x10;

std::string nameIn(QSValue value) { return CHSText::adopt(QSHFT::valueToText(value)).utf8(); }

bool isStaticText(ITDMItem item) {
  return item && std::string_view(TDMItemSuite::getType(item)).starts_with("TDM Text Static");
}

void handOverLayout(const std::string& text) {
  if (!getTDMDialog() || (!sMLFiles && MLBasicSuite::acquireSuite("ML Files Suite", 3, &sMLFiles) != 0))
    raiseHostError(kErrorBadState);
  MLFilesSuite::addLayout(CJSTDMCoreImpl::kLayoutName, text.c_str());
}

// All marked dialogs of a document that are open at once share one allowance.
std::shared_ptr<CallBackAllowance> idleAllowanceOf(HVDoc document) {
  // Only the dialogs own the allowance. Weak pointers let it go with the last of them, so a dialog
  // opened after that starts with a new one, and the entries left behind are swept out at the next
  // call.
  static std::map<HVDoc, std::weak_ptr<CallBackAllowance>> all;
  std::erase_if(all, [](const auto& entry) { return entry.second.expired(); });
  std::shared_ptr<CallBackAllowance> allowance = all[document].lock();
  if (!allowance) all[document] = allowance = std::make_shared<CallBackAllowance>(std::chrono::seconds(1));
  return allowance;
}

}  // namespace

// A link or a picture: a click on it runs the callback of its name.
class CJSTDMCoreImpl::Clickable {
 public:
  // Hands this object's address to the host as client data, so it must not move while registered.
  // item_ has to stay declared before registration_, which is made from it.
  Clickable(CJSTDMCoreImpl& core, ITDMItem item)
      : core_(core),
        id_(item.getId()),
        item_(CUITItem(item).item()),
        registration_(UITItemSuite::registerEvent(item_, kUITClicked, &clicked, this)) {}
  ~Clickable() {
    // Leaves the host alone when its suite is already gone, and lets no exception out of the
    // destructor.
    if (getUITItemSuite()) guarded([this] { UITItemSuite::unregisterEvent(item_, registration_); });
  }
  Clickable(const Clickable&) = delete;
  Clickable& operator=(const Clickable&) = delete;

 private:
  static void clicked(UITEvent event) {
    const Clickable& self = *CUITEventInfo(event).clientData<Clickable>();
    const ScriptClick click;
    guarded([&] { self.core_.runCallbackOf(self.id_); });
  }

  CJSTDMCoreImpl& core_;
  const int32_t id_;
  const UITItem item_;
  const int32_t registration_;
};

// --- Life ------------------------------------------------------------------------------------------------

CJSTDMCoreImpl::CJSTDMCoreImpl(QSObject definition, bool warn, ItemFinder findItem, CJSTDMDialog* ownerDialog)
    : definitionObject_(ScriptObject::hold(definition)),
      findItem_(std::move(findItem)),
      ownerDialog_(ownerDialog),
      warn_(warn),
      idleAllowance_(warn ? idleAllowanceOf(documentOfScript()) : nullptr),
      face_(this, QSHFT::contextOfObject(definition), "TDMDialog") {
  const ScriptBracket bracket(QSHFT::contextOfObject(definition));
  addMethods();
  // Any other kind of description leaves definition_ void, which ConvertAndSaveJSFile() refuses.
  if (QSValue description = scriptProperty(definition, "description"); QSHFT::valueType(description) == kQSObject)
    definition_ = wholeScriptValue(description);
}

CJSTDMCoreImpl::~CJSTDMCoreImpl() {
  // DestroySelf() may not have run, and an idle call that stayed registered would reach a dead
  // object.
  guarded([this] { HavrView::unregisterIdle(&Idle, this); });
}

void CJSTDMCoreImpl::addMethods() {
  using Core = CJSTDMCoreImpl;
  using members::Access;
  static constexpr Face::Member kOfBoth[] = {
      Face::method<&Core::dialogLoad, Access::anybody>("load"),
      Face::method<&Core::dialogEnd, Access::anybody>("end"),
      Face::method<&Core::dialogEnable, Access::anybody>("enable"),
      Face::method<&Core::dialogMakeLink, Access::anybody>("makeLink"),
  };
  // The store of a page takes the name of one element, while that of a dialog goes through the
  // whole dialog.
  static constexpr Face::Member kOfPages[] = {
      Face::method<&Core::dialogStoreOne, Access::anybody>("store"),
      Face::method<&Core::dialogCreateNotifier, Access::anybody>("createNotifier"),
  };
  static constexpr Face::Member kOfDialogs[] = {
      Face::method<&Core::dialogStore, Access::anybody>("store"),
      Face::method<&Core::dialogFocus, Access::anybody>("focus"),
      Face::method<&Core::dialogVisible, Access::anybody>("visible"),
      Face::method<&Core::dialogMakeDefault, Access::anybody>("makeDefault"),
      Face::method<&Core::dialogMakeCancel, Access::anybody>("makeCancel"),
      Face::method<&Core::dialogResize, Access::anybody>("resize"),
  };
  members::addMembers(face_.object(), kOfBoth);
  ownerDialog_ ? members::addMembers(face_.object(), kOfDialogs) : members::addMembers(face_.object(), kOfPages);
}

void CJSTDMCoreImpl::ConvertAndSaveJSFile() {
  if (definition_.getType() == CAgg::kVoid) raiseHostError(kErrorBadParameter);
  handOverLayout(converter_.convert(definition_, warn_));
}

void CJSTDMCoreImpl::InitSelf() {
  // The looks come before the test, so a silent dialog has its colors too.
  applyLooks();
  if (isSilent_) return;
  JSCB("initialize");
  idle();
  HavrView::registerIdle(&Idle, this, kIdlePeriod);
}

void CJSTDMCoreImpl::applyLooks() {
  if (const ITDMItem warning = warn_ ? findItem_(kTDMWarningItem) : ITDMItem())
    TDMItemSuite::setColor(warning, kTDMWarningColor);
  if (!getUITPaneSuite()) return;
  for (const auto& [name, color, direction, type] : converter_.backgrounds())
    if (const ITDMItem item = findItem_(getElementID(name)))
      if (const UITPane pane = UITPaneSuite::fromItem(CUITItem(item).item()))
        UITPaneSuite::setBackground(pane, color, direction, type);
}

void CJSTDMCoreImpl::DestroySelf() {
  // Idle calls stop first, so that none comes during or after "destroy". Values and listeners go
  // last, because "destroy" may still call store.
  HavrView::unregisterIdle(&Idle, this);
  JSCB("destroy");
  flushControlData();
}

void CJSTDMCoreImpl::flushControlData() {
  clickables_.clear();
  values_ = {};
}

void CJSTDMCoreImpl::takeDefinitionOf(CJSTDMCoreImpl& other) {
  flushControlData();
  definitionObject_ = ScriptObject::hold(other.definitionObject_);
  // Comes along because loadPicture() asks it which elements are images.
  converter_ = other.converter_;
}

// --- Callbacks ------------------------------------------------------------------------------------------

// Runs a callback of the script. If that had to be stopped, the dialog ends as with Cancel.
bool CJSTDMCoreImpl::JSCB(const std::string& name) {
  // Answers true without running anything, unlike the false after a callback that had to be
  // stopped.
  if (isSilent_) return true;
  bool answer = false;
  if (guarded([&] { answer = runScriptCallback(definitionObject_, name.c_str(), face_.object()); })) return answer;
  printLastHostError();
  // Stands before end(), so that closing the dialog runs no further callback. A page has no dialog
  // to end, and just falls silent.
  silence();
  if (ownerDialog_) ownerDialog_->end(kTDMCancelItem);
  return false;
}

void CJSTDMCoreImpl::runCallbackOf(int32_t id) {
  if (const std::string name = getElementName(id); !name.empty()) JSCB(name);
}

void CJSTDMCoreImpl::idle() {
  // idleSuspended_ is set while "idle" runs. If that shows a dialog and Idle() is called again
  // meanwhile, this keeps a second run from starting inside the first.
  if (idleSuspended_ || (idleAllowance_ && idleAllowance_->isUsedUp())) return;
  const Temporarily busy(idleSuspended_, true);  // it may show a dialog of its own
  if (!idleAllowance_) return void(JSCB("idle"));
  // The allowance is shared, so a slow "idle" in one marked dialog also stops that of the
  // document's other open ones.
  idleAllowance_->charge([this] { JSCB("idle"); });
  if (idleAllowance_->isUsedUp()) QSHFT::printConsoleLine("idle takes too long, and is not run again.");
}

void CJSTDMCoreImpl::Idle(void* core) {
  guarded([core] { static_cast<CJSTDMCoreImpl*>(core)->idle(); });
}

// --- Methods of the dialog object ------------------------------------------------------------------------

// Answers the item of that name. In a marked dialog scripts do not get the root, since it holds the warning.
ITDMItem CJSTDMCoreImpl::elementNamed(const std::string& name) const {
  const int32_t id = getElementID(name);
  // An empty item stands for a name that is unknown or withheld, and callers such as dialogLoad()
  // skip it.
  return id == kTDMFirstItem || (warn_ && id == kTDMRootItem) ? ITDMItem() : findItem_(id);
}

void CJSTDMCoreImpl::listenForClicks(ITDMItem item) {
  // One listener per id, so loading a picture twice or calling makeLink again does not make one
  // click run the callback twice.
  std::unique_ptr<Clickable>& clickable = clickables_[item.getId()];
  if (!clickable) clickable = std::make_unique<Clickable>(*this, item);
}

void CJSTDMCoreImpl::dialogLoad(QSValue values, QSValue) {
  if (QSHFT::valueType(values) != kQSObject) return;
  CAgg converted = wholeScriptValue(values);
  for (auto& [key, value] : converted.toMap()) {
    const std::string name = key.utf8();
    // Names without an element are skipped before their streams are read, so the scripts behind
    // those do not run here.
    if (!elementNamed(name)) continue;
    if (classify(elementNamed(name), true) == ElementKind::picture) {
      loadPicture(name, value, values);
      continue;
    }
    value.makeIndependent();  // reads the streams in it, whose scripts may turn the page
    if (const ITDMItem item = elementNamed(name)) values_.load(item, value);
  }
}

void CJSTDMCoreImpl::loadPicture(const std::string& name, CAgg& value, QSValue values) {
  if (!converter_.isImage(name)) return;
  CJSIconData data;
  HVIconBundle icon = nullptr;
  // A text names an icon of the viewer, and a stream holds pixels of its own. With anything else
  // icon stays null, and the picture is left as it was.
  if (value.getType() == CAgg::kEStr)
    icon = HavrViewUserInterface::iconNamed(value.toEStr().utf8().c_str());
  else if (value.getType() == CAgg::kHSStm && data.readPicture(values, name, value.toHSStm()))
    icon = data.icon();
  const CUITPictureStatic area(elementNamed(name));  // only now: the stream's script may have turned the page
  if (!icon || !area.picture()) return;
  UITPictureStaticSuite::setImage(area.picture(), 0, 0, icon);
  // A picture reacts to clicks only once an image has been set.
  listenForClicks(elementNamed(name));
}

void CJSTDMCoreImpl::dialogStore(QSValue, QSValue result) {
  CAgg out = CAgg::Map();
  // Goes through the items level by level, appending children while their parent is in front: a
  // root with A and B, where A holds C, gives A, B, C. Without a root the script gets an empty
  // object.
  std::deque<UITItem> parents{CUITItem(findItem_(kTDMRootItem)).item()};
  for (; !parents.empty() && parents.front(); parents.pop_front())
    for (int32_t index = 0; index < UITItemSuite::getChildCount(parents.front()); ++index) {
      const ITDMItem item =
          TDMUITConversionSuite::getDialogItem(parents.emplace_back(UITItemSuite::getChild(parents.front(), index)));
      // Items without a name are left out, but their children are still visited, as the item is
      // already in the queue.
      if (const std::string name = getElementName(item.getId()); !name.empty()) values_.store(item, out[name]);
    }
  CAggToQSVal(result, out);
}

void CJSTDMCoreImpl::dialogStoreOne(QSValue name, QSValue result) {
  CAgg out = CAgg::Map();
  const std::string key = nameIn(name);
  if (const ITDMItem item = elementNamed(key)) values_.store(item, out[key]);
  CAggToQSVal(result, out);
}

void CJSTDMCoreImpl::dialogEnd(QSValue name, QSValue) {
  // A page has no owner, so there the call does nothing.
  if (ownerDialog_) ownerDialog_->end(getElementID(nameIn(name)));
}

void CJSTDMCoreImpl::dialogEnable(QSValue states, QSValue) {
  CAgg converted = wholeScriptValue(states);
  for (auto& [key, state] : converted.toMap()) elementNamed(key.utf8()).enable(state.toHSBool());
}

void CJSTDMCoreImpl::dialogVisible(QSValue states, QSValue) {
  CAgg converted = wholeScriptValue(states);
  for (auto& [key, state] : converted.toMap()) elementNamed(key.utf8()).show(state.toHSBool());
}

void CJSTDMCoreImpl::dialogFocus(QSValue name, QSValue) {
  if (const ITDMItem item = elementNamed(nameIn(name))) UITItemSuite::setFocus(CUITItem(item).item());
}

void CJSTDMCoreImpl::dialogMakeDefault(QSValue name, QSValue) {
  if (ownerDialog_) TDMDialogSuite::setDefaultItem(*ownerDialog_, getElementID(nameIn(name)));
}

void CJSTDMCoreImpl::dialogMakeCancel(QSValue name, QSValue) {
  if (ownerDialog_) TDMDialogSuite::setCancelItem(*ownerDialog_, getElementID(nameIn(name)));
}

void CJSTDMCoreImpl::dialogMakeLink(QSValue name, QSValue) {
  const ITDMItem item = elementNamed(nameIn(name));
  if (!isStaticText(item)) return;
  listenForClicks(item);
  TDMItemSuite::setColor(item, kTDMLinkColor);
  // Adds the underline bit to the font that is there, so its other bits stay: 0x05 becomes 0x15.
  TDMItemSuite::setFont(item, TDMItemSuite::getFont(item) | kUnderlined);
  TDMItemSuite::setCursor(item, kTDMHandCursor);
}

void CJSTDMCoreImpl::dialogResize(QSValue name, QSValue) {
  // The text passed on is the one that the item already has, so the call serves to fit its size.
  if (const ITDMItem item = elementNamed(nameIn(name)); isStaticText(item))
    TDMUtils::SetTextAndResize(item, item.getText());
}
