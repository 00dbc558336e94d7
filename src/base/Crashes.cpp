#include "base/Crashes.h"

#ifdef __GLIBC__

#include <execinfo.h>
#include <sys/syscall.h>
#include <unistd.h>

#include <algorithm>
#include <array>
#include <atomic>
#include <csignal>
#include <cstring>
#include <string_view>
#include <utility>

#include "base/Calls.h"
#include "base/Log.h"

namespace tilvora {

namespace {

constexpr std::pair<int, const char*> SIGNALS[] = {
    {SIGSEGV, "SIGSEGV"}, {SIGABRT, "SIGABRT"}, {SIGBUS, "SIGBUS"}, {SIGFPE, "SIGFPE"}, {SIGILL, "SIGILL"}};

// The handler and all that it calls take no memory and no lock of ours: whatever broke may hold them.

/// One line of the log.
class Line {
public:
    Line& operator<<(std::string_view text) {
        const size_t size = std::min(text.size(), _text.size() - _size);
        std::copy_n(text.data(), size, _text.data() + _size);
        _size += size;
        return *this;
    }
    Line& operator<<(size_t number) {
        if (number > 15) *this << number / 16;
        return *this << std::string_view("0123456789abcdef").substr(number % 16, 1);
    }
    void write() {
        _size = std::min(_size, _text.size() - 1);
        *this << "\n";
        if (::write(logDescriptor(), _text.data(), _size) < 0) return;  // nobody is left to hear of it
    }

private:
    std::array<char, 400> _text;
    size_t _size = 0;
};

/// "_ZN7tilvora4Loop4turnEv" as "tilvora::Loop::turn", and any other name as it is.
void addName(Line& line, std::string_view name) {
    const std::string_view whole = name;
    if (!name.starts_with("_ZN")) return void(line << whole);
    name.remove_prefix(name.starts_with("_ZNK") ? 4 : 3);
    bool isFirst = true;
    while (!name.empty() && name[0] >= '1' && name[0] <= '9') {
        size_t length = 0;
        for (; !name.empty() && name[0] >= '0' && name[0] <= '9'; name.remove_prefix(1))
            length = length * 10 + static_cast<size_t>(name[0] - '0');
        length = std::min(length, name.size());
        line << (std::exchange(isFirst, false) ? "" : "::") << name.substr(0, length);
        name.remove_prefix(length);
    }
    if (isFirst) line << whole;
}

void logCall(const void* call, bool isReturn) {
    const CallPlace place = placeOf(call, isReturn);
    Line line;
    addName(line, place.name ? place.name : "?");
    (line << " [" << place.file << "+0x" << place.offset << "]").write();
}

void onCrash(int signal, siginfo_t* facts, void*) {
    constexpr int MOST_CALLS = 40, OWN_CALLS = 2;  // this function, and the system's call of it
    constexpr unsigned PATIENCE = 5;               // seconds
    static std::atomic_flag isTelling;
    while (isTelling.test_and_set()) pause();  // another thread has crashed, too, and ends the program
    alarm(PATIENCE);                           // names are looked up under a lock, which a broken thread may hold
    const auto* const known = std::ranges::find(SIGNALS, signal, &std::pair<int, const char*>::first);
    (Line() << timeMark().data() << "Tilvora has crashed: " << known->second).write();
    std::array<void*, MOST_CALLS> calls;
    const int count = backtrace(calls.data(), MOST_CALLS);  // may fail itself, when the stack is broken
    for (int i = OWN_CALLS; i < count; ++i) logCall(calls[static_cast<size_t>(i)], i > OWN_CALLS);
    std::signal(signal, SIG_DFL);
    // It comes again when this function has returned, with its facts: the system's reports name the address at fault.
    if (syscall(SYS_rt_tgsigqueueinfo, getpid(), gettid(), signal, facts) != 0) raise(signal);
}

}  // namespace

void logCrashes() {
    static const SpareStack stack;
    void* call = nullptr;
    backtrace(&call, 1);  // the first time it loads a library
    struct sigaction handler{};
    handler.sa_sigaction = onCrash;
    handler.sa_flags = SA_ONSTACK | SA_SIGINFO;
    for (const auto& [signal, name] : SIGNALS) sigaddset(&handler.sa_mask, signal);
    for (const auto& [signal, name] : SIGNALS) {
        struct sigaction before{};
        sigaction(signal, nullptr, &before);
        if (before.sa_handler == SIG_DFL) sigaction(signal, &handler, nullptr);  // else memory checks report it
    }
}

SpareStack::SpareStack() {
    stack_t before{};
    sigaltstack(nullptr, &before);
    if (!(before.ss_flags & SS_DISABLE)) return;
    _room.resize(64 << 10);
    const stack_t mine{.ss_sp = _room.data(), .ss_flags = 0, .ss_size = _room.size()};
    sigaltstack(&mine, nullptr);
}

SpareStack::~SpareStack() {
    const stack_t none{.ss_sp = nullptr, .ss_flags = SS_DISABLE, .ss_size = 0};
    if (!_room.empty()) sigaltstack(&none, nullptr);
}

}  // namespace tilvora

#else

namespace tilvora {

void logCrashes() {}
SpareStack::SpareStack() = default;
SpareStack::~SpareStack() = default;

}  // namespace tilvora

#endif
