// The Line tool and the Arrow tool. The first is also the handler of all Line annotations, arrows and dimension lines
// among them, and edits their captions.
#pragma once

void CHVLineInit();
void CHVLineTerm();
void CHVLineArrowInit();
void CHVLineArrowTerm();
