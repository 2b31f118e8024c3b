// The Pencil tool, which is also the handler of Ink annotations, and the Pencil Eraser tool.
//
// Strokes that follow each other quickly go into one comment. With Shift the pencil erases.
#pragma once

void CHVInkInit();
void CHVInkTerm();
