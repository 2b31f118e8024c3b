// Marks a word of the sample document for redaction. That removes nothing yet, and each save says so, until
// "Apply Redactions" is chosen in the viewer:
//   ./run --script samples/redaction.js --save marked.pdf build/release/samples/welcome.pdf && ./run marked.pdf
this.addAnnot({type: "Redact", page: 0, quads: [[149, 259, 203, 259, 149, 242, 203, 242]]});
