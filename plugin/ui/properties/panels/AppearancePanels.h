// The tab "Appearance" in its forms for comments without an icon. `name` is that of the panel in its group.
#pragma once

#include "plugin/ui/properties/CTDMMarqelPropsPanel.h"

// Colour and opacity, for comments of different kinds and for tools that have no other.
class CTDMGenAppearancePropsPanel : public CTDMMarqelPropsPanel {
 public:
  explicit CTDMGenAppearancePropsPanel(HSAtom name);

 protected:
  using CTDMMarqelPropsPanel::CTDMMarqelPropsPanel;
  void init() override;
};

class CTDMStampPropsPanel : public CTDMGenAppearancePropsPanel {
 public:
  explicit CTDMStampPropsPanel(HSAtom name);
};

class CTDMInkPropsPanel : public CTDMGenAppearancePropsPanel {
 public:
  explicit CTDMInkPropsPanel(HSAtom name);

 private:
  void init() override;
};

// Highlights, cross-outs, carets and underlines; only the last have a style.
class CTDMMarkupPropsPanel : public CTDMGenAppearancePropsPanel {
 public:
  explicit CTDMMarkupPropsPanel(HSAtom name);

 private:
  void init() override;
  void refresh() override;
};

// Ovals, rectangles and polygons.
class CTDMRegionPropsPanel : public CTDMGenAppearancePropsPanel {
 public:
  explicit CTDMRegionPropsPanel(HSAtom name);

 private:
  void init() override;
};

// Lines and polygon lines. Under the name "PPanelAppearLineDimension" with the caption and the leaders, too.
class CTDMLinePropsPanel : public CTDMGenAppearancePropsPanel {
 public:
  explicit CTDMLinePropsPanel(HSAtom name);

 private:
  void init() override;
};

// Text boxes. Under the name "PPanelAppearFreeTextCallout" with the ending of the line, too.
class CTDMFreeTextPropsPanel : public CTDMMarqelPropsPanel {
 public:
  explicit CTDMFreeTextPropsPanel(HSAtom name);

 private:
  void init() override;
  void refresh() override;

  CTDMPropsEdit* borderColor_ = nullptr;
};
