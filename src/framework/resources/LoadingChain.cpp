/*
 * Loads three documents in a fixed order and hands each to the resource manager. A step asks for
 * its document, checks the answer, stores it, announces it and starts the next; the step's number
 * and its row in the table decide what happens. Failures of any kind end in reload, which tries
 * again or gives up with LOADING_FAILED. Renewing the servers runs beside this and touches neither
 * the step nor its counters.
 */
#include "framework/resources/LoadingChain.h"

#include <iterator>
#include <optional>

#include "base/Address.h"
#include "base/Errors.h"
#include "base/Files.h"
#include "base/Random.h"
#include "base/Time.h"
#include "base/Xml.h"
#include "framework/Labels.h"
#include "framework/RoomTypesManager.h"
#include "framework/RoomTypesRenewal.h"
#include "framework/resources/BasicResourceManager.h"
#include "framework/resources/ResourceEvent.h"

namespace tilvora {

// What sets one document apart from the others, so that load and onLoaded can serve them all.
struct LoadingChain::Step {
    std::string (LoadingChain::*address)() const;
    void (LoadingChain::*take)(const Xml&);
    const EventType<>* loaded;
    const char* loadedLabel;
    const char* content = nullptr;  // an element that it has; without it, it is somebody's error page or login form
    // When one of these is missing, the chain goes on without a word.
    const char* startLabel = nullptr;
    const char* errorLabel = nullptr;
    const char* refusedLabel = nullptr;
};

// The order matters: the configuration names the server directory's address and the default
// environment, so it has to come before the last step.
const LoadingChain::Step LoadingChain::STEPS[3] = {
    {.address = &LoadingChain::configAddress,
     .take = &LoadingChain::takeConfig,
     .loaded = &ResourceEvent::CONFIG_LOADED,
     .loadedLabel = "Logic_configLoaded"},
    {.address = &LoadingChain::roomTypesAddress,
     .take = &LoadingChain::takeRoomTypes,
     .loaded = &ResourceEvent::ROOM_TPYE_LOADED,
     .loadedLabel = "Logic_roomTypesLoaded",
     .content = "items"},
    {.address = &LoadingChain::uddiAddress,
     .take = &LoadingChain::takeUDDI,
     .loaded = &ResourceEvent::UDDI_LOADED,
     .loadedLabel = "Logic_UDDI_Loaded",
     .content = "Env",
     .startLabel = "Logic_loadUDDI",
     .errorLabel = "Logic_UDDI_err1",
     .refusedLabel = "Logic_UDDI_err2"},
};

void LoadingChain::start() {
    endStarted();  // a late answer to an earlier try would be taken for the one to come
    _step = 0;
    _reloadAttempts = 0;
    // Read at once, as it is packaged: the first request would else wait for the first frame, which takes long.
    Fetched config{.result = Fetched::Completed, .bytes = files().readApp(configAddress()).value_or("")};
    // The packaged text goes the same way as a fetched answer, with all its checks. Only if it
    // can't be parsed is the file asked for by a request.
    parseXml(config.bytes) ? onLoaded(config) : load();
}

void LoadingChain::load() {
    const Step& step = STEPS[_step];
    note(step.startLabel);
    time().restart(TIME_LIMIT, this, &LoadingChain::onTimeLimit);
    // Worked out anew for each try, and kept so that reload can name it in the log.
    _address = (this->*step.address)();
    fetch(_address, this, &LoadingChain::onLoaded);
}

void LoadingChain::onLoaded(Fetched& fetched) {
    time().cancel(&LoadingChain::onTimeLimit);
    const Step& step = STEPS[_step];
    if (fetched.result != Fetched::Completed) {
        note(fetched.result == Fetched::Refused ? step.refusedLabel : step.errorLabel);
        // Status 0 says nothing worth logging, so it is left out.
        return reload(fetched.status == 0 ? "has not come" : "has not come: status " + std::to_string(fetched.status));
    }
    const std::optional<Xml> xml = parseXml(fetched.bytes);
    if (!xml) return reload("is not well-formed XML");
    if (step.content && !xml->child(step.content)) return reload("has no <" + std::string(step.content) + ">");
    // Has to come before the note below, which would otherwise stay silent about the step that has
    // just recovered.
    if (_step == _toldStep) _toldStep = NONE;
    note(step.loadedLabel);
    (this->*step.take)(*xml);
    _reloadAttempts = 0;
    // Sent after the document is stored, so listeners already find the new data.
    _manager.send(*step.loaded);
    if (++_step < static_cast<int>(std::size(STEPS))) return load();
    _manager.send(ResourceEvent::REQUIRED_LOADED);
}

void LoadingChain::onServers(Fetched& fetched) {
    const std::optional<Xml> xml = parseXml(fetched.bytes);
    // An unusable answer is dropped without an event, and the servers known so far remain.
    if (!xml || !xml->child("Env")) return;
    _manager.renewRouters(*xml);
    _manager.send(ResourceEvent::UDDI_LOADED);
}

void LoadingChain::note(const char* label) const {
    // Steps up to the one that failed stay quiet too: after a failure in step 2, a new start does
    // not track steps 0 and 1 again. NONE is below every step and lets all labels through.
    if (label && _step > _toldStep) track(label);
}

void LoadingChain::onTimeLimit() {
    // Drops the request first, or its late answer would count for the next try.
    endStarted();
    note(STEPS[_step].errorLabel);
    reload("takes too long");
}

void LoadingChain::reload(const std::string& fault) {
    errors().noteTrouble(publicPart(_address) + " " + fault);
    note("log_reload");
    // Compared before it is raised, so the limit counts repeats and not requests: with 0 the first
    // failure ends the chain, with 2 there would be three requests.
    if (_reloadAttempts++ < MAX_RELOAD_ATTEMPTS) return load();
    // Set only now, after the labels of this first failure have been tracked.
    _toldStep = _step;
    _manager.send(ResourceEvent::LOADING_FAILED);
}

std::string LoadingChain::configAddress() const {
    return "Config.xml";
}

std::string LoadingChain::roomTypesAddress() const {
    return RoomTypesRenewal::instance().address();
}

std::string LoadingChain::uddiAddress() const {
    // The random text makes the address a new one each time, so that no cache answers with an old
    // directory.
    return _manager.configuration().uddiAllEnvPath + "?version=" + dice().text(7);
}

void LoadingChain::takeConfig(const Xml& xml) {
    _manager.setConfigXML(xml);
}

void LoadingChain::takeRoomTypes(const Xml& xml) {
    RoomTypesManager& rooms = RoomTypesManager::instance();
    rooms.userName.clear();
    rooms.setRoomTypesXML(xml);
    rooms.init();
    rooms.setEmojiList();
}

void LoadingChain::takeUDDI(const Xml& xml) {
    _manager.parseUDDIallEnv(xml);
}

}  // namespace tilvora
