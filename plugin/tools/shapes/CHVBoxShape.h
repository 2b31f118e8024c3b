// The Rectangle tool and the Oval tool, each also the handler of its comments: Square and Circle.
#pragma once

void CHVSquareInit();
void CHVSquareTerm();
void CHVCircleInit();
void CHVCircleTerm();
