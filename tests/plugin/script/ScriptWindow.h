// Base of the tests in which scripts show something: they run in a window, and what they print is kept.
#pragma once

#include "host/core/Console.h"
#include "host/core/Errors.h"
#include "host/script/DocumentObjects.h"
#include "host/script/NativeMembers.h"
#include "host/script/ScriptRunner.h"
#include "tests/support/WindowDriver.h"

class ScriptWindow : public WindowDriver {
 protected:
  void SetUp() override {
    WindowDriver::SetUp();
    viewer::setConsoleWindow({[this](std::string_view text) { printed_ += text; }, nullptr});
    open({{}});
  }
  void TearDown() override {
    WindowDriver::TearDown();
    viewer::setConsoleWindow({});
    viewer::ScriptEngine::get().setLongestTime(std::chrono::milliseconds(5000));
  }

  // Both return when the script has ended or waits in a dialog. Its value or error is printed at its end.
  void console(const std::string& source) {
    run([=, this] {
      tell(viewer::runTrustedScript(viewer::TrustedEvent::kConsole, model, kSay + source, "t.js").text);
    });
  }
  // Runs a script of the document. It has a way to close the document, which real ones lack.
  void guest(const std::string& source) {
    run([=, this] {
      const viewer::ScriptEngine::Scope scope;
      QSObject self = viewer::documentObject(model, viewer::DocumentSide::guest);
      viewer::addMethod(self, "close", [](QSObject self, const char*, QSArguments, QSValue) {
        HavrView::closeDocument(HavrView::documentShowing(viewer::documentBehindObject(self)), true);
        return true;
      });
      QSContext context = self->context;
      QSValueRec result{context, {}};
      const bool isDone = viewer::shielded([&] {
        const viewer::GuestEvent event(context, Core::atomFromText("Doc"), Core::atomFromText("Open"));
        if (!viewer::runText(context, kSay + source, "t.js", self, &result))
          return tell(viewer::describe(context->exception, ""));
        if (result.content.index() != 0) tell(viewer::textOf(result));
      });
      if (!isDone) tell(viewer::lastErrorMessage());
    });
  }
  // Since the last call, with "|" between the lines.
  std::string printed() {
    std::string lines = std::exchange(printed_, {});
    if (!lines.empty()) lines.pop_back();
    std::ranges::replace(lines, '\n', '|');
    return lines;
  }
  bool hasPrinted() const { return !printed_.empty(); }

  static GdkRectangle placeOf(GtkWidget* widget) {
    GtkWidget* top = gtk_widget_get_toplevel(widget);
    GdkRectangle place = widget->allocation;
    int x = 0, y = 0;
    gdk_window_get_origin(gtk_widget_get_window(top), &x, &y);
    gtk_widget_translate_coordinates(widget, top, x, y, &place.x, &place.y);
    return place;
  }

 private:
  static constexpr const char* kSay = "function say(what) { console.println(what) } ";
  static void tell(const std::string& text) {
    if (!text.empty()) viewer::printLine(text);
  }

  std::string printed_;
};
