// Fills the table QSHFT. Each file of the engine has its share.
#pragma once

namespace viewer {

void provideScripts();

void provideScriptContexts();
void provideScriptValues();
void provideScriptArguments();
void provideScriptEvents();
void provideScriptRunner();
void provideDocumentObjects();
void provideDocumentScripts();
void provideScriptConsole();
void provideScriptLibrary();
void provideScriptPrompt();
void provideScriptNames();

}  // namespace viewer
