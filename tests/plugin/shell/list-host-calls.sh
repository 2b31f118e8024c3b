#!/bin/sh
# Writes, as C++, which operations of the host a plug-in calls: list-host-calls.sh LIBRARY OUTPUT, from the root folder.
# Each of them has a symbol of its own in the library (see HostOperation).
set -e
{
  grep -rl '^inline HFT' host/api | sort | sed 's/.*/#include "&"/'
  echo 'constexpr HostCall kHostCalls[] = {'
  nm --demangle "$1" | grep -o 'HostOperation<&(*[A-Za-z0-9_]*)*, [0-9]*' | tr -d '&()' | sort -u |
    sed 's/HostOperation<\(.*\), \(.*\)/    {"\1", \&\1, \2},/'
  echo '};'
} > "$2"
