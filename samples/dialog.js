// A dialog with every kind of element, which adds a note to the document. docs/scripts.md explains them.
// Open a document, open the script console (Ctrl+J), paste this file there and press Return.

(function (doc) {
  function row() {
    return {type: "view", align_children: "align_row", elements: [].slice.call(arguments)};
  }
  function field(label, element) {
    return row({type: "static_text", name: label, width: 80}, element);
  }
  function chosen(entries) {
    for (var text in entries) {
      var found = typeof entries[text] === "object" ? chosen(entries[text]) : entries[text] > 0 && text;
      if (found) return found;
    }
    return "";
  }

  // A picture is a stream of pixels in hexadecimal text: alpha, red, green, blue.
  var colors = [["FFD84D", [1, 0.85, 0.3]], ["73C48F", [0.45, 0.77, 0.56]], ["729FCF", [0.45, 0.62, 0.81]]];
  var color = 0;
  function swatch() {
    var left = 24 * 24;
    return {width: 24, height: 24, read: function (bytes) {
      var pixels = Math.min(left, bytes / 4);
      left -= pixels;
      return ("FF" + colors[color][0]).repeat(pixels);
    }};
  }

  var note = {type: "cluster", name: "Note", align_children: "align_fill", elements: [
    field("&Author:", {type: "edit_text", item_id: "name", char_width: 22}),
    field("&Text:", {type: "edit_text", item_id: "text", multiline: true, char_width: 22, height: 64}),
    field("&Icon:", {type: "popup", item_id: "icon", char_width: 12}),
    field("S&ubject:", {type: "edit_text", item_id: "subj", PopupEdit: true, SpinEdit: true, char_width: 12}),
    field("&Page:", {type: "edit_text", item_id: "page", SpinEdit: true, char_width: 6}),
    field("Pass&word:", {type: "edit_text", item_id: "pass", password: true, char_width: 12})]};

  var look = {type: "cluster", name: "Look", align_children: "align_fill", elements: [
    row({type: "image", item_id: "colr", width: 24, height: 24},
        {type: "static_text", name: "Click the colour for another."}),
    field("&Opacity:", {type: "slider", item_id: "opac", width: 200}),
    field("", {type: "progress_bar", item_id: "prog", width: 200}),
    row({type: "radio", item_id: "left", group_id: "side", name: "At the &left"},
        {type: "radio", item_id: "rght", group_id: "side", name: "At the &right"}),
    {type: "check_box", item_id: "prnt", name: "Print with the pa&ge"}]};

  var lists = {type: "cluster", name: "Review", align_children: "align_fill", elements: [
    {type: "view", align_children: "align_top", elements: [
      {type: "list_box", item_id: "urge", name: "Urgency", width: 110, height: 150},
      {type: "hier_list_box", item_id: "part", name: "Part", width: 190, height: 150}]},
    {type: "multi_column_list", item_id: "folk", name: "Reviewers", width: 306, height: 130},
    row({type: "button", item_id: "more", name: "Add a Re&viewer"}, {type: "gap", width: 12},
        {type: "static_text", item_id: "link", name: "What is this for?"})]};

  var reviewers = [{who: "Ann Abbot", role: "Editor"}, {who: "Bo Berg", role: "Legal"}];

  return app.execDialog({
    description: {name: "Add a Note", first_tab: "name", align_children: "align_fill", elements: [
      {type: "view", item_id: "head", back_color: "white", gradient_direction: "leftToRight",
       gradient_type: "normalToDark", align_children: "align_left", elements: [
        {type: "gap", height: 4},
        row({type: "gap", width: 6}, {type: "static_text", name: "A note for the reviewers", font: "heading"}),
        {type: "gap", height: 4}]},
      {type: "view", align_children: "align_top", elements: [
        {type: "view", elements: [note, look]}, {type: "gap", width: 12}, lists]},
      {type: "static_text", item_id: "hint", font: "dialog", italic: true},
      {type: "ok_cancel_other", ok_name: "Add", other_name: "Not &Now"}]},

    initialize: function (dialog) {
      dialog.load({
        icon: {Comment: 1, Help: -2, Key: -3}, subj: {Layout: -1, Wording: 2}, page: 1,
        colr: swatch(), opac: 100, prog: 100, left: true, prnt: true,
        urge: {Later: -1, Now: -2, Soon: 3},
        part: {Contract: {Prices: 1, Terms: -2}, Letter: {Greeting: -3}},
        folk: {aColumns: [{Name: "who", UI: "Reviewer", width: 0.6}, {Name: "role", UI: "Role", width: 0.4}],
               aRows: reviewers}});
      dialog.makeLink("link");
    },

    colr: function (dialog) {
      color = (color + 1) % colors.length;
      dialog.load({colr: swatch()});
    },
    opac: function (dialog) { dialog.load({prog: dialog.store().opac}); },
    link: function (dialog) { dialog.load({hint: "The note names the reviewer whom you select."}); },
    more: function (dialog) {
      reviewers.push({who: "Reviewer " + (reviewers.length + 1), role: "Guest"});
      dialog.load({folk: {aRows: reviewers}});
    },

    validate: function (dialog) {
      var values = dialog.store();
      var wrong = !values.name ? ["name", "Please enter the author."]
          : !(values.page >= 1 && values.page <= doc.numPages) ? ["page", "There is no such page."] : null;
      if (!wrong) return true;
      dialog.load({hint: wrong[1]});
      dialog.focus(wrong[0]);
      return false;
    },

    commit: function (dialog) {
      var values = dialog.store();
      var reviewer = values.folk.aRows.filter(function (each) { return each.Select; })[0];
      doc.addAnnot({
        type: "Text", page: values.page - 1, point: [values.left ? 40 : 540, 740], author: values.name,
        subject: values.subj, noteIcon: chosen(values.icon), strokeColor: ["RGB"].concat(colors[color][1]),
        opacity: values.opac / 100, print: values.prnt,
        contents: [chosen(values.urge), chosen(values.part), reviewer ? reviewer.who : "everybody"].join(", ") +
            ": " + values.text});
    }
  });
})(this);
