#include "device/art/CacheFolder.h"

#include <fcntl.h>
#include <sys/stat.h>

#include <algorithm>
#include <filesystem>
#include <vector>

namespace tilvora {

namespace fs = std::filesystem;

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
        if (sum > mostBytes) fs::remove(file.path, error);
    }
}

void markUsed(const std::string& file) {
    ::utimensat(AT_FDCWD, file.c_str(), nullptr, 0);
}

}  // namespace tilvora
