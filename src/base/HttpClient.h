#pragma once

#include <memory>
#include <vector>

#include "base/Http.h"
#include "base/HttpConnections.h"

namespace tilvora {

/// HTTP/1.1 over the platform's network. A connection is free for the next request as soon as a reply is whole.
class HttpClient final : public Owner, public Http {
public:
    HttpClient();
    ~HttpClient() override;

    void connectAhead(const std::string& address) override;
    void sweep();

private:
    class Exchange;

    void start(HttpRequest request, Callback<HttpReply> done) override;

    HttpConnections _connections;
    std::vector<std::unique_ptr<Exchange>> _exchanges;
};

}  // namespace tilvora
