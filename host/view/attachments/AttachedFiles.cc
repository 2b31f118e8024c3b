// Files that are attached to comments: their names and icons, saving them, and opening those that can do no harm.
#include <gtk/gtk.h>
#include <sys/stat.h>

#include <map>

#include "host/api/CoreTool.h"
#include "host/api/viewer/Attachments.h"
#include "host/core/Encodings.h"
#include "host/core/Errors.h"
#include "host/core/Texts.h"
#include "host/core/files/Files.h"
#include "host/core/files/HarmlessFileName.h"
#include "host/core/files/Streams.h"
#include "host/pdf/annotations/Annotations.h"
#include "host/pdf/objects/EmbeddedFiles.h"
#include "host/pdf/objects/ObjectStore.h"
#include "host/view/ViewStart.h"
#include "host/view/attachments/FileTypes.h"
#include "host/view/page/ShownDocuments.h"
#include "host/view/window/DocumentCommands.h"
#include "host/widgets/Alerts.h"
#include "host/widgets/FileDialogs.h"
#include "host/widgets/Screen.h"

namespace viewer {
namespace {

QPDFObjectHandle specificationOf(PDFileSpec file) { return objectOf({file.index, file.generation}); }

std::string quoted(const std::string& name) { return "\"" + name + "\""; }

// Takes over a text that GLib has made.
std::string taken(gchar* text) {
  // GLib answers null when it fails; that becomes an empty string here. The text is copied before
  // g_free() takes the original away.
  const std::string copy = text ? text : "";
  g_free(text);
  return copy;
}

// The name is the one that harmlessFileName() answered, not the path in the document; the dialog,
// the alerts and the copy on disk all use it. The contents are held in memory as a whole.
struct AttachedFile {
  std::string name, contents;
};

// Answers nothing, after an alert, when the document does not hold the file.
std::optional<AttachedFile> readOrAlert(HVDoc document, QPDFObjectHandle specification) {
  AttachedFile file{harmlessFileName(pathOfEmbedded(specification)), {}};
  // Fills the file through a reference, so the contents are complete only once startedByPerson()
  // has answered true; the optional is made after that.
  const auto read = [&] { file.contents = embeddedData(specification); };
  return startedByPerson(read, document, "The attached file could not be read.") ? std::optional(file) : std::nullopt;
}

void save(HVDoc document, const AttachedFile& file) {
  // Without a path nothing is written and no alert follows.
  const std::optional<std::string> path = askAnyFileToSave(document, "Save Attached File", file.name);
  if (path)
    startedByPerson([&] { writeWholeFile(*path, file.contents); }, document,
                    quoted(file.name) + " could not be saved.");
}

// --- Opening ------------------------------------------------------------------------------------------

// The copy lies in a new folder that only the user can enter. Nobody is to think that changes to it reach the document.
std::string writeReadOnlyCopy(const AttachedFile& file) {
  // g_mkdtemp_full() writes the real name over the six X's in place, which is why the string is
  // not const and is handed over as data(). The new folder makes the path unique even when the
  // same attachment is opened twice.
  std::string folder = temporaryFolder() + "/attachment-XXXXXX";
  if (!g_mkdtemp_full(folder.data(), S_IRWXU)) raise(kErrorGeneric, g_strerror(errno));
  const std::string path = folder + "/" + file.name;
  writeWholeFile(path, file.contents, false);
  // Comes after the writing, as the mode 0400 leaves nobody the right to write. If it fails, the
  // path is not answered, so a copy that can still be changed is not opened.
  if (chmod(path.c_str(), S_IRUSR) != 0) raise(kErrorGeneric, g_strerror(errno));
  return path;
}

// Shows the copy as a temporary file: Save asks for a name, so that no work is lost with the copy.
void showInViewer(const std::string& path) {
  // The opened document is found again by its path, which belongs to this copy alone because of
  // its new folder. If no shown document has that path, nothing is marked.
  openFiles({path});
  for (const HVDoc opened : shownDocuments())
    if (shownOf(opened).path() == path) PDModel::setDocumentFlags(shownOf(opened).document(), kDocTemporary);
}

// What is raised here ends in the alert of open(), which runs this inside startedByPerson().
void showOnDesktop(const std::string& path) {
  if (!hasScreen()) raise(kErrorGeneric, "There is no desktop to show it on.");
  // gtk_show_uri() wants an address, not a path: "my notes.txt" has to become "my%20notes.txt".
  // Should the conversion fail, the address is empty.
  const std::string address = taken(g_filename_to_uri(path.c_str(), nullptr, nullptr));
  if (!gtk_show_uri(nullptr, address.c_str(), gtk_get_current_event_time(), nullptr))
    raise(kErrorGeneric, "No program on this computer opens files of its type. You can save it instead.");
}

// The judgement comes before the question, since it decides which question is put. Only after the
// answer kOpen is a copy written to disk; saving goes through save() and its own dialog.
void open(HVDoc document, const AttachedFile& file) {
  enum { kOpen = 1, kSave, kCancel };
  const Opening opening = openingOf(file.name, file.contents);
  const std::string type = taken(g_content_type_get_description(contentTypeOf(file.name, file.contents).c_str()));
  const std::string named = quoted(file.name) + " (" + type + ")";
  // Worded for a file that may be opened; the branch below rewrites it for one that may not.
  Alert alert{.document = document,
              .icon = kAlertQuestion,
              .message = "Open the attached file " + named + "?",
              .detail = "Open it only if you trust whoever has attached it.",
              .buttons = {{kOpen, "&Open"}, {kSave, "&Save..."}, {kCancel, "Cancel"}}};
  if (opening == Opening::kNever) {
    alert.icon = kAlertCaution;
    alert.message = "The attached file " + named + " can only be saved.";
    alert.detail = "Files of this type can harm your computer, or its contents are not what its name says.";
    // Takes away the Open button, so that one has to stay first in the list above. Save and Cancel
    // are left.
    alert.buttons.erase(alert.buttons.begin());
  }
  const int answer = showAlert(alert);
  if (answer == kSave) return save(document, file);
  // Asks for kNever again although its alert has no Open button: whatever number showAlert()
  // answers, such a file does not get past this line.
  if (answer != kOpen || opening == Opening::kNever) return;
  // Writing the copy and showing it are one piece of work, so a failure in either leads to the
  // same alert.
  const auto show = [&] {
    const std::string path = writeReadOnlyCopy(file);
    opening == Opening::kInViewer ? showInViewer(path) : showOnDesktop(path);
  };
  startedByPerson(show, document, quoted(file.name) + " could not be opened.");
}

void openAttachment(HVDoc document, const HVAttachmentPlace* place) {
  // The place names a comment by its page and its index among the page's annotations; the file
  // hangs on that comment's /FS entry. It is read before any question is asked, because
  // openingOf() needs the contents.
  const PDAnnot comment =
      PDModel::annotationAt(PageReference(documentOf(shownOf(document).document()), place->page), place->index);
  if (const auto file = readOrAlert(document, annotationDictionary(comment).getKey("/FS"))) open(document, *file);
}

// --- Icons --------------------------------------------------------------------------------------------

// Answers a PNG. The papers in a theme's icons are often white, as the rows of lists are: a thin edge sets them off.
std::string pictureWithEdge(const GdkPixbuf* icon) {
  // Has exactly the size of the icon, so the edge shows only where the icon leaves transparent
  // pixels inside its own bounds.
  cairo_surface_t* const surface =
      cairo_image_surface_create(CAIRO_FORMAT_ARGB32, gdk_pixbuf_get_width(icon), gdk_pixbuf_get_height(icon));
  cairo_t* const canvas = cairo_create(surface);
  constexpr struct { int x, y; } kSides[] = {{-1, 0}, {1, 0}, {0, -1}, {0, 1}};
  // Each round paints the icon one pixel aside into a group and uses only the group's opacity as a
  // mask for black at 0.4. Just outside a straight side one copy falls, giving 0.4; where two
  // overlap, as in an inner corner, it is 1 - 0.6 * 0.6 = 0.64.
  for (const auto& side : kSides) {
    cairo_push_group(canvas);
    gdk_cairo_set_source_pixbuf(canvas, icon, side.x, side.y);
    cairo_paint(canvas);
    cairo_pattern_t* const shape = cairo_pop_group(canvas);
    cairo_set_source_rgba(canvas, 0, 0, 0, 0.4);
    cairo_mask(canvas, shape);
    cairo_pattern_destroy(shape);
  }
  // Has to come last: it covers the dark copies wherever the icon itself is opaque, so that only
  // the rim remains.
  gdk_cairo_set_source_pixbuf(canvas, icon, 0, 0);
  cairo_paint(canvas);
  cairo_destroy(canvas);
  std::string bytes;
  cairo_surface_write_to_png_stream(
      surface,
      [](void* end, const unsigned char* data, unsigned length) {
        // Cairo hands the PNG over in several pieces, so each is appended to what is already
        // there.
        static_cast<std::string*>(end)->append(reinterpret_cast<const char*>(data), length);
        return CAIRO_STATUS_SUCCESS;
      },
      &bytes);
  cairo_surface_destroy(surface);
  return bytes;
}

// Answers null when the theme has no icon for the type or its picture cannot be loaded.
HVIconBundle newIconOfType(const std::string& type, int pixels) {
  GIcon* const names = g_content_type_get_icon(type.c_str());
  // The GIcon may list several names, from the exact type to a general one, and the theme takes
  // what it has. Forcing the size scales a picture that the theme holds only in another size.
  GtkIconInfo* const found =
      gtk_icon_theme_lookup_by_gicon(gtk_icon_theme_get_default(), names, pixels, GTK_ICON_LOOKUP_FORCE_SIZE);
  g_object_unref(names);
  if (!found) return nullptr;
  GdkPixbuf* const picture = gtk_icon_info_load_icon(found, nullptr);
  gtk_icon_info_free(found);
  if (!picture) return nullptr;
  const HVIconImage image{openReadStream(pictureWithEdge(picture))};
  g_object_unref(picture);
  return HavrView::newIconBundle(0, &image, 1);
}

// Finds the icon by the name alone: lists ask for many, and files can be large.
HVIconBundle iconOfName(const std::string& path, int pixels) {
  // Kept for the whole run and keyed by type and size, so "a.txt" and "b.txt" share one bundle at
  // 16 pixels. Callers therefore get a shared bundle, not one of their own.
  static auto& icons = *new std::map<std::pair<std::string, int>, HVIconBundle>;
  if (path.empty() || !hasScreen()) return nullptr;
  const auto [icon, isNew] = icons.try_emplace({contentTypeOf(harmlessFileName(path), {}), pixels});
  // A null answer is kept as well, so a type without an icon is looked up only once per size.
  if (isNew) icon->second = newIconOfType(icon->first.first, pixels);
  return icon->second;
}

}  // namespace

void provideAttachedFiles() {
  HostTable& table = *gHavrViewUserInterfaceHFT;
  // Ignores its second argument: icons for file specifications have 24 pixels. Those for plain
  // names below have 32 or 16.
  table.provide<HavrViewUserInterface::iconOfFilespec,
                [](PDFileSpec file, int32_t) { return iconOfName(pathOfEmbedded(specificationOf(file)), 24); }>();
  table.provide<HavrViewUserInterface::iconOfFileName,
                [](HSText name, bool large) { return iconOfName(utf8Of(name), large ? 32 : 16); }>();
  table.provide<HavrViewUserInterface::openAttachment, &openAttachment>();
  // Saves without the question that open() puts, as nothing is opened here.
  table.provide<HavrViewUserInterface::saveEmbeddedFile, [](PDFileSpec specification, HVDoc document) {
    if (const auto file = readOrAlert(document, specificationOf(specification))) save(document, *file);
  }>();
  gCoreToolHFT->provide<CoreTool::displayNameOfFile, [](PDFileSpec file) {
    const std::string path = pathOfEmbedded(specificationOf(file));
    // Cuts at the last slash of either kind: "papers\plan.pdf" gives "plan.pdf". Without a slash
    // find_last_of() answers npos, and npos + 1 is 0, so the whole path stays.
    return newText(fromUTF8(path.substr(path.find_last_of("/\\") + 1)));
  }>();
}

}  // namespace viewer
