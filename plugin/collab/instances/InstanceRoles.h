// The two places that viewers of one user can take on one screen. Each is an X selection, which is free again as soon
// as its viewer has ended, in whatever way.
#pragma once

#include <optional>

enum class InstanceID { A, B };

constexpr InstanceID otherThan(InstanceID role) { return role == InstanceID::A ? InstanceID::B : InstanceID::A; }

bool hasDisplay();                     // the other two need one
std::optional<InstanceID> takeRole();  // the one that this viewer has, else a free one; none for a third viewer
bool isRoleTaken(InstanceID role);
