#include "plugin/script/views/ViewState.h"

#include <algorithm>

#include "host/api/HavrViewUserInterface.h"
#include "plugin/core/HostExceptions.h"
#include "plugin/net/http/HTTPUtils.h"

// --- Trees -----------------------------------------------------------------------------------------------

TreeState::~TreeState() {
  guarded([this] {
    tree_.SetGetItemTextProc(nullptr);
    tree_.SetData(nullptr);
  });
}

void TreeState::Load(CAgg& items) {
  tree_.RemoveAllItems();
  entries_.clear();
  tree_.SetGetItemTextProc(&GetTreeViewItemText);
  tree_.SetData(this);
  InitTreeView(items, nullptr);
  tree_.ForceResize();
}

CAgg TreeState::Store() const {
  const auto chosen =
      std::ranges::find_if(entries_, [this](const auto& each) { return tree_.IsItemSelected(each.first); });
  if (chosen == entries_.end()) return {};
  CAgg::Vector texts;
  for (HVTreeNode node = chosen->first; node; node = entries_.at(node).parent)
    texts.insert(texts.begin(), CAgg(entries_.at(node).text));
  return CAgg(std::move(texts));
}

void TreeState::InitTreeView(CAgg& items, HVTreeNode parent) {
  for (auto& [text, value] : items.toMap()) {
    const HVTreeNode node = tree_.InsertCustomItem(kLastChild, parent, nullptr);
    entries_[node] = {text.utf8(), parent};
    if (value.getType() == CAgg::kMap || value.getType() == CAgg::kHSAtomMap)
      InitTreeView(value, node);
    else
      tree_.SetItemData(node, reinterpret_cast<void*>(std::abs(intptr_t(value.toHSInt32()))));
  }
}

const char* TreeState::GetTreeViewItemText(HVTreeNode node, void* state) {
  const auto& entries = static_cast<TreeState*>(state)->entries_;
  const auto found = entries.find(node);
  return found == entries.end() ? nullptr : found->second.text.c_str();
}

// --- Pictures --------------------------------------------------------------------------------------------

IconState::~IconState() {
  guarded([this] { view_.SetIcon(nullptr); });
}

void IconState::show(std::unique_ptr<CJSIconData> icon) {
  view_.SetIcon(icon->icon());
  icon_ = std::move(icon);
}

// --- HTML ------------------------------------------------------------------------------------------------

HTMLState::~HTMLState() {
  guarded([this] {
    HavrViewUserInterface::cancelDeferredCall(&HandleLinkDoIt, this);
    view_.SetHandleHTMLLink(nullptr, nullptr, true);
  });
}

void HTMLState::loadHTMLStm(CAgg& stream) {
  const CAgg before = std::exchange(content_, stream);
  isLoading_ = true;
  view_.SetHandleHTMLLink(&HandleLink, this, true);
  view_.GoToStream(stream.toHSStm());
}

// The first request is the load itself. The host makes the others only for a person's click.
bool HTMLState::HandleLink(const char* url, void* state) {
  auto& self = *static_cast<HTMLState*>(state);
  const std::string link = url ? url : "";
  if (std::exchange(self.isLoading_, false) || link.starts_with("mailto:")) return false;
  guarded([&] {
    if (!link.starts_with("havrela:internal?"))
      return self.follow_ ? LinkFollower(self.follow_)(link) : ExecuteURL(link);
    self.pendingLinks_.push_back(link);
    if (self.pendingLinks_.size() == 1) HavrViewUserInterface::callDeferred(&HandleLinkDoIt, state);
  });
  return true;
}

void HTMLState::HandleLinkDoIt(void* state) {
  auto& self = *static_cast<HTMLState*>(state);
  guarded([&] {
    CAgg link(self.pendingLinks_.front());
    self.pendingLinks_.pop_front();
    if (!self.pendingLinks_.empty()) HavrViewUserInterface::callDeferred(&HandleLinkDoIt, state);
    Callback(self.handleLink_)(std::move(link));
  });
}
