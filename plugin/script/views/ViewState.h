// What the core keeps for a view that asks for its contents, or holds on to them. The view may die before its state, or
// live on after it: then without its procedures.
#pragma once

#include <deque>
#include <functional>
#include <map>

#include "plugin/core/values/CAgg.h"
#include "plugin/script/CJSIconData.h"
#include "plugin/ui/framework/views/CHVTreeViewClass.h"
#include "plugin/ui/framework/views/StaticViews.h"

class ViewState {
 public:
  // Runs a callback of the script with that argument. The state may be gone afterwards.
  using Callback = std::function<void(CAgg argument)>;
  virtual ~ViewState() = default;
};

class TreeState : public ViewState {
 public:
  explicit TreeState(HVView view) : tree_(view) {}
  ~TreeState() override;
  void Load(CAgg& items);
  CAgg Store() const;  // the texts from the top down to the chosen entry; void without one

 private:
  struct Entry {
    std::string text;
    HVTreeNode parent;
  };

  void InitTreeView(CAgg& items, HVTreeNode parent);
  static const char* GetTreeViewItemText(HVTreeNode node, void* state);

  CHVTreeViewClass tree_;
  std::map<HVTreeNode, Entry> entries_;
};

class IconState : public ViewState {
 public:
  explicit IconState(HVView view) : view_(view) {}
  ~IconState() override;
  void show(std::unique_ptr<CJSIconData> icon);

 private:
  CHVStaticIconView view_;
  std::unique_ptr<CJSIconData> icon_;
};

class HTMLState : public ViewState {
 public:
  using LinkFollower = std::function<void(const std::string& link)>;  // may be empty
  HTMLState(HVView view, Callback handleLink, LinkFollower follow)
      : view_(view), handleLink_(std::move(handleLink)), follow_(std::move(follow)) {}
  ~HTMLState() override;
  void loadHTMLStm(CAgg& stream);

 private:
  static bool HandleLink(const char* url, void* state);
  static void HandleLinkDoIt(void* state);

  CHVHTMLView view_;
  const Callback handleLink_;
  const LinkFollower follow_;
  CAgg content_;  // open for as long as the view shows it
  bool isLoading_ = false;
  std::deque<std::string> pendingLinks_;
};
