/*
 * Keeps the appearance and placement entries of a comment whose normal appearance is not in a
 * per-document set of known forms, and writes them back later. of() takes the snapshot or returns
 * nothing, and putBack() restores it. wasDrawn() and forget() maintain the set by which of()
 * decides, so a form has to be reported before of() is asked about it.
 */
#include "plugin/model/GivenLook.h"

#include <algorithm>
#include <unordered_map>
#include <unordered_set>

#include "host/api/Mox.h"
#include "host/api/PDModel.h"
#include "plugin/appearance/objects/PIMox.h"
#include "plugin/model/CPDAnnot.h"
#include "plugin/model/Replies.h"

namespace {

// The forms that our models have drawn, by open document.
std::unordered_map<MoxDoc, std::unordered_set<MoxObj>>& drawnForms() {
  static auto& forms = *new std::unordered_map<MoxDoc, std::unordered_set<MoxObj>>;
  return forms;
}

std::array<HSAtom, 3> faceKeys() { return {N_K, R_K, D_K}; }
std::array<HSAtom, 3> placeKeys() { return {Rect_K, RD_K, CL_K}; }

// The values of a comment are gone some time after others took their place.
MoxObj copyOf(MoxObj value) { return value ? Mox::copyObject(value, Mox::documentOfObject(value), false) : MoxObj(); }

}  // namespace

std::optional<GivenLook> GivenLook::of(const CPDAnnot& comment) {
  const MoxObj dictionary = PDModel::annotationObject(comment.getAnnot());
  const MoxObj faces = Mox::entryValue(dictionary, AP_K), normal = Mox::entryValue(faces, N_K);
  const auto drawn = drawnForms().find(Mox::documentOfObject(dictionary));
  if (!normal || (drawn != drawnForms().end() && drawn->second.contains(normal))) return {};
  GivenLook look;
  // The arrays follow the order of faceKeys() and placeKeys(); putBack() relies on faces_[0] being
  // the normal appearance.
  std::ranges::transform(faceKeys(), look.faces_.begin(), [&](HSAtom key) { return Mox::entryValue(faces, key); });
  std::ranges::transform(placeKeys(), look.place_.begin(),
                         [&](HSAtom key) { return copyOf(Mox::entryValue(dictionary, key)); });
  return look;
}

void GivenLook::putBack(const CPDAnnot& comment) const {
  const MoxObj dictionary = PDModel::annotationObject(comment.getAnnot()), faces = PIMoxDictEnsure(dictionary, AP_K);
  if (Mox::entryValue(faces, N_K) == faces_[0]) return;
  const CPDEntryChange change(comment.getAnnot(), AP_K);  // of the rectangle nobody hears: it would be drawn anew
  for (size_t i = 0; i < faces_.size(); i++) Mox::putEntry(faces, faceKeys()[i], faces_[i]);
  // Read before the old rectangle returns, because MoveRepliesAlong() needs the one that is about
  // to be overwritten.
  HSFixedRect drawnAnew;
  PDModel::annotationRect(comment.getAnnot(), &drawnAnew);
  // Copied once more, so that the snapshot does not share its values with the dictionary and can
  // be put back again.
  for (size_t i = 0; i < place_.size(); i++) Mox::putEntry(dictionary, placeKeys()[i], copyOf(place_[i]));
  MoveRepliesAlong(comment.getAnnot(), drawnAnew);
}

void GivenLook::wasDrawn(MoxObj form, MoxObj before) {
  std::unordered_set<MoxObj>& forms = drawnForms()[Mox::documentOfObject(form)];
  // Erase comes before insert: if both are the same form, it stays in the set.
  if (before) forms.erase(before);
  forms.insert(form);
}

void GivenLook::forget(PDDoc document) { drawnForms().erase(PDModel::objectStore(document)); }
