var now = new Date();
// The mark keeps a name that reads from right to left from drawing the date over to its side.
event.value = identity.name + "\u200E, " + dateOf(now) + ", " + timeOf(now);
