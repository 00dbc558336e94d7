#pragma once

#include <string>

#include "base/Fetch.h"

namespace tilvora {

class BasicResourceManager;
class Xml;

/// Brings configuration, room catalogue and server directory, one after the other. Ends with REQUIRED_LOADED, or with
/// LOADING_FAILED, also when an answer is something else than was asked for, or comes too late.
class LoadingChain : public Owner {
public:
    static constexpr int MAX_RELOAD_ATTEMPTS = 0;
    static constexpr double TIME_LIMIT = 45;  // seconds for each document, however slowly it trickles in

    explicit LoadingChain(BasicResourceManager& manager) : _manager(manager) {}
    void start();
    /// Reads the server directory once more, and sends UDDI_LOADED if it has come.
    void renewServers() { fetch(uddiAddress(), this, &LoadingChain::onServers); }

private:
    struct Step;
    static const Step STEPS[3];

    std::string configAddress() const;
    std::string roomTypesAddress() const;
    std::string uddiAddress() const;
    void takeConfig(const Xml& xml);
    void takeRoomTypes(const Xml& xml);
    void takeUDDI(const Xml& xml);

    void load();
    void onLoaded(Fetched& fetched);
    void onServers(Fetched& fetched);
    void onTimeLimit();
    /// `fault` is for the log.
    void reload(const std::string& fault);
    /// A step that goes on failing is told once, however often the chain is started in between.
    void note(const char* label) const;

    BasicResourceManager& _manager;
    int _step = 0;
    std::string _address;  // of the last request
    int _reloadAttempts = 0;
    static constexpr int NONE = -1;
    int _toldStep = NONE;  // it has failed, and not succeeded since
};

}  // namespace tilvora
