/*
 * Writes cache files under a temporary name and renames them, so a reader meets a whole file or
 * none. The time of last writing serves as the time of last use, which decides what is deleted
 * first.
 */
#include "device/art/CacheFolder.h"

#include <fcntl.h>
#include <sys/stat.h>
#include <unistd.h>

#include <algorithm>
#include <filesystem>
#include <fstream>

namespace tilvora {

namespace fs = std::filesystem;

bool putFile(const std::string& path, const std::vector<std::string_view>& parts) {
    std::error_code error;
    fs::create_directories(fs::path(path).parent_path(), error);
    const std::string fresh = path + "." + std::to_string(::getpid());
    std::ofstream file(fresh, std::ios::binary);
    for (const std::string_view part : parts) file.write(part.data(), static_cast<std::streamsize>(part.size()));
    // Closing writes out what is still buffered, so its success has to be known before the
    // renaming.
    file.close();
    if (file) fs::rename(fresh, path, error);
    if (file && !error) return true;
    fs::remove(fresh, error);
    return false;
}

void limitFolder(const std::string& folder, uintmax_t mostBytes) {
    struct File {
        fs::file_time_type used;
        uintmax_t size;
        fs::path path;
    };
    std::vector<File> files;
    std::error_code error;  // files may go at any moment
    for (const fs::directory_entry& entry : fs::directory_iterator(folder, error)) {
        const File file{entry.last_write_time(error), entry.file_size(error), entry.path()};
        if (!error) files.push_back(file);
    }
    std::ranges::sort(files, std::greater(), &File::used);
    uintmax_t sum = 0;
    for (const File& file : files) {
        sum += file.size;
        // Deleted files still count: with a limit of 100 and sizes 60, 50, 10 from the newest on,
        // the last two both go.
        if (sum > mostBytes) fs::remove(file.path, error);
    }
}

void markUsed(const std::string& file) {
    ::utimensat(AT_FDCWD, file.c_str(), nullptr, 0);
}

}  // namespace tilvora
