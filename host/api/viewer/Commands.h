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

inline constexpr HostOperation<&gHavrViewHFT, 326, void(HSAtom name, const HVCommandHandler* handler)>
    registerCommandHandler{"registerCommandHandler"};
// The host keeps the command from now on, and globalCommand finds it.
inline constexpr HostOperation<&gHavrViewHFT, 327, void(HVCommand command)> registerGlobalCommand{
    "registerGlobalCommand"};
// These three answer null for an unknown name.
inline constexpr HostOperation<&gHavrViewHFT, 1300, const HVCommandHandler*(HSAtom name)> commandHandler{
    "commandHandler"};
inline constexpr HostOperation<&gHavrViewHFT, 1301, HVCommand(HSAtom name)> newCommand{"newCommand"};
inline constexpr HostOperation<&gHavrViewHFT, 1302, HVCommand(HSAtom name)> globalCommand{"globalCommand"};
inline constexpr HostOperation<&gHavrViewHFT, 1303, void(HVCommand command)> destroyCommand{"destroyCommand"};
// Shows the command's dialog if the policy asks for that, does its work, and resets it. Why it failed is shown in an
// alert, or by a silent command on standard error; what the handler raises counts as such a failure.
inline constexpr HostOperation<&gHavrViewHFT, 1304, HVCommandStatus(HVCommand command)> executeCommand{
    "executeCommand"};
inline constexpr HostOperation<&gHavrViewHFT, 1305, HSAtom(HVCommand command)> commandName{"commandName"};
// Answers the document of the command's configuration. When there is none, it is the document that was active when the
// run began.
inline constexpr HostOperation<&gHavrViewHFT, 1306, HVDoc(HVCommand command)> documentOfCommand{"documentOfCommand"};
inline constexpr HostOperation<&gHavrViewHFT, 1307, PDDoc(HVCommand command)> modelDocumentOfCommand{
    "modelDocumentOfCommand"};
// Answers a cabinet that the handler keeps with the command: "Params", "ParamsDesc". It stays the command's.
inline constexpr HostOperation<&gHavrViewHFT, 1308, HSCabinet(HVCommand command, const char* name, bool create)>
    commandCabinet{"commandCabinet"};
// Takes the cabinet over; null removes it.
inline constexpr HostOperation<&gHavrViewHFT, 1309, void(HVCommand command, const char* name, HSCabinet cabinet)>
    setCommandCabinet{"setCommandCabinet"};
// In the next four the cabinet stays the caller's.
inline constexpr HostOperation<&gHavrViewHFT, 1310, void(HVCommand command, HSCabinet parameters)> commandParameters{
    "commandParameters"};
inline constexpr HostOperation<&gHavrViewHFT, 1311, void(HVCommand command, HSCabinet parameters)> setCommandParameters{
    "setCommandParameters"};
// The configuration has the pointer entries "HVDoc" and "PDDoc", whose type names are their keys, and whose pointers
// are the handles.
inline constexpr HostOperation<&gHavrViewHFT, 1313, void(HVCommand command, HSCabinet configuration)>
    setCommandConfiguration{"setCommandConfiguration"};
inline constexpr HostOperation<&gHavrViewHFT, 1314, int32_t(HVCommand command)> commandInterfacePolicy{
    "commandInterfacePolicy"};
// The command's work calls this procedure to tell why it fails.
inline constexpr HostOperation<&gHavrViewHFT, 1315, HSReportProcedure*(HVCommand command, void** clientData)>
    commandReportProcedure{"commandReportProcedure"};

}  // namespace HavrView
