#pragma once

#include <cstdio>
#include <memory>
#include <string>

namespace tilvora {

/// Lines behind those that a file holds already. It never grows beyond its limit: what is older goes to "FILE.old", and
/// what is older than that is gone.
class LogFile {
public:
    /// Throws std::system_error when the file can't be written.
    explicit LogFile(std::string path, size_t limit = 1 << 20);

    void write(const std::string& line);
    /// Of the file as it is now; -1 without one.
    int descriptor() const { return _file ? fileno(_file.get()) : -1; }

private:
    void open();

    struct Closer {
        void operator()(std::FILE* file) const { std::fclose(file); }
    };
    std::string _path;
    size_t _limit, _size = 0;
    std::unique_ptr<std::FILE, Closer> _file;
};

}  // namespace tilvora
