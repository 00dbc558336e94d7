/*
 * Appends lines to a file and flushes after each, counting the bytes itself to know when the file
 * is full. A full file is renamed and a fresh one opened under the old name.
 */
#include "base/LogFile.h"

#include <cerrno>
#include <system_error>

namespace tilvora {

LogFile::LogFile(std::string path, size_t limit) : _path(std::move(path)), _limit(limit) {
    open();
    if (!_file) throw std::system_error(errno, std::generic_category(), _path);
}

void LogFile::open() {
    _file.reset(std::fopen(_path.c_str(), "a"));
    // After opening for append the position may still read 0; at the end it tells the size.
    if (_file) std::fseek(_file.get(), 0, SEEK_END);
    _size = _file ? static_cast<size_t>(std::ftell(_file.get())) : 0;
}

void LogFile::write(const std::string& line) {
    if (_size + line.size() > _limit) {
        // Closed before the renaming, so buffered text lands in the old file.
        _file.reset();
        std::rename(_path.c_str(), (_path + ".old").c_str());
        open();
    }
    if (!_file) return open();  // the device may take the next line
    std::fprintf(_file.get(), "%s\n", line.c_str());
    std::fflush(_file.get());
    _size += line.size() + 1;
}

}  // namespace tilvora
