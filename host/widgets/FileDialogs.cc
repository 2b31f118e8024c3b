/*
 * Asks the person for files or folders with GTK's file dialog, unless the answerer answers first.
 * The asking functions fill a FileQuestion and hand it to ask, which builds the dialog and lets
 * chosenFiles run it until a name is accepted or the person cancels. A name to save is first
 * completed with its extension, then checked against existing files and against documents open in
 * other windows. The folder of the last answer is kept between calls, and the next dialog opens
 * there if nothing better is proposed.
 */
#include "host/widgets/FileDialogs.h"

#include <gdk/gdkkeysyms.h>
#include <gtk/gtk.h>

#include <algorithm>
#include <filesystem>

#include "host/api/PDModel.h"
#include "host/api/viewer/FolderDialog.h"
#include "host/api/viewer/MailFolders.h"
#include "host/core/Errors.h"
#include "host/core/Heap.h"
#include "host/core/IdleCalls.h"
#include "host/core/Texts.h"
#include "host/core/Waits.h"
#include "host/core/files/Files.h"
#include "host/core/files/OwnedPath.h"
#include "host/widgets/Answerer.h"
#include "host/widgets/Keys.h"
#include "host/widgets/ParentWindow.h"
#include "host/widgets/Screen.h"
#include "host/widgets/Typing.h"
#include "host/widgets/Window.h"

namespace viewer {
namespace {

// The extension has no dot. Without a description the dialog shows the pattern, as in "*.pdf".
struct Filter {
  std::string description;
  std::string extension;  // empty: every file
};
// All that one dialog needs to know. Completing a name, asking before replacing and refusing open
// files happen only when isSaving is set.
struct FileQuestion {
  GtkWindow* parent = nullptr;
  std::string title;
  std::vector<Filter> filters;
  std::string proposedPath;  // a folder, a name or both
  bool isSaving = false;
  bool severalAllowed = false;
  // Runs after the filters are added and before folder and name are proposed.
  std::function<void(GtkFileChooser*)> prepare = {};
  bool isForFolder = false;
  HVDoc saved = {};  // the document that may keep its name
};

const Filter kPdfFiles{"PDF Files", "pdf"}, kCommentFiles{"Files of Comments (FDF)", "fdf"}, kAllFiles{"All Files", ""};

std::string& lastFolder() {
  std::error_code isGone;
  // The string is never destroyed, so it can be used until the very end of the program. If the
  // working folder is gone, it starts empty instead of throwing.
  static std::string& folder = *new std::string(std::filesystem::current_path(isGone));
  return folder;
}

void addFilter(GtkFileChooser* chooser, const Filter& filter) {
  GtkFileFilter* added = gtk_file_filter_new();
  gtk_file_filter_set_name(added,
                           filter.description.empty() ? ("*." + filter.extension).c_str() : filter.description.c_str());
  if (filter.extension.empty()) {
    gtk_file_filter_add_pattern(added, "*");
  } else {
    std::string pattern = "*.";
    // Patterns tell capitals from small letters, so each letter becomes a pair: "pdf" gives
    // "*.[pP][dD][fF]".
    for (char letter : filter.extension)
      pattern += g_ascii_isalpha(letter) ? std::string{'[', g_ascii_tolower(letter), g_ascii_toupper(letter), ']'}
                                         : std::string{letter};
    gtk_file_filter_add_pattern(added, pattern.c_str());
  }
  gtk_file_chooser_add_filter(chooser, added);
}

// Answers an empty path when there is no active document or it has no file; each step asks only if
// the one before found something.
std::string pathOfActiveDocument() {
  const PDDoc document = HavrView::modelDocumentOf(HavrView::activeDocument());
  const HSFile file = document ? PDModel::documentFile(document) : nullptr;
  const HSFileSystem fileSystem = file ? fileSystemOf(file) : nullptr;
  return file ? platformPath(fileSystem, OwnedPath(pathOf(file), fileSystem).get()) : "";
}

// Answers whether the folder goes with the viewer, or with the mail program.
bool isPassingFolder(const std::string& path) { return isInTemporaryFolder(path) || isInMailFolder(path); }

// Answers the folder in which the dialog opens: the proposed one; for a copy, that of its document.
std::string folderFor(const FileQuestion& question) {
  // A bare name such as "x.pdf" has no folder and is passed over, while "/docs/x.pdf" gives
  // "/docs". The active document is asked only when saving.
  for (const std::filesystem::path path : {question.proposedPath, question.isSaving ? pathOfActiveDocument() : ""})
    if (path.has_parent_path() && !isPassingFolder(path)) return path.parent_path();
  return lastFolder();
}

void propose(GtkFileChooser* chooser, const FileQuestion& question) {
  const std::filesystem::path path(question.proposedPath);
  gtk_file_chooser_set_current_folder(chooser, folderFor(question).c_str());
  // A path that ends in a slash has no file name, so it sets the folder alone.
  if (question.isSaving && path.has_filename()) gtk_file_chooser_set_current_name(chooser, path.filename().c_str());
}

// Answers false for "notes v1.2": what follows its dot is no known extension.
bool hasExtensionOf(const std::vector<Filter>& filters, const std::filesystem::path& path) {
  const std::string extension = path.extension();
  return !extension.empty() && std::ranges::any_of(filters, [&](const Filter& filter) {
    // The path's extension begins with its dot, the filter's does not, hence the step of one.
    // Capitals do not matter.
    return g_ascii_strcasecmp(extension.c_str() + 1, filter.extension.c_str()) == 0;
  });
}

bool exists(const std::string& path) {
  std::error_code isHidden;  // in a folder that nobody may look into: saving will tell
  return std::filesystem::exists(path, isHidden);
}

// GTK selects the proposed name without its extension. Who types a whole name in its place has the extension twice.
bool hasItTwice(const std::filesystem::path& path, const std::filesystem::path& proposed) {
  const auto ends = [&](const std::filesystem::path& name) {
    return g_ascii_strcasecmp(name.extension().c_str(), proposed.extension().c_str()) == 0;
  };
  // With "report.pdf" proposed, "plan.pdf.pdf" has it twice. A proposed name that is itself double
  // is left alone, and so is a file that already exists under the double name.
  return proposed.has_extension() && !ends(proposed.stem()) && ends(path) && ends(path.stem()) && !exists(path);
}

// A name typed without the extension of a filter gets that of the first.
std::string completed(const std::string& path, const FileQuestion& question) {
  if (!question.isSaving) return path;
  // Taking off the last extension turns "plan.pdf.pdf" into "plan.pdf".
  if (hasItTwice(path, question.proposedPath)) return std::filesystem::path(path).replace_extension();
  // With PDF as the first filter, "notes v1.2" becomes "notes v1.2.pdf". Without filters, or with
  // all files first, the name stays as typed.
  const bool isComplete =
      question.filters.empty() || question.filters[0].extension.empty() || hasExtensionOf(question.filters, path);
  return isComplete ? path : path + "." + question.filters[0].extension;
}

// Whoever types on after the name answers nothing yet.
bool answersOK(GtkWidget* alert) {
  const EarlyKeys keys(GTK_WINDOW(alert), true);
  gtk_dialog_set_default_response(GTK_DIALOG(alert), GTK_RESPONSE_OK);
  const int answer = gtk_dialog_run(GTK_DIALOG(alert));
  gtk_widget_destroy(alert);
  return answer == GTK_RESPONSE_OK;
}

// GTK would ask about the name as it was when it looked at it, and without its extension.
bool mayReplace(const std::string& path, const FileQuestion& question, GtkWindow* dialog) {
  // The alert is made only when a file to save already exists; opening never asks.
  return !question.isSaving || !exists(path) ||
         answersOK(gtk_message_dialog_new(dialog, GTK_DIALOG_MODAL, GTK_MESSAGE_QUESTION, GTK_BUTTONS_OK_CANCEL,
                                          "Replace the file \"%s\"?", std::filesystem::path(path).filename().c_str()));
}

// Raises an error at the first path that another window holds, and does nothing for a question
// about opening.
void refuseOpenFiles(const std::vector<std::string>& paths, const FileQuestion& question) {
  for (const std::string& path : paths)
    if (question.isSaving) refuseOpenFile(localFileSystem(), OwnedPath(newLocalPath(path)).get(), question.saved);
}

// The dialog stays open for another name.
bool mayBeWritten(const std::string& path, const FileQuestion& question, GtkWindow* dialog) {
  // The error is caught here and shown as a message, so that the person can choose again.
  if (shielded([&] { refuseOpenFiles({path}, question); })) return true;
  answersOK(gtk_message_dialog_new(dialog, GTK_DIALOG_MODAL, GTK_MESSAGE_ERROR, GTK_BUTTONS_OK, "%s",
                                   textOfError(lastErrorCode()).c_str()));
  return false;
}

// The key under which the dialog remembers the entry that had the keyboard.
constexpr const char* kName = "marqel-name";

// The dialog looks at a name for a moment before it is gone. What is typed meanwhile is no part of it.
void leaveName(GtkWidget* button, GtkWindow* dialog) {
  GtkWidget* const focus = gtk_window_get_focus(dialog);
  // The reference keeps the entry valid until it is replaced or cleared, or the dialog goes.
  if (GTK_IS_ENTRY(focus)) g_object_set_data_full(G_OBJECT(dialog), kName, g_object_ref(focus), &g_object_unref);
  gtk_widget_grab_focus(button);
}

// The dialog stays, in another folder or after a question or a message of its own.
void returnToName(GtkWidget* dialog) {
  if (gpointer const name = g_object_get_data(G_OBJECT(dialog), kName)) gtk_widget_grab_focus(GTK_WIDGET(name));
  // Clearing the data also drops the reference, so a second signal finds nothing and leaves the
  // keyboard where it is.
  g_object_set_data(G_OBJECT(dialog), kName, nullptr);
}

std::vector<std::string> chosenFiles(GtkWidget* dialog, const FileQuestion& question) {
  std::vector<std::string> paths;
  // If all names were turned down the list is still empty and the dialog runs again. Any response
  // but accepting ends the loop with an empty list.
  while (paths.empty() && gtk_dialog_run(GTK_DIALOG(dialog)) == GTK_RESPONSE_ACCEPT) {
    GSList* names = gtk_file_chooser_get_filenames(GTK_FILE_CHOOSER(dialog));
    for (GSList* name = names; name; name = name->next) {
      // The name is completed before the checks, so that they look at the file which will really
      // be written.
      const std::string path = completed(static_cast<const char*>(name->data), question);
      if (mayReplace(path, question, GTK_WINDOW(dialog)) && mayBeWritten(path, question, GTK_WINDOW(dialog)))
        paths.push_back(path);
    }
    g_slist_free_full(names, &g_free);
  }
  return paths;
}

// The line for a path, as the person has left it.
struct TypedPath {
  std::string text;
  guint key = 0;  // that was pressed last
};

// Whenever GTK turns to a folder, it may show the name of the first file in the line for a path, with the cursor before
// it. What is typed or pasted then takes its place, as if it was selected.
gboolean typeOverProposedName(GtkWidget* dialog, GdkEventKey* key, gpointer typedPath) {
  GtkWidget* const line = gtk_window_get_focus(GTK_WINDOW(dialog));
  if (!GTK_IS_ENTRY(line)) return FALSE;
  const std::string text = gtk_entry_get_text(GTK_ENTRY(line));
  auto& typed = *static_cast<TypedPath*>(typedPath);
  if (key->type == GDK_KEY_RELEASE) {
    // On release the entry has taken in the key, so its text is what the person made of it. Enter
    // is left out: it may open a folder, and the text after it can be GTK's.
    if (key->keyval == typed.key && key->keyval != GDK_KEY_Return && key->keyval != GDK_KEY_KP_Enter) typed.text = text;
    return FALSE;
  }
  typed.key = key->keyval;
  const bool isCommand = key->state & (GDK_CONTROL_MASK | GDK_MOD1_MASK);
  // Of the commands only pasting brings text. Keys without a character, such as the arrows, give 0
  // and fall below the space.
  const bool isText = isCommand ? isControlKey(*key, 'v') : gdk_keyval_to_unicode(key->keyval) >= ' ';
  // A text other than the remembered one, with the cursor at its start, was put there by GTK.
  // After "/docs/" and Enter the line may show "a.pdf"; pressing "b" then selects it all and
  // replaces it.
  if (isText && text != typed.text && gtk_editable_get_position(GTK_EDITABLE(line)) == 0)
    gtk_editable_select_region(GTK_EDITABLE(line), 0, -1);
  // The key goes on to the entry, which puts it in place of the selection.
  return FALSE;
}

std::vector<std::string> ask(const FileQuestion& question) {
  // Comes before the question of a screen, so that an answerer works without one. A file open
  // elsewhere then raises an error to the caller instead of showing a message.
  if (auto answer = gAnswerer->chooseFiles()) {
    refuseOpenFiles(*answer, question);
    return *answer;
  }
  if (!hasScreen()) return {};
  const auto wait = beginWait(WaitFor::Dialog);
  // A refused wait looks like Cancel to the caller.
  if (wait->isRefused()) return {};
  const ModalLoop modal;
  GtkWidget* dialog =
      gtk_file_chooser_dialog_new(question.title.c_str(), question.parent,
                                  question.isForFolder ? GTK_FILE_CHOOSER_ACTION_SELECT_FOLDER
                                  : question.isSaving  ? GTK_FILE_CHOOSER_ACTION_SAVE
                                                       : GTK_FILE_CHOOSER_ACTION_OPEN,
                                  GTK_STOCK_CANCEL, GTK_RESPONSE_CANCEL,
                                  question.isSaving ? GTK_STOCK_SAVE : GTK_STOCK_OPEN, GTK_RESPONSE_ACCEPT, nullptr);
  GtkFileChooser* chooser = GTK_FILE_CHOOSER(dialog);
  gtk_dialog_set_default_response(GTK_DIALOG(dialog), GTK_RESPONSE_ACCEPT);
  g_signal_connect(gtk_dialog_get_widget_for_response(GTK_DIALOG(dialog), GTK_RESPONSE_ACCEPT), "activate",
                   G_CALLBACK(&leaveName), dialog);
  for (const char* signal : {"current-folder-changed", "grab-notify"})
    g_signal_connect(dialog, signal, G_CALLBACK(&returnToName), nullptr);
  gtk_file_chooser_set_select_multiple(chooser, question.severalAllowed);
  for (const Filter& filter : question.filters) addFilter(chooser, filter);
  if (question.prepare) question.prepare(chooser);
  propose(chooser, question);
  // The handlers hold its address, so the dialog has to be destroyed before this function returns,
  // as it is below.
  TypedPath typed;
  for (const char* event : {"key-press-event", "key-release-event"})
    if (!question.isSaving) g_signal_connect(dialog, event, G_CALLBACK(&typeOverProposedName), &typed);

  const std::vector<std::string> paths = chosenFiles(dialog, question);
  gtk_widget_destroy(dialog);
  beginHandling();
  // After Cancel the remembered folder stays as it was.
  if (!paths.empty()) noteFolderOf(paths[0]);
  return paths;
}

std::optional<std::string> askForOne(const FileQuestion& question) {
  const std::vector<std::string> chosen = ask(question);
  return chosen.empty() ? std::nullopt : std::optional(chosen[0]);
}

// Leaves the saved document unset, so a file open in any window is refused for saving.
FileQuestion questionOf(const HVFileDialog& dialog, bool isSaving) {
  FileQuestion question;
  question.parent = dialog.parent ? GTK_WINDOW(dialog.parent->widget) : parentOfQuestion({});
  question.title = dialog.title ? utf8Of(dialog.title) : isSaving ? "Save As" : "Open";
  for (int32_t i = 0; i < dialog.filterCount; ++i) {
    const HVFileFilter& filter = dialog.filters[i];
    // A filter without an extension stands for every file.
    question.filters.push_back({utf8Of(filter.description), filter.extension ? filter.extension : ""});
  }
  question.proposedPath = utf8Of(dialog.initialName);
  question.isSaving = isSaving;
  question.severalAllowed = dialog.severalAllowed;
  return question;
}

bool openDialog(const HVFileDialog* dialog, int32_t* count, HSPath** paths) {
  const std::vector<std::string> chosen = ask(questionOf(*dialog, false));
  *count = int32_t(chosen.size());
  *paths = nullptr;
  // After Cancel the caller finds a count of 0 and no array.
  if (chosen.empty()) return false;
  *paths = static_cast<HSPath*>(allocate(chosen.size() * sizeof(HSPath)));
  // The array and the paths in it are made here and not released, so they pass to the caller.
  for (size_t i = 0; i < chosen.size(); ++i) (*paths)[i] = newLocalPath(chosen[i]);
  return true;
}

bool saveDialog(const HVFileDialog* dialog, HSFileSystem* fileSystem, HSPath* path) {
  const std::vector<std::string> chosen = ask(questionOf(*dialog, true));
  // The outputs are written only on success.
  if (chosen.empty()) return false;
  *fileSystem = localFileSystem();
  *path = newLocalPath(chosen[0]);
  return true;
}

bool chooseFolder(HSText prompt, HSFileSystem* fileSystem, HSPath* path) {
  // The slash makes the folder itself the parent path: "/docs/x/" opens in "/docs/x", but
  // "/docs/x" would open in "/docs". Without a present path the dialog uses the last folder.
  const std::string present = *path ? platformPath(*fileSystem, *path) + "/" : "";
  const std::optional<std::string> chosen = askForOne({.parent = parentOfQuestion({}),
                                                       .title = utf8Of(prompt),
                                                       .filters = {},
                                                       .proposedPath = present,
                                                       .isForFolder = true});
  if (!chosen) return false;
  *fileSystem = localFileSystem();
  *path = newLocalPath(*chosen);
  return true;
}

}  // namespace

std::vector<std::string> askFilesToOpen(HVDoc document, const std::string& neighbour) {
  return ask({parentOfQuestion(document), "Open", {kPdfFiles, kCommentFiles, kAllFiles}, neighbour, false, true});
}

std::optional<std::string> askFileToOpen(HVDoc document, const std::string& title,
                                         const std::function<void(GtkFileChooser*)>& prepare) {
  // With no proposed path, the dialog opens in the last folder.
  return askForOne({parentOfQuestion(document), title, {}, "", false, false, prepare});
}

void refuseOpenFile(HSFileSystem fileSystem, HSPath path, HVDoc saved) {
  const HVDoc holder = HavrView::documentOfFile(fileSystem, path);
  // Without a saved document, any window that holds the file is reason to refuse.
  if (holder && holder != saved)
    raise(kErrorFileAccess, "That file is open in another window. Close it first, or choose another name.");
}

void noteFolderOf(const std::string& path) {
  // A name without a slash tells no folder, and a passing folder may be gone by the next question.
  if (path.find('/') != path.npos && !isPassingFolder(path))
    lastFolder() = std::filesystem::path(path).parent_path().string();
}

// The document is also named as the saved one, so that it may be written over its own file.
std::optional<std::string> askFileToSave(HVDoc document, const std::string& proposedPath) {
  return askForOne({.parent = parentOfQuestion(document),
                    .title = "Save As",
                    .filters = {kPdfFiles, kAllFiles},
                    .proposedPath = proposedPath,
                    .isSaving = true,
                    .saved = document});
}

std::vector<std::string> askCommentFilesToImport(HVDoc document, const std::string& neighbour) {
  return ask(
      {parentOfQuestion(document), "Import Comments", {kCommentFiles, kPdfFiles, kAllFiles}, neighbour, false, true});
}

std::optional<std::string> askCommentFileToSave(HVDoc document, const std::string& proposedPath) {
  // No saved document is named, so even this document's own file is refused as a target.
  return askForOne({parentOfQuestion(document), "Export Comments", {kCommentFiles, kAllFiles}, proposedPath, true});
}

std::optional<std::string> askAnyFileToSave(HVDoc document, const std::string& title, const std::string& proposedName) {
  // Without filters no extension is added to what the person types.
  return askForOne({parentOfQuestion(document), title, {}, proposedName, true});
}

void provideFileDialogs() {
  gHavrViewHFT->provide<HavrView::openFileDialog, &openDialog>();
  gHavrViewHFT->provide<HavrView::chooseFolder, &chooseFolder>();
  gHavrViewHFT->provide<HavrView::saveFileDialog, &saveDialog>();
}

}  // namespace viewer
