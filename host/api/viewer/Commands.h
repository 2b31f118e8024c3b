// Commands: work that a plug-in offers by name, with parameters, for menus and for the command line.
//
//   const HVCommand command = HavrView::globalCommand(Core::atomFromText("Summarize"));
//   HavrView::setCommandParameters(command, parameters);
//   HavrView::executeCommand(command);
#pragma once

#include "host/api/HavrView.h"
#include "host/api/viewer/Progress.h"

using HVCommand = HostHandle<struct HVCommandTag>;

enum HVCommandStatus : int32_t { kCommandReady = 0, kCommandDone = 2, kCommandCancelled = 3, kCommandFailed = 4 };

// The values of the parameter "UIPolicy". The host keeps it: no handler sees it among the parameters.
enum HVCommandPolicy : int32_t {
  kCommandInteractive = 0,  // its dialog, and what came of it
  kCommandSilent = 1,
  kCommandDialogOnly = 2,  // its dialog, in which there is no destination to choose
};

inline constexpr int32_t kCommandErrorSeverity = 2;  // for the report procedure

// The host keeps the address. One record may serve several names; any procedure may be null.
//
// getProperties fills the keys that the cabinet has, and for an empty one "CanBatch", "CanShowDialog",
// "CanDescribeParams", "GroupTitle", "GenericTitle", "Title" and "ParamsDesc". Only on request it gives "ParamsValues",
// which tells for the key of a parameter what its type does not: a cabinet with
//   "Kind"           the string "Points" (a fixed-point length), "Color" or "Folder"
//   "Least", "Most"  doubles
//   "Choices"        a cabinet of texts, whose keys are the integers that it can be
struct HVCommandHandler {
  uint32_t size = sizeof(HVCommandHandler);
  void (*initialize)(HSAtom name) = nullptr;  // when it is registered
  void (*terminate)(HSAtom name) = nullptr;
  void (*registerCommands)(HSAtom name) = nullptr;  // right after initialize
  void (*created)(HVCommand command) = nullptr;
  void (*destroyed)(HVCommand command) = nullptr;
  void (*setParameters)(HVCommand command, HSCabinet parameters) = nullptr;
  void (*getParameters)(HVCommand command, HSCabinet parameters) = nullptr;
  void (*getProperties)(HVCommand command, HSCabinet properties) = nullptr;
  HVCommandStatus (*showDialog)(HVCommand command) = nullptr;  // kCommandReady: go on
  HVCommandStatus (*work)(HVCommand command) = nullptr;
  HVCommandStatus (*cancel)(HVCommand command) = nullptr;  // after its dialog was cancelled
  HVCommandStatus (*reset)(HVCommand command) = nullptr;   // after every run
};

namespace HavrView {

HOST_OPERATION(gHavrViewHFT, 326, registerCommandHandler, void(HSAtom name, const HVCommandHandler* handler));
// The host keeps the command from now on, and globalCommand finds it.
HOST_OPERATION(gHavrViewHFT, 327, registerGlobalCommand, void(HVCommand command));
// These three answer null for an unknown name.
HOST_OPERATION(gHavrViewHFT, 1300, commandHandler, const HVCommandHandler*(HSAtom name));
HOST_OPERATION(gHavrViewHFT, 1301, newCommand, HVCommand(HSAtom name));
HOST_OPERATION(gHavrViewHFT, 1302, globalCommand, HVCommand(HSAtom name));
HOST_OPERATION(gHavrViewHFT, 1303, destroyCommand, void(HVCommand command));
// Shows the command's dialog if the policy asks for that, does its work, and resets it. Why it failed is shown in an
// alert, or by a silent command on standard error; what the handler raises counts as such a failure.
HOST_OPERATION(gHavrViewHFT, 1304, executeCommand, HVCommandStatus(HVCommand command));
HOST_OPERATION(gHavrViewHFT, 1305, commandName, HSAtom(HVCommand command));
// Answers the document of the command's configuration. When there is none, it is the document that was active when the
// run began.
HOST_OPERATION(gHavrViewHFT, 1306, documentOfCommand, HVDoc(HVCommand command));
HOST_OPERATION(gHavrViewHFT, 1307, modelDocumentOfCommand, PDDoc(HVCommand command));
// Answers a cabinet that the handler keeps with the command: "Params", "ParamsDesc". It stays the command's.
HOST_OPERATION(gHavrViewHFT, 1308, commandCabinet, HSCabinet(HVCommand command, const char* name, bool create));
// Takes the cabinet over; null removes it.
HOST_OPERATION(gHavrViewHFT, 1309, setCommandCabinet, void(HVCommand command, const char* name, HSCabinet cabinet));
// In the next four the cabinet stays the caller's.
HOST_OPERATION(gHavrViewHFT, 1310, commandParameters, void(HVCommand command, HSCabinet parameters));
HOST_OPERATION(gHavrViewHFT, 1311, setCommandParameters, void(HVCommand command, HSCabinet parameters));
// The configuration has the pointer entries "HVDoc" and "PDDoc", whose type names are their keys, and whose pointers
// are the handles.
HOST_OPERATION(gHavrViewHFT, 1313, setCommandConfiguration, void(HVCommand command, HSCabinet configuration));
HOST_OPERATION(gHavrViewHFT, 1314, commandInterfacePolicy, int32_t(HVCommand command));
// The command's work calls this procedure to tell why it fails.
HOST_OPERATION(gHavrViewHFT, 1315, commandReportProcedure, HSReportProcedure*(HVCommand command, void** clientData));

}  // namespace HavrView
