/*
 * Runs another program from the benchmark's own folder as a child process and observes it from
 * outside. The constructor starts it with its output led into a pipe, and waiting for a line reads
 * that pipe until the line has come. Processor time and memory are then asked of the system by
 * process, without the child's help. The destructor ends the child and waits for it.
 */
#include "benchmarks/Program.h"

#include <poll.h>
#include <sys/wait.h>
#include <unistd.h>

#include <array>
#include <chrono>
#include <csignal>
#include <ctime>
#include <filesystem>
#include <fstream>
#include <stdexcept>
#include <thread>

#include "base/TextTools.h"
#include "benchmarks/Figure.h"

namespace tilvora {

Program::Program(const std::string& name, const std::vector<std::string>& words) {
    const std::string path = std::filesystem::read_symlink("/proc/self/exe").parent_path() / name;
    // These pointers reach into path and words, which live until execv has replaced the process;
    // the list must end with a null.
    std::vector<char*> arguments{const_cast<char*>(path.c_str())};
    for (const std::string& word : words) arguments.push_back(const_cast<char*>(word.c_str()));
    arguments.push_back(nullptr);
    std::array<int, 2> pipe{};
    if (::pipe(pipe.data()) != 0) throw std::runtime_error("There is no pipe to be had");
    _process = fork();
    if (_process == 0) {
        unsetenv("SDL_VIDEODRIVER");   // a window that can be seen
        unsetenv("SDL_VIDEO_DRIVER");  // newer versions of the library copy it there
        unsetenv("XDG_RUNTIME_DIR");   // the reminders of somebody's own game stay as they are
        dup2(pipe[1], STDOUT_FILENO);
        dup2(pipe[1], STDERR_FILENO);
        close(pipe[0]);
        close(pipe[1]);
        execv(path.c_str(), arguments.data());
        // Reached only if execv fails. It leaves the copied process without running the parent's
        // exit handlers.
        _exit(1);
    }
    // While the parent held this end open, reading would never report that the child has ended.
    close(pipe[1]);
    _console = pipe[0];
}

Program::~Program() {
    // Waiting after the signal leaves no zombie, and the pipe stays open until then, so last words
    // do not meet a closed one.
    kill(_process, SIGTERM);
    waitpid(_process, nullptr, 0);
    close(_console);
}

void Program::awaitLine(std::string_view line) {
    constexpr double LONGEST = 60;  // seconds; a game has begun by then
    const std::string whole = std::string(line) + "\n";
    const auto start = std::chrono::steady_clock::now();
    while (true) {
        if (const size_t place = _said.find(whole); place != std::string::npos) {
            // What came before the line goes too, so lines must be awaited in the order they are
            // printed. Anything after it is kept for the next call.
            _said.erase(0, place + whole.size());
            return;
        }
        pollfd console{_console, POLLIN, 0};
        if (secondsSince(start) > LONGEST)
            throw std::runtime_error("It does not come to \"" + std::string(line) + "\"");
        // A silent program wakes this each second, so that the time limit is checked.
        if (poll(&console, 1, 1000) == 0) continue;
        std::array<char, 4096> bytes{};
        const ssize_t count = read(_console, bytes.data(), bytes.size());
        // Zero means that the output has ended; the last line said then becomes the error's text.
        if (count <= 0) {
            const std::vector<std::string> lines = split(_said, "\n");
            throw std::runtime_error(lines.empty() ? "A program ended without a word" : lines.back());
        }
        _said.append(bytes.data(), static_cast<size_t>(count));
    }
}

/// By the exact clock: the record in /proc counts ticks, and a program at rest has a handful of them in ten seconds.
double Program::secondsWorked() const {
    clockid_t clock{};
    timespec worked{};
    if (clock_getcpuclockid(_process, &clock) != 0 || clock_gettime(clock, &worked) != 0)
        throw std::runtime_error("The program has ended");
    return static_cast<double>(worked.tv_sec) + 1e-9 * static_cast<double>(worked.tv_nsec);
}

double Program::percentOfCore() const {
    constexpr double SECONDS = 10;
    const double before = secondsWorked();
    std::this_thread::sleep_for(std::chrono::duration<double>(SECONDS));
    // Processor time against time slept: 0.05 s of work in 10 s gives 0.5. Several busy threads
    // can bring it above 100.
    return 100 * (secondsWorked() - before) / SECONDS;
}

double Program::ownMemory() const {
    std::ifstream lines(folder() + "smaps_rollup");
    for (std::string word; lines >> word;) {
        // Pages that this process alone has and has written to, so libraries' shared code does not
        // count. The value is in kB: 2048 gives 2.
        if (word != "Private_Dirty:") continue;
        double kilobytes = 0;
        lines >> kilobytes;
        return kilobytes / 1024;
    }
    throw std::runtime_error("The program has ended");
}

}  // namespace tilvora
