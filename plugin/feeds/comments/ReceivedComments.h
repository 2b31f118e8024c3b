// Makes comments in a document from the records that came through a feed. Any reviewer may have written them. Undo and
// redo leave alone what has come: they know only what was done here before.
#pragma once

#include <cstdint>
#include <vector>

#include "plugin/core/values/CAgg.h"

class CPDAnnot;

// False for a page that a document of so many pages lacks, a number that PDF cannot hold, or a line with a point
// missing.
bool CanMakeComment(const CAgg& record, int32_t pageCount = INT32_MAX);

// Makes those that can be made and whose names are free, without a step to undo, and answers them. Unlike
// CPDAnnotFactory::newAnnot it also links a reply that comes before what it answers, and locks what was locked.
std::vector<CPDAnnot*> AddReceivedComments(PDDoc document, const CAgg::Vector& records);
// Gives a comment the properties of its newer record, likewise. It stays as it is for one that could make no comment.
void RefreshReceivedComment(CPDAnnot& comment, const CAgg& record);
// Deletes a comment because it was deleted elsewhere.
void RemoveDeletedComment(CPDAnnot& comment);
