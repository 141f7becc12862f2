#pragma once

// Marks the inner loops over pixels. Where the compiler can, such a function is built twice, for wide vectors and for
// any processor, and the right one is chosen when the program starts. Turns of an outer loop are not joined: the
// compiler would then leave the inner one to single numbers. Aligned loops are as fast wherever they happen to lie.
//
// A Hot template stands in a namespace without a name. What its loop calls is AlwaysInline and no lambda, which would
// stay a call.
#if defined(__GNUC__) && !defined(__clang__) && defined(__x86_64__) && defined(__linux__) &&                           \
    !defined(__SANITIZE_ADDRESS__)
#define Hot                                                                                                            \
    __attribute__((target_clones("arch=x86-64-v3", "default"),                                                         \
                   optimize("O3", "no-loop-unroll-and-jam", "finite-math-only", "align-loops=32")))
#else
#define Hot
#endif

#if defined(__GNUC__)
#define AlwaysInline inline __attribute__((always_inline))
#else
#define AlwaysInline inline
#endif

// A pixel's four numbers at once: left to itself, the compiler rarely computes them together.
#if defined(__GNUC__)
typedef float Four __attribute__((vector_size(16), aligned(4), may_alias));
#else
struct Four
{
    float v[4];
    friend Four operator+(Four a, Four b)
    {
        return {a.v[0] + b.v[0], a.v[1] + b.v[1], a.v[2] + b.v[2], a.v[3] + b.v[3]};
    }
    friend Four operator*(Four a, Four b)
    {
        return {a.v[0] * b.v[0], a.v[1] * b.v[1], a.v[2] * b.v[2], a.v[3] * b.v[3]};
    }
    friend Four operator*(float w, Four a) { return Four{w, w, w, w} * a; }
    float operator[](int i) const { return v[i]; }
    Four &operator+=(Four a) { return *this = *this + a; }
};
#endif
