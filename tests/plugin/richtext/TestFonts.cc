// Fonts with licences of all kinds, as the tests of the host's texts have them.
#include "tests/host/text/TestFonts.cc"
