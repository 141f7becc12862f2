#pragma once

// Marks the inner loops over pixels. Where the compiler can, such a function is built twice, for wide vectors and for
// any processor, and the right one is chosen when the program starts. Write the loop as an AlwaysInline template and
// wrap it in one Hot function for each type of sample.
#if defined(__GNUC__) && !defined(__clang__) && defined(__x86_64__) && defined(__linux__) &&                           \
    !defined(__SANITIZE_ADDRESS__)
#define Hot __attribute__((target_clones("arch=x86-64-v3", "default"), optimize("O3")))
#else
#define Hot
#endif

#if defined(__GNUC__)
#define AlwaysInline inline __attribute__((always_inline))
#else
#define AlwaysInline inline
#endif
