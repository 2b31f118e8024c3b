/*
 * Lets a script propose a mail and gives back what the person made of it. The script's arguments
 * are parsed into EmailArguments, with the flags for the dialog going straight into its mail
 * record. The texts are then checked and copied into that record, which the dialog edits in place.
 * The answer object is built from the same record, and only if the dialog was confirmed.
 */
#include "plugin/collab/script/invitation/EmailMembers.h"

#include "host/api/HavrView.h"
#include "plugin/collab/records/CTDMEmailReview.h"
#include "plugin/collab/records/ReviewEnvironment.h"
#include "plugin/collab/script/MemberArguments.h"
#include "plugin/script/HQSUtil.h"
#include "plugin/script/ScriptFace.h"
#include "plugin/script/ScriptHandles.h"

namespace collabscript {
namespace {

struct EmailArguments {
  // Null means that the script did not give the argument, which matters for "title" and "attach":
  // there the record's own value then stays.
  HSText to = nullptr, toShow = nullptr, cc = nullptr, bcc = nullptr, subj = nullptr, attach = nullptr;
  HSText msgLabel = nullptr, msg = nullptr, title = nullptr, inst1 = nullptr, inst2 = nullptr;
  QSValue deadDate = nullptr, doc = nullptr;
  const char* helpID = "";
  bool deadDateDisabled = false, reviewStatusDisabled = false;
  // Replying to all is off unless the script passes replyToAllDisabled as false. The answer has
  // "replyToAll" only in that case.
  EmailReviewTDMDialogInfoRec mail{.noReplyAll = true};
};

EmailArguments parsed(const MemberCall& call) {
  EmailArguments given;
  call.parse({{"to", &given.to, kOptional},
              {"toShow", &given.toShow, kOptional},
              {"cc", &given.cc, kOptional},
              {"bcc", &given.bcc, kOptional},
              {"subj", &given.subj, kOptional},
              {"attach", &given.attach, kOptional},
              {"msgLabel", &given.msgLabel, kOptional},
              {"msg", &given.msg, kOptional},
              {"title", &given.title, kOptional},
              {"inst1", &given.inst1, kOptional},
              {"inst2", &given.inst2, kOptional},
              {"deadDate", &given.deadDate, kOptional},
              {"helpID", &given.helpID, kOptional},
              {"toDisabled", &given.mail.toReadOnly, kOptional},
              {"useToShow", &given.mail.useAlternativeTo, kOptional},
              {"toSelected", &given.mail.selectTo, kOptional},
              {"ccDisabled", &given.mail.ccReadOnly, kOptional},
              {"bccDisabled", &given.mail.bccReadOnly, kOptional},
              {"subjDisabled", &given.mail.subjectReadOnly, kOptional},
              {"msgDisabled", &given.mail.messageReadOnly, kOptional},
              {"deadDateDisabled", &given.deadDateDisabled, kOptional},
              {"replyToAllDisabled", &given.mail.noReplyAll, kOptional},
              {"reviewStatusDisabled", &given.reviewStatusDisabled, kOptional},
              {"doc", &given.doc, kOptional}});
  return given;
}

void fillTexts(const MemberCall& call, EmailArguments& given, HVDoc shown) {
  // Without a shown document "%docname%" is replaced by nothing.
  const CHSText documentName = shown ? GimmeFileName(shown) : CHSText();
  constexpr bool kNamesDocument = true;
  const auto text = [&](HSText value, size_t limit, bool namesDocument = false) {
    CHSText filled = value ? CHSText(value) : CHSText();
    if (namesDocument) filled.replace("%docname%", documentName);
    // The limit applies after the replacement: a subject of 2040 characters with "%docname%" in it
    // is refused if a name of 20 characters takes the place of those 9, as that makes 2051.
    if (filled.charLen() > limit) call.refuse(kQSBadArguments, "a text is too long");
    return filled;
  };
  EmailReviewTDMDialogInfoRec& mail = given.mail;
  mail.to = text(given.to, 10240);
  mail.alternativeTo = text(given.toShow, 5120);
  mail.cc = text(given.cc, 10240);
  mail.bcc = text(given.bcc, 10240);
  mail.subject = text(given.subj, 2048, kNamesDocument);
  mail.message = text(given.msg, 51200, kNamesDocument);
  mail.messageLabel = text(given.msgLabel, 1024);
  if (given.title) mail.title = text(given.title, 1024, kNamesDocument);
  if (given.attach) mail.attachmentName = text(given.attach, 1024);
  // The temporary CHSText lives until the whole statement ends, so the handle from get() stays
  // valid during the call.
  mail.helpID = text(CHSText(given.helpID).get(), 512).utf8();
  mail.firstText = text(given.inst1, 1024, kNamesDocument);
  mail.secondText = text(given.inst2, 1024);
}

// The dialog has no field for the deadline: it comes back as it was given.
void answerWith(const MemberCall& call, const EmailArguments& given) {
  const QSContext context = call.context();
  const EmailReviewTDMDialogInfoRec& mail = given.mail;
  QSObject result = QSHFT::newObject(context, kEngineOwns, "Object", nullptr);
  if (!result) call.refuse(kQSMissing);
  const std::pair<const char*, const CHSText*> texts[] = {
      {"to", &mail.to}, {"cc", &mail.cc}, {"bcc", &mail.bcc}, {"subj", &mail.subject}, {"msg", &mail.message}};
  for (const auto& [name, text] : texts)
    setScriptProperty(result, name, QSHFT::newTextValue(context, kEngineOwns, text->get()));
  // The property is left out, not set to false, when the person had no choice about it.
  if (!mail.noReplyAll)
    setScriptProperty(result, "replyToAll", QSHFT::newBooleanValue(context, kEngineOwns, mail.replyAll));
  // "deadDate" is missing from the answer if it was disabled, not given, or holds no time.
  if (HSTimeRec deadline; !given.deadDateDisabled && given.deadDate && QSValGetTime(given.deadDate, deadline)) {
    const ScriptValue date(context);
    QSValSetTime(date, deadline);
    setScriptProperty(result, "deadDate", date);
  }
  call.answer(result);
}

// A document's script can open it no more often than any other dialog.
void collectEmailInfo(const MemberCall& call) {
  EmailArguments given = parsed(call);
  // The "doc" argument decides both the document name in the texts and the window of the dialog.
  // Without a view for it, the dialog belongs to the script's own document, but the name stays
  // empty.
  const HVDoc sent = ViewOf(DocumentOf(given.doc));
  fillTexts(call, given, sent);
  // Set after parsing and from the context alone, so no argument of the script can switch the
  // warning off.
  given.mail.warns = !QSHFT::isPrivileged(call.context());
  // The refusal is tested first, so a refused call opens no dialog. Refused and cancelled calls
  // alike set no answer object.
  if (!QSHFT::refusesDialog() && ShowEmailReviewTDMDialog(sent ? sent : documentOfScript(), given.mail))
    answerWith(call, given);
}

// Scripts without privileges may call this too, which is why collectEmailInfo sets the warning and
// asks refusesDialog.
constexpr Member kMembers[] = {method<collectEmailInfo, Access::anybody>("collectEmailInfo")};

}  // namespace

Members EmailMembers() { return kMembers; }

}  // namespace collabscript
