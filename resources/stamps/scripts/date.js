event.value = dateOf(new Date());
