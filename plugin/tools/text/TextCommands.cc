#include "plugin/tools/text/TextCommands.h"

#include <algorithm>
#include <string>

#include "host/api/Core.h"
#include "plugin/core/CLazyAtom.h"
#include "plugin/core/PluginIdentity.h"
#include "plugin/tools/text/EditingMarks.h"
#include "plugin/ui/comments/CommentSelection.h"
#include "plugin/ui/comments/DynamicDocAnnot.h"
#include "plugin/viewer/IconBundles.h"

HVDoc GetDocumentToCommentOn() {
  if (DynamicDocAnnot()) return {};
  const HVDoc document = GetAliveDoc({});
  return document && HavrViewUserInterface::permitsAsking(document, kPermAnnotations, kPermCreate) ? document : HVDoc();
}

HVMenu GetTextEditsMenu() {
  static const HVMenu menu = HavrView::newMenu("TextEditsMenu", "Marqel:TextEditsMenu", gExtensionID);
  return menu;
}

CHVTextEditsMenuItem::CHVTextEditsMenuItem(const Command& command, int32_t index) {
  const HVMenu menu = GetTextEditsMenu();
  const std::string name = std::string("Marqel:TextEditMenu:") + command.type;
  HFHVMenuAddMenuItemEx(menu, index < 0 ? GetMenuItemIndexSafe(menu, "Marqel:Separator") : index,
                        {.name = name.c_str(),
                         .title = command.label,
                         .execute = command.execute,
                         .enabled = command.enabled,
                         .data = command.data,
                         .icon = command.iconName ? miGetIconBundle6FromName(command.iconName) : nullptr});
  item_ = HavrViewUserInterface::menuItemNamed(menu, name.c_str());
}

CHVTextEditsMenuItem::~CHVTextEditsMenuItem() {
  HavrView::removeMenuItem(item_);
  HavrView::releaseMenuItem(item_);
}

void AddToSelectMenu(HVMenu menu, const HFHVMenuItemParts& item) {
  if (!GetTextSelection(HavrView::activeDocument())) return;
  constexpr std::string_view kOrder[] = {"endSelectGroup",    kReplaceContextItem,   kHighlightContextItem,
                                         kAddNoteContextItem, kUnderlineContextItem, kStrikeoutContextItem};
  int32_t index = HavrView::kMenuEnd;
  for (const std::string_view before : kOrder) {
    if (before == item.name) break;
    if (const int32_t found = GetMenuItemIndexSafe(menu, before.data()); found != HavrView::kMenuEnd) index = found + 1;
  }
  if (item.name == kOrder[std::size(kOrder) - 1]) HFHVMenuAddSeparator(menu, index);
  HFHVMenuAddMenuItemEx(menu, index, item);
}

void RegisterTextOperation(const TextOperation& operation, HavrView::ExecuteProcedure* execute,
                           HavrView::ConditionProcedure* enabled, void* data) {
  CHSText title;
  title.set(operation.title);
  HVTextOpRec record{.selectionType = operation.isForCursor ? kNoAtom : HSAtom(Text_K),
                     .icon = miGetIconBundle6FromName(operation.iconName),
                     .title = title.get(),
                     .name = Core::atomFromText(operation.name),
                     .kind = Markup_K,
                     .executeData = data,
                     .execute = execute,
                     .enabledData = data,
                     .enabled = enabled,
                     .order = operation.order};
  for (const auto& [group, tool] :
       {std::pair{TextOperation::kSelect, &Select_K}, {TextOperation::kTextEdits, &TextEdits_K}}) {
    record.group = *tool;
    if (operation.groups & group && HavrView::toolOfType(*tool)) HavrViewUserInterface::registerTextOperation(&record);
  }
}
