// Makes a group of comments behave as one: selecting or deselecting a member does the same to all the others.
#pragma once

void CHVGroupInit();
void CHVGroupTerm();
