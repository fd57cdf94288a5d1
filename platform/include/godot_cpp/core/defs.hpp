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

#ifndef likely
#define likely(x) __builtin_expect(!!(x), 1)
#define unlikely(x) __builtin_expect(!!(x), 0)
#endif

#include <godot_cpp/core/math_defs.hpp>
