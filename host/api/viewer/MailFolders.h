// The folders where mail programs put the attachments that somebody opens. They throw them away again: nobody should
// save there.
#pragma once

#include <algorithm>
#include <string_view>

// The first ones are those of this system; the others lie on disks that came from elsewhere.
inline constexpr std::string_view kMailFolders[] = {
    "/tmp/mozilla_",
    "/.cache/evolution/tmp/",
    "/tmp/messageviewer_",
    "/.claws-mail/mimetmp/",
    "Qualcomm/Eudora/attach",
    "qualcomm/eudora/attach",
    "Temporary Internet Files/OLK",
    "Temporary Internet Files/Content.IE5",
    "Temp/E.Lotus.Notes.Data",
    "Temp/notes",
    "/Library/Mail/",
    "/Library/Mail Downloads/",
    "/Temporary Items/com.apple.mail.drag",
    "/Microsoft User Data/Saved Attachments/",
    "/Eudora Folder/Parts Folder/",
};

inline bool isInMailFolder(std::string_view path) {
  return std::ranges::any_of(kMailFolders, [path](std::string_view folder) { return path.find(folder) != path.npos; });
}
