// Asks for a picture file or a page of a PDF file, and makes a form of it.
#include <gtk/gtk.h>

#include <cstdlib>
#include <filesystem>
#include <fstream>

#include "host/api/FormsPrivateHFT.h"
#include "host/api/HavrViewUserInterface.h"
#include "host/api/viewer/Redaction.h"
#include "host/core/Errors.h"
#include "host/core/FixedNumbers.h"
#include "host/core/IdleCalls.h"
#include "host/core/Texts.h"
#include "host/core/files/LocalFileSystem.h"
#include "host/core/files/OwnedPath.h"
#include "host/forms/FormsStart.h"
#include "host/forms/PictureFile.h"
#include "host/pdf/pages/PageContents.h"
#include "host/view/page/PageFiles.h"
#include "host/widgets/Alerts.h"
#include "host/widgets/Drawings.h"
#include "host/widgets/FileDialogs.h"
#include "host/widgets/Screen.h"
#include "host/widgets/Window.h"

namespace viewer {
namespace {

constexpr int kPreviewSize = 200;  // pixels

// Goes by the content and not the name. The mark may stand anywhere in the first 1024 bytes, as
// some files have other bytes before it; a shorter file leaves zeros at the end, which do not
// disturb the search.
bool isPDF(const std::string& path) {
  if (!g_file_test(path.c_str(), G_FILE_TEST_IS_REGULAR)) return false;
  std::string start(1024, '\0');
  std::ifstream(path, std::ios::binary).read(start.data(), std::streamsize(start.size()));
  return start.find("%PDF-") != start.npos;
}

// Opens a PDF file for as long as it lives, and never asks for a password.
class OpenPDF {
 public:
  explicit OpenPDF(const std::string& path)
      : handle_(PDModel::openDocument(OwnedPath(newLocalPath(path), nullptr).get(), nullptr, nullptr, true)) {}
  ~OpenPDF() { PDModel::closeDocument(handle_); }
  // A copy would close the same document a second time.
  OpenPDF(const OpenPDF&) = delete;
  OpenPDF& operator=(const OpenPDF&) = delete;

  operator PDDoc() const { return handle_; }

 private:
  const PDDoc handle_;
};

// --- Previews ----------------------------------------------------------------------------------------------

PictureRequest requestForPage(PDDoc document, int number) {
  const PageReference page(documentOf(document), number);
  HSFixedRect box;
  PDModel::pageShownBox(page, &box);
  // Takes right and top as width and height, which counts on a box with its corner at the origin.
  // The longer side becomes 200 pixels: a page of 612 by 792 points gets a scale of about 0.2525
  // and a width of 154.
  const double width = toDouble(box.right), height = toDouble(box.top), scale = kPreviewSize / std::max(width, height);
  return {.contents = contentsFile(document, number),
          .annotations = {},
          .paper = {},
          .scale = scale,
          .region = {0, 0, std::max(1, int(width * scale)), std::max(1, int(height * scale))}};
}

// Reads the file at preview size, turns it as its orientation says, and paints it on white,
// because the surface has no alpha and transparent parts need a ground.
Surface pictureOfFile(const std::string& path) {
  const OwnedPixbuf picture(gdk_pixbuf_apply_embedded_orientation(readPicture(path, kPreviewSize).get()));
  Surface surface(cairo_image_surface_create(CAIRO_FORMAT_RGB24, gdk_pixbuf_get_width(picture.get()),
                                             gdk_pixbuf_get_height(picture.get())));
  cairo_t* const cairo = cairo_create(surface.get());
  cairo_set_source_rgb(cairo, 1, 1, 1);
  cairo_paint(cairo);
  gdk_cairo_set_source_pixbuf(cairo, picture.get(), 0, 0);
  cairo_paint(cairo);
  cairo_destroy(cairo);
  return surface;
}

// A widget that shows a picture in its middle; nothing when the picture cannot be had. Pages are drawn by another
// process, and come when they are ready: whoever goes through a folder does not wait for them.
class Preview {
 public:
  GtkWidget* widget() const { return widget_; }

  void showFile(const std::string& path) {
    // Clearing first means that a file that fails to load leaves an empty preview and not the
    // picture of the file before.
    clear();
    if (path.empty()) return;
    // The temporary OpenPDF lives until draw has returned and is closed then, while the drawing
    // may still be going on. The request therefore has to carry what the renderer needs, and it
    // does so as a contents file.
    shielded([&] { isPDF(path) ? draw(requestForPage(OpenPDF(path), 0)) : show(pictureOfFile(path)); });
  }
  void showPage(PDDoc document, int number) {
    clear();
    shielded([&] { draw(requestForPage(document, number)); });
  }

 private:
  void clear() {
    // Must come before the picture is emptied and before the next request, or a late answer for
    // the earlier page could appear under the new choice.
    renderer_.giveUp();
    show({});
  }
  void show(Surface picture) {
    picture_ = std::move(picture);
    gtk_widget_queue_draw(widget_);
  }
  void draw(const PictureRequest& request) {
    // The callback holds this, as does the drawing function of the widget below, so a Preview has
    // to stay at its address while it is in use. Its users build it in place for that reason.
    renderer_.draw(request, [this](const Picture& picture) { show(picture.whole.surface()); });
  }

  void paint(cairo_t* cairo, int room, int depth) const {
    if (!picture_) return;
    const int width = cairo_image_surface_get_width(picture_.get()),
              height = cairo_image_surface_get_height(picture_.get());
    // Centres the picture: in a room of 202 a width of 154 starts at 24. The grey rectangle is one
    // pixel larger on each side and remains visible as a frame, which is why the widget asks for
    // two pixels more than the preview size.
    const int left = (room - width) / 2, top = (depth - height) / 2;
    cairo_set_source_rgb(cairo, 0.6, 0.6, 0.6);
    cairo_rectangle(cairo, left - 1, top - 1, width + 2, height + 2);
    cairo_fill(cairo);
    cairo_set_source_surface(cairo, picture_.get(), left, top);
    cairo_paint(cairo);
  }

  PageRenderer renderer_;
  Surface picture_;
  GtkWidget* const widget_ =
      newDrawing(kPreviewSize + 2, kPreviewSize + 2,
                 [this](cairo_t* cairo, int width, int height, const GdkColor&) { paint(cairo, width, height); });
};

// --- Questions ---------------------------------------------------------------------------------------------

std::optional<std::string> askForFile(HVDoc document, const std::string& title) {
  // Built in the callback, once there is a chooser to put it in, but declared out here because the
  // signal handler keeps a pointer to it after the callback has returned.
  std::optional<Preview> preview;
  return askFileToOpen(document, title, [&](GtkFileChooser* chooser) {
    GtkFileFilter *const usable = gtk_file_filter_new(), *const all = gtk_file_filter_new();
    gtk_file_filter_set_name(usable, "Pictures and PDF Files");
    gtk_file_filter_add_pixbuf_formats(usable);
    // File patterns heed the case of letters, so this one spells out both.
    gtk_file_filter_add_pattern(usable, "*.[pP][dD][fF]");
    for (const char* pattern : {"*.png", "*.jpg", "*.jpeg", "*.tif", "*.tiff", "*.gif", "*.bmp"})
      gtk_file_filter_add_pattern(usable, pattern);  // for desktops that know no types of file
    gtk_file_filter_set_name(all, "All Files");
    gtk_file_filter_add_pattern(all, "*");
    for (GtkFileFilter* filter : {usable, all}) gtk_file_chooser_add_filter(chooser, filter);
    gtk_file_chooser_set_preview_widget(chooser, preview.emplace().widget());
    gtk_file_chooser_set_use_preview_label(chooser, FALSE);
    // The plus sign turns the lambda into a plain function pointer, which the signal macro needs;
    // the preview comes in as the user data.
    g_signal_connect(chooser, "update-preview", G_CALLBACK(+[](GtkFileChooser* source, Preview* shown) {
                       gchar* const path = gtk_file_chooser_get_preview_filename(source);
                       // The path is null when nothing that has a local file name is selected; the
                       // empty string then just clears the preview.
                       shown->showFile(path ? path : "");
                       g_free(path);
                     }),
                     &*preview);
  });
}

// Pages count from 0. Without a screen the answer is the first.
std::optional<int> askForPage(PDDoc source, HVDoc document) {
  const int count = PDModel::countPages(source);
  // A single page needs no question. The caller has already refused a document without pages, for
  // which the range from 1 to count below would make no sense.
  if (count == 1 || !hasScreen()) return 0;
  const ModalLoop modal;
  // Signal handlers get one pointer, so the document and its preview travel together. The struct
  // lives on the stack until the dialog has been destroyed.
  struct Question {
    PDDoc source;
    Preview preview;
  } question{source, {}};
  GtkWidget* const dialog =
      gtk_dialog_new_with_buttons("Select Page", parentOfQuestion(document), GTK_DIALOG_MODAL, GTK_STOCK_CANCEL,
                                  GTK_RESPONSE_CANCEL, GTK_STOCK_OK, GTK_RESPONSE_OK, nullptr);
  GtkWidget *const column = gtk_vbox_new(FALSE, 12), *const row = gtk_hbox_new(FALSE, 6);
  GtkWidget *const label = gtk_label_new_with_mnemonic("_Page:"), *const number =
                                                                      gtk_spin_button_new_with_range(1, count, 1);
  gtk_label_set_mnemonic_widget(GTK_LABEL(label), number);
  gtk_entry_set_activates_default(GTK_ENTRY(number), TRUE);
  for (GtkWidget* part : {label, number, gtk_label_new(("of " + std::to_string(count)).c_str())})
    gtk_box_pack_start(GTK_BOX(row), part, part == number, TRUE, 0);
  for (GtkWidget* part : {question.preview.widget(), row}) gtk_box_pack_start(GTK_BOX(column), part, FALSE, FALSE, 0);
  gtk_container_set_border_width(GTK_CONTAINER(column), 12);
  gtk_container_add(GTK_CONTAINER(gtk_dialog_get_content_area(GTK_DIALOG(dialog))), column);
  gtk_dialog_set_default_response(GTK_DIALOG(dialog), GTK_RESPONSE_OK);
  gtk_window_set_resizable(GTK_WINDOW(dialog), FALSE);
  // The field has the value only when the typing is over.
  const auto showPage = +[](GtkEntry* field, Question* asked) {
    // Reads the text itself to follow the typing. Half-typed or empty text gives 0 or a number out
    // of range and leaves the last preview in place: in a document of 10 pages, typing 12 shows
    // page 1 after the first digit and then stays there.
    const int page = std::atoi(gtk_entry_get_text(field));
    if (page >= 1 && page <= PDModel::countPages(asked->source)) asked->preview.showPage(asked->source, page - 1);
  };
  g_signal_connect(number, "changed", G_CALLBACK(showPage), &question);
  // The handler was connected after the field got its first value, so page 1 has to be shown by a
  // direct call.
  showPage(GTK_ENTRY(number), &question);
  gtk_widget_show_all(column);
  gtk_widget_grab_focus(number);
  const bool isChosen = gtk_dialog_run(GTK_DIALOG(dialog)) == GTK_RESPONSE_OK;
  // Takes over text that was typed but not yet turned into a value; without it, the line below
  // could read the earlier number. Both must happen before the dialog and its field are destroyed.
  gtk_spin_button_update(GTK_SPIN_BUTTON(number));
  const int page = gtk_spin_button_get_value_as_int(GTK_SPIN_BUTTON(number)) - 1;
  gtk_widget_destroy(dialog);
  return isChosen ? std::optional(page) : std::nullopt;
}

// --- The form ----------------------------------------------------------------------------------------------

std::optional<QPDFObjectHandle> formOfPDF(const std::string& path, HVDoc document, ObjectStore& target) {
  // Closes the source on each way out, also when something raises, so the form has to be made in
  // the target document before this function ends.
  const OpenPDF source(path);
  // Asked before the page question, so that nobody picks a page that may not be copied.
  if (PDModel::requestPermission(source, kPermDocument, kPermCopy, nullptr) != kPermGranted)
    raise(kErrorBadParameter, "Its security settings do not allow copying from it.");
  if (PDModel::countPages(source) == 0) raise(kErrorBadParameter, "It has no pages.");
  const std::optional<int> number = askForPage(source, document);
  // Cancelling gives an empty answer and no error, so no message follows.
  if (!number) return {};
  const PageReference page(documentOf(source), *number);
  QPDFObjectHandle form = formOfPage(pageOf(page), target.pdf());
  const HSFixedRect paper = mediaBoxOf(pageOf(page).object);
  // Has to happen before formOfStampSize, which wraps this form in another one and scales it.
  PDModel::cropForm(target.handleOf(form), &paper);  // what the page hides would live on in each stamp
  return formOfStampSize(form, target.pdf());
}

// Answers true and sets the form only when one was made. After a cancelled question the answer is
// false and the caller's handle stays untouched.
bool chooseImageAsForm(MoxDoc objects, MoxObj* form, HVDoc document, HSText title) {
  const std::optional<std::string> path = askForFile(document, utf8Of(title));
  if (!path) return false;
  ObjectStore& store = ObjectStore::of(objects);
  std::optional<QPDFObjectHandle> made;
  const auto make = [&] {
    // The content decides, so a PDF file with the ending of a picture still goes the way of PDF
    // files.
    made = isPDF(*path) ? formOfPDF(*path, document, store) : formOfPictureFile(*path, store.pdf());
  };
  startedByPerson(make, document, "“" + std::filesystem::path(*path).filename().string() + "” cannot be used.");
  // Still empty when the person cancelled the page question or when the work raised.
  if (!made) return false;
  *form = store.handleOf(*made);
  store.changed(*form);
  return true;
}

}  // namespace

void providePictureChooser() { gFormsPrivHFT->provide<FormsPrivateHFT::chooseImageAsForm, &chooseImageAsForm>(); }

}  // namespace viewer
