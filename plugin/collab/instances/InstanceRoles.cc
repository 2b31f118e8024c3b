/*
 * Marks the places of a user's viewers by owning X selections with agreed names. takeRole() claims
 * one for this viewer's top-level window, and isRoleTaken() tells whether a given one is held.
 */
#include "plugin/collab/instances/InstanceRoles.h"

#include <gdk/gdkx.h>
#include <gtk/gtk.h>
#include <pwd.h>
#include <unistd.h>

#include <string>

#include "host/api/Unix.h"

namespace {

GdkWindow* ownWindow() {
  GtkWidget* const widget = Unix::topLevelWidget();
  gtk_widget_realize(widget);
  return gtk_widget_get_window(widget);
}

Display* display() { return GDK_WINDOW_XDISPLAY(ownWindow()); }

Atom ConstructXAtomForInstance(InstanceID role) {
  const passwd* const user = getpwuid(geteuid());
  // User and screen are part of the name, so each pair has places of its own; a user without a
  // passwd entry goes by number.
  const std::string name = "_TOVRA_HAVRELA_70_" + std::string(role == InstanceID::A ? "A_" : "B_") +
                           Unix::instanceName() + "_havrread_" + (user ? user->pw_name : std::to_string(geteuid())) +
                           "_" + std::to_string(gdk_screen_get_number(gdk_window_get_screen(ownWindow()))) + "_";
  return XInternAtom(display(), name.c_str(), False);
}

Window ownerOf(InstanceID role) { return XGetSelectionOwner(display(), ConstructXAtomForInstance(role)); }

}  // namespace

bool hasDisplay() { return gdk_display_get_default() != nullptr; }

std::optional<InstanceID> takeRole() {
  const Window own = GDK_WINDOW_XID(ownWindow());
  // A viewer that has a place keeps it; without this, a second call could take the other one as
  // well.
  for (const InstanceID role : {InstanceID::A, InstanceID::B})
    if (ownerOf(role) == own) return role;
  for (const InstanceID role : {InstanceID::A, InstanceID::B}) {
    if (isRoleTaken(role)) continue;
    XSetSelectionOwner(display(), ConstructXAtomForInstance(role), own, CurrentTime);
    // The claim itself reports nothing, and another viewer may have been quicker, so the owner is
    // read back.
    if (ownerOf(role) == own) return role;
  }
  return std::nullopt;
}

bool isRoleTaken(InstanceID role) { return ownerOf(role) != None; }
