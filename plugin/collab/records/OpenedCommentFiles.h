// A file of comments that is opened finds its document by the record of its review, wherever that document lies.
#pragma once

void OpenedCommentFilesInit();
void OpenedCommentFilesTerm();
