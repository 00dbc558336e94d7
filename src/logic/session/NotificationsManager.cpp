/*
 * Each waiting notice is an object that arms its own timer when it is made, and calling one off
 * means no more than taking that object out of the list.
 */
#include "logic/session/NotificationsManager.h"

#include "base/Services.h"
#include "base/Time.h"

namespace tilvora {

/// A notice and its time.
class NotificationsManager::Waiting : public Owner {
public:
    explicit Waiting(Notice notice) : _notice(std::move(notice)) { time().after(_notice.after, this, &Waiting::show); }
    int id() const { return _notice.id; }

private:
    void show() { services().notifications->show(_notice.title, _notice.body); }

    Notice _notice;
};

NotificationsManager::NotificationsManager() : Single("NotificationsManager") {}
NotificationsManager::~NotificationsManager() = default;

void NotificationsManager::showLocalNotification(const Notice& notice) {
    // A negative id replaces nothing, so such notices add up. With id 5 waiting, a second notice
    // of id 5 removes the first and counts its own time from now.
    if (notice.id >= 0) std::erase_if(_waiting, [&](const auto& other) { return other->id() == notice.id; });
    _waiting.push_back(std::make_unique<Waiting>(notice));
}

void NotificationsManager::cancelAll() {
    _waiting.clear();
}

}  // namespace tilvora
