// Starts and stops every feature of the plug-in.
#pragma once

// False when a CModule did not start. The plug-in stays active all the same.
bool CppInit();

// A feature that fails here keeps no other from saving what it holds; the last failure is raised at the end.
void CppTerm();
