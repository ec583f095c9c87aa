/*
 * Records the call stack at every throw and turns it into text on request. The throw itself stores
 * bare addresses; files, lines and names are looked up in traceOfThrow(), which must run on the
 * same thread before its next throw.
 */
#include "engine/Trace.h"

#include "base/Text.h"

#include <backtrace.h>
#include <cxxabi.h>
#include <dlfcn.h>

namespace {
thread_local std::array<uintptr_t, 64> calls;
thread_local size_t depth = 0;

void ignore(void*, const char*, int) {}

backtrace_state* program() {
    // Created once and shared by all threads; the 1 asks the library for locking.
    static backtrace_state* const state = backtrace_create_state(nullptr, 1, ignore, nullptr);
    return state;
}

int keepCall(void*, uintptr_t call) {
    // A result other than 0 ends the walk, so of a deeper stack the innermost 64 calls are kept.
    if (depth == calls.size()) return 1;
    calls[depth++] = call;
    return 0;
}

int describe(void* out, uintptr_t, const char* file, int line, const char* function) {
    std::string_view place = file ? file : "";
    if (place.empty() || place.starts_with("/usr/") || place.starts_with("../sysdeps/")
        || place.starts_with("../csu/"))
        return 0;
    while (place.starts_with("../")) place.remove_prefix(3);
    if (place == "base/Require.h") return 0;
    int status = 0;
    // The demangled name is allocated with malloc, hence free. Where demangling fails, the raw
    // name is shown.
    const std::unique_ptr<char, void (*)(void*)> readable(
        function ? abi::__cxa_demangle(function, nullptr, nullptr, &status) : nullptr, free);
    const char* name = readable ? readable.get() : function ? function : "?";
    *static_cast<std::string*>(out) += text("    ", name, "  ", place, ':', line, '\n');
    return 0;
}
}

/// Stands in front of the library's function of the same name, which every `throw` calls: by the time that
/// somebody catches, the stack is gone.
extern "C" [[noreturn]] void __cxa_throw(void* exception, void* type, void (*destroy)(void*)) {
    using Throw = void (*)(void*, void*, void (*)(void*));
    // RTLD_NEXT finds the library's own function behind this one, which must still do the actual
    // throwing.
    static const auto next = reinterpret_cast<Throw>(dlsym(RTLD_NEXT, "__cxa_throw"));
    depth = 0;
    // The 1 skips the frame of this function.
    backtrace_simple(program(), 1, keepCall, ignore, nullptr);
    next(exception, type, destroy);
    __builtin_unreachable();
}

std::string traceOfThrow() {
    std::string out;
    for (size_t i = 0; i < depth; ++i) backtrace_pcinfo(program(), calls[i], describe, ignore, &out);
    return out;
}
