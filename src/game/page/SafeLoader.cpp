/*
 * Fetches a module's file, checks it, has its part built and reports the stages through
 * contentLoaderInfo. load() compares the reply's SHA-256 with the digest known for the address,
 * while loadBytes() asks isTrustedFile(); both then meet in take(). A part inside a
 * ModulePreloader is waited for, and accept() makes the finished one the content.
 */
#include "game/page/SafeLoader.h"

#include "base/Crypto.h"
#include "base/Time.h"
#include "framework/Labels.h"
#include "logic/page/TrustedModules.h"

namespace tilvora {

void SafeLoader::begin() {
    unload();
    contentLoaderInfo.bytesLoaded = contentLoaderInfo.bytesTotal = 0;
}

void SafeLoader::load(const std::string& address) {
    begin();
    const std::optional<std::string> digest = trustedDigest(address);
    // Refused only after load() has returned. OfferBannerManager starts its time limit after this
    // call; an immediate refusal would cancel that limit before it was set and leave it running
    // for nothing.
    if (!digest) return time().after(0, this, &SafeLoader::refuse);
    _digest = *digest;
    constexpr size_t MOST_OCTETS = 16 << 20;
    http().send({.address = address, .followsRedirects = false, .isRepeatable = true, .sizeLimit = MOST_OCTETS}, this,
                &SafeLoader::onReply);
    contentLoaderInfo.send(SafeLoaderInfo::OPEN);
}

void SafeLoader::loadBytes(const std::string& file) {
    begin();
    isTrustedFile(file) ? time().after(0, this, &SafeLoader::take, file) : time().after(0, this, &SafeLoader::refuse);
}

void SafeLoader::close() {
    endStarted();
    if (_preloader) std::exchange(_preloader, nullptr)->destroy();
}

void SafeLoader::unload() {
    close();
    if (!_content) return;
    std::exchange(_content, nullptr)->destroy();
    contentLoaderInfo.send(SafeLoaderInfo::UNLOAD);
}

void SafeLoader::onReply(HttpReply& reply) {
    if (reply.status > 0) contentLoaderInfo.send(SafeLoaderInfo::HTTP_STATUS, reply.status);
    const bool leadsElsewhere = reply.status / 100 == 3;
    // A 302 is refused as a security error, whatever its body; a 404 ends as IO_ERROR without a
    // digest check.
    if (leadsElsewhere || (reply.isOk() && sha256Hex(reply.body) != _digest)) return refuse();
    reply.isOk() ? take(reply.body) : contentLoaderInfo.send(SafeLoaderInfo::IO_ERROR);
}

void SafeLoader::take(const std::string& file) {
    const NodePtr part = ModuleParts::instance().makeFrom(file);
    if (!part) return refuse();
    contentLoaderInfo.bytesTotal = file.size();
    // One octet short until accept(), so that the two numbers don't match while a preloader is
    // still at work.
    contentLoaderInfo.bytesLoaded = file.size() - 1;
    _preloader = std::dynamic_pointer_cast<ModulePreloader>(part);
    if (!_preloader) return accept(part);
    _preloader->listen(ModulePreloader::CHILD_ADDED, this, &SafeLoader::onChildAdded);
    contentLoaderInfo.send(SafeLoaderInfo::PROGRESS);
    onChildAdded();  // it may have had all it needs
}

void SafeLoader::onChildAdded() {
    if (!_preloader || _preloader->children().size() < 2) return;
    const NodePtr part = _preloader->children()[1];
    // Taken out first, since accept() destroys the preloader.
    part->detach();
    accept(part);
}

void SafeLoader::accept(NodePtr part) {
    if (_preloader) std::exchange(_preloader, nullptr)->destroy();
    _content = std::move(part);
    contentLoaderInfo.bytesLoaded = contentLoaderInfo.bytesTotal;
    for (const EventType<>& type : {SafeLoaderInfo::PROGRESS, SafeLoaderInfo::INIT, SafeLoaderInfo::COMPLETE}) {
        // A listener may unload the part or start another load; the remaining events are then left
        // out.
        if (_content) contentLoaderInfo.send(type);
    }
}

void SafeLoader::refuse() {
    track("module_refused");
    contentLoaderInfo.send(SafeLoaderInfo::SECURITY_ERROR);
}

}  // namespace tilvora
