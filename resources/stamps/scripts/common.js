// Stands before each of the other scripts. Dates are written so that they read the same in every country.
function twoDigits(number) { return (number < 10 ? "0" : "") + number; }
function dateOf(time) { return time.getFullYear() + "-" + twoDigits(time.getMonth() + 1) + "-" + twoDigits(time.getDate()); }
function timeOf(time) { return twoDigits(time.getHours()) + ":" + twoDigits(time.getMinutes()); }
