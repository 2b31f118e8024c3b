// The toolbar "ApprovalTB": an approver who has placed a stamp approves and sends on, gives the final approval, or
// rejects. Each step is a script of the viewer's, which answers whether it was done.
#pragma once

void CHVApprovalInit();
void CHVApprovalTerm();
