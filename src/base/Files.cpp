/*
 * Reads the packaged files, and reads, stores and moves those in the storage directory. Places
 * from callers are relative and pass through `inside`, which turns away those that lead out of the
 * folder. Storing writes a second file beside the target and renames it over the old one, so a
 * reader finds the old content or the new, not a mixture. Claiming may switch to another storage
 * directory and so belongs before the first use of stored files.
 */
#include "base/Files.h"

#include <fcntl.h>
#include <sys/file.h>
#include <sys/stat.h>
#include <unistd.h>

#include <array>
#include <cerrno>
#include <cstdlib>
#include <filesystem>
#include <functional>
#include <mutex>
#include <system_error>
#include <utility>

namespace tilvora {

namespace fs = std::filesystem;

namespace {

std::string besideProgram() {
    std::error_code error;
    // The link names the running program, whatever the working directory is: /opt/game/client
    // leads to /opt/game/app. If it can't be read, the relative "app" is left.
    const fs::path program = fs::read_symlink("/proc/self/exe", error);
    return (program.parent_path() / "app").string();
}

/// The user's directory of that kind: named by the system, or at its usual place at home.
std::string userDirectory(const char* variable, const char* usual) {
    // A relative path in the variable is ignored. Without HOME the place is under the working
    // directory, such as "./.cache/tilvora".
    if (const char* named = std::getenv(variable); named && *named == '/') return std::string(named) + "/tilvora";
    const char* home = std::getenv("HOME");
    return std::string(home && *home ? home : ".") + usual + "/tilvora";
}

/// None when the place lies outside the folder.
std::optional<std::string> inside(const std::string& folder, std::string_view place) {
    // Normalised before the check: "a/../b" is "b" and stays inside, "a/../../b" is "../b" and is
    // refused.
    const fs::path path = fs::path(place).lexically_normal();
    const bool leaves = path.is_absolute() || path.empty() || *path.begin() == "..";
    // The system calls take C strings, which end at a NUL, so they would open another path than
    // the one checked here.
    if (leaves || place.find('\0') != std::string_view::npos) return std::nullopt;
    return (fs::path(folder) / path).string();
}

std::optional<std::string> readWhole(const std::optional<std::string>& path) {
    if (!path) return std::nullopt;
    const int file = ::open(path->c_str(), O_RDONLY | O_CLOEXEC);
    if (file < 0) return std::nullopt;
    struct stat facts{};
    // A directory can be opened for reading too, but only a regular file has a size to rely on
    // here.
    const bool isFile = ::fstat(file, &facts) == 0 && S_ISREG(facts.st_mode);
    std::string bytes(isFile ? static_cast<size_t>(facts.st_size) : 0, '\0');
    size_t done = 0;
    while (done < bytes.size()) {
        const ssize_t count = ::read(file, bytes.data() + done, bytes.size() - done);
        // An error or an early end gives none rather than a part; an empty file gives "", which is
        // not none.
        if (count <= 0) break;
        done += static_cast<size_t>(count);
    }
    ::close(file);
    if (!isFile || done != bytes.size()) return std::nullopt;
    return bytes;
}

bool writeWhole(const std::string& path, std::string_view bytes) {
    const int file = ::open(path.c_str(), O_WRONLY | O_CREAT | O_TRUNC | O_CLOEXEC, S_IRUSR | S_IWUSR);
    if (file < 0) return false;
    // One write may take only part of the bytes; the next round goes on with the rest.
    while (!bytes.empty()) {
        const ssize_t count = ::write(file, bytes.data(), bytes.size());
        if (count <= 0) break;
        bytes.remove_prefix(static_cast<size_t>(count));
    }
    // On the disk before it gets its name: else a power cut could leave the name and lose the content.
    const bool isWhole = bytes.empty() && ::fdatasync(file) == 0;
    // close stands first so that the descriptor is given back even when the writing failed.
    return ::close(file) == 0 && isWhole;
}

/// Two threads that store under one name take turns.
std::mutex& turnFor(const std::string& path) {
    static std::array<std::mutex, 61> turns;
    // The same path gets the same mutex; different paths that happen to share one merely wait for
    // each other.
    return turns[std::hash<std::string>()(path) % turns.size()];
}

/// A folder for this user alone; one that is there keeps its rights.
void makePrivate(const std::string& folder) {
    std::error_code ignored;
    // Only the parents get the usual rights. The folder itself comes from mkdir, which gives it to
    // the user alone from the start and changes nothing when it exists.
    fs::create_directories(fs::path(folder).parent_path(), ignored);
    ::mkdir(folder.c_str(), S_IRWXU);
}

}  // namespace

// An empty storage directory means the user's own, which is made only when something is claimed or
// stored. A given one is made at once and has the cache inside it.
Files::Files(std::string appDirectory, std::string storageDirectory)
    : _isUsers(storageDirectory.empty()),
      _appDirectory(appDirectory.empty() ? besideProgram() : std::move(appDirectory)) {
    _storageDirectory = _isUsers ? userDirectory("XDG_DATA_HOME", "/.local/share") : std::move(storageDirectory);
    _cacheDirectory = _isUsers ? userDirectory("XDG_CACHE_HOME", "/.cache") : _storageDirectory + "/cache";
    if (!_isUsers) makePrivate(_storageDirectory);  // before others make something in it
}

Files::~Files() {
    // Closing the descriptor releases the lock; the lock file stays.
    if (_claim >= 0) ::close(_claim);
}

// The lock lasts as long as the descriptor, so `_claim` stays open, and it ends with the program
// even after a crash. LOCK_NB answers at once, and EWOULDBLOCK alone means that someone else holds
// it. On failure `_claim` goes back to -1, so that the destructor doesn't close it again.
bool Files::claimStorage(const std::string& kind) {
    makePrivate(_storageDirectory);
    _claim =
        ::open((_storageDirectory + "/" + kind + ".in-use").c_str(), O_RDWR | O_CREAT | O_CLOEXEC, S_IRUSR | S_IWUSR);
    // A folder that can't be written or locked has no other game in it either.
    if (_claim < 0 || ::flock(_claim, LOCK_EX | LOCK_NB) == 0 || errno != EWOULDBLOCK) return true;
    ::close(std::exchange(_claim, -1));
    return false;
}

bool Files::claimSomeStorage(const std::string& kind) {
    constexpr int MOST = 20;  // on one machine
    const std::string first = _storageDirectory;
    // When "tilvora" is taken, "tilvora-2" to "tilvora-20" are tried in turn. A storage directory
    // that was given is never exchanged for another.
    for (int number = 2; !claimStorage(kind); ++number) {
        if (!_isUsers || number > MOST) return false;
        _storageDirectory = first + "-" + std::to_string(number);
    }
    return true;
}

bool Files::makeFolderFor(const std::string& path) const {
    std::error_code error;
    // Must come first: create_directories would make a missing storage folder with the usual
    // rights.
    makePrivate(_storageDirectory);
    fs::create_directories(fs::path(path).parent_path(), error);
    return !error;
}

std::optional<std::string> Files::readApp(std::string_view place) const {
    return readWhole(inside(_appDirectory, place));
}

std::optional<std::string> Files::readStored(std::string_view place) const {
    return readWhole(inside(_storageDirectory, place));
}

bool Files::isAbsent(std::string_view place) const {
    const std::optional<std::string> path = inside(_storageDirectory, place);
    struct stat facts{};
    // Other errors, such as missing rights, leave open whether something is there, so they answer
    // false, as a refused place does.
    return path && ::stat(path->c_str(), &facts) != 0 && (errno == ENOENT || errno == ENOTDIR);
}

bool Files::store(std::string_view place, std::string_view bytes) const {
    const std::optional<std::string> path = inside(_storageDirectory, place);
    if (!path) return false;
    // Covers writing and renaming, since all who store here use the same ".new" name.
    const std::lock_guard turn(turnFor(*path));
    const std::string fresh = *path + ".new";
    // Folders are made only after a first attempt has failed, which spares the usual store that
    // work.
    const bool isWritten = writeWhole(fresh, bytes) || (makeFolderFor(*path) && writeWhole(fresh, bytes));
    if (isWritten && ::rename(fresh.c_str(), path->c_str()) == 0) return true;
    // unlink may set errno itself; the caller should find the reason why storing failed.
    const int reason = errno;
    ::unlink(fresh.c_str());
    errno = reason;
    return false;
}

bool Files::removeStored(std::string_view place) const {
    const std::optional<std::string> path = inside(_storageDirectory, place);
    return path && ::unlink(path->c_str()) == 0;
}

bool Files::moveStored(std::string_view from, std::string_view to) const {
    const std::optional<std::string> source = inside(_storageDirectory, from), target = inside(_storageDirectory, to);
    // rename replaces a file that is already at the target.
    return source && target && ::rename(source->c_str(), target->c_str()) == 0;
}

bool Files::keepAside(std::string_view place) const {
    const std::string file(place);
    std::string aside = file + ".damaged";
    // Looks for a free name, from ".damaged" over ".damaged-2" to ".damaged-99"; when all are
    // taken, the last one is replaced.
    for (int number = 2; !isAbsent(aside) && number < 100; ++number)
        aside = file + ".damaged-" + std::to_string(number);
    return moveStored(file, aside);
}

}  // namespace tilvora
