#include "base/Fetch.h"

#include "base/Background.h"
#include "base/Files.h"
#include "base/Http.h"
#include "base/TextTools.h"

namespace tilvora {

namespace {

/// One fetch on its way; it holds itself until it has told its end.
class Fetching : public Owner {
public:
    explicit Fetching(Callback<Fetched> done) : _done(std::move(done)) {}

    void start(const std::shared_ptr<Fetching>& self, const std::string& pathOrAddress, size_t sizeLimit) {
        _self = self;
        if (contains(pathOrAddress, "://")) {
            http().send({.address = pathOrAddress, .sizeLimit = sizeLimit}, this, &Fetching::onReply);
            return;
        }
        const std::string place = pathOrAddress.substr(0, pathOrAddress.find('?'));
        const Files* app = &files();
        inBackground([app, place] { return app->readApp(place); }, this, &Fetching::onFile);
    }

private:
    void onFile(std::optional<std::string>& bytes) {
        Fetched fetched;
        if (bytes) fetched = {.result = Fetched::Completed, .bytes = std::move(*bytes)};
        finish(fetched);
    }

    void onReply(HttpReply& reply) {
        const bool isRefused = reply.failure == HttpFailure::BadRequest || reply.failure == HttpFailure::Redirected;
        Fetched fetched{.status = reply.status, .bytes = std::move(reply.body)};
        fetched.result = isRefused ? Fetched::Refused : reply.isOk() ? Fetched::Completed : Fetched::InputOutputError;
        finish(fetched);
    }

    void finish(Fetched& fetched) {
        const std::shared_ptr<Fetching> last = std::move(_self);
        _done(fetched);
    }

    std::shared_ptr<Fetching> _self;
    Callback<Fetched> _done;
};

}  // namespace

void startFetch(const std::string& pathOrAddress, Callback<Fetched> done, size_t sizeLimit) {
    const auto fetching = std::make_shared<Fetching>(std::move(done));
    fetching->start(fetching, pathOrAddress, sizeLimit);
}

}  // namespace tilvora
