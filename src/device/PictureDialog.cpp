/*
 * On Linux, runs zenity or kdialog as a child process and hands the chosen path to a callback;
 * elsewhere isThere is false and open answers "" at once. open starts the child with its output on
 * a pipe, then look asks at intervals of 0.2 seconds whether it has ended, reads the pipe and
 * calls _done. A _process above 0 means that a dialog is open. pictureIn loads a picture from a
 * path.
 */
#include "device/PictureDialog.h"

#include <algorithm>
#include <filesystem>
#include <fstream>
#include <utility>
#include <vector>

#include "base/TextTools.h"
#include "base/Time.h"
#include "device/Picture.h"

#ifdef __linux__
#include <fcntl.h>
#include <signal.h>
#include <spawn.h>
#include <sys/wait.h>
#include <unistd.h>

#include <cstdlib>
#endif

namespace tilvora {

#ifdef __linux__

namespace {

/// Each writes the chosen file's path and ends.
const std::vector<std::string> DIALOGS[] = {
    {"zenity", "--file-selection", "--file-filter=*.jpg *.jpeg *.png *.gif *.JPG *.JPEG *.PNG *.GIF"},
    {"kdialog", "--getopenfilename", ".", "*.jpg *.jpeg *.png *.gif *.JPG *.JPEG *.PNG *.GIF"},
};

/// The first that is installed.
const std::vector<std::string>* dialog() {
    const char* folders = std::getenv("PATH");
    if (!folders || (!std::getenv("DISPLAY") && !std::getenv("WAYLAND_DISPLAY"))) return nullptr;
    for (const auto& one : DIALOGS) {
        for (const std::string& folder : split(folders, ":")) {
            if (access((folder + "/" + one.front()).c_str(), X_OK) == 0) return &one;
        }
    }
    return nullptr;
}

}  // namespace

PictureDialog::~PictureDialog() {
    if (_process > 0) kill(_process, SIGTERM);
    if (_output >= 0) close(_output);
}

bool PictureDialog::isThere() {
    return dialog() != nullptr;
}

void PictureDialog::open(const Callback<std::string>& done) {
    // A `done` passed while a dialog is open is not kept and hears nothing.
    if (_process > 0) return;
    std::vector<std::string> command = dialog() ? *dialog() : std::vector<std::string>{"none"};
    std::vector<char*> arguments;
    for (std::string& part : command) arguments.push_back(part.data());
    arguments.push_back(nullptr);
    int pipe[2];
    // Both ends close in the child when its program starts; the copy that adddup2 makes as its
    // standard output stays open.
    if (pipe2(pipe, O_CLOEXEC) != 0) return done("");
    posix_spawn_file_actions_t actions;
    posix_spawn_file_actions_init(&actions);
    posix_spawn_file_actions_adddup2(&actions, pipe[1], STDOUT_FILENO);
    posix_spawn_file_actions_addopen(&actions, STDERR_FILENO, "/dev/null", O_WRONLY, 0);  // toolkits chatter
    const bool isStarted = posix_spawnp(&_process, arguments[0], &actions, nullptr, arguments.data(), environ) == 0;
    posix_spawn_file_actions_destroy(&actions);
    close(pipe[1]);
    _output = pipe[0];
    _done = done;
    // After a failed start the process number is unspecified. With 0, look skips the waiting, its
    // status stays -1 and the caller hears "".
    if (!isStarted) _process = 0;
    look();
}

void PictureDialog::look() {
    constexpr double PAUSE = 0.2;  // seconds
    int status = -1;
    if (_process > 0 && waitpid(_process, &status, WNOHANG) == 0)
        return time().restart(PAUSE, this, &PictureDialog::look);
    char bytes[4096];  // the longest path there is
    // Should something else still hold the pipe's other end, reading an empty pipe would wait;
    // this way read returns -1, which counts as no bytes.
    fcntl(_output, F_SETFL, O_NONBLOCK);
    const ssize_t count = read(_output, bytes, sizeof bytes);
    close(std::exchange(_output, -1));
    // Cleared before _done is called, so that the callback can open the next dialog.
    _process = 0;
    std::string path(bytes, static_cast<size_t>(std::max<ssize_t>(0, count)));
    while (path.ends_with('\n')) path.pop_back();
    _done(status == 0 ? path : "");
}

#else

PictureDialog::~PictureDialog() = default;
bool PictureDialog::isThere() {
    return false;
}
void PictureDialog::open(const Callback<std::string>& done) {
    done("");
}
void PictureDialog::look() {}

#endif

Bitmap pictureIn(const std::string& path) {
    constexpr uintmax_t LARGEST = 64 << 20;  // bytes; a photo of a good camera has a third
    std::error_code none;
    // On an error file_size returns the largest number there is, so a file that vanishes in
    // between is refused too.
    if (!std::filesystem::is_regular_file(path, none) || std::filesystem::file_size(path, none) > LARGEST) return {};
    std::ifstream file(path, std::ios::binary);
    const std::string bytes(std::istreambuf_iterator<char>(file), {});
    return decode(bytes);
}

}  // namespace tilvora
