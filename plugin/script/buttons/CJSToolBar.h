// One of the two toolbars for the buttons of scripts: that of the person's own, or that of documents with its warning.
#pragma once

#include <list>
#include <map>

#include "plugin/script/buttons/CJSToolButton.h"

class CJSToolBar {
 public:
  explicit CJSToolBar(bool documentToolbar);
  ~CJSToolBar();
  CJSToolBar(const CJSToolBar&) = delete;
  CJSToolBar& operator=(const CJSToolBar&) = delete;

  // A name is unique among the buttons of one document, and among those of none.
  bool has(const std::string& name, HVDoc document) const;
  std::size_t countOf(HVDoc document) const;
  void add(CJSToolButton::Parts parts, double position);  // outside of the buttons: at the end
  bool removeToolButton(const std::string& name, HVDoc document);

 private:
  std::shared_ptr<CallBackAllowance> allowanceFor(HVDoc document);
  static void DocWillClose(HVDoc document, void* toolbar);

  std::list<CJSToolButton> buttons_;
  std::map<HVDoc, std::shared_ptr<CallBackAllowance>> allowances_;
  HVToolbar toolbar_;
  const bool isOfDocuments_;
};
