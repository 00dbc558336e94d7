/*
 * Reads the same bytes as one block and in pieces of 977, and aborts when the two replies differ
 * in their failure or their body.
 */
#include "base/HttpReader.h"

#include "tests/fuzz/Fuzz.h"

FUZZ(Http, "HTTP/1.1 200 OK\r\nContent-Length: 5\r\n\r\nhello",
     "HTTP/1.1 200 OK\r\nTransfer-Encoding: chunked\r\n\r\n3\r\nhel\r\n2\r\nlo\r\n0\r\n\r\n",
     "HTTP/1.0 302 x\nLocation: /a\n\nrest") {
    tilvora::HttpReader whole(50'000), pieces(50'000);
    whole.add(bytes);
    whole.end();
    for (size_t at = 0; at < bytes.size(); at += 977) pieces.add(bytes.substr(at, 977));
    pieces.end();
    if (whole.reply().failure != pieces.reply().failure || whole.reply().body != pieces.reply().body) std::abort();
}
