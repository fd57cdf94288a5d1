#pragma once

#include <cstddef>
#include <cstdint>
#include <cstring>

#define GDE_EXPORT __attribute__((visibility("default")))

#ifndef _ALWAYS_INLINE_
#define _ALWAYS_INLINE_ __attribute__((always_inline)) inline
#endif
#ifndef _FORCE_INLINE_
#define _FORCE_INLINE_ _ALWAYS_INLINE_
#endif
#ifndef _NO_DISCARD_
#define _NO_DISCARD_ [[nodiscard]]
#endif

// Marks what only the runtime, which is everything in platform/, may use: the game's code is built with STRICT_BINDINGS, so
// it can't come to rely on it. In the official bindings no vector, colour or matrix is a constant expression.
#ifdef STRICT_BINDINGS
#define RUNTIME_ONLY [[deprecated("the official bindings don't have this")]]
#define RUNTIME_CONSTEXPR inline
#else
#define RUNTIME_ONLY
#define RUNTIME_CONSTEXPR constexpr
#endif

#ifndef likely
#define likely(x) __builtin_expect(!!(x), 1)
#define unlikely(x) __builtin_expect(!!(x), 0)
#endif

#include <godot_cpp/core/math_defs.hpp>
