// Makes an open document part of a review or an approval: writes its record, and does what follows from that.
#pragma once

#include <optional>
#include <string>

#include "plugin/collab/records/CWorkflowInfo.h"

// What a script says of the review. Texts and dates may be missing.
struct Invitation {
  CHSText initiator = nullptr;  // none: it begins here
  CHSText invitees = nullptr, cc = nullptr, bcc = nullptr;
  CEStr initScript;
  CWorkflowInfo::Date sentDate, deadDate;
  bool showsInterface = true;  // questions, alerts and help
};

struct ReviewInvitation : Invitation {
  struct Shared {
    std::string id, source, driver;
  };
  std::optional<Shared> shared;  // none: by e-mail, or in a browser
  bool commentingToolbar = true, advancedToolbar = false, measuringToolbar = false;
  bool isOriginal = false;  // this file is not to be overwritten unasked
  bool isWished = false;    // the person wants to join, after an earlier No
};

struct ApprovalInvitation : Invitation {
  bool isInitiating = false;
  bool initiatorWantsEmail = true;
};

enum class Registration {
  kDone,
  kDeclined,        // by the person; nothing was written
  kSavedElsewhere,  // another file has this review already
};

// The person is asked before a shared review that is new to them: nothing is written or fetched until they agree. The
// document may close during the question.
Registration RegisterReview(HVDoc view, const ReviewInvitation& invitation);
Registration RegisterApproval(HVDoc view, const ApprovalInvitation& invitation);
