#include "host/dialogs/preferences/IdentityPage.h"

#include "host/api/Core.h"
#include "host/core/Texts.h"
#include "host/widgets/layout/LayoutBuilder.h"

namespace viewer {
namespace {

constexpr const char* kLayout = R"(
dialog() {
  cluster(name: 'Your Identity') {
    grid() {
      static_text(name: 'Log-in name:');    static_text(item_id: 'UNam');
      static_text(name: '&Name:');          edit_text(item_id: 'Name', char_width: 32);
      static_text(name: '&Title:');         edit_text(item_id: 'TITL', char_width: 32);
      static_text(name: '&Organization:');  edit_text(item_id: 'Corp', char_width: 32);
      static_text(name: '&Department:');    edit_text(item_id: 'Dept', char_width: 32);
      static_text(name: '&Email address:'); edit_text(item_id: 'Mail', char_width: 32);
    }
    gap();
    static_text(dim: true, name: 'In shared reviews your comments bear this name. With another email address you take part in them as somebody else: you can answer what you have published under the former one, but no longer change it. Elsewhere new comments bear the name once "Always use Log-in Name for Author name" is turned off under Commenting. In reviews by mail they always bear the log-in name.');
  }
})";

constexpr std::pair<const char*, HVIdentityField> kFields[] = {{"UNam", kLoginName},  {"Name", kName},
                                                               {"TITL", kJobTitle},   {"Corp", kOrganisation},
                                                               {"Dept", kDepartment}, {"Mail", kEmail}};

WidgetPtr<> gContents;

std::string stored(HVIdentityField field) {
  HSTextRec text;
  HavrView::identityText(field, &text);
  return utf8Of(&text);
}

void load(UITItem parent, HVRect* bounds, void*) {
  gContents = &buildContents(parseLayout(kLayout), &widgetOf(parent));
  for (const auto& [id, field] : kFields) gContents->withId(uint32_t(itemId(id)))->setText(stored(field));
  *bounds = gContents->frame();
}

void save(void*) {
  for (const auto& [id, field] : kFields)
    if (const std::string text = gContents->withId(uint32_t(itemId(id)))->text(); text != stored(field))
      HavrView::setIdentityText(field, OwnedText(newText(text)).get());
}

}  // namespace

const HVPreferencePanel& identityPage() {
  static const HVPreferencePanel page{.atom = Core::atomFromText("Identity"),
                                      .getUIName = [](void*) { return "Identity"; },
                                      .load = &load,
                                      .saveData = &save};
  return page;
}

}  // namespace viewer
