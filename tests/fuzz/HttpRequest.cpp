/*
 * Checks that a request is whole both when read at once and in pieces of 977 bytes, or in neither
 * case, and with the same body.
 */
#include "localserver/community/RequestReader.h"
#include "tests/fuzz/Fuzz.h"

FUZZ(HttpRequest, "GET /a/b?c HTTP/1.1\r\nHost:x\r\n\r\n",
     "POST / HTTP/1.1\r\nHost:x\r\nContent-Length: 5\r\n\r\nhello and more") {
    tilvora::localserver::RequestReader whole, pieces;
    whole.add(bytes);
    for (size_t at = 0; at < bytes.size(); at += 977) pieces.add(bytes.substr(at, 977));
    if (whole.isWhole() != pieces.isWhole()) std::abort();
    if (whole.isWhole() && whole.request().body != pieces.request().body) std::abort();
}
