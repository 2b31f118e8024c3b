// Gives script contexts and documents what the plug-in offers them.
#pragma once

void ScriptObjectsInit();
