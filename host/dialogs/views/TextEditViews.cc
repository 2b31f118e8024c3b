// The table of the text edit view. Rich text is a TextEditor. A field of one line is the TextField of dialogs, which
// has only what makes sense for plain text: the other operations raise for it.
#include <algorithm>

#include "host/api/HavrTextServices.h"
#include "host/core/Encodings.h"
#include "host/dialogs/views/ViewsStart.h"
#include "host/widgets/Colors.h"
#include "host/widgets/controls/TextField.h"
#include "host/widgets/editor/TextEditor.h"

namespace viewer {
namespace {

using Options = TextEditor::Options;

// Attached to the widget and not kept in the editor, so that a TextField can have a commit
// procedure too.
struct Procedures {
  Callback<HVTextEditView::CommitProcedure> commit;
  Callback<HVTextEditView::CancelProcedure> cancel;
  Callback<HVTextEditView::ContextMenuProcedure> menu;
};

TextEditor& editorOf(HVView view) { return widgetOf<TextEditor>(view); }
Procedures& proceduresOf(HVView view) { return widgetOf(view).attached<Procedures>(); }

// findWidget gives null for a view of another class, which is how the two kinds are told apart in
// this table. The text of a field becomes a single run with an empty style.
RichText runsOfView(HVView view) {
  TextEditor* const editor = findWidget<TextEditor>(view);
  return editor ? editor->buffer().runs() : RichText{{fromUTF8(widgetOf<TextField>(view).text()), {}}};
}

// Serves both getRichText and commit, so a commit procedure sees the same form of the text as a
// caller who asks for it.
void fillRuns(HVView view, HSCabinet runs) {
  replaceRuns(runs, runsOfView(view));
  HavrTextServices::richTextToDisplayForm(runs);
}

// Answers true when nobody is there to object, otherwise what the procedure answers. The runs
// belong to this function and are given up on return, so the procedure may use them only during
// the call. The callback is copied first, so a procedure that sets another one does not disturb
// the call.
bool commit(HVView view) {
  const auto procedure = proceduresOf(view).commit;
  if (!procedure) return true;
  const OwnedCabinet runs = newCabinet();
  fillRuns(view, runs.get());
  return procedure.procedure(view, runs.get(), procedure.clientData);
}

HVView create(HVView parent, HVTextEditOptions options) {
  // A field gets no handlers here; setCommitsOn adds its listeners when they are asked for.
  if (options.oneLine) return newView<TextField>(parent, 0);
  TextEditor& editor = makeView<TextEditor>(parent, 0);
  const HVView view = viewOf(editor);
  // The handlers keep the handle and look the procedures up at each call, so procedures and data
  // set after the creation take effect.
  editor.whenCommitted = [view] { return commit(view); };
  editor.whenCancelled = [view](HVEditCancelReason reason) { proceduresOf(view).cancel.run(view, int16_t(reason)); };
  return view;
}

// The editor has a handler only while there is a procedure. The data are read when the menu is
// asked for, and may therefore be set later.
void setMenuProcedure(HVView view, HVTextEditView::ContextMenuProcedure* procedure) {
  proceduresOf(view).menu.procedure = procedure;
  editorOf(view).whenMenuIsAsked = nullptr;
  if (procedure) editorOf(view).whenMenuIsAsked = [view](int x, int y) { proceduresOf(view).menu.run(view, x, y); };
}

// Changes one option, chosen at compile time, in a copy of them all and hands the whole set back,
// so the others keep their values.
template <bool Options::*Option>
void setOption(HVView view, bool on) {
  Options options = editorOf(view).options();
  options.*Option = on;
  editorOf(view).setOptions(options);
}

// An editor has an option for this, while a field gets a listener that calls commit and drops its
// answer.
template <bool Options::*Option, WidgetEvent OfField>
void setCommitsOn(HVView view, bool on) {
  // A local type of a template is a different one for each instantiation. So Return and leaving
  // have separate slots, and switching one on twice replaces its listener where it would otherwise
  // commit twice.
  struct Slot;
  TextField* const field = findWidget<TextField>(view);
  if (!field) return setOption<Option>(view, on);
  replaceListener<Slot>(*field, OfField, on ? [view](Widget&) { commit(view); } : Widget::Listener());
}

void changeLook(HVView view, Color TextLook::*part, const Color& color) {
  TextLook look = editorOf(view).look();
  look.*part = color;
  editorOf(view).setLook(look);
}

void getSelectionAttributes(HVView view, HSCabinet attributes) {
  RichBuffer& buffer = editorOf(view).buffer();
  if (!attributes) raise(kErrorBadParameter, "there is no cabinet to fill");
  // The conversion to the display form works on runs, so the style travels in a run with empty
  // text and is taken out of the first entry again.
  const OwnedCabinet runs = cabinetOf({{{}, buffer.selectionStyle()}});
  HavrTextServices::richTextToDisplayForm(runs.get());
  // Cleared first, or attributes that the selection does not have would remain from an earlier
  // call. The text is put in last, after the merge.
  attributes->clear();
  merge(*attributes, *std::get<OwnedCabinet>(runs->entries().front().value), true);
  attributes->put("text", OwnedText(newText(buffer.selectedText())));
}

void provideText(HostTable& table) {
  namespace Edit = HVTextEditView;
  table.provide<Edit::getSelectionAttributes, &getSelectionAttributes>();
  table.provide<Edit::setSelectionAttributes,
                [](HVView view, HSCabinet attributes) { editorOf(view).restyle(styleOf(attributes)); }>();
  table.provide<Edit::setRichText, [](HVView view, HSCabinet runs) { editorOf(view).setRuns(runsOf(runs)); }>();
  table.provide<Edit::getRichText, &fillRuns>();
  table.provide<Edit::setText, &setViewText>();
  table.provide<Edit::getText, &getViewText>();
  table.provide<Edit::setTextLimit, [](HVView view, int32_t count) {
    if (TextField* const field = findWidget<TextField>(view)) return field->setMaxLength(count);
    editorOf(view).buffer().limit = count;
  }>();
  table.provide<Edit::selectAll, [](HVView view) {
    if (TextField* const field = findWidget<TextField>(view)) return field->select(0, -1);
    editorOf(view).perform(kEditSelectAll);
  }>();
  // The return value is the revision of the buffer, not the length of the selection.
  table.provide<Edit::getSelectionRange, [](HVView view, int32_t* start, int32_t* end) {
    const RichBuffer& buffer = editorOf(view).buffer();
    tell(start, buffer.selection().first);
    tell(end, buffer.selection().second);
    return buffer.revision();
  }>();
  table.provide<Edit::performOperation,
                [](HVView view, HVEditOperation operation) { editorOf(view).perform(operation); }>();
  table.provide<Edit::canPerformOperation,
                [](HVView view, HVEditOperation operation) { return editorOf(view).canPerform(operation); }>();
}

void provideLook(HostTable& table) {
  namespace Edit = HVTextEditView;
  table.provide<Edit::setFontFlags, [](HVView view, HVFontFlags flags) {
    editorOf(view).setLook(editorOf(view).look().withFlags(flags));
  }>();
  table.provide<Edit::setBackgroundColor,
                [](HVView view, HVBrush brush) { changeLook(view, &TextLook::paper, colorOfBrush(brush)); }>();
  table.provide<Edit::setTextColor, [](HVView view, int16_t color) {
    changeLook(view, &TextLook::ink, gdkColorOf(HavrViewUserInterface::interfaceColor(color)));
  }>();
  // Only the height is used. A field lets a false height pass without a word; a true one reaches
  // setOption, whose editorOf accepts nothing but a TextEditor.
  table.provide<Edit::setAutoResize, [](HVView view, bool, bool height, bool) {
    if (height || !findWidget<TextField>(view)) setOption<&Options::followsText>(view, height);
  }>();
  // Clamped before the scaling, which keeps the product small: -5 becomes 0 and 100000 becomes
  // 32767.
  table.provide<Edit::setMinimumWidth, [](HVView view, int32_t pixels) {
    widgetOf(view).place().minWidth = scaled(std::clamp(pixels, 0, INT16_MAX));
  }>();
  table.provide<Edit::setMaximumWidth, [](HVView view, int32_t pixels) {
    widgetOf(view).place().maxWidth = scaled(std::clamp(pixels, 0, INT16_MAX));
  }>();
}

}  // namespace

void provideTextEditViews() {
  namespace Edit = HVTextEditView;
  HostTable& table = *gHVTextEditViewFTab;
  table.provide<Edit::create, &create>();
  provideText(table);
  provideLook(table);

  table.provide<Edit::setChangeProc, &ViewProcedure<WidgetEvent::Editing>::setProcedure>();
  table.provide<Edit::setChangeData, &ViewProcedure<WidgetEvent::Editing>::setData>();
  // Procedure and data are stored apart, so they may be set in either order. A null procedure
  // makes commit answer true.
  table.provide<Edit::setCommitProc, [](HVView view, Edit::CommitProcedure* procedure) {
    proceduresOf(view).commit.procedure = procedure;
  }>();
  table.provide<Edit::setCommitData, [](HVView view, void* data) { proceduresOf(view).commit.clientData = data; }>();
  table.provide<Edit::setCancelProc, [](HVView view, Edit::CancelProcedure* procedure) {
    proceduresOf(view).cancel.procedure = procedure;
  }>();
  table.provide<Edit::setCancelData, [](HVView view, void* data) { proceduresOf(view).cancel.clientData = data; }>();
  table.provide<Edit::setContextMenuProc, &setMenuProcedure>();
  table.provide<Edit::setContextMenuData, [](HVView view, void* data) { proceduresOf(view).menu.clientData = data; }>();
  // For a field, Return arrives as Activated and leaving as Changed; each takes the place of the
  // editor's option named beside it.
  table.provide<Edit::setCommitOnEnter, &setCommitsOn<&Options::commitsOnReturn, WidgetEvent::Activated>>();
  table.provide<Edit::setCommitOnDeactivate, &setCommitsOn<&Options::commitsOnLeaving, WidgetEvent::Changed>>();
  table.provide<Edit::setCancelOnEscape, &setOption<&Options::cancelsOnEscape>>();
  table.provide<Edit::setFocus, [](HVView view) { widgetOf(view).focus(); }>();
}

}  // namespace viewer
