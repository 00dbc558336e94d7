// What the memory checks are told by a test program, whoever starts it.

#include <sys/ptrace.h>
#include <sys/wait.h>
#include <unistd.h>

#include <cstdio>

namespace {

/// Leaks are found by ptrace, which some containers forbid. Tried as the program starts: newer checks let nobody fork
/// while they look for leaks.
const bool IS_TRACEABLE = [] {
    const pid_t child = fork();
    if (child == 0) _exit(ptrace(PTRACE_TRACEME) == 0 ? 0 : 1);
    int status = 0;
    waitpid(child, &status, 0);
    return status == 0;
}();

}  // namespace

extern "C" {

// Without intercept_tls_get_addr=0 the leak check crashes in folders whose names have certain lengths.
const char* __asan_default_options() {
    return "detect_stack_use_after_return=1:intercept_tls_get_addr=0";
}

const char* __ubsan_default_options() {
    return "print_stacktrace=1:halt_on_error=1";
}

const char* __lsan_default_options() {
    return "print_suppressions=0";
}

const char* __lsan_default_suppressions() {
    return "leak:libfontconfig\nleak:libSDL2\nleak:libEGL\nleak:_dri.so\nleak:libgallium\nleak:libLLVM\nleak:libX11\n";
}

/// Asked once all tests are done.
int __lsan_is_turned_off() {
    if (!IS_TRACEABLE) std::puts("Leaks can't be looked for here, as ptrace is forbidden.");
    return !IS_TRACEABLE;
}
}
