// Lets the viewer search author, subject and contents of comments when a person looks for a word.
#pragma once

void CAnnotPDFSObjInit();  // the viewer keeps it to the end
