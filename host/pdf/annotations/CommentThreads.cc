/*
 * Keeps two mirrored maps for a page, from an annotation to the one it answers and from that one
 * back to its followers, and walks them to find groups, roots and threads. Questions first call
 * read(), which builds the maps once; later added, willBeRemoved and changed adjust them, or drop
 * them when a circle may be involved. Circles are cut before a walk starts, so walks need no guard
 * of their own. The functions for the table write /IRT and /RT through writeLink, whose enclosed
 * change brings the maps up to date.
 */
#include "host/pdf/annotations/CommentThreads.h"

#include <algorithm>

#include "host/api/CoreTool.h"
#include "host/api/HavrTextServices.h"
#include "host/core/Errors.h"
#include "host/pdf/annotations/Annotations.h"

namespace viewer {
namespace {

// Stands in for an empty result, so that repliesTo and membersOf can return references without
// adding an entry to followers_.
const std::vector<PDAnnot> kNobody;

// Sets a review state: it belongs to the thread but is no comment of its own.
bool isReviewState(PDAnnot annotation) { return annotationDictionary(annotation).hasKey("/StateModel"); }

// Taking away an entry that is not there returns before the change begins, so listeners hear
// nothing of it. Otherwise the change ends when this function returns, after the store was told,
// and the threads may then differ: hold no reference to their vectors across a call.
void writeLink(PDAnnot annotation, const char* key, QPDFObjectHandle value) {
  QPDFObjectHandle dictionary = annotationDictionary(annotation);
  const std::string entry = std::string("/") + key;
  if (value.isNull() && !dictionary.hasKey(entry)) return;
  const AnnotationChange change(annotation, key);
  dictionary.replaceKey(entry, value);  // null takes the entry away
  ObjectStore::of(dictionaryOf(annotation)).changed(dictionaryOf(annotation));
}

}  // namespace

// --- Reading and following the links -------------------------------------------------------------

void CommentThreads::read() {
  if (isRead_) return;
  links_.clear();
  followers_.clear();
  masters_.clear();
  roots_.clear();
  hadCircles_ = false;
  isRead_ = true;
  for (int32_t index = 0; index < list_.count(); ++index) readLink(list_.at(index));
  cutCircles();
}

void CommentThreads::readLink(PDAnnot annotation) {
  QPDFObjectHandle dictionary = objectOf(dictionaryOf(annotation));
  if (!dictionary.hasKey("/IRT")) return;
  QPDFObjectHandle target = dictionary.getKey("/IRT");
  if (!target.isDictionary()) return;
  const PDAnnot answered = annotationOf(list_.store().handleOf(target));
  // An annotation that names itself is a circle of one; it is dropped here, so cutCircles meets
  // only longer ones.
  if (answered == annotation) return;
  const bool isGroup = dictionary.getKey("/RT").isNameAndEquals("/Group");
  // An existing link would survive emplace, so changed() unlinks before it reads again. The target
  // may be off the page: linkOf checks that at each question, and the link takes effect once the
  // target joins the list.
  links_.emplace(annotation, Link{answered, isGroup});
  Followers& followers = followers_[answered];
  followers.all.insert(list_, annotation);
  if (isGroup) followers.members.insert(list_, annotation);
}

// Takes away only the annotation's own link. Those that answer it keep theirs, which linkOf
// ignores while their target is not in the list.
void CommentThreads::unlink(PDAnnot annotation) {
  auto link = links_.find(annotation);
  if (link == links_.end()) return;
  Followers& followers = followers_[link->second.target];
  followers.all.remove(list_, annotation);
  if (link->second.isGroup) followers.members.remove(list_, annotation);
  links_.erase(link);
}

// Each annotation remembers the start of the walk that first passed it, and a walk stops at one
// already seen, so long chains are passed only once. With A to B, B to C and C to B, the walk from
// A returns to B, which bears the same start: B and C form a circle, and A merely leads into it.
void CommentThreads::cutCircles() {
  std::unordered_map<PDAnnot, int32_t> seenFrom;
  for (int32_t start = 0; start < list_.count(); ++start) {
    PDAnnot annotation = list_.at(start);
    auto link = links_.find(annotation);
    while (link != links_.end() && seenFrom.emplace(annotation, start).second) {
      annotation = link->second.target;
      link = links_.find(annotation);
    }
    // An annotation seen from an earlier start belongs to a chain that was already examined, and
    // its circle, if any, is already cut.
    if (link == links_.end() || seenFrom[annotation] != start) continue;
    // The replies form a circle. Its first annotation in the page's list now counts as one that answers nobody.
    PDAnnot first = annotation;
    // Goes once around the circle; every annotation in it still has its link, so at() finds one
    // each time.
    for (PDAnnot next = link->second.target; next != annotation; next = links_.at(next).target)
      if (list_.isBefore(next, first)) first = next;
    unlink(first);
    hadCircles_ = true;
  }
}

bool CommentThreads::isFollowed(PDAnnot annotation) const {
  auto found = followers_.find(annotation);
  return found != followers_.end() && !found->second.all.empty();
}

// Most annotations that come and go are pop-ups, and neither answer nor are answered.
bool CommentThreads::mayBeInCircle(PDAnnot annotation) const {
  // Asks the dictionary for /IRT rather than links_, because a link that was cut is missing there.
  // Such a link may have to count again once the circle changes, which only a fresh read finds
  // out.
  return hadCircles_ && (isFollowed(annotation) || objectOf(dictionaryOf(annotation)).hasKey("/IRT"));
}

// Before the first read there is nothing to adjust. Ends are forgotten before the link is read,
// while later walks can still fill them anew. If the new link closes a circle, that very link is
// dropped.
void CommentThreads::added(PDAnnot annotation) {
  if (!isRead_) return;
  if (mayBeInCircle(annotation)) return forget();
  forgetEnds(annotation);
  readLink(annotation);
  auto link = links_.find(annotation);
  if (link == links_.end() || !leadsTo(link->second.target, annotation)) return;
  unlink(annotation);
  hadCircles_ = true;
}

// The ends are forgotten first, and the list must still hold the annotation, as its place there
// serves to take it out of the ordered followers.
void CommentThreads::willBeRemoved(PDAnnot annotation) {
  if (!isRead_) return;
  if (mayBeInCircle(annotation)) return forget();
  forgetEnds(annotation);
  unlink(annotation);
}

void CommentThreads::changed(PDAnnot annotation) {
  willBeRemoved(annotation);
  added(annotation);
}

// --- Questions -----------------------------------------------------------------------------------

bool CommentThreads::leadsTo(PDAnnot from, PDAnnot to) {
  read();
  // If nobody names the second annotation, no walk can arrive at it.
  if (from != to && repliesTo(to).empty()) return false;  // as of every new comment, however long its thread is
  while (from != to) {
    auto link = links_.find(from);
    if (link == links_.end()) return false;
    from = link->second.target;
  }
  return true;
}

const CommentThreads::Link* CommentThreads::linkOf(PDAnnot annotation) {
  read();
  auto link = links_.find(annotation);
  return link != links_.end() && list_.contains(link->second.target) ? &link->second : nullptr;
}

const std::vector<PDAnnot>& CommentThreads::repliesTo(PDAnnot annotation) {
  read();
  auto found = followers_.find(annotation);
  return found == followers_.end() ? kNobody : found->second.all.all();
}

const std::vector<PDAnnot>& CommentThreads::membersOf(PDAnnot master) {
  read();
  auto found = followers_.find(master);
  return found == followers_.end() ? kNobody : found->second.members.all();
}

PDAnnot CommentThreads::repliedTo(PDAnnot annotation) {
  const Link* link = linkOf(annotation);
  return link ? link->target : PDAnnot();
}

// Follows links to the last annotation, or with withinGroup only as far as group links go. If C is
// in the group of B and B replies to A, the master of C is B and its root is A. Whatever was
// passed is stored with the end, so the next walk from there stops at once; the end itself is not
// stored.
PDAnnot CommentThreads::endOf(PDAnnot annotation, Ends& known, bool withinGroup) {
  std::vector<PDAnnot> passed;
  for (const Link* link; (link = linkOf(annotation)) && (link->isGroup || !withinGroup); annotation = link->target) {
    if (const auto end = known.find(annotation); end != known.end()) {
      annotation = end->second;
      break;
    }
    passed.push_back(annotation);
  }
  for (const PDAnnot one : passed) known.emplace(one, annotation);
  return annotation;
}

void CommentThreads::forgetEnds(PDAnnot annotation) {
  // The end of a followed annotation may also be that of others further down, so everything goes.
  // With no followers, only its own entry can be stale.
  for (Ends* ends : {&masters_, &roots_}) isFollowed(annotation) ? ends->clear() : void(ends->erase(annotation));
}

PDAnnot CommentThreads::masterOf(PDAnnot annotation) { return endOf(annotation, masters_, true); }
PDAnnot CommentThreads::rootOf(PDAnnot annotation) { return endOf(annotation, roots_, false); }

// Goes depth first with a stack instead of recursion, so long chains do not exhaust the call
// stack. Replies are pushed in reverse to come out in list order: if A has replies B and D, and B
// has C, the result is A, B, C, D. Review states and group members are left out, but their replies
// are still visited.
std::vector<PDAnnot> CommentThreads::threadOf(PDAnnot root) {
  std::vector<PDAnnot> thread;
  std::vector<PDAnnot> waiting{root};  // the next one last
  while (!waiting.empty()) {
    const PDAnnot annotation = waiting.back();
    waiting.pop_back();
    if (masterOf(annotation) == annotation && !isReviewState(annotation)) thread.push_back(annotation);
    const std::vector<PDAnnot>& replies = repliesTo(annotation);
    waiting.insert(waiting.end(), replies.rbegin(), replies.rend());
  }
  return thread;
}

// --- For the table -------------------------------------------------------------------------------

namespace {

bool placeInThread(PDPage page, PDAnnot annotation, int32_t* index, int32_t* count) {
  PageAnnotations& onPage = annotationsOf(page);
  if (!onPage.list.contains(annotation)) return false;
  const std::vector<PDAnnot> thread = onPage.threads.threadOf(onPage.threads.rootOf(annotation));
  // A group member takes the place of its master. A review state is not in the thread, so the
  // answer is false and neither output is written.
  const auto place = std::find(thread.begin(), thread.end(), onPage.threads.masterOf(annotation));
  if (place == thread.end()) return false;
  *index = int32_t(place - thread.begin());
  *count = int32_t(thread.size());
  return true;
}

// The master comes first, then its members in list order, then null. That order permits the binary
// search for the previous one.
PDAnnot nextOfGroup(PDPage page, PDAnnot previous) {
  const AnnotationList& list = annotationsOf(page).list;
  CommentThreads& threads = annotationsOf(page).threads;
  const PDAnnot master = threads.masterOf(previous);
  const std::vector<PDAnnot>& members = threads.membersOf(master);
  auto next = members.begin();
  if (previous != master) {
    next = std::lower_bound(members.begin(), members.end(), previous,
                            [&](PDAnnot a, PDAnnot b) { return list.isBefore(a, b); });
    if (next != members.end()) ++next;
  }
  return next == members.end() ? PDAnnot() : *next;
}

void linkReply(PageAnnotations& onPage, PDAnnot parent, PDAnnot reply) {
  if (!parent) return writeLink(reply, "IRT", QPDFObjectHandle::newNull());
  // If B answers A, linking A to B is refused, because B already leads to A. The check comes
  // before the write, so a refusal changes nothing.
  if (onPage.threads.leadsTo(parent, reply))
    raise(kErrorBadParameter, "a comment cannot answer itself or one of its replies");
  writeLink(reply, "IRT", annotationDictionary(parent));
}

// A member loses /RT first, so in between it is a plain reply. When the master leaves, its first
// member takes over: from M with a, b and c, a becomes free of M, and b and c then name a.
void leaveGroup(PDPage page, PDAnnot annotation) {
  CommentThreads& threads = annotationsOf(page).threads;
  if (threads.masterOf(annotation) != annotation) {
    writeLink(annotation, "RT", QPDFObjectHandle::newNull());
    writeLink(annotation, "IRT", QPDFObjectHandle::newNull());
    return;
  }
  // A copy, because each write below changes the threads' own vector.
  const std::vector<PDAnnot> members = threads.membersOf(annotation);
  if (members.empty()) return;
  const PDAnnot heir = members.front();
  leaveGroup(page, heir);
  for (size_t i = 1; i < members.size(); ++i) writeLink(members[i], "IRT", annotationDictionary(heir));
}

void addToGroup(PDPage page, PDAnnot master, PDAnnot annotation) {
  CommentThreads& threads = annotationsOf(page).threads;
  // Joining by way of a member leads to the master, which keeps groups flat.
  master = threads.masterOf(master);
  if (threads.leadsTo(master, annotation)) raise(kErrorBadParameter, "an annotation cannot join its own group");
  // /IRT goes first: with /RT ahead, the annotation would briefly join the group of whatever it
  // answered before.
  writeLink(annotation, "IRT", annotationDictionary(master));
  writeLink(annotation, "RT", QPDFObjectHandle::newName("/Group"));
}

bool isInGroup(PDPage page, PDAnnot annotation) {
  CommentThreads& threads = annotationsOf(page).threads;
  return threads.masterOf(annotation) != annotation || !threads.membersOf(annotation).empty();
}

// True only if the count matches the whole group and all share one master: with two members, three
// annotations are needed. The master is written only on success.
bool masterOfList(PDPage page, PDAnnot* master, const PDAnnot* annotations, int32_t count) {
  if (count < 2) return false;
  CommentThreads& threads = annotationsOf(page).threads;
  const PDAnnot common = threads.masterOf(annotations[0]);
  if (threads.membersOf(common).size() + 1 != size_t(count)) return false;
  for (int32_t i = 1; i < count; ++i)
    if (threads.masterOf(annotations[i]) != common) return false;
  *master = common;
  return true;
}

}  // namespace

void provideCommentThreads() {
  HostTable& tool = *gCoreToolHFT;
  // Counts review states and group members too, so it can exceed the replies that threadOf lists.
  tool.provide<CoreTool::replyCount, [](PDPage page, PDAnnot annotation) {
    return int32_t(annotationsOf(page).threads.repliesTo(annotation).size());
  }>();
  tool.provide<CoreTool::replyAtIndex, [](PDPage page, PDAnnot annotation, int32_t index) {
    const std::vector<PDAnnot>& replies = annotationsOf(page).threads.repliesTo(annotation);
    // The sign is checked before the cast, which would turn -1 into a huge index.
    return index >= 0 && size_t(index) < replies.size() ? replies[size_t(index)] : PDAnnot();
  }>();
  tool.provide<CoreTool::repliedTo,
               [](PDPage page, PDAnnot annotation) { return annotationsOf(page).threads.repliedTo(annotation); }>();
  tool.provide<CoreTool::placeInThread, &placeInThread>();
  tool.provide<CoreTool::threadRoot,
               [](PDPage page, PDAnnot annotation) { return annotationsOf(page).threads.rootOf(annotation); }>();
  tool.provide<CoreTool::threadOriginal,
               [](PDPage page, PDAnnot annotation) { return annotationsOf(page).threads.masterOf(annotation); }>();
  tool.provide<CoreTool::showsNoPopup, [](PDPage page, PDAnnot annotation) {
    return annotationsOf(page).threads.masterOf(annotation) != annotation;
  }>();
  tool.provide<CoreTool::showsGroupIcon, [](PDPage page, PDAnnot annotation) {
    return !annotationsOf(page).threads.membersOf(annotation).empty();
  }>();
  tool.provide<CoreTool::firstOfGroup,
               [](PDPage page, PDAnnot annotation) { return annotationsOf(page).threads.masterOf(annotation); }>();
  tool.provide<CoreTool::nextOfGroup, &nextOfGroup>();
  tool.provide<CoreTool::addToGroup, &addToGroup>();
  tool.provide<CoreTool::leaveGroup, &leaveGroup>();
  tool.provide<CoreTool::masterOfList, &masterOfList>();
  tool.provide<CoreTool::linkReply,
               [](PDPage page, PDAnnot parent, PDAnnot reply) { linkReply(annotationsOf(page), parent, reply); }>();
  tool.provide<CoreTool::isInGroup, &isInGroup>();
}

}  // namespace viewer
