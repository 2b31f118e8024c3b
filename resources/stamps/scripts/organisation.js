event.value = identity.abbreviation || identity.corporation;
