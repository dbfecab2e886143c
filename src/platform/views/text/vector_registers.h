#pragma once

// Qt fills areas with AVX2 and leaves the upper halves of the registers in use. Until they are cleared, the
// SSE code with which it blends glyphs runs at a quarter of its speed. So this comes between a fill and text.
inline void clearVectorRegisters() {
#ifdef __x86_64__
  if (__builtin_cpu_supports("avx")) asm volatile("vzeroupper");
#endif
}
