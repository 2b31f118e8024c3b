// The entries of a pop-up list, combo box or list box. They are plain records, which the control shows when it gets to
// it: filling a list takes time in proportion to its length, also while it is on the screen.
#pragma once

#include <gtk/gtk.h>

#include <functional>
#include <memory>
#include <string>
#include <unordered_set>
#include <vector>

#include "host/api/HostTypes.h"

namespace viewer {

class EntryList;
class Widget;

class Entry {
 public:
  using Handle = HostHandle<Entry>;
  explicit Entry(EntryList& list);
  ~Entry();
  Entry(const Entry&) = delete;
  Entry& operator=(const Entry&) = delete;

  Handle handle() const { return handle_; }
  static Entry* find(Handle handle);  // null when stale
  EntryList& list() const { return list_; }
  int index() const;

  const std::string& text(size_t column = 0) const;
  void setText(std::string text, size_t column = 0);
  GdkPixbuf* picture() const { return picture_; }
  void setPicture(GdkPixbuf* picture);  // takes a reference of its own
  bool isSeparator() const { return isSeparator_; }
  void setSeparator(bool on);
  bool isMarked() const { return isMarked_; }  // with a check mark
  void mark(bool on);
  bool isSelected() const { return isSelected_; }
  // Selects the entry, or ends that. In a list with one selected entry at most, the former one is not selected any
  // more.
  void select(bool on);
  bool isExpanded() const { return isExpanded_; }
  void expand(bool on);
  EntryList* children() const { return children_.get(); }  // null for a leaf
  EntryList& makeChildren();

  int32_t id = 0;
  void* data = nullptr;

 private:
  friend class EntryList;

  EntryList& list_;
  Handle handle_;
  std::vector<std::string> texts_;
  GdkPixbuf* picture_ = nullptr;
  std::unique_ptr<EntryList> children_;
  bool isSeparator_ = false, isMarked_ = false, isSelected_ = false, isExpanded_ = false;
};

// One level of entries.
class EntryList {
 public:
  using Handle = HostHandle<EntryList>;
  enum class Change { Contents, Selection };
  // Draws an entry in place of its picture, into the rectangle.
  using Painter = std::function<void(Entry& entry, cairo_t* cairo, const HVRect& rectangle)>;

  EntryList(Widget& owner, std::function<void(Change)> changed);
  explicit EntryList(Entry& parent);
  ~EntryList();
  EntryList(const EntryList&) = delete;
  EntryList& operator=(const EntryList&) = delete;

  Handle handle() const { return handle_; }
  static EntryList* find(Handle handle);
  Widget& owner() const { return owner_; }
  Entry* parent() const { return parent_; }
  EntryList& top() const { return top_; }

  int count() const { return int(entries_.size()); }
  Entry* at(int index) const;                       // null outside
  Entry& insert(std::string text, int index = -1);  // outside: at the end
  void remove(int index);
  void clear();
  // Visits the entries with all levels below, parents first.
  void forEach(const std::function<void(Entry&)>& visit) const;

  // These are about the whole tree.
  Entry* firstSelected() const;
  int selectedCount() const { return int(top_.selected_.size()); }
  void selectOnly(Entry* entry);  // null: none
  bool allowsMany() const { return top_.allowsMany_; }
  void allowMany(bool on);
  void drawEntries(int width, int height, Painter painter);

  struct Drawing {
    int width = 0, height = 0;
    Painter painter;
  };
  const Drawing& drawing() const { return top_.drawing_; }

 private:
  friend class Entry;
  void changed(Change change) const { top_.changed_(change); }

  Widget& owner_;
  Entry* parent_ = nullptr;
  EntryList& top_;
  Handle handle_;
  std::function<void(Change)> changed_;
  std::unordered_set<Entry*> selected_;
  std::vector<std::unique_ptr<Entry>> entries_;
  Drawing drawing_;
  bool allowsMany_ = false;
};

}  // namespace viewer
