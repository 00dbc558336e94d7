/*
 * Brings bytes over http or from the packaged files, depending on whether the text contains "://",
 * and hands one Fetched to the callback. Each fetch is an object of its own that the list in
 * Fetches owns; both ways end in `finish`, which takes the object off the list, calls back and
 * lets it end.
 */
#include "base/Fetch.h"

#include <algorithm>
#include <memory>
#include <vector>

#include "base/Background.h"
#include "base/Files.h"
#include "base/Http.h"
#include "base/Single.h"
#include "base/TextTools.h"

namespace tilvora {

namespace {

class Fetching : public Owner {
public:
    explicit Fetching(Callback<Fetched> done) : _done(std::move(done)) {}

    void start(const std::string& pathOrAddress) {
        if (contains(pathOrAddress, "://")) {
            // 64 << 20 is 67,108,864 bytes, or 64 MiB.
            constexpr size_t MOST_OCTETS = 64 << 20;
            constexpr double CONNECT_LIMIT = 9;  // seconds; whoever waits is there when the server comes back
            http().send({.address = pathOrAddress,
                         .isRepeatable = true,
                         .connectLimit = CONNECT_LIMIT,
                         .sizeLimit = MOST_OCTETS},
                        this, &Fetching::onReply);
            return;
        }
        // "a/list.xml?version=3" becomes "a/list.xml"; without a question mark, find gives npos
        // and substr takes the whole text.
        const std::string place = pathOrAddress.substr(0, pathOrAddress.find('?'));
        // The work holds a plain pointer, so the Files object has to be there until the work has
        // run.
        const Files* app = &files();
        inBackground([app, place] { return app->readApp(place); }, this, &Fetching::onFile);
    }

private:
    void onFile(std::optional<std::string>& bytes) {
        Fetched fetched;
        // Without bytes the default stays: InputOutputError.
        if (bytes) fetched = {.result = Fetched::Completed, .bytes = std::move(*bytes)};
        finish(fetched);
    }

    void onReply(HttpReply& reply) {
        // Only these two failures count as Refused; whatever else is not ok becomes
        // InputOutputError. The status goes along in each case.
        const bool isRefused = reply.failure == HttpFailure::BadRequest || reply.failure == HttpFailure::Redirected;
        Fetched fetched{.result = isRefused ? Fetched::Refused : Fetched::InputOutputError};
        if (reply.isOk()) fetched = {.result = Fetched::Completed, .bytes = std::move(reply.body)};
        fetched.status = reply.status;
        finish(fetched);
    }

    // Defined below Fetches, whose complete type it needs.
    void finish(Fetched& fetched);

    Callback<Fetched> _done;
};

/// All that are on their way. The end of the program ends them too.
struct Fetches : Single<Fetches> {
    Fetches() : Single("Fetches") {}
    std::vector<std::unique_ptr<Fetching>> underWay;
};

void Fetching::finish(Fetched& fetched) {
    std::vector<std::unique_ptr<Fetching>>& underWay = Fetches::instance().underWay;
    const auto place = std::ranges::find(underWay, this, &std::unique_ptr<Fetching>::get);
    // Holds this object, and `_done` in it, until the callback has returned; otherwise the erase
    // would delete it too early. The list is already in order by then, so the callback may start
    // further fetches. After `finish` the object is gone, so callers must not touch members.
    const std::unique_ptr<Fetching> itself = std::move(*place);
    underWay.erase(place);
    _done(fetched);
}

}  // namespace

void startFetch(const std::string& pathOrAddress, Callback<Fetched> done) {
    std::vector<std::unique_ptr<Fetching>>& underWay = Fetches::instance().underWay;
    // Goes into the list before it starts, because `finish` expects to find it there.
    underWay.push_back(std::make_unique<Fetching>(std::move(done)));
    underWay.back()->start(pathOrAddress);
}

}  // namespace tilvora
