#include <sys/ptrace.h>
#include <sys/wait.h>
#include <unistd.h>

#include <cstdio>

/// Asked by the memory checks once all tests are done. They find leaks by ptrace, which some containers forbid.
extern "C" int __lsan_is_turned_off() {
    const pid_t child = fork();
    if (child == 0) _exit(ptrace(PTRACE_TRACEME) == 0 ? 0 : 1);
    int status = 0;
    waitpid(child, &status, 0);
    if (status != 0) std::puts("Leaks can't be looked for here, as ptrace is forbidden.");
    return status != 0;
}
