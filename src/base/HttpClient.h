#pragma once

#include <memory>
#include <vector>

#include "base/Http.h"

namespace tilvora {

/// HTTP/1.1 over the platform's network, one connection a request.
class HttpClient final : public Owner, public Http {
public:
    HttpClient();
    ~HttpClient() override;

    void sweep();

private:
    class Exchange;

    void start(HttpRequest request, Callback<HttpReply> done) override;

    std::vector<std::unique_ptr<Exchange>> _exchanges;
};

}  // namespace tilvora
