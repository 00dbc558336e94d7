#pragma once

#include <string>
#include <vector>

#include "base/Callback.h"
#include "base/Current.h"
#include "device/PictureDialog.h"

namespace tilvora {

/// What other programs do for the game.
class Outside : public Current<Outside> {
public:
    virtual ~Outside() = default;

    /// Opens http, https, mailto and sms in the system's program for them; other addresses are refused. `done` hears
    /// whether a program took it.
    void open(const std::string& address, const Callback<bool>& done = {});
    /// Answers whether it was possible.
    virtual bool copy(const std::string& text) = 0;
    /// Whether the player can choose one of their pictures here.
    virtual bool canPickPicture() const = 0;
    /// `done` hears its address, "" when none was chosen.
    virtual void pickPicture(const Callback<std::string>& done) = 0;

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
    bool canPickPicture() const override { return PictureDialog::isThere(); }
    void pickPicture(const Callback<std::string>& done) override { _pictures.open(done); }

private:
    void hand(const std::string& address, const Callback<bool>& done) override;

    PictureDialog _pictures;
};

/// For tests: remembers what it was asked for.
class RecordedOutside final : public Outside {
public:
    bool copy(const std::string& text) override {
        copied = text;
        return true;
    }
    bool canPickPicture() const override { return !pictures.empty(); }
    void pickPicture(const Callback<std::string>& done) override {
        done(std::string(pictures.back()));
        pictures.pop_back();
    }
    bool hasPrograms = true;            // that take an address
    std::vector<std::string> pictures;  // that the player will choose, the next one last
    std::vector<std::string> opened;
    std::string copied;

private:
    void hand(const std::string& address, const Callback<bool>& done) override {
        if (hasPrograms) opened.push_back(address);
        done(bool(hasPrograms));
    }
};

}  // namespace tilvora
