/*
 * Shows notices and the badge in background tasks and hands reminders to systemd's user manager as
 * timers, which come due without this process. The constructor collects the words that start the
 * game, and remind() puts them into the timer's command. A click on a notice only raises a flag
 * and wakes the loop, so that the next turn() can send STARTED_AGAIN. Outside Linux remind()
 * returns false and no reminder is kept.
 */
#include "device/DesktopNotifications.h"

#include <algorithm>
#include <cstdlib>
#include <filesystem>
#include <vector>

#include "base/App.h"
#include "base/Background.h"
#include "base/Calendar.h"
#include "base/OpenGame.h"
#include "device/Notice.h"
#include "device/RunBeside.h"

namespace tilvora {

DesktopNotifications::DesktopNotifications(const PlatformOptions& options) {
    // Errors are dropped: when the link can't be read the first word stays empty, and remind()
    // refuses on that.
    std::error_code none;
    // Another version may take the program's place while it runs.
    _game.push_back(std::filesystem::read_symlink("/proc/self/exe", none));
    // Each folder that was given adds two words, its option and its path. The path is made
    // absolute because a timer's process need not start in this one's working directory.
    for (const auto& [word, folder] :
         {std::pair{"--app", options.appDirectory}, {"--storage", options.storageDirectory}}) {
        if (!folder.empty()) _game.insert(_game.end(), {word, std::filesystem::absolute(folder)});
    }
    loop().join(Phase::Network, this);
    hearOpenedNotices([this] {
        _isOpened = true;
        loop().wake();
    });
}

DesktopNotifications::~DesktopNotifications() {
    // The handler holds this object's address, so it has to go first.
    hearOpenedNotices({});
    loop().leave(this);
}

void DesktopNotifications::turn() {
    // Reading and clearing are one step, so a click that comes in between isn't lost. Several
    // clicks before a turn send one message.
    if (_isOpened.exchange(false)) app().send(STARTED_AGAIN, "");
}

void DesktopNotifications::show(const std::string& title, const std::string& text) {
    Background::current().start({[title, text] { showNotice(title, text); }, [] {}});
}

void DesktopNotifications::setBadge(int count) {
    // The same number again starts nothing. The task shares ownership of the counter, so it may
    // outlive this object, and it reads the count when it runs: after 3 and then 5, a late first
    // task shows 5 too.
    if (_badge->exchange(count) != count) Background::current().start({[badge = _badge] { showCount(*badge); }, [] {}});
}

#ifdef __linux__

namespace {

constexpr const char* UNIT = "tilvora-reminder-";

/// Of the program that looks after the user's session; empty where there is none.
std::filesystem::path sessionFolder() {
    const char* folder = std::getenv("XDG_RUNTIME_DIR");
    const std::filesystem::path session = std::filesystem::path(folder ? folder : "") / "systemd";
    std::error_code none;
    // The private entry is the socket of a running user manager; the folder alone doesn't prove
    // that there is one.
    return folder && std::filesystem::exists(session / "private", none) ? session : "";
}

}  // namespace

bool DesktopNotifications::remind(int number, double after, const std::string& title, const std::string& text) {
    if (_game.front().empty() || sessionFolder().empty()) return false;
    const std::string unit = UNIT + std::to_string(number);
    // Milliseconds become whole seconds, which systemd expects after the @. With the clock at 5000
    // and 90.7 seconds to wait, this is 95.
    const std::string due = std::to_string(wallClock() / 1000 + static_cast<int64_t>(after));
    // The game that a reminder has opened runs in that unit. So the next reminder has another one, and what the game
    // has started, such as a browser or that reminder, stays when the game ends.
    std::vector<std::string> words = {unit + "*.timer",
                                      "--unit=" + unit + "-" + due,
                                      "--on-calendar=@" + due,
                                      "--property=KillMode=process",
                                      "/bin/sh",
                                      "-c",
                                      R"(if "$@" --notice "$0"; then exec "$@"; fi)",
                                      title + "\n" + text};
    // They come last, so that the inner shell finds the text in $0 and the game's words in $@. It
    // runs them first with --notice, and again without it only if that succeeded.
    words.insert(words.end(), _game.begin(), _game.end());
    // Stopping comes first, so a reminder replaces the one with its number. The semicolon lets the
    // new timer be made even when there was none to stop.
    return runBeside(R"(systemctl --user stop "$1"; shift; systemd-run --user --collect "$@")", words);
}

void DesktopNotifications::forgetReminders() {
    std::error_code none;
    const std::filesystem::directory_iterator units(sessionFolder() / "transient", none);
    // A folder that can't be opened gives an iterator already at its end, so no process is started
    // for nothing.
    const bool isAny = std::any_of(begin(units), end(units),
                                   [](const auto& unit) { return unit.path().filename().string().starts_with(UNIT); });
    if (isAny) runBeside(R"(systemctl --user stop "$1")", {UNIT + std::string("*.timer")});
}

#else

bool DesktopNotifications::remind(int, double, const std::string&, const std::string&) {
    return false;
}
void DesktopNotifications::forgetReminders() {}

#endif

}  // namespace tilvora
