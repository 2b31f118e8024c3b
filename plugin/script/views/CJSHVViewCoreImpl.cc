/*
 * Builds views from a script's description and gives the script an object to load, store, enable
 * and end them. CreateViewHierarchy() has to succeed first, since it sets the root_ under which
 * views are found. The four bytes of a view's id serve as its name in the script's values and as
 * the name of its callback. Values go in by the type of the view; trees, lists, pages and icons
 * keep a state in states_ between calls. Script code may run on the way and end this core, so
 * methods take lifetime() first and test it before they touch members again.
 */
#include "plugin/script/views/CJSHVViewCoreImpl.h"

#include "host/api/HavrViewMallowin.h"
#include "host/api/dialogs/ResourceSuites.h"
#include "host/api/views/HVTextEditView.h"
#include "plugin/core/HostStream.h"
#include "plugin/script/CAggToQSVal.h"
#include "plugin/script/views/ListState.h"

namespace {

HFT GetHVPlytSuite() {
  // Fetched at the first need and kept. As long as the pointer is null, each call tries again.
  if (!sHVPlYt && (sMLBasic = HavrViewMallowin::getBasicSuite()))
    MLBasicSuite::acquireSuite("HV-PlYt Suite", 1, &sHVPlYt);
  return sHVPlYt;
}

std::string_view typeOf(HVView view) { return Core::atomText(HVBaseView::getViewType(view)); }
CHSText hostText(const CAgg& value) { return std::u16string_view(shownText(value).utf16()); }
HVCheckBoxState stateFor(CAgg& value) { return value.toHSBool() ? kChecked : kUnchecked; }

// The last entry with a positive number is chosen.
template <class Choices>
void loadChoices(const Choices& choices, CAgg& value) {
  choices.ClearList();
  for (auto& [text, number] : value.toMap()) {
    choices.Append(hostText(text).get());
    // Each positive number moves the selection to the entry just added: {"a": 1, "b": -2, "c": 3}
    // selects index 0 and then index 2. The cast goes to the count type of the class at hand, as
    // this serves two of them.
    if (number.toHSInt32() > 0) choices.SetSelection(decltype(choices.GetNumItems())(choices.GetNumItems() - 1));
  }
}

template <class Operation>
CAgg textBy(const Operation& getText, HVView view) {
  const CHSText text;
  getText(view, text.get());
  return CEStr(text.get());
}

}  // namespace

CJSHVViewCoreImpl::CJSHVViewCoreImpl(QSObject definition, HVView parent)
    : definition_(ScriptObject::hold(definition)),
      parent_(parent),
      face_(this, QSHFT::contextOfObject(definition), "CreatedHVView") {
  using members::Access;
  static constexpr Face::Member kMembers[] = {
      Face::method<&CJSHVViewCoreImpl::JSLoadCall, Access::anybody>("load"),
      Face::method<&CJSHVViewCoreImpl::JSStoreCall, Access::anybody>("store"),
      Face::method<&CJSHVViewCoreImpl::JSEndCall, Access::anybody>("end"),
      Face::method<&CJSHVViewCoreImpl::JSEnableCall, Access::anybody>("enable"),
  };
  members::addMembers(face_.object(), kMembers);
}

bool CJSHVViewCoreImpl::CreateViewHierarchy() {
  std::string layout;
  // Nothing is built when the description cannot be read or converted. The error is printed, root_
  // stays unset, and later lookups find no view.
  if (!guarded([&] {
        const ScriptBracket bracket(QSHFT::contextOfObject(definition_));
        layout = converter_.convert(wholeScriptValue(scriptProperty(definition_, "description")), false);
      })) {
    printLastHostError();
    return false;
  }
  HVPlYtMessage message{.layout = layout.c_str(), .parent = parent_};
  if (!GetHVPlytSuite() || HVPlYtSuite::build(&message) != 0) return false;
  // When the build made a window, the search for views starts at its main view, otherwise at the
  // view it answered.
  root_ = message.window ? HavrView::windowMainView(message.window) : message.view;
  return true;
}

// Answers null also when the views have died.
HVView CJSHVViewCoreImpl::GetViewByID(const char* text) const {
  HVView found = {};
  if (root_) guarded([&] { found = HVBaseView::findViewById(root_, uint32_t(itemId(text))); });
  return found;
}

void CJSHVViewCoreImpl::GetViewIDAsCharString(uint32_t id, char* buffer, std::size_t size) {
  const char bytes[] = {char(id >> 24), char(id >> 16), char(id >> 8), char(id)};
  // The highest byte comes first: 0x6F6B6179 gives "okay" in a buffer of 5, and "ok" in one of 3.
  // The test for 0 keeps size - 1 from wrapping. An id that starts with a zero byte reads as an
  // empty name, which callers test for.
  if (size > 0) buffer[std::string_view(bytes, sizeof bytes).copy(buffer, size - 1)] = '\0';
}

// --- Callbacks ------------------------------------------------------------------------------------------

bool CJSHVViewCoreImpl::DoJSCallback(const char* name, CAgg* argument) {
  bool answer = false;
  if (!guarded([&] {
        // A definition marked "Dead" answers true and runs nothing. A callback that raises leaves
        // the answer false.
        answer = QSHFT::getPrivateData(definition_, "Dead") ||
                 runScriptCallback(definition_, name, face_.object(), argument);
      }))
    printLastHostError();
  return answer;
}

bool CJSHVViewCoreImpl::DoJSCallback(uint32_t id, CAgg* argument) {
  char name[5];
  GetViewIDAsCharString(id, name, sizeof name);
  // A view without a name has no callback, and that counts as a true answer.
  return !*name || DoJSCallback(name, argument);
}

// Tells the script that a view was clicked. A rich list does so itself, since it also tells the row.
void CJSHVViewCoreImpl::viewWasActivated(HVView view) {
  if (const ListState* list = knownState<ListState>(view); !list || !list->isRich())
    DoJSCallback(HavrViewUserInterface::idOfView(view));
}

// --- Methods of the created object -------------------------------------------------------------------------
// Reading what a script hands over runs code of that script, after which the core may be gone.

template <class State>
State* CJSHVViewCoreImpl::knownState(HVView view) const {
  const auto found = states_.find(view);
  // Null also when the view has a state of another type, which stateOf() then replaces.
  return found == states_.end() ? nullptr : dynamic_cast<State*>(found->second.get());
}

template <class State, class... Arguments>
State& CJSHVViewCoreImpl::stateOf(HVView view, Arguments&&... arguments) {
  // The arguments serve only to make a state. On a later load of the same view the existing one is
  // used again, with the handlers it got the first time.
  if (!knownState<State>(view)) states_[view] = std::make_unique<State>(view, std::forward<Arguments>(arguments)...);
  return *knownState<State>(view);
}

void CJSHVViewCoreImpl::JSLoadCall(QSValue values, QSValue) {
  if (QSHFT::valueType(values) != kQSObject) return;
  const auto core = lifetime();
  CAgg converted = wholeScriptValue(values);
  for (auto& [key, value] : converted.toMap()) {
    // Asked before each view, since the conversion above or the load() of the view before may have
    // run script that ended the core. The loop itself walks a local copy, which outlives the core.
    if (core.expired()) return;
    if (const HVView view = GetViewByID(key.utf8().c_str())) load(view, key.utf8(), value, values);
  }
}

void CJSHVViewCoreImpl::load(HVView view, const std::string& name, CAgg& value, QSValue values) {
  const std::string_view type = typeOf(view);
  const uint32_t id = HavrViewUserInterface::idOfView(view);
  const auto core = lifetime();
  // Pages and icons are left out because loadPage() and loadIcon() work on the stream itself. For
  // the others the streams are read now, which may run script, hence the test that follows.
  if (type != "HVHTMLView" && type != "HVStaticIcon") value.makeIndependent();  // reads the streams in it
  if (core.expired()) return;
  if (type == "HVTreeViewClass")
    stateOf<TreeState>(view).Load(value);
  else if (type == "HVListView")
    stateOf<ListState>(view, [this, id](CAgg click) { DoJSCallback(id, &click); }).Load(value);
  else if (type == "HVHTMLView")
    loadPage(view, value);
  else if (type == "HVStaticIcon")
    loadIcon(view, name, value, values);
  else if (type == "HVPopupButton")
    loadChoices(CHVPopupButtonView(view), value);
  else if (type == "HVComboBox")
    loadChoices(CHVComboBoxView(view), value);
  else if (type == "HVSlider")
    HVSliderView::setProperties(view, 0, 100, int16_t(value.toHSInt32()));
  else if (type == "HVProgressBar")
    HVProgressBarView::setProperties(view, 0, 100, int16_t(value.toHSInt32()));
  else if (type == "HVCheckBox")
    HVCheckBoxView::setState(view, stateFor(value));
  else if (type == "HVRadioButton")
    HVRadioButtonView::setState(view, stateFor(value));
  else if (type == "HVTextEdit" || type == "HVStaticText" || type == "HVPlatformPushButton")
    HVBaseView::setText(view, hostText(value).get());
}

// A text serves as well as a stream, which a script in a sandbox cannot make.
void CJSHVViewCoreImpl::loadPage(HVView view, CAgg& value) {
  // The stream is made from the text before the assignment replaces the value that holds this
  // text.
  if (const CEStr* text = value.getIf<CAgg::kEStr>()) value = CAgg(StreamFromString(*text), true);
  if (!value.toHSStm()) return;
  // The handler may hold this, because the state that gets it is owned by states_ and goes with
  // the core.
  const auto handleLink = [this](CAgg link) { DoJSCallback("handleLink", &link); };
  stateOf<HTMLState>(view, handleLink, followLink_).loadHTMLStm(value);
}

void CJSHVViewCoreImpl::loadIcon(HVView view, const std::string& name, CAgg& value, QSValue values) {
  if (!converter_.isImage(name) || value.getType() != CAgg::kHSStm) return;
  const auto core = lifetime();
  auto icon = std::make_unique<CJSIconData>();
  // The order of the test matters: reading the picture may run script, so the core is asked about
  // only afterwards. Until then the icon belongs to this call alone, and is dropped if the core
  // has gone.
  if (icon->readPicture(values, name, value.toHSStm()) && !core.expired())
    stateOf<IconState>(view).show(std::move(icon));
}

CAgg CJSHVViewCoreImpl::StoreFromHVView(HVView view) {
  const std::string_view type = typeOf(view);
  if (type == "HVCheckBox") return HVCheckBoxView::getState(view) == kChecked;
  if (type == "HVRadioButton") return HVRadioButtonView::getState(view) == kChecked;
  if (type == "HVTextEdit") return textBy(HVTextEditView::getText, view);
  if (type == "HVComboBox") return textBy(HVComboBoxView::getText, view);
  if (type == "HVPopupButton") return textBy(HVPopupButtonView::getTextOfSelection, view);
  if (type == "HVSlider") {
    int16_t position = 0;
    HVSliderView::getProperties(view, nullptr, nullptr, &position);
    return int32_t(position);
  }
  // Trees and lists have a value only once they were loaded, since their state is made then. All
  // that is left gives a void value, which JSStoreCall() omits.
  if (const TreeState* tree = knownState<TreeState>(view)) return tree->Store();
  ListState* list = knownState<ListState>(view);
  return list ? list->Store() : CAgg();
}

void CJSHVViewCoreImpl::JSStoreCall(QSValue, QSValue result) {
  std::vector<HVView> views;
  const auto collect = [](HVView, HVView view, void* views) {
    static_cast<std::vector<HVView>*>(views)->push_back(view);
    return true;
  };
  // The views are gathered first and read afterwards. Without a root none is found, and the script
  // gets an empty object.
  if (root_) guarded([&] { HVBaseView::enumerateViews(root_, collect, &views); });
  CAgg stored = CAgg::Map();
  for (const HVView view : views) {
    char name[5];
    GetViewIDAsCharString(HavrViewUserInterface::idOfView(view), name, sizeof name);
    // When two views share an id, the later one's value replaces the earlier.
    if (CAgg value = *name ? StoreFromHVView(view) : CAgg(); value.getType() != CAgg::kVoid)
      stored[CEStr(name)] = std::move(value);
  }
  CAggToQSVal(result, stored);
}

void CJSHVViewCoreImpl::JSEnableCall(QSValue states, QSValue) {
  const auto core = lifetime();
  CAgg converted = wholeScriptValue(states);
  // One test is enough here, as the loop works on the converted copy; JSLoadCall() repeats its
  // test because load() may read streams of the script.
  if (core.expired()) return;
  for (auto& [key, state] : converted.toMap())
    if (const HVView view = GetViewByID(key.utf8().c_str())) HVBaseView::enableView(view, state.toHSBool());
}

void CJSHVViewCoreImpl::JSEndCall(QSValue code, QSValue) {
  const auto core = lifetime();
  // Turning the code into a number may run script, so lifetime() is taken before and tested before
  // endProcedure_ is read. Without a procedure the call does nothing.
  const int32_t number = QSHFT::valueToInteger(code);
  if (!core.expired() && endProcedure_) endProcedure_(number, endData_);
}
