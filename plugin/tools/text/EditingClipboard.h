// Cut and Paste on the page's text, written into the host's selection servers "Text" and "Bitmap".
//
// With the tool "TextEdits", Cut copies the text and crosses it out, and Paste replaces it. With the host's default
// tool, Paste makes a text box of a text and a stamp of a picture.
#pragma once

void EditingClipboardInit();
void EditingClipboardTerm();  // the servers are as they were
