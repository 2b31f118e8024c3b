// A review of the sample document, with the properties that each kind of comment has:
//   ./run --script samples/review.js --save reviewed.pdf build/release/samples/welcome.pdf
var red = ["RGB", 0.82, 0.13, 0.13], blue = ["RGB", 0.1, 0.35, 0.75], green = ["RGB", 0.1, 0.55, 0.25];
var orange = ["RGB", 0.9, 0.5, 0.05], violet = ["RGB", 0.6, 0.3, 0.8], yellow = ["RGB", 1, 0.85, 0.2];

// Text markups take four corners for each line that they mark.
function line(left, bottom, right, top) {
  return [left, top, right, top, left, bottom, right, bottom];
}

[
  // On the text
  {type: "Highlight", quads: [line(403, 681, 519, 698), line(64, 659, 297, 676)], strokeColor: yellow,
   contents: "The report speaks of three bearings."},
  {type: "Underline", quads: [line(342, 637, 459, 654)], strokeColor: green, contents: "Good: a clear question."},
  {type: "StrikeOut", quads: [line(333, 545, 447, 562)], strokeColor: red, contents: "Say how many."},
  {type: "Squiggly", quads: [line(280, 523, 347, 540)], strokeColor: orange, contents: "In spring too?"},
  {type: "Caret", rect: [314, 499, 324, 509], strokeColor: blue, contents: "by the main road"},

  // Beside it
  {type: "Text", point: [536, 752], noteIcon: "Comment", strokeColor: yellow, contents: "Please answer by Friday."},
  {type: "FreeText", rect: [392, 708, 526, 727], strokeColor: orange, fillColor: ["RGB", 1, 0.97, 0.85],
   richContents: [{text: "Seen by the council", textSize: 11, textColor: ["RGB", 0.6, 0.3, 0]}]},
  {type: "FreeText", intent: "FreeTextTypewriter", rect: [396, 566, 530, 584],
   richContents: [{text: "Counted by whom?", textSize: 11, textColor: blue}]},
  {type: "Ink", gestures: [[[538, 232], [543, 222], [547, 217], [553, 234], [567, 256]]], strokeColor: green, width: 2.5},

  // On the figure
  {type: "Square", rect: [199, 338, 277, 463], strokeColor: red, width: 2},
  {type: "Circle", rect: [446, 321, 493, 341], strokeColor: red, width: 1.5},
  {type: "Line", points: [[182, 342], [182, 456]], arrowBegin: "OpenArrow", arrowEnd: "OpenArrow", strokeColor: violet, width: 1.5},
  {type: "PolyLine", vertices: [[123, 408], [239, 464], [350, 438], [402, 455]], arrowEnd: "ClosedArrow", strokeColor: green,
   width: 1.5},
  {type: "FreeText", intent: "FreeTextCallout", rect: [292, 468, 412, 486], callout: [442, 460, 428, 477, 412, 477],
   lineEnding: "ClosedArrow", strokeColor: red, richContents: [{text: "Market days?", textSize: 11, textColor: ["RGB", 0.6, 0, 0]}]},
  {type: "Polygon", vertices: [[56, 194], [56, 122], [536, 122], [536, 194]], strokeColor: blue, borderEffectStyle: "C",
   borderEffectIntensity: 1, contents: "We prefer this one."}
].forEach(function (comment) {
  comment.page = 0;
  this.addAnnot(comment);
}, this);

// A stamp is made of a part of a page: here of a framed text that goes again.
var frame = {type: "FreeText", page: 1, rect: [380, 60, 510, 94], width: 2.5, strokeColor: green, fillColor: ["G", 1],
             richContents: [{text: "IN REVIEW", textSize: 20, fontWeight: 700, textColor: ["RGB", 0.1, 0.55, 0.25], alignment: "center"}]};
var drawn = this.addAnnot(frame);
this.stampAPFromPage({nPage: 1, cName: "In review", rect: [378, 58, 512, 96], bIncludeAnnots: true});
drawn.destroy();
this.addAnnot({type: "Stamp", page: 0, AP: "In review", rect: [396, 56, 530, 94]});
