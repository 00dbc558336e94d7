#pragma once

#include <string>
#include <vector>

#include "base/Callback.h"
#include "base/Current.h"
#include "base/Services.h"

namespace tilvora {

/// What other programs do for the game.
class Outside : public Current<Outside> {
public:
    virtual ~Outside() = default;

    /// In the system's program for it: http, https, mailto and sms; other addresses are refused. `done` hears whether
    /// a program took it.
    void open(const std::string& address, const Callback<bool>& done = {});
    /// Answers whether it was possible.
    virtual bool copy(const std::string& text) = 0;
    /// A desktop has no camera roll.
    virtual bool canPickPicture() const { return false; }

protected:
    virtual void hand(const std::string& address, const Callback<bool>& done) = 0;
};

inline Outside& outside() {
    return Outside::current();
}

/// The system's own programs and clipboard.
class SystemOutside final : public Outside {
public:
    bool copy(const std::string& text) override;

private:
    void hand(const std::string& address, const Callback<bool>& done) override;
};

/// Notices where the desktop shows them.
class DesktopNotifications final : public Notifications {
public:
    void show(const std::string& title, const std::string& text) override;
};

/// The silent twin: remembers what it was asked for.
class RecordedOutside final : public Outside {
public:
    bool copy(const std::string& text) override {
        copied = text;
        return true;
    }
    bool hasPrograms = true;  // that take an address
    std::vector<std::string> opened;
    std::string copied;

private:
    void hand(const std::string& address, const Callback<bool>& done) override {
        if (hasPrograms) opened.push_back(address);
        done(bool(hasPrograms));
    }
};

}  // namespace tilvora
