// Gives every script context the objects "SOAP", "Net", "Net.SOAP" and "Net.HTTP".
#pragma once

void SOAPInit();
void SOAPTerm();
