event.value = identity.name;
