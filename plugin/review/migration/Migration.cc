#include "plugin/review/migration/Migration.h"

#include <algorithm>
#include <set>
#include <unordered_map>
#include <unordered_set>

#include "host/api/HavrView.h"
#include "host/api/PDSRead.h"
#include "host/api/ScriptMembers.h"
#include "host/api/viewer/LongWork.h"
#include "host/api/viewer/TypedComments.h"
#include "host/api/viewer/WholeChange.h"
#include "plugin/collab/records/StateAnnots.h"
#include "plugin/core/CLazyAtom.h"
#include "plugin/core/CPDDoc.h"
#include "plugin/core/miTime.h"
#include "plugin/model/CHVActionHandler.h"
#include "plugin/model/CHVReviewRules.h"
#include "plugin/model/CPDAnnotFactory.h"
#include "plugin/model/CommentWords.h"
#include "plugin/platform/unix/ZStrings.h"
#include "plugin/review/migration/Anchors.h"
#include "plugin/review/migration/PageWords.h"
#include "plugin/review/migration/Placement.h"
#include "plugin/script/MethodChecks.h"
#include "plugin/ui/comments/TypedTexts.h"
#include "resources/strings/exchange.h"

namespace {
constinit const CLazyAtom MigrationNone_K{"MigrationNone"};
}  // namespace

namespace Migration {
namespace {

using Annots = std::vector<CPDAnnot*>;
using HavrViewUserInterface::LongWork;

struct Stopped {};  // by the person

// Called for each comment, since one page can have them all.
void letOthersWork() {
  if (LongWork::isToStop()) throw Stopped();
}

void setMigrationState(CPDAnnot* annot, HSAtom state) {
  if (const auto model = gCHVActionHandlers.find(MigrationStatus_K); model != gCHVActionHandlers.end())
    model->second.setState(annot, state);
}

int64_t whenChanged(const CPDAnnot* annot) { return miTimeSeconds(annot->getParam(modDate_K).toHSTimeRec()); }

// Only the first comment of a thread has a state of the migration.
CPDAnnot* firstOfThread(CPDAnnot* annot) {
  constexpr int kLongestThread = 1000;  // they may answer each other in a cycle
  for (int steps = 0; annot->getReferencedAnnot() && steps < kLongestThread; ++steps)
    annot = annot->getReferencedAnnot();
  return annot;
}

// What was said of the place of a copy, the oldest first. Nothing if no migration has brought it.
Annots migrationNotesOf(CPDAnnot* annot) {
  Annots notes = CHVActionHandler::getStates(firstOfThread(annot));
  std::erase_if(notes,
                [](const CPDAnnot* note) { return note->getParam(stateModel_K).toHSAtom() != MigrationStatus_K; });
  return notes;
}

// Answers when a migration last brought something to the thread. That a person has confirmed it since says nothing of
// the words on either side.
int64_t whenBrought(CPDAnnot* annot) {
  int64_t latest = 0;
  for (const CPDAnnot* note : migrationNotesOf(annot))
    if (const HSAtom state = note->getParam(state_K).toHSAtom();
        state == MigrationPending_K || state == MigrationDoubtful_K)
      latest = std::max(latest, whenChanged(note));
  return latest;
}

// The thread has something new, and is to be looked at again. A place that is in doubt stays so.
void letWait(CPDAnnot* thread) {
  const Annots notes = migrationNotesOf(thread);
  const bool isDoubtful = !notes.empty() && notes.back()->getParam(state_K).toHSAtom() == MigrationDoubtful_K;
  setMigrationState(thread, isDoubtful ? MigrationDoubtful_K : MigrationPending_K);
}

// The comments that were in the new document before. Copies keep their names.
class EarlierComments {
 public:
  explicit EarlierComments(PDDoc document) {
    for (int32_t page = 0, count = PDModel::countPages(document); page < count; ++page)
      for (CPDAnnot* const annot : gCPDAnnotFactory->getAnnotVectorForPage(document, page))
        byName_.emplace(annot->getParam(name_K).toEStr(), annot);
  }

  // The copies that earlier migrations have made. A mark whose words lie on several pages has one on each.
  Annots copiesOf(const CPDAnnot* annot) const {
    Annots copies;
    for (auto [named, last] = byName_.equal_range(annot->getParam(name_K).toEStr()); named != last; ++named)
      if (!migrationNotesOf(named->second).empty()) copies.push_back(named->second);
    return copies;
  }

 private:
  std::unordered_multimap<CEStr, CPDAnnot*> byName_;
};

// A reply to the copy with the words of the old version.
CPDAnnot* answerWithWords(const CPDAnnot* annot, const CPDAnnot* copy) {
  CAgg answer = annot->getParams({author_K, contents_K, richContents_K, modDate_K});
  answer[subject_K] = "From the old version";
  return KeepWordsInAnswer(*copy, std::move(answer), kUndoable);
}

// The comments of one page of the old document.
class PageMigration {
 public:
  PageMigration(const CDocComparison& comparison, int32_t page, const EarlierComments& earlier, Annots& copies)
      : comparison_(comparison), page_(page), copies_(copies) {
    for (CPDAnnot* const annot : gCPDAnnotFactory->getAnnotVectorForPage(comparison_.oldDocument(), page_)) {
      annots_.push_back(annot);
      for (CPDAnnot* const copy : earlier.copiesOf(annot)) {
        copyOf_.try_emplace(annot, copy);
        present_.emplace_back(annot, copy);
        earlierThreads_.insert(firstOfThread(copy));
      }
    }
  }

  void run() {
    for (const auto& [annot, copy] : present_) bringNewWords(annot, copy);
    for (const CPDAnnot* annot : annots_)
      if (!parentOf(annot)) copyWithParents(annot);
    for (const CPDAnnot* annot : annots_) copyWithParents(annot);
    // The states come last, because the newest one counts, and the replies may hold those of an earlier migration.
    for (const Placed& placed : placed_) {
      letOthersWork();
      for (CPDAnnot* const copy : placed.copies)
        setMigrationState(copy, placed.isSure ? MigrationPending_K : MigrationDoubtful_K);
    }
    for (CPDAnnot* const thread : renewed_) letWait(thread);
  }

 private:
  const CPDAnnot* parentOf(const CPDAnnot* annot) const {
    const CPDAnnot* const parent = annot->getReferencedAnnot();
    return parent && parent->getPage() == page_ ? parent : nullptr;
  }

  // Brings the words that were written into the old version since the last migration. When the copy has other ones by
  // now, too, both stay.
  void bringNewWords(const CPDAnnot* annot, CPDAnnot* copy) {
    CAgg runs = annot->getParam(richContents_K);
    const int64_t brought = whenBrought(copy);
    if (whenChanged(annot) < brought || isBlankText(runs) || !annot->getParam(stateModel_K).toEStr().isEmpty() ||
        annot->getParam(contents_K) == copy->getParam(contents_K))
      return;
    renewed_.insert(firstOfThread(copy));
    if (whenChanged(copy) > brought) {
      if (CPDAnnot* const answer = answerWithWords(annot, copy)) copies_.push_back(answer);
    } else {
      WriteTypedText(*copy, runs.toVector());
      copies_.push_back(copy);
    }
  }

  // If comments answer each other in a cycle, one of them answers nobody afterwards.
  void copyWithParents(const CPDAnnot* annot) {
    std::vector<const CPDAnnot*> line;
    for (std::unordered_set<const CPDAnnot*> seen; annot && !copyOf_.contains(annot) && seen.insert(annot).second;
         annot = parentOf(annot))
      line.push_back(annot);
    std::for_each(line.rbegin(), line.rend(), [this](const CPDAnnot* one) { copy(one); });
  }

  void copy(const CPDAnnot* annot) {
    letOthersWork();
    const CPDAnnot* const parent = parentOf(annot);
    if (const auto copyOfParent = copyOf_.find(parent); copyOfParent != copyOf_.end()) {
      copies_.push_back(migrateReply(comparison_, *annot, *parent, *copyOfParent->second));
      CPDAnnot* const thread = firstOfThread(copyOfParent->second);
      if (earlierThreads_.contains(thread) && annot->getParam(stateModel_K).toEStr().isEmpty()) renewed_.insert(thread);
    } else {
      const Placed& placed = placed_.emplace_back(migrateAnnot(comparison_, *annot));
      copies_.insert(copies_.end(), placed.copies.begin(), placed.copies.end());
    }
    copyOf_[annot] = copies_.back();
  }

  const CDocComparison& comparison_;
  const int32_t page_;
  Annots& copies_;
  Annots annots_;
  std::vector<std::pair<const CPDAnnot*, CPDAnnot*>> present_;  // with copies that earlier migrations have made
  std::set<CPDAnnot*> earlierThreads_, renewed_;                // the first comments of those
  std::vector<Placed> placed_;                                  // the copies that answer nobody
  std::unordered_map<const CPDAnnot*, CPDAnnot*> copyOf_;
};

Annots copyAll(const CDocComparison& comparison, LongWork& work) {
  Annots copies;
  const CPDUndoableBlock block(comparison.newDocument());
  const EarlierComments earlier(comparison.newDocument());
  for (int32_t page = 0, count = PDModel::countPages(comparison.oldDocument()); page < count; ++page) {
    if (!work.goesOn(page, count)) throw Stopped();
    gCPDAnnotFactory->drawPage(comparison.oldDocument(), page);
    PageMigration(comparison, page, earlier, copies).run();
  }
  return copies;
}

// --- For scripts ---------------------------------------------------------------------------------

// This is only for the viewer's own tests, which show that they are by an object that no script can make.
bool migrateAnnotsFrom(QSObject object, const char* name, QSArguments arguments, QSValue result) {
  QSObject feat = nullptr;
  const char* path = nullptr;
  bool assumeAuthorship = false;
  const QSParameter parameters[] = {
      {"Feat", &feat}, {"cDIPath", &path}, {"bAssumeAuthorship", &assumeAuthorship, QSParameter::kOptional}, {}};
  if (!ParseScriptArguments(object, name, arguments, parameters)) return false;
  if (!feat || std::string_view(QSHFT::className(feat)) != "Feat")
    return QSHFT::raiseError(object, name, arguments, kQSMissing, 0, "Feat");
  const CPDDoc target = QSHFT::privateHandle<PDDoc>(object, "PDDoc");
  if (!target.isValid() || !target.isPermitted(kPermAnnotations, kPermCreate))
    return QSHFT::raiseError(object, name, arguments, kQSNotAllowed, 0, nullptr);

  CPDDoc source;
  source.open(CHSPathName::fromDIPath(path), false);
  const bool isDone =
      guarded([&] { QSHFT::setValueBoolean(result, migrate(source, target, assumeAuthorship).has_value()); });
  const int32_t failure = Core::errorCode();
  source.close();
  if (!isDone) raiseHostError(failure);
  return true;
}

QSObject jsInit(void*, QSObject document) {
  const auto member = members::method<&migrateAnnotsFrom, members::Access::ownDocument>("migrateAnnotsFrom");
  members::addMember<members::AnyObject>(document, member);
  return document;
}

}  // namespace

std::optional<Annots> migrate(PDDoc source, PDDoc target, bool assumeAuthorship) {
  for (const PDDoc document : {source, target}) HavrViewUserInterface::endTyping(document);
  if (source == target || !gCPDAnnotFactory->hasAnnots(source)) return std::nullopt;
  const std::string text = miGetZString(IDS_MIGRATE_PROGRESS);
  LongWork work(HavrView::documentShowing(target), text.c_str());
  work.hold(HavrView::documentShowing(source));
  CDocComparison comparison(source, target, text);
  if (!comparison.doCompare()) return std::nullopt;
  WholeChange change(target);
  try {
    Annots copies = copyAll(comparison, work);
    // The store of a review at a web address takes nobody else's comments.
    if (assumeAuthorship || gCHVReviewRules->announcesImports(target)) AssumeAuthorship(copies);
    change.keep();
    return copies;
  } catch (const Stopped&) {
    return std::nullopt;
  }
}

void init() {
  addStateModel(MigrationStatus_K, IDS_MIGRATION_MODEL,
                {{MigrationNone_K, IDS_MIGRATION_MODEL_NONE},
                 {MigrationPending_K, IDS_MIGRATION_MODEL_PENDING},
                 {MigrationDoubtful_K, IDS_MIGRATION_MODEL_DOUBTFUL},
                 {MigrationConfirmed_K, IDS_MIGRATION_MODEL_ACCEPTED}},
                /*hidden=*/false, /*history=*/true);
  WordPointsInit();
  MigrationUI::registerAnchorFinder({
      &findSourceContext,
      [](PDDoc document, MoxObj element, int32_t firstPage, int32_t lastPage) {
        return getBBoxesFromStructureElement(document, element, firstPage, lastPage, true);
      },
      [](MoxObj element) { return PDSRead::structureType(element); },
  });
  QSHFT::registerObjectProcedure(&jsInit, "Doc", nullptr);
}

void term() {
  MigrationUI::registerAnchorFinder({});
  WordPointsTerm();
  gCHVActionHandlers.erase(MigrationStatus_K);
}

}  // namespace Migration
