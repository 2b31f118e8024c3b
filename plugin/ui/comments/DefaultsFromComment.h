// "Make Current Properties Default" and "Use as Default".
#pragma once

class CPDAnnot;

// New comments of its subtype and intent will look like this one. Its author, lock and place in a thread stay its own.
void makeDefaultsFrom(const CPDAnnot& annot);
