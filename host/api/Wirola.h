// Table "Wirola": HTTP requests, URLs and dates.
//
// A request is a file of httpFileSystem. Open a path of the kind "EFSOpenData", bind it to a client, set its headers
// and write its body. A write of no bytes, the first read or the close sends it. Reading gives the body of the reply;
// a negative count is one of the errors below. Redirects are not followed. Without a client nothing is ever sent.
#pragma once

#include "host/api/HostTable.h"
#include "host/api/HostTypes.h"

inline HFT gWirolaHFT = nullptr;

// A path of the kind "EFSOpenData" is made of this. A path of the kind "Cstring" is a bare URL; its request is a POST
// with a body, else a GET.
struct EFSOpenData {
  uint32_t size = sizeof(EFSOpenData);
  const char* url = "";
  const char* verb = "";
  int32_t reserved = 0;
};

enum EFSError : int32_t {
  kEFSAborted = -1,
  kEFSGeneral = -2,
  kEFSUnauthorized = -3,
  kEFSTimeOut = -5,
  kEFSServerNotFound = -6,
  kEFSProxyRefused = -7,
  kEFSNoConnection = -8,
  kEFSInvalidResponse = -9,
  kEFSBadCertificate = -11,
  kEFSTooLarge = -12,  // the reply
};

inline constexpr int32_t kNoEFSClient = -1;

enum EFSClientMode : int32_t {
  kEFSFileClient = 0,  // opens and saves documents: it may use the log-in that the user wrote into an address
  kEFSRequestClient = 1,
};

// Times are in milliseconds; 0 leaves a limit as it is.
struct EFSTimeLimits {
  uint32_t size = sizeof(EFSTimeLimits);
  const int32_t* connecting = nullptr;  // two numbers, of which the first counts
  int32_t silence = 0;                  // no byte moves in either direction
};

// Views into the URL that was split; they live as long as it does. Query and fragment lack their "?" and "#".
struct EFSUrlParts {
  struct Part {
    const char* text = "";
    int32_t length = 0;
  } scheme, user, password, host, path, query, fragment;
  int32_t port = 0;  // the scheme's own when none is written; 0 when it has none either
};

namespace Wirola {

HOST_OPERATION(gWirolaHFT, 2, start, void());
// Ends the requests that are under way; they report nothing.
HOST_OPERATION(gWirolaHFT, 3, stop, void());

// --- Clients -------------------------------------------------------------------------------------
// Asked for a log-in: answers with two texts on the host heap, or leaves them null, and the refusal is the reply.
// The server is "host" or "host:port", and is secure when it is reached by https; attempts count from 1. What the
// server accepts is remembered for the client, unless the request has client data.
using AuthenticationProcedure = void(const char* server, const char* realm, char** user, char** password,
                                     int32_t attempt, int32_t, void* clientData, int16_t isSecure);
HOST_OPERATION(gWirolaHFT, 16, setAuthenticationProcedure, void(int32_t client, AuthenticationProcedure* procedure));
HOST_OPERATION(gWirolaHFT, 18, enableAuthentication, void(int32_t client, int32_t on));
HOST_OPERATION(gWirolaHFT, 19, newClient, int32_t(const char* userAgent, const char* accept, int32_t));
HOST_OPERATION(gWirolaHFT, 20, deleteClient, void(int32_t client));
HOST_OPERATION(gWirolaHFT, 27, setClientMode, void(int32_t client, EFSClientMode mode));
HOST_OPERATION(gWirolaHFT, 29, setTimeLimits, void(int32_t client, const EFSTimeLimits* limits));
HOST_OPERATION(gWirolaHFT, 39, setProxyAuthenticationProcedure,
               void(int32_t client, AuthenticationProcedure* procedure));
HOST_OPERATION(gWirolaHFT, 40, enableProxyAuthentication, void(int32_t client, int32_t on));
// This counts for servers and proxies alike.
HOST_OPERATION(gWirolaHFT, 45, setClientAuthentication, void(int32_t client, int32_t on));

// --- Cookies: "name=value" -----------------------------------------------------------------------
// The first forgets the cookie of that name; after the second, requests to the URL's folder and below send it.
HOST_OPERATION(gWirolaHFT, 35, prepareCookie, void(const char* url, const char* cookie));
HOST_OPERATION(gWirolaHFT, 36, setCookie, void(const char* url, const char* cookie));

// --- Requests ------------------------------------------------------------------------------------
HOST_OPERATION(gWirolaHFT, 1000, httpFileSystem, HSFileSystem());
HOST_OPERATION(gWirolaHFT, 1001, bindRequest, void(HSFile request, int32_t client, void* clientData));
// Takes the place of a header of that name. A name that is no token is ignored, and so are "Host" and those
// that say where the body ends; values lose their line ends.
HOST_OPERATION(gWirolaHFT, 1002, setRequestHeader, void(HSFile request, const char* name, const char* value));
// The completion comes once, from the main loop, unless the file is closed first. No bytes and no error: the end.
using ReadCompletion = void(HSFile request, void* buffer, int32_t offset, int32_t requested, int32_t count,
                            int32_t error, void* clientData);
HOST_OPERATION(gWirolaHFT, 1004, readAsync,
               void(HSFile request, void* buffer, int32_t offset, int32_t count, ReadCompletion* completion,
                    void* clientData));
// The status is there from the first read on. Without a reply it is the error, or 0.
HOST_OPERATION(gWirolaHFT, 1005, responseStatus, int32_t(HSFile request));
// Answers a string on the host heap, or null. The case of the name does not matter.
HOST_OPERATION(gWirolaHFT, 1006, responseHeader, char*(HSFile request, const char* name));

// A run without a window (--script) ends when all files that are read with readAsync are closed. For answers from the
// network that come another way, this makes it wait, that many seconds from now at most. 0: they are not awaited any
// more.
HOST_OPERATION(gWirolaHFT, 1007, awaitAnswer, void(const void* who, int32_t seconds));

// --- URLs and dates ------------------------------------------------------------------------------
// Gives the normal form of an absolute URL; a path of this machine becomes a file URL. False when it does not fit.
HOST_OPERATION(gWirolaHFT, 1020, checkUrl, bool(const char* reference, char* buffer, int32_t size));
HOST_OPERATION(gWirolaHFT, 1021, resolveUrl, bool(const char* base, const char* reference, char* buffer, int32_t size));
HOST_OPERATION(gWirolaHFT, 1022, splitUrl, bool(const char* url, EFSUrlParts* parts));
// Reads the dates of mail and HTTP, and ISO 8601. For any other text it answers false and leaves the record as it is.
HOST_OPERATION(gWirolaHFT, 1023, parseDate, bool(const char* text, HSTimeRec* time));

}  // namespace Wirola
