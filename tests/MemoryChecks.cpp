// What the memory checks are told as a test program starts, whoever starts it.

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
}
