// Handles of the dialog manager with their operations as methods. They are passed by value and own nothing.
//
// On a null handle, and once the suites are released, a method does nothing and answers false, 0 or null. What has no
// method here is called through its suite, which takes these objects as they are: TDMItemSuite::setStep(item, 1).
#pragma once

#include <string>

#include "plugin/core/text/CHSText.h"
#include "plugin/ui/framework/dialogs/TDMSuites.h"

// Suite is the address of the suite's variable, not its value. It is read anew at each call, so
// handles made before the suites were acquired or released follow the change.
template <class Handle, HFT* Suite>
class ITDMHandle {
 public:
  // Conversion is implicit both ways: what a suite answers becomes an object, and an object can be
  // passed where a suite wants the bare handle.
  ITDMHandle(Handle handle = {}) : handle_(handle) {}
  operator Handle() const { return handle_; }
  Handle get() const { return handle_; }
  explicit operator bool() const { return bool(handle_); }
  // Compares the handles, so two objects made from the same handle are equal.
  bool operator==(const ITDMHandle&) const = default;

 protected:
  // All methods that reach a suite go through here. The handle is put before the arguments, and
  // the operation runs only if the handle is set and the suite is there; the first such call
  // acquires the suites. Otherwise Result() gives false, 0 or null, and is also valid where the
  // operation answers nothing. Arguments are copied, so a result that the suite writes must be
  // passed by address.
  template <class Operation, class... Arguments>
  auto call(const Operation& operation, Arguments... arguments) const {
    using Result = decltype(operation(handle_, arguments...));
    return handle_ && acquired(*Suite) ? operation(handle_, arguments...) : Result();
  }

  // Every kind of line end becomes a line feed.
  template <class Setter>
  void writeText(const Setter& set, CHSText text) const {
    // The text is taken by value because these two steps change it.
    text.ensure();
    text.normalizeEndOfLineFast();
    // The copy gives the setter text that ends in a zero. It lives until this statement ends, so
    // the pointer is good for this one call only.
    call(set, std::u16string(text.units()).c_str());
  }

  // Asks for the length first and then has the suite write straight into the string. A null handle
  // gives length 0, the second call does nothing, and the text is empty.
  template <class Counter, class Getter>
  CHSText readText(const Counter& count, const Getter& get) const {
    std::u16string units(std::size_t(call(count)), u'\0');
    // The size passed includes the closing zero, for which a string has room after its last unit:
    // for a length of 5 the string holds 5 units and the getter is told 6.
    call(get, units.data(), int32_t(units.size()) + 1);
    return CHSText(std::u16string_view(units));
  }

  Handle handle_;
};

class ITDMEntry : public ITDMHandle<TDMEntry, &sTDMEntry> {
 public:
  using ITDMHandle::ITDMHandle;
  void setText(const CHSText& text) const { writeText(TDMEntrySuite::setText, text); }
  CHSText getText() const { return readText(TDMEntrySuite::getTextLength, TDMEntrySuite::getText); }
  // 0 is the first entry, so a null handle answers -1 instead, as the result of a search that
  // found nothing can.
  int32_t getIndex() const { return handle_ ? call(TDMEntrySuite::getIndex) : -1; }
  void select(bool on) const { call(TDMEntrySuite::selectEntry, on); }
  bool isSelected() const { return call(TDMEntrySuite::isSelected); }
  void setId(int32_t id) const { call(TDMEntrySuite::setId, id); }
  int32_t getId() const { return call(TDMEntrySuite::getId); }
  // A bare pointer: the caller keeps its target alive for as long as it may be read back.
  void setUserData(void* data) const { call(TDMEntrySuite::setUserData, data); }
  void* getUserData() const { return call(TDMEntrySuite::getUserData); }
};

// Each step answers a handle object, so calls can be chained without checks: if getEntry gives
// null, getUserData on it gives null too.
class ITDMList : public ITDMHandle<TDMList, &sTDMList> {
 public:
  using ITDMHandle::ITDMHandle;
  int32_t getCount() const { return call(TDMListSuite::getCount); }
  ITDMEntry getEntry(int32_t index) const { return call(TDMListSuite::getEntry, index); }
  ITDMEntry appendEntry() const { return call(TDMListSuite::appendEntry); }
  ITDMEntry appendSeparator() const { return call(TDMListSuite::appendSeparator); }
  ITDMEntry insertEntry(int32_t index) const { return call(TDMListSuite::insertEntry, index); }
  void removeEntry(int32_t index) const { call(TDMListSuite::removeEntry, index); }
  void removeAll() const { call(TDMListSuite::removeAll); }
  ITDMEntry getActiveEntry() const { return call(TDMListSuite::getActiveEntry); }
  // call deduces the types of its arguments, so get() passes the bare handle and not the object
  // around it.
  void setActiveEntry(ITDMEntry entry) const { call(TDMListSuite::setActiveEntry, entry.get()); }
};

class ITDMListEntry : public ITDMHandle<TDMListEntry, &sTDMListEntry> {
 public:
  using ITDMHandle::ITDMHandle;
  void setText(const CHSText& text) const { writeText(TDMListEntrySuite::setText, text); }
  CHSText getText() const { return readText(TDMListEntrySuite::getTextLength, TDMListEntrySuite::getText); }
  void select(bool on) const { call(TDMListEntrySuite::selectEntry, on); }
  bool isSelected() const { return call(TDMListEntrySuite::isSelected); }
  void setId(int32_t id) const { call(TDMListEntrySuite::setId, id); }
  void expand(bool on) const { call(TDMListEntrySuite::expandEntry, on); }
  // The bare handle is answered because ITDMHierarchyList is declared only below; it converts to
  // that class by itself.
  TDMHierarchyList createChildList() const { return call(TDMListEntrySuite::createChildList); }
  TDMHierarchyList getChildList() const { return call(TDMListEntrySuite::getChildList); }
};

// A list holds entries and an entry may hold a child list, so a tree is walked by going back and
// forth between this class and ITDMListEntry.
class ITDMHierarchyList : public ITDMHandle<TDMHierarchyList, &sTDMHierarchyList> {
 public:
  using ITDMHandle::ITDMHandle;
  int32_t getCount() const { return call(TDMHierarchyListSuite::getCount); }
  ITDMListEntry getEntry(int32_t index) const { return call(TDMHierarchyListSuite::getEntry, index); }
  ITDMListEntry appendEntry() const { return call(TDMHierarchyListSuite::appendEntry); }
  void removeAll() const { call(TDMHierarchyListSuite::removeAll); }
  ITDMListEntry getFirstSelectedInTree() const { return call(TDMHierarchyListSuite::getFirstSelectedInTree); }
};

class ITDMItem : public ITDMHandle<TDMItem, &sTDMItem> {
 public:
  using ITDMHandle::ITDMHandle;
  int32_t getId() const { return call(TDMItemSuite::getId); }
  ITDMList getList() const { return call(TDMItemSuite::getList); }
  ITDMHierarchyList getHierarchyList() const { return call(TDMItemSuite::getHierarchyList); }
  void enable(bool on) const { call(TDMItemSuite::enableItem, on); }
  void show(bool on) const { call(TDMItemSuite::showItem, on); }
  HVRect getBounds() const {
    HVRect bounds;
    // The suite fills the rectangle through the pointer. On a null handle nothing writes to it,
    // and the caller gets what a new HVRect holds.
    call(TDMItemSuite::getBounds, &bounds);
    return bounds;
  }
  void setBounds(const HVRect& bounds) const { call(TDMItemSuite::setBounds, &bounds); }

  void setText(const CHSText& text) const { writeText(TDMItemSuite::setText, text); }
  CHSText getText() const { return readText(TDMItemSuite::getTextLength, TDMItemSuite::getText); }
  void setBoolean(bool on) const { call(TDMItemSuite::setBoolean, on); }
  bool getBoolean() const { return call(TDMItemSuite::getBoolean); }
  void setInteger(int32_t value) const { call(TDMItemSuite::setInteger, value); }
  int32_t getInteger() const { return call(TDMItemSuite::getInteger); }
  void setFloat(float value) const { call(TDMItemSuite::setFloat, value); }
  float getFloat() const { return call(TDMItemSuite::getFloat); }
  void setUnits(TDMUnits units) const { call(TDMItemSuite::setUnits, units); }
  // Two separate calls, the minimum first. The limits are passed on as they are, without a check
  // of their order.
  void setRange(int32_t minimum, int32_t maximum) const {
    call(TDMItemSuite::setMinimum, minimum);
    call(TDMItemSuite::setMaximum, maximum);
  }
};

class ITDMDialog : public ITDMHandle<TDMDialog, &sTDMDialog> {
 public:
  using ITDMHandle::ITDMHandle;
  ITDMItem getItem(int32_t id) const { return call(TDMDialogSuite::getItem, id); }
  // The name is turned into a number first, so both forms find an item in the same way.
  ITDMItem getItem(const char* name) const { return getItem(itemId(name)); }
  void setText(const CHSText& title) const { writeText(TDMDialogSuite::setTitle, title); }
  CHSText getText() const { return readText(TDMDialogSuite::getTitleLength, TDMDialogSuite::getTitle); }
  HVRect getBounds() const {
    HVRect bounds;
    call(TDMDialogSuite::getBounds, &bounds);
    return bounds;
  }
};

class ITDMNotifier : public ITDMHandle<TDMNotifier, &sTDMNotifier> {
 public:
  using ITDMHandle::ITDMHandle;
  // False for a null notifier, so a Notify method can test the type without checking the handle
  // first.
  bool isType(const char* type) const { return call(TDMNotifierSuite::isType, type); }
  bool isUserChange() const { return isType(kTDMUserChangedNotifier); }
  ITDMItem getItem() const { return call(TDMNotifierSuite::getItem); }
};

class ITDMTracker : public ITDMHandle<TDMTracker, &sTDMTracker> {
 public:
  using ITDMHandle::ITDMHandle;
  int32_t getAction() const { return call(TDMTrackerSuite::getAction); }
  int32_t getVirtualKey() const { return call(TDMTrackerSuite::getVirtualKey); }
  int32_t getKeyCode() const { return call(TDMTrackerSuite::getKeyCode); }
};

class ITDMDrawer : public ITDMHandle<TDMDrawer, &sTDMDrawer> {
 public:
  using ITDMHandle::ITDMHandle;
  HVRect getBounds() const {
    HVRect bounds;
    call(TDMDrawerSuite::getBounds, &bounds);
    return bounds;
  }
};
