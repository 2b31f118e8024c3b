/*
 * Turns dialog descriptions written as script objects into the text of a layout, and compares that
 * text to the letter. The fixture evaluates a description, hands the value to the converter and
 * returns the layout. Descriptions come from scripts, so odd or broken ones are tried too, and the
 * layout parser must accept what is written for them. Besides the text, the converter keeps lists
 * of backgrounds and images, which are checked after a conversion.
 */
#include "host/script/ScriptEngine.h"
#include "host/widgets/layout/LayoutParser.h"
#include "plugin/script/ScriptFace.h"
#include "plugin/script/dialogs/CJSConvertToPlyt.h"
#include "tests/support/WithPlugin.h"

namespace {

class CJSConvertToPlytTest : public WithPlugin {
 protected:
  // The round brackets make the script engine read the braces as an object and not as a block of
  // statements.
  std::string layoutOf(const std::string& description, bool warn = false) {
    const ScriptBracket bracket(QSHFT::applicationContext());
    const ScriptValue value(QSHFT::applicationContext());
    EXPECT_TRUE(QSHFT::evaluate(QSHFT::applicationContext(), ("(" + description + ")").c_str(), value)) << description;
    return converter_.convert(wholeScriptValue(value), warn);
  }

  // One converter serves all conversions of a test, so anything left over from an earlier one
  // would show in the next.
  CJSConvertToPlyt converter_;
};

}  // namespace

TEST_F(CJSConvertToPlytTest, writesTheDialogWithAndWithoutTheWarning) {
  const char* hello =
      "{name: 'Hello', elements: [{type: 'static_text', item_id: 'txt1', name: 'Hi there'}, {type: 'ok'}]}";
  // The warning wraps the same elements in a further view, so both layouts share this text. The
  // dialog's own name is then replaced in the title.
  const std::string elements = "static_text(name: 'Hi there' , item_id: 'txt1' );\nok();\n";
  EXPECT_EQ(layoutOf(hello), "dialog(name: 'Hello' )\n{\n" + elements + "}");
  EXPECT_EQ(layoutOf(hello, true),
            "dialog(name: 'JavaScript Window' )\n{\nview(align_children: align_left )\n{\nview()\n{\n" + elements +
                "}\ncluster()\n{\nstatic_text(name: 'Warning: JavaScript Window' , item_id: '____' );\n}\n}\n}");
}

TEST_F(CJSConvertToPlytTest, writesElementsThatTheReaderTakes) {
  // Sums are written out with brackets and not worked out, so even 1/0 passes through. char_width
  // 20 becomes 10 * (20), and a width with two operators is left empty. A value such as 'a) b('
  // would break the syntax and is dropped. Elements without a usable type, and things that are no
  // objects, write nothing.
  const std::pair<const char*, const char*> cases[] = {
      {"{type: 'gap', char_width: 20, height: 7, dheight: 9}", "gap(width: 10 * (20) , height: 7 );\n"},
      {"{type: 'gap', width: {sum: [100, {prod: [2, -3]}]}}", "gap(width: (100+(2*-3)) );\n"},
      {"{type: 'gap', dwidth: {max: [{edit_text_height: 0}, {quot: [1, 0]}]}}",
       "gap(dwidth: max(gEditTextHeight,(1/0)) );\n"},
      {"{type: 'gap', width: {string_width: {string: 'OK', font: 'dialog', bold: true}}}",
       "gap(width: string_width(string: 'OK', font_id: 5) );\n"},
      {"{type: 'gap', width: {sum: [1], diff: [2]}}", "gap(width:  );\n"},
      {"{type: 'edit_text', name: 'x', multiline: false, password: true, group_id: 'a'}",
       "edit_text(password: 'true' );\n"},
      {"{type: 'image', font: 'palette', italic: true, elements: []}", "picture(font_id: 4 );\n"},
      {"{type: 'view', alignment: 'a) b(', truncate: 'end', elements: [{type: 'ok'}]}",
       "view(truncate: end )\n{\nok();\n}\n"},
      {"{elements: [{type: 'ok'}]}, {type: 'ok() gap'}, 5, null, [], 'ok'", ""},
  };
  for (const auto& [element, text] : cases) {
    const std::string layout = layoutOf(std::string("{elements: [") + element + "]}");
    EXPECT_EQ(layout, std::string("dialog()\n{\n") + text + "}") << element;
    EXPECT_NO_THROW(viewer::parseLayout(layout)) << element;
  }
}

// Two conversions in a row must not double the lists. The dialog's own colour is kept under
// "root"; the black view has no item_id to be found by, and the pink one doesn't get into the list
// either.
TEST_F(CJSConvertToPlytTest, collectsBackgroundsAndImagesAnewEachTime) {
  const char* description =
      "{back_color: 'white', elements: [{type: 'image', item_id: 'pict'}, {type: 'view', back_color: 'black'},"
      "{type: 'view', item_id: 'pink', back_color: 'pink'}, {type: 'cluster', item_id: 'fade', "
      "back_color: 'windowBackground', gradient_direction: 'topToBottom', gradient_type: 'lightToDark'}]}";
  layoutOf(description);
  layoutOf(description);
  EXPECT_EQ(converter_.backgrounds(),
            (std::vector<CJSConvertToPlyt::CPanelBackground>{{"root", 1, 0, 0}, {"fade", 14, 2, 6}}));
  EXPECT_TRUE(converter_.isImage("pict"));
  EXPECT_FALSE(converter_.isImage("fade"));
}
