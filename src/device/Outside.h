#pragma once

#include <string>
#include <vector>

#include "base/Current.h"

namespace tilvora {

/// What other programs do for the game. Everything answers whether it was possible.
class Outside : public Current<Outside> {
public:
    virtual ~Outside() = default;

    /// In the system's program for it: http, https, mailto and sms; other addresses are refused.
    bool open(const std::string& address);
    virtual bool copy(const std::string& text) = 0;
    /// A desktop has no camera roll.
    virtual bool canPickPicture() const { return false; }

protected:
    virtual bool hand(const std::string& address) = 0;
};

inline Outside& outside() {
    return Outside::current();
}

/// The system's own programs and clipboard.
class SystemOutside final : public Outside {
public:
    bool copy(const std::string& text) override;

private:
    bool hand(const std::string& address) override;
};

/// The silent twin: remembers what it was asked for.
class RecordedOutside final : public Outside {
public:
    bool copy(const std::string& text) override {
        copied = text;
        return true;
    }
    std::vector<std::string> opened;
    std::string copied;

private:
    bool hand(const std::string& address) override {
        opened.push_back(address);
        return true;
    }
};

}  // namespace tilvora
